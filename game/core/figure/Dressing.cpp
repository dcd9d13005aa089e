#include "engine/skeleton/Figures.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/figure/SkinMerge.h"

struct Piece {  // a slot of the figure, and the kind of picture it takes
    const char *slot, *picture;
};
static const List<Piece>& ClothingSlotsOf(OutfitPart kind) {
    static const List<Piece> pieces[] = {{{"shirt", "shirt"}, {"sleeve", "sleeve"}, {"sleeveBack", "sleeve"}},
                                         {{"short", "short"}, {"shortBack", "short"}},
                                         {{"glove", "glove"}, {"gloveBack", "glove"}},
                                         {{"boot", "boot"}, {"bootBack", "boot"}},
                                         {{"sword", "sword"}},
                                         {{"hair", "hair"}},
                                         {{"face", "face"}},
                                         {{"head", "head"}},
                                         {{"back", "back"}}};
    return pieces[int(kind)];
}

void MeshPartsChanger::ChangeEquipment(Ref<SkeletonAnimation> skeleton, OutfitPart kind, std::string_view atlas) {
    SkeletonState* state = skeleton ? skeleton->State() : nullptr;
    if (!state || atlas.empty()) return;
    bool nothing = atlas.starts_with("Empty") || atlas == "WingCostume_Blink";  // these names mean: wear nothing here
    for (auto& [slot, picture] : ClothingSlotsOf(kind))
        if (int at = state->data->FindSlot(slot); at >= 0)
            state->SetSlotSprite(at, nothing ? Sprite() : Figures::Dress(picture, atlas));
}

void SkinMerge::Choose(int place) {
    constexpr int woman = 1;
    constexpr std::size_t ofMan = 0, ofWoman = 4;  // where the upper part of each one's costume is; the lower follows
    std::size_t upper = place == woman ? ofWoman : ofMan;
    CostumPart1 = Of(CostumCharacterSelect[upper]);
    CostumPart2 = Of(CostumCharacterSelect[upper + 1]);
}

bool SkinMerge::CoversWholeBody(std::string_view upperCostume, int gender) {
    for (const char* both : {"SwimSuit", "UniqueSwimSuit", "Angel"})
        if (upperCostume == both) return true;
    return gender == 1 && (upperCostume == "Party" || upperCostume == "Hanbok2");
}

void SkinMerge::SetSkin(Ref<SkeletonAnimation> skeleton, const std::string& upper, const std::string& lower) {
    auto wear = [&](const std::string& costume, OutfitPart first, OutfitPart second) {
        if (!IsCostume(costume)) return;
        MeshPartsChanger::ChangeEquipment(skeleton, first, costume);
        MeshPartsChanger::ChangeEquipment(skeleton, second, costume);
    };
    wear(upper, OutfitPart::Shirt, OutfitPart::Gloves);
    wear(lower, OutfitPart::Short, OutfitPart::Boots);
}
