// What is drawn: companions by their stars, pieces made for the character's level.
#pragma once
#include "sandbox/economy/Goods.h"

namespace sandbox {

struct DrawPools {
    // Of those with the same stars none comes twice before all have come.
    static int Companion(Deal& deal, int minStars = 3);
    static OwnedPiece& Piece(Deal& deal, Parcel& parcel, int place = 0);  // 0: any
};

}  // namespace sandbox
