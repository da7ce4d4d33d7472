#include "Runtime/Online/Fs.h"

#include <cmath>

#include "Engine/Format.h"
#include "Engine/Hash.h"

namespace vantorel {

template <class T>
static const T* Typed(const Json::Value* fields, std::string_view key, std::string_view type) {
    const Json::Value* field = fields ? Json::Get(*fields, key) : nullptr;
    const Json::Value* value = field ? Json::Get(*field, type) : nullptr;
    return value ? std::get_if<T>(value) : nullptr;
}

// Whole numbers in a double are exact up to here.
static bool Whole(double number) { return std::abs(number) < 9e15 && number == std::trunc(number); }

std::optional<std::string> Fs::Str(const Json::Value* fields, std::string_view key) {
    const std::string* text = Typed<std::string>(fields, key, "stringValue");
    return text ? std::optional(*text) : std::nullopt;
}

std::optional<int64_t> Fs::Int(const Json::Value* fields, std::string_view key) {
    if (const std::string* text = Typed<std::string>(fields, key, "integerValue")) return ParseLong(*text);
    for (const char* type : {"integerValue", "doubleValue"})
        if (const double* number = Typed<double>(fields, key, type); number && Whole(*number))
            return static_cast<int64_t>(*number);
    return std::nullopt;
}

std::optional<double> Fs::Num(const Json::Value* fields, std::string_view key) {
    for (const char* type : {"doubleValue", "integerValue"}) {
        if (const double* number = Typed<double>(fields, key, type)) return *number;
        if (const std::string* text = Typed<std::string>(fields, key, type)) return ParseDouble(*text);
    }
    return std::nullopt;
}

std::optional<bool> Fs::Bool(const Json::Value* fields, std::string_view key) {
    const bool* value = Typed<bool>(fields, key, "booleanValue");
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<vantorel::Bytes> Fs::Bytes(const Json::Value* fields, std::string_view key) {
    const std::string* text = Typed<std::string>(fields, key, "bytesValue");
    return text ? ParseBase64(*text) : std::nullopt;
}

std::optional<DateTime> Fs::Time(const Json::Value* fields, std::string_view key) {
    const std::string* text = Typed<std::string>(fields, key, "timestampValue");
    return text ? DateTime::ParseRfc3339(*text) : std::nullopt;
}

std::string Fs::IdOf(const Json::Value& document) {
    const std::string* name = Json::Text(document, "name");
    return name ? name->substr(name->rfind('/') + 1) : "";
}

FsFields& FsFields::Add(std::string_view key, std::string_view type, std::string_view value) {
    if (text.size() > 1) text += ',';
    Json::Quote(text, key) += ":{";
    Json::Quote(text, type) += ':';
    text += value;
    text += '}';
    return *this;
}

FsFields& FsFields::Str(std::string_view key, std::string_view value) {
    return Add(key, "stringValue", Json::Quote(value));
}
FsFields& FsFields::Int(std::string_view key, int64_t value) {
    return Add(key, "integerValue", Json::Quote(ToText(value)));
}
FsFields& FsFields::Num(std::string_view key, double value) { return Add(key, "doubleValue", Json::Num(value)); }
FsFields& FsFields::Bool(std::string_view key, bool value) {
    return Add(key, "booleanValue", value ? "true" : "false");
}
FsFields& FsFields::Bytes(std::string_view key, ByteView value) {
    return Add(key, "bytesValue", Json::Quote(Base64(value)));
}
FsFields& FsFields::Time(std::string_view key, DateTime value) {
    return Add(key, "timestampValue", Json::Quote(value.Rfc3339()));
}

}  // namespace vantorel
