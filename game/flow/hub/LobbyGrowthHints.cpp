#include "game/flow/hub/LobbyGrowthHints.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Companions.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/Doors.h"
#include "game/ui/UIScreenManager.h"
#include "game/ui/widgets/SmallWidgets.h"

FIELDS(LobbyGrowthHints, Component, growupButton, buttonIconEffect, growupListIcon, rotateSpeed)
CALLS(LobbyGrowthHints, OnGrowupButtonClick, OnGrowupChildButtonClick)

// --- Whether something in the bags, or worn, can be improved in one way

template <class Test>
static bool AnyPiece(Test test) {
    auto& bags = InventoryDataHandler::Instance();
    for (auto& weapon : bags.weaponInventorySlot)
        if (weapon->slotState == WeaponItem::SlotState::FULL && test(*weapon)) return true;
    for (auto& piece : bags.armorInventorySlot)
        if (piece->slotState == ArmorItem::SlotState::FULL && test(*piece)) return true;
    auto& worn = EquipmentDataHandlerVer2::Instance();
    for (const EquipmentItem* piece : {static_cast<const EquipmentItem*>(&*worn.weaponSlot.weaponItemData),
                                       static_cast<const EquipmentItem*>(&*worn.shirtSlot.shirtItemData),
                                       static_cast<const EquipmentItem*>(&*worn.pantsSlot.pantsItemData),
                                       static_cast<const EquipmentItem*>(&*worn.gauntletSlot.gauntletItemData),
                                       static_cast<const EquipmentItem*>(&*worn.shoesSlot.shoesItemData)})
        if (!piece->itemName.empty() && test(*piece)) return true;
    return false;
}

static bool AnyAccessory(bool atItsHighest) {
    auto is = [&](const AccessoryItem& item) {
        return !item.ItemName.empty() && (item.ItemUpgradeLevel >= item.itemMaxUpgradeLevel) == atItsHighest;
    };
    for (auto& item : InventoryDataHandler::Instance().accessoryItemSlot)
        if (item->slotState == AccessoryItem::SlotState::FULL && is(*item)) return true;
    auto& worn = EquipmentDataHandlerVer2::Instance();
    return is(*worn.necklaceSlot.necklaceData) || is(*worn.ring1Slot.ring1Data) || is(*worn.ring2Slot.ring2Data);
}

template <class Test>
static bool AnyCompanion(Test test) {
    for (auto& pet : PetInventoryDataHandler::Instance().petInventorySlotArray)
        if (pet->petSlotState == PetItem::SlotState::FULL && test(*pet)) return true;
    return false;
}

static bool CanEvolve(const PetItem& pet) {
    using enum PetItem::PetGrade;
    if (pet.petStrengthenLevel < pet.petMaxStrengthenLevel) return false;
    if (pet.petGrade == ONESTAR || pet.petGrade == SIXSTAR) return pet.petGrade == ONESTAR;
    return GameDictionary::FindEvolution(pet.petName);
}

static bool CanMakeAccessory() {
    constexpr int meteorite = 360;
    struct Needed {
        int kind, count;
    };
    struct Recipe {
        Needed needed[4];
        int meteorites;
    };
    static constexpr Recipe recipes[] = {{{{357, 21}, {358, 21}, {359, 21}}, 4},
                                         {{{559, 6}, {560, 5}, {561, 4}}, 51},
                                         {{{656, 11}, {657, 11}, {658, 11}, {659, 6}}, 0}};
    std::map<int, int> largest;  // stack of each material
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->slotState == MaterialItem::SlotState::FULL) {
            int& count = largest[material->material_EquipmentID];
            count = material->material_EquipmentID == meteorite ? material->materialCount
                                                                : std::max(count, material->materialCount);
        }
    return std::ranges::any_of(recipes, [&](const Recipe& recipe) {
        return largest[meteorite] >= recipe.meteorites &&
               std::ranges::all_of(recipe.needed, [&](const Needed& one) { return largest[one.kind] >= one.count; });
    });
}

// --- The entries

