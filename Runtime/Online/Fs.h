// The fields of the backend's documents: each value is an object that names its type.
//
//     std::string fields = FsFields().Str("name", name).Int("seed", 12).Text();
//     const Json::Value* f = Json::Get(document, "fields");
//     if (std::optional<int64_t> seed = Fs::Int(f, "seed")) …
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "Engine/Bytes.h"
#include "Engine/DateTime.h"
#include "Runtime/Online/Json.h"

namespace vantorel {

// Each answers nothing where the fields, the field or its type are missing.
struct Fs {
    static std::optional<std::string> Str(const Json::Value* fields, std::string_view key);
    static std::optional<int64_t> Int(const Json::Value* fields, std::string_view key);
    static std::optional<double> Num(const Json::Value* fields, std::string_view key);
    static std::optional<bool> Bool(const Json::Value* fields, std::string_view key);
    static std::optional<vantorel::Bytes> Bytes(const Json::Value* fields, std::string_view key);
    static std::optional<DateTime> Time(const Json::Value* fields, std::string_view key);

    static std::string IdOf(const Json::Value& document);  // the last part of its name; empty where it has none
};

class FsFields {
public:
    FsFields& Str(std::string_view key, std::string_view value);
    FsFields& Int(std::string_view key, int64_t value);
    FsFields& Num(std::string_view key, double value);
    FsFields& Bool(std::string_view key, bool value);
    FsFields& Bytes(std::string_view key, ByteView value);
    FsFields& Time(std::string_view key, DateTime value);

    std::string Text() const { return text + "}"; }

private:
    std::string text = "{";

    FsFields& Add(std::string_view key, std::string_view type, std::string_view value);
};

}  // namespace vantorel
