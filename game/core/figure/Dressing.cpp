#include "engine/skeleton/Figures.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/figure/SkinMerge.h"

struct Piece {  // a slot of the figure, and the kind of picture it takes
    const char *slot, *picture;
};
static const List<Piece>& Pieces(DressKind kind) {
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

void MeshPartsChanger::ChangeEquipment(Ref<SkeletonAnimation> skeleton, DressKind kind, std::string_view atlas) {
    SkeletonState* state = skeleton ? skeleton->State() : nullptr;
    if (!state || atlas.empty()) return;
    bool nothing = atlas.starts_with("Empty") || atlas == "WingCostume_Blink";  // names for bare head and back
    for (auto& [slot, picture] : Pieces(kind))
        if (int at = state->data->FindSlot(slot); at >= 0)
            state->Repoint(at, nothing ? Sprite() : Figures::Dress(picture, atlas));
}

void SkinMerge::Choose(int place) {
    std::size_t first = place == 1 ? 4 : 0;
    auto word = [](const std::string& text) { return text.substr(0, text.find(' ')); };
    CostumPart1 = word(CostumCharacterSelect[first]), CostumPart2 = word(CostumCharacterSelect[first + 1]);
}

bool SkinMerge::SetSkin(Ref<SkeletonAnimation> skeleton, bool, bool) {
    for (std::string* part : {&CostumPart1, &CostumPart2})
        if (part->empty() || *part == "0") *part = "Armor1";
    if (!skeleton || !skeleton->State()) return false;
    if (CostumPart1 != "Armor1") {
        MeshPartsChanger::ChangeEquipment(skeleton, DressKind::Shirt, CostumPart1);
        MeshPartsChanger::ChangeEquipment(skeleton, DressKind::Gloves, CostumPart1);
    }
    if (CostumPart2 != "Armor1") {
        MeshPartsChanger::ChangeEquipment(skeleton, DressKind::Short, CostumPart2);
        MeshPartsChanger::ChangeEquipment(skeleton, DressKind::Boots, CostumPart2);
    }
    return true;
}
