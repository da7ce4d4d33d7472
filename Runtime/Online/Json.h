// A small reader and writer of JSON. Whatever cannot be read is absent: nothing here fails.
//
//     Json::Value reply = Json::Parse(body);
//     if (const std::string* id = Json::Text(reply, "localId")) …
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace vantorel {

struct Json {
    static constexpr int MAX_DEPTH = 64;

    struct Value;
    using Object = std::map<std::string, Value, std::less<>>;
    using Array = std::vector<Value>;
    // null and what could not be read are both absent (monostate).
    struct Value : std::variant<std::monostate, bool, double, std::string, Array, Object> {
        using variant::variant;
        explicit operator bool() const { return index() != 0; }
    };

    static Value Parse(std::string_view text);

    // A member of an object, or nothing where the value is no object, lacks it, or holds another kind.
    static const Value* Get(const Value& value, std::string_view key);
    static const Object* Obj(const Value& value, std::string_view key);
    static const Array* Arr(const Value& value, std::string_view key);
    static const std::string* Text(const Value& value, std::string_view key);

    // A number from outside as a whole one within bounds; what is no number gives the lower one.
    static int64_t Whole(double number, int64_t least, int64_t most);

    static std::string& Quote(std::string& out, std::string_view text);
    static std::string Quote(std::string_view text);
    static std::string Num(double number);
};

}  // namespace vantorel
