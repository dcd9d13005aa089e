#include "game/core/figure/SkinMerge.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/flow/select/CharacterLook.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/equipment/WornLook.h"

using namespace GameInformation;

static void CopyStats() {
    const std::size_t place = CharacterPlayer == 0 ? 0 : 1;
    CharSelAtk[place] = std::round((AttackMin + AttackMax) / 2);
    CharSelDef[place] = Defense;
    CharSelHp[place] = MaxHp;
    CharSelMp[place] = RoundToInt(MaxMp);
    CharSelCrit[place] = CriticalRate;
}

static void CopyClothes(CharacterLook& look) {
    constexpr bool ofOtherPlayer = false;
    Outfit worn = WornOutfit(ofOtherPlayer);
    look.shirt = worn.shirt;
    look.shorts = worn.shorts;
    look.gloves = worn.gloves;
    look.boots = worn.boots;
    look.head = worn.head;
    look.back = worn.back;
    look.bootsEffect = worn.bootsEffect;
    const std::size_t upper = std::size_t(look.upperCostume);
    SkinMerge::CostumCharacterSelect[upper] = worn.upperCostume;
    SkinMerge::CostumCharacterSelect[upper + 1] = worn.lowerCostume;
}

static void CopySwords(CharacterLook& look) {
    auto& store = EquipmentDataHandlerVer2::Instance();
    if (Thing sword = store.weaponSlot.Worn()) look.sword = sword.Name();
    look.costumeSword = store.weaponCostumeSlot.Worn().Name();
}

void CharacterLook::UpdateFromPlayer() {
    CopyStats();
    CharacterLook& look = CharacterLook::Of(CharacterPlayer);
    const std::string name = look.name;
    look.Reset();  // clears the name, too
    look.name = name;
    look.level = PlayerLevel;
    CopyClothes(look);
    CopySwords(look);
}
