#include "sandbox/economy/DrawPools.h"

#include "sandbox/items/Catalogue.h"

namespace sandbox {

int DrawPools::Companion(Deal& deal, int minStars) {
    // numbers of stars, each with the chance to draw a companion that has so many
    constexpr std::pair<int, double> chances[] = {{7, .005}, {6, .025}, {5, .12}, {4, .35}, {3, .5}};
    double all = 0;
    for (auto [stars, chance] : chances) all += stars >= minStars ? chance : 0;
    int drawn = minStars;
    for (auto [stars, chance] : chances) {
        if (stars < minStars) break;
        drawn = stars;
        if (deal.Luck(chance / all)) break;
        all -= chance;
    }
    std::vector<int> rarest;
    int least = 0;
    for (auto& kind : Catalogue::Companions()) {
        if (kind.grade != drawn) continue;
        int came = deal.counters["drawn/" + std::to_string(kind.id)];
        if (rarest.empty() || came < least) {
            rarest.clear();
            least = came;
        }
        if (came == least) rarest.push_back(kind.id);
    }
    int kind = rarest[std::size_t(deal.Pick(int(rarest.size())))];
    deal.counters["drawn/" + std::to_string(kind)]++;
    return kind;
}

OwnedPiece& DrawPools::Piece(Deal& deal, Parcel& parcel, int place) {
    constexpr int places = 5;
    constexpr double maxPieceLevel = 74.9;  // better ones are made by the smith
    double level = std::min(double(deal.character.level), maxPieceLevel);
    auto& kind = Catalogue::BestPieceFor(place ? place : 1 + deal.Pick(places), level);
    OwnedPiece& piece = parcel.things.pieces.emplace_back(Belongings::New<OwnedPiece>(deal.store, kind.id));
    piece.strength = Catalogue::StrengthAt(kind, level);
    return piece;
}

}  // namespace sandbox
