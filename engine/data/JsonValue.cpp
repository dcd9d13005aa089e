#include "engine/data/JsonValue.h"

namespace engine {

JsonValue& JsonValue::operator[](std::string_view key) {
    if (kind != Kind::Object) *this = Object();
    for (auto& [name, value] : members)
        if (name == key) return value;
    return members.emplace_back(key, JsonValue()).second;
}

JsonValue& JsonValue::Add(JsonValue value) {
    if (kind != Kind::Array) *this = Array();
    return members.emplace_back("", std::move(value)).second;
}

bool JsonValue::Has(std::string_view key) const {
    return std::any_of(members.begin(), members.end(), [&](auto& member) { return member.first == key; });
}

void JsonValue::Write(std::string& json) const {
    if (kind == Kind::Plain) {
        json += text;
        return;
    }
    bool object = kind == Kind::Object, first = true;
    json += object ? '{' : '[';
    for (auto& [name, value] : members) {
        if (!first) json += ',';
        first = false;
        if (object) {
            detail::WriteText(json, name);
            json += ':';
        }
        value.Write(json);
    }
    json += object ? '}' : ']';
}

std::string JsonValue::Text() const {
    std::string json;
    Write(json);
    return json;
}

}  // namespace engine
