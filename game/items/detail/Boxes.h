// Materials that hold something.
#pragma once
#include "game/items/Thing.h"

struct Boxes {
    static bool IsBox(const MaterialItem& material);
    static void Open(Shared<MaterialItem> box);  // asks how many, if several can be opened at once
};
