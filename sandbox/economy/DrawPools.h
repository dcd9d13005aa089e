// What several kinds of draws have in common: companions by their stars, and pieces for the character's level.
#pragma once
#include "sandbox/economy/Goods.h"

namespace sandbox {

struct DrawPools {
    static int Companion(Deal& deal, int minStars = 3);  // returns the kind of companion that was drawn
    // Picks at random among the kinds of this grade that came least often: each comes once before any comes again.
    template <class Kind>
    static int PickLeastDrawn(Deal& deal, const std::vector<Kind>& kinds, int grade);
    // Adds a piece for the character's level to the parcel. `place`: 1 weapon, 2 shirt, 3 trousers, 4 gloves, 5 boots;
    // 0: any.
    static OwnedPiece& Piece(Deal& deal, Parcel& parcel, int place = 0);
};

template <class Kind>
int DrawPools::PickLeastDrawn(Deal& deal, const std::vector<Kind>& kinds, int grade) {
    auto key = [](int kind) { return "drawn/" + std::to_string(kind); };
    std::vector<int> leastDrawn;
    int fewest = 0;  // how often each of them came
    for (auto& kind : kinds) {
        if (kind.grade != grade) continue;
        int count = deal.counters[key(kind.id)];
        if (leastDrawn.empty() || count < fewest) {
            leastDrawn.clear();
            fewest = count;
        }
        if (count == fewest) leastDrawn.push_back(kind.id);
    }
    int chosen = leastDrawn[std::size_t(deal.Pick(int(leastDrawn.size())))];
    deal.counters[key(chosen)]++;
    return chosen;
}

}  // namespace sandbox
