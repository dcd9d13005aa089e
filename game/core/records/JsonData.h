// Reads and writes lists of records as JSON: {"list": [...]}.
#pragma once
#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct JsonData {
    template <class T>
    static List<T> FromJson(std::string_view json, const char* name = "list") {
        List<T> list;
        engine::FromJson(list, JSONNode::Parse(json)[name]);
        return list;
    }
    template <class T>
    static std::string ToJson(const List<T>& list) {
        return "{\"list\":" + engine::ToJson(list) + "}";
    }
};

// The same with two keys: ToJson writes an array to "Items" and a List to "listItems". FromJson reads only "Items".
struct JsonHelper {
    template <class T>
    static List<T> FromJson(std::string_view json) {
        return JsonData::FromJson<T>(json, "Items");
    }
    template <class T>
    static std::string ToJson(const std::vector<T>& array) {
        return "{\"Items\":" + engine::ToJson(List<T>(array.begin(), array.end())) + ",\"listItems\":[]}";
    }
    template <class T>
    static std::string ToJson(const List<T>& list) {
        return "{\"Items\":[],\"listItems\":" + engine::ToJson(list) + "}";
    }
};

struct JsonHelper_Costume : JsonData {
    enum class ECostumeType { SHIRTS, GLOVES, PANTS, BOOTS, WEAPON, HAIR, ETC, END };
};
