// What several kinds of draws have in common: companions by their stars, and pieces for the character's level.
#pragma once
#include "sandbox/economy/Goods.h"

namespace sandbox {

struct DrawPools {
    // Returns the kind of companion that was drawn. None comes twice before all with the same stars have come.
    static int Companion(Deal& deal, int minStars = 3);
    // Adds a piece for the character's level to the parcel. `place`: 1 weapon, 2 shirt, 3 trousers, 4 gloves, 5 boots;
    // 0: any.
    static OwnedPiece& Piece(Deal& deal, Parcel& parcel, int place = 0);
};

}  // namespace sandbox
