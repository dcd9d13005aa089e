#include "sandbox/economy/DrawPools.h"

#include "sandbox/items/Catalogue.h"

namespace sandbox {

int DrawPools::Companion(Deal& deal, int minStars) {
    // Numbers of stars, each with the chance to draw a companion that has so many. The rarest come first.
    constexpr std::pair<int, double> chances[] = {{7, .005}, {6, .025}, {5, .12}, {4, .35}, {3, .5}};
    double chancesLeft = 0;
    for (auto [stars, chance] : chances) chancesLeft += stars >= minStars ? chance : 0;
    int drawnStars = minStars;
    for (auto [stars, chance] : chances) {
        if (stars < minStars) break;
        drawnStars = stars;
        if (deal.Luck(chance / chancesLeft)) break;
        chancesLeft -= chance;
    }
    return PickLeastDrawn(deal, Catalogue::Companions(), drawnStars);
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