namespace {
constexpr int lastPlain = 70, firstTier = 75, lastTier = 114;

struct Hint {
    bool (*applies)();
    std::vector<std::string> panels;  // opened in this order...
    const char* panel = nullptr;      // ...then this one does something
    const char* operation = nullptr;
    int argument = -1;
};
const Hint hints[] = {
    {[] {
         return AnyPiece([](const EquipmentItem& piece) {
             return piece.itemLevel <= lastPlain && piece.itemGrade != ItemGrade::SEVENSTAR &&
                    piece.itemUpgradeLevel < piece.itemMaxUpgradeLevel;
         });
     },
     {"BlacksmithUpgradeEquipmentPanel"},
     "BlacksmithUpgradeEquipmentPanel",
     "SetBackground"},
    {[] {
         return AnyPiece([](const EquipmentItem& piece) {
             return piece.itemLevel <= lastPlain && piece.itemGrade <= ItemGrade::FIVESTAR &&
                    piece.itemUpgradeLevel >= piece.itemMaxUpgradeLevel;
         });
     },
     {"InventorySystemPanel", "BlacksmithAdvancePanel"}},
    {[] { return AnyPiece([](const EquipmentItem& piece) { return piece.itemLevel < lastPlain; }); },
     {"BlacksmithFusionSystemPanel"},
     "BlacksmithFusionSystemPanel",
     "SetBackground"},
    {[] {
         return AnyPiece([](const EquipmentItem& piece) {
             return piece.itemLevel >= firstTier && !piece.displayType && piece.currentExp < piece.requiredExp;
         });
     },
     {"BlacksmithReforgePanel"},
     "BlacksmithReforgePanel",
     "SetBackground"},
    {[] {
         return AnyPiece([](const EquipmentItem& piece) {
             return piece.itemLevel >= firstTier && !piece.displayType && piece.currentExp >= piece.requiredExp &&
                    piece.itemUpgradeLevel < piece.itemMaxUpgradeLevel;
         });
     },
     {"BlacksmithTranscendencePanel"},
     "BlacksmithTranscendencePanel",
     "SetBackground"},
    {[] {
         return AnyPiece([](const EquipmentItem& piece) {
             if (piece.itemUpgradeLevel < piece.itemMaxUpgradeLevel) return false;
             if (piece.itemLevel == lastPlain) return piece.itemGrade >= ItemGrade::SIXSTAR;
             return piece.itemLevel >= firstTier && piece.itemLevel <= lastTier &&
                    piece.currentExp >= piece.requiredExp;
         });
     },
     {"BlacksmithAscensionPanel"},
     "BlacksmithAscensionPanel",
     "SetBackground"},
    {[] { return AnyCompanion([](const PetItem& pet) { return pet.petStrengthenLevel < pet.petMaxStrengthenLevel; }); },
     {"CompanionDetailPanel", "CompanionInventoryPanel"},
     "CompanionInventoryPanel",
     "ShowNomination",
     0},
    {[] { return AnyCompanion(CanEvolve); },
     {"CompanionDetailPanel", "CompanionInventoryPanel"},
     "CompanionInventoryPanel",
     "ShowNomination",
     1},
    {CanMakeAccessory,
     {"InventorySystemPanel", "BlacksmithAccessoryFabricationPanel"},
     "InventorySystemPanel",
     "OnAccessoryTabButtonClick"},
    {[] { return AnyAccessory(false); },
     {"InventorySystemPanel", "BlacksmithAccessoryUpgrade"},
     "InventorySystemPanel",
     "OnAccessoryTabButtonClick"},
    {[] { return AnyAccessory(true); },
     {"InventorySystemPanel", "BlacksmithAccessoryEvolution"},
     "InventorySystemPanel",
     "OnAccessoryTabButtonClick"}};
}  // namespace

void LobbyGrowthHints::OnFirstFrame() {
    closed = growupListIcon->AnchoredPosition().x;
    AutoFade::growupOpen = [self = Ref(this)] { return self && self->growupOpen; };
    GrowUpActive();
}
void LobbyGrowthHints::OnFrame() {
    if (growupButton->Active())
        buttonIconEffect->SetLocalRotation(buttonIconEffect->LocalRotation() + Vec3{0, 0, float(rotateSpeed)});
}

void LobbyGrowthHints::CheckGrowupIcon() {
    tapped.clear();
    Update();
}
void LobbyGrowthHints::Update() {
    if (!GameInformation::TutorialDone()) return;
    bool any = false;
    for (int i = 0; i < int(std::size(hints)); i++) {
        bool shown = !tapped.contains(i) && hints[i].applies();
        growupListIcon->Child(i)->SetActive(shown);
        any |= shown;
    }
    growupButton->SetActive(any);
}
void LobbyGrowthHints::GrowUpActive() {
    if (auto hud = UIScreenManager::Instance()->GetActiveScreen("LobbyHUDPanel"))
        if (auto growth = hud->node->Get<LobbyGrowthHints>()) growth->CheckGrowupIcon();
    LobbyBadges::CheckAlarm();
    LobbyBadges::InitAlarm();
}

void LobbyGrowthHints::OnGrowupButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!isGrowupAnim) node->Get<LobbyHUDScreen>()->OnHUDCloseButtonClick();  // one would lie on the other
    Slide(!isGrowupAnim);
}
void LobbyGrowthHints::Slide(bool opens) {
    isGrowupAnim = opens;
    memuCo.Stop();
    memuCo = StartTask(GrowupAnim());
}

Task LobbyGrowthHints::GrowupAnim() {
    constexpr float speed = 97, open = -10;  // units a frame; where it ends
    for (float x = growupListIcon->AnchoredPosition().x; x >= open && x <= closed; co_await NextFrame()) {
        x += isGrowupAnim ? -speed : speed;
        growupListIcon->SetAnchoredPosition({std::clamp(x, open, closed), 0});
        if (x < open || x > closed) growupOpen = x < open;
    }
}

void LobbyGrowthHints::OnGrowupChildButtonClick(int index) {
    const Hint& hint = hints[index - 1];
    auto load = [] {
        return InventoryDataHandler::Instance().LoadInventoryData(InventoryDataHandler::everything |
                                                                  InventoryDataHandler::companions);
    };
    Doors::Enter({.panels = hint.panels, .load = load}, [this, &hint, index] {
        auto screens = UIScreenManager::Instance();
        if (hint.panel && !(hint.argument < 0 ? screens->Tell(hint.panel, hint.operation)
                                              : screens->Tell(hint.panel, hint.operation, {hint.argument})))
            return;
        tapped.insert(index - 1);
        SoundManager::StopNPCSFX();
        Update();
    });
}
