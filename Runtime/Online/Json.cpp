#include "Runtime/Online/Json.h"

#include <charconv>
#include <cmath>

#include "Engine/Format.h"
#include "Engine/Unicode.h"

namespace vantorel {
namespace {

// Walks the text once; the first fault ends the reading.
class Reader {
public:
    explicit Reader(std::string_view text) : text(text) {}

    bool Document(Json::Value& value) {
        if (!Read(value, 0)) return false;
        SkipSpace();
        return at == text.size();
    }

private:
    std::string_view text;
    size_t at = 0;

    char Peek() const { return at < text.size() ? text[at] : '\0'; }
    bool Take(char c) {
        if (at >= text.size() || text[at] != c) return false;
        at++;
        return true;
    }
    bool Take(std::string_view word) {
        if (!text.substr(at).starts_with(word)) return false;
        at += word.size();
        return true;
    }
    void SkipSpace() {
        while (at < text.size() && (text[at] == ' ' || text[at] == '\t' || text[at] == '\n' || text[at] == '\r')) at++;
    }

    bool Read(Json::Value& value, int depth) {
        if (depth > Json::MAX_DEPTH) return false;
        SkipSpace();
        if (at >= text.size()) return false;
        switch (Peek()) {
            case '"':
                return ReadText(value.emplace<std::string>());
            case '[':
                return ReadArray(value.emplace<Json::Array>(), depth);
            case '{':
                return ReadObject(value.emplace<Json::Object>(), depth);
        }
        if (Take("true")) return value.emplace<bool>(true);
        if (Take("false")) return value.emplace<bool>(false), true;
        if (Take("null")) return value.emplace<std::monostate>(), true;
        return ReadNumber(value.emplace<double>());
    }

    bool ReadArray(Json::Array& array, int depth) {
        at++;
        SkipSpace();
        if (Take(']')) return true;
        do {
            if (!Read(array.emplace_back(), depth + 1)) return false;
            SkipSpace();
        } while (Take(','));
        return Take(']');
    }

    bool ReadObject(Json::Object& object, int depth) {
        at++;
        SkipSpace();
        if (Take('}')) return true;
        do {
            SkipSpace();
            std::string key;
            if (Peek() != '"' || !ReadText(key)) return false;
            SkipSpace();
            Json::Value value;
            if (!Take(':') || !Read(value, depth + 1)) return false;
            object.insert_or_assign(std::move(key), std::move(value));
            SkipSpace();
        } while (Take(','));
        return Take('}');
    }

    bool ReadNumber(double& number) {
        size_t end = std::min(text.find_first_not_of("+-0123456789.eE", at), text.size());
        std::optional<double> parsed = ParseDouble(text.substr(at, end - at));
        at = end;
        number = parsed.value_or(0);
        return parsed.has_value();
    }

    bool ReadText(std::string& out) {
        at++;
        while (true) {
            size_t end = text.find_first_of("\"\\", at);
            if (end == text.npos) return false;
            out += Unicode::Valid(text.substr(at, end - at));
            at = end + 1;
            if (text[end] == '"') return true;
            if (!ReadEscape(out)) return false;
        }
    }

    bool ReadEscape(std::string& out) {
        if (at >= text.size()) return false;
        char c = text[at++];
        switch (c) {
            case '"':
            case '/':
            case '\\':
                out += c;
                return true;
            case 'b':
                out += '\b';
                return true;
            case 'f':
                out += '\f';
                return true;
            case 'n':
                out += '\n';
                return true;
            case 'r':
                out += '\r';
                return true;
            case 't':
                out += '\t';
                return true;
            case 'u':
                break;
            default:
                return false;
        }
        char32_t unit;
        if (!ReadUnit(unit)) return false;
        // The two halves of a pair are one character; a half alone is none.
        if (unit >= 0xD800 && unit < 0xDC00) {
            size_t back = at;
            char32_t low;
            if (Take("\\u") && ReadUnit(low) && low >= 0xDC00 && low < 0xE000)
                unit = 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
            else
                at = back;
        }
        Unicode::Append(out, unit);
        return true;
    }

    bool ReadUnit(char32_t& unit) {
        std::string_view digits = text.substr(at, 4);
        uint32_t value = 0;
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
        if (digits.size() < 4 || error != std::errc() || end != digits.data() + 4) return false;
        at += 4;
        unit = value;
        return true;
    }
};

template <class T>
const T* Member(const Json::Value& value, std::string_view key) {
    const Json::Value* member = Json::Get(value, key);
    return member ? std::get_if<T>(member) : nullptr;
}

}  // namespace

Json::Value Json::Parse(std::string_view text) {
    Value value;
    return Reader(text).Document(value) ? value : Value();
}

const Json::Value* Json::Get(const Value& value, std::string_view key) {
    const Object* object = std::get_if<Object>(&value);
    if (!object) return nullptr;
    auto found = object->find(key);
    return found != object->end() && found->second ? &found->second : nullptr;
}

const Json::Object* Json::Obj(const Value& value, std::string_view key) { return Member<Object>(value, key); }
const Json::Array* Json::Arr(const Value& value, std::string_view key) { return Member<Array>(value, key); }
const std::string* Json::Text(const Value& value, std::string_view key) { return Member<std::string>(value, key); }

int64_t Json::Whole(double number, int64_t least, int64_t most) {
    // Compared as floating point: the largest whole numbers have no exact counterpart.
    if (!(number > static_cast<double>(least))) return least;
    return number >= static_cast<double>(most) ? most : static_cast<int64_t>(number);
}

std::string& Json::Quote(std::string& out, std::string_view text) {
    static constexpr char HEX[] = "0123456789abcdef";
    out += '"';
    for (char c : text) {
        switch (c) {
            case '\t':
                out += "\\t";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            default:
                if (static_cast<unsigned char>(c) < 0x20)
                    out.append("\\u00") += {HEX[c >> 4], HEX[c & 15]};
                else
                    out += c;
        }
    }
    return out += '"';
}

std::string Json::Quote(std::string_view text) {
    std::string out;
    return std::move(Quote(out, text));
}

std::string Json::Num(double number) { return std::isfinite(number) ? ToText(number) : "0"; }

}  // namespace vantorel
