// Materials that can be opened, such as boxes and tickets.
#pragma once
#include "game/items/Thing.h"

struct Boxes {
    static bool IsBox(const MaterialItem& material);
    static void Open(Shared<MaterialItem> box);  // asks how many, if several can be opened at once
};
