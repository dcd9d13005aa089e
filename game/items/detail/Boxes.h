// Materials that hold something.
#pragma once
#include "game/items/Thing.h"

struct Won {
    int kind;  // ItemSlot::Kind
    std::string name;
    std::int64_t count;
};
void ShowWon(const List<Won>& all);

struct Boxes {
    static bool IsOne(const MaterialItem& material);
    static void Open(Shared<MaterialItem> box);  // asks how many, if several can be opened at once
};
