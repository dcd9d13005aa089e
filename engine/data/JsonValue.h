// Builds JSON for a server or another player. Members keep the order in which they are first named.
//
//   JsonValue party;
//   party["partyid"] = id, party["names"].Add("Jo"), party["owner"] = JsonValue::Record(owner);
//   events.Emit("ACCEPT_PARTY", party.Text());
#pragma once
#include <concepts>
#include <list>
#include <string>
#include <string_view>
#include <utility>

#include "engine/core/ClassInfo.h"

namespace engine {

class JsonValue {
public:
    JsonValue() : text("null") {}
    template <class T>
    requires std::is_arithmetic_v<T> JsonValue(T value) : text(ToJson(value)) {}
    JsonValue(std::string_view value) { detail::WriteText(text, value); }
    JsonValue(const std::string& value) : JsonValue(std::string_view(value)) {}
    JsonValue(const char* value) : JsonValue(std::string_view(value)) {}
    static JsonValue Object() { return JsonValue(Kind::Object); }  // an empty object
    static JsonValue Array() { return JsonValue(Kind::Array); }
    static JsonValue Raw(std::string json) {  // puts `json` in as it is
        JsonValue value;
        value.text = std::move(json);
        return value;
    }
    template <class T>
    static JsonValue Record(const T& record) {  // `record` is of a class with a RECORD line, or a list of such records
        return Raw(ToJson(record));
    }

    JsonValue& operator[](std::string_view key);  // turns this value into an object if it is not one
    JsonValue& Add(JsonValue value);              // turns this value into an array if it is not one
    bool Has(std::string_view key) const;
    std::string Text() const;  // compact JSON

private:
    enum class Kind { Plain, Object, Array } kind = Kind::Plain;
    explicit JsonValue(Kind kind) : kind(kind) {}
    void Write(std::string& json) const;
    std::string text;
    std::list<std::pair<std::string, JsonValue>> members;  // std::list keeps references to members valid
};

}  // namespace engine
