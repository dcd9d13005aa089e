// Answers being written: members keep the order in which they are first named.
#pragma once
#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/ClassInfo.h"

namespace sandbox {

class Json {
public:
    Json() : text("null") {}
    template <class T>
    requires std::is_arithmetic_v<T> Json(T value) {
        if constexpr (std::same_as<T, bool>)
            text = value ? "true" : "false";
        else if constexpr (std::integral<T>)
            text = std::to_string(value);
        else
            engine::detail::WriteNumber(text, value);
    }
    Json(std::string_view value) { engine::detail::WriteText(text, value); }
    Json(const std::string& value) : Json(std::string_view(value)) {}
    Json(const char* value) : Json(std::string_view(value)) {}
    static Json Object() { return Json(Kind::Object); }
    static Json Array() { return Json(Kind::Array); }
    static Json Raw(std::string json) {  // already written
        Json value;
        value.text = std::move(json);
        return value;
    }
    template <class T>
    static Json Record(const T& record) {  // by its RECORD line
        return Raw(engine::ToJson(record));
    }

    Json& operator[](std::string_view key) {
        if (kind != Kind::Object) *this = Object();
        for (auto& [name, value] : members)
            if (name == key) return value;
        return members.emplace_back(key, Json()).second;
    }
    Json& Add(Json value) {
        if (kind != Kind::Array) *this = Array();
        return members.emplace_back("", std::move(value)).second;
    }
    bool Has(std::string_view key) const {
        for (auto& [name, value] : members)
            if (name == key) return true;
        return false;
    }
    std::string Text() const {
        if (kind == Kind::Plain) return text;
        std::string all(1, kind == Kind::Object ? '{' : '[');
        for (auto& [name, value] : members) {
            if (all.size() > 1) all += ',';
            if (kind == Kind::Object) engine::detail::WriteText(all, name), all += ':';
            all += value.Text();
        }
        return all + (kind == Kind::Object ? '}' : ']');
    }

private:
    enum class Kind { Plain, Object, Array } kind = Kind::Plain;
    explicit Json(Kind kind) : kind(kind) {}
    std::string text;
    std::vector<std::pair<std::string, Json>> members;
};

}  // namespace sandbox
