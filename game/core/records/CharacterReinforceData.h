// One stat that the character can be reinforced in.
#pragma once
#include <cstdint>
#include <string>

struct CharacterReinforceData {
    int id = 0, grade = 0, statLevel = 0;  // statLevel -1: the highest
    std::string stat;
    double currentValue = 0, nextValue = 0;
    std::int64_t statUpPrice = 0;
    int statUpDia = 0;
    bool isUnlock = false;
    int needItemId = 0, needItemCount = 0;
};
