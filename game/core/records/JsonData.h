// Lists of records as texts of their own: {"list": [...]}.
#pragma once
#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct JsonData {
    template <class T>
    static List<T> FromJson(std::string_view json) {
        List<T> list;
        engine::FromJson(list, JSONNode::Parse(json)["list"]);
        return list;
    }
    template <class T>
    static std::string ToJson(const List<T>& list) {
        return "{\"list\":" + engine::ToJson(list) + "}";
    }
};

struct JsonHelper_Costume : JsonData {
    enum class ECostumeType { SHIRTS, GLOVES, PANTS, BOOTS, WEAPON, HAIR, ETC, END };
};
