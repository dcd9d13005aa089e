// What several kinds of draws have in common: companions by their stars, and pieces for the character's level.
#pragma once
#include "sandbox/economy/Goods.h"

namespace sandbox {

struct DrawPools {
    // Returns the kind of companion that was drawn. None comes twice before all with the same stars have come.
    static int Companion(Deal& deal, int minStars = 3);
    static OwnedPiece& Piece(Deal& deal, Parcel& parcel, int place = 0);  // place 0: any
};

}  // namespace sandbox
