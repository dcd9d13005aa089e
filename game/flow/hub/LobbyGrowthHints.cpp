#include "game/flow/hub/LobbyGrowthHints.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Companions.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/people/MoveMentScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"
#include "game/ui/widgets/SmallWidgets.h"

FIELDS(LobbyGrowthHints, Component, growupButton, buttonIconEffect, growupListIcon, rotateSpeed)
CALLS(LobbyGrowthHints, OnGrowupButtonClick, OnGrowupChildButtonClick)

// --- What can be improved, and how

static std::set<std::string> OpenBenches() {  // the smith's panels that can improve something the player owns
    std::set<std::string> open;
    for (int bag : {ItemSlot::Weapon, ItemSlot::Armor, ItemSlot::Accessory})
        for (auto& thing : InventoryDataHandler::Instance().Things(bag)) {
            auto panels = ThingWork::PanelsForNextWork(thing);
            // Until the thing has been reforged, the ascension panel does not list it.
            bool isReforgedFirst = panels.Contains("BlacksmithReforgePanel");
            if (isReforgedFirst) std::erase(panels, "BlacksmithAscensionPanel");
            open.insert(panels.begin(), panels.end());
        }
    return open;
}

template <class Test>
static bool AnyCompanionPasses(Test test) {
    for (auto& pet : PetInventoryDataHandler::Instance().petInventorySlotArray)
        if (pet->petSlotState == PetItem::SlotState::FULL && test(*pet)) return true;
    return false;
}

static bool CanEvolve(const PetItem& pet) {
    using enum PetItem::PetGrade;
    if (pet.petStrengthenLevel < pet.petMaxStrengthenLevel) return false;
    if (pet.petGrade == ONESTAR) return true;
    if (pet.petGrade == SIXSTAR) return false;
    return GameDictionary::FindEvolution(pet.petName);
}

constexpr int meteorite = 360;
struct Needed {
    int material, count;
};
struct AccessoryRecipe {
    Needed needed[4];
    int meteorites;
};
constexpr AccessoryRecipe accessoryRecipes[] = {{{{357, 21}, {358, 21}, {359, 21}}, 4},
                                                {{{559, 6}, {560, 5}, {561, 4}}, 51},
                                                {{{656, 11}, {657, 11}, {658, 11}, {659, 6}}, 0}};

// Returns the size of the largest stack of each material; of meteorites that of the last stack.
static std::map<int, int> MaterialStacks() {
    std::map<int, int> stacks;
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot) {
        if (material->slotState != MaterialItem::SlotState::FULL) continue;
        int& count = stacks[material->material_EquipmentID];
        const bool isMeteorite = material->material_EquipmentID == meteorite;
        count = isMeteorite ? material->materialCount : std::max(count, material->materialCount);
    }
    return stacks;
}

static bool CanMakeAccessory() {
    std::map<int, int> stacks = MaterialStacks();
    auto isEnough = [&stacks](const Needed& needed) { return stacks[needed.material] >= needed.count; };
    return std::ranges::any_of(accessoryRecipes, [&](const AccessoryRecipe& recipe) {
        return stacks[meteorite] >= recipe.meteorites && std::ranges::all_of(recipe.needed, isEnough);
    });
}

// --- The list of hints

namespace {
struct Hint {
    std::vector<std::string> panels;  // opened in this order...
    const char* panel = nullptr;      // ...then this one runs `operation`
    const char* operation = nullptr;
    int argument = -1;
    bool (*applies)() = nullptr;  // nullptr: the hint is shown if the last panel can improve something the player owns
};
const Hint hints[] = {
    {{"BlacksmithUpgradeEquipmentPanel"}, "BlacksmithUpgradeEquipmentPanel", "SetBackground"},
    {{"InventorySystemPanel", "BlacksmithAdvancePanel"}},
    {{"BlacksmithFusionSystemPanel"}, "BlacksmithFusionSystemPanel", "SetBackground"},
    {{"BlacksmithReforgePanel"}, "BlacksmithReforgePanel", "SetBackground"},
    {{"BlacksmithTranscendencePanel"}, "BlacksmithTranscendencePanel", "SetBackground"},
    {{"BlacksmithAscensionPanel"}, "BlacksmithAscensionPanel", "SetBackground"},
    {{"CompanionDetailPanel", "CompanionInventoryPanel"},
     "CompanionInventoryPanel",
     "ShowNomination",
     0,
     [] { return AnyCompanionPasses([](auto& pet) { return pet.petStrengthenLevel < pet.petMaxStrengthenLevel; }); }},
    {{"CompanionDetailPanel", "CompanionInventoryPanel"},
     "CompanionInventoryPanel",
     "ShowNomination",
     1,
     [] { return AnyCompanionPasses(CanEvolve); }},
    {{"InventorySystemPanel", "BlacksmithAccessoryFabricationPanel"},
     "InventorySystemPanel",
     "OnAccessoryTabButtonClick",
     -1,
     CanMakeAccessory},
    {{"InventorySystemPanel", "BlacksmithAccessoryUpgrade"}, "InventorySystemPanel", "OnAccessoryTabButtonClick"},
    {{"InventorySystemPanel", "BlacksmithAccessoryEvolution"}, "InventorySystemPanel", "OnAccessoryTabButtonClick"}};
}  // namespace

void LobbyGrowthHints::OnFirstFrame() {
    closedX = growupListIcon->AnchoredPosition().x;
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
    bool hasHints = false;
    const auto benches = OpenBenches();
    for (int i = 0; i < int(std::size(hints)); i++) {
        const Hint& hint = hints[i];
        const bool applies = hint.applies ? hint.applies() : benches.contains(hint.panels.back());
        const bool isShown = applies && !tapped.contains(i);
        growupListIcon->Child(i)->SetActive(isShown);
        if (isShown) hasHints = true;
    }
    growupButton->SetActive(hasHints);
    if (!hasHints && isGrowupAnim) Slide(false);
}
void LobbyGrowthHints::GrowUpActive() {
    if (auto hud = UIScreenManager::Instance()->GetActiveScreen("LobbyHUDPanel"))
        if (auto growth = hud->node->Get<LobbyGrowthHints>()) growth->CheckGrowupIcon();
    LobbyBadges::CheckAlarm();
    LobbyBadges::InitAlarm();
}

void LobbyGrowthHints::OnGrowupButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!isGrowupAnim) {
        node->Get<LobbyHUDScreen>()->OnHUDCloseButtonClick();  // folds the village's menus
        MoveMentScreen::FoldIfOpen();
    }
    Slide(!isGrowupAnim);
}
void LobbyGrowthHints::Slide(bool opens) {
    isGrowupAnim = opens;
    if (auto shade = node->Find("GrowupShade")) shade->SetActive(opens);
    memuCo.Stop();
    memuCo = StartTask(GrowupAnim());
}

Task LobbyGrowthHints::GrowupAnim() {
    constexpr float unitsPerFrame = 97, openX = -10;
    float x = growupListIcon->AnchoredPosition().x;
    while (x >= openX && x <= closedX) {
        x += isGrowupAnim ? -unitsPerFrame : unitsPerFrame;  // it opens to the left
        growupListIcon->SetAnchoredPosition({std::clamp(x, openX, closedX), 0});
        if (x < openX) growupOpen = true;
        if (x > closedX) growupOpen = false;
        co_await NextFrame();
    }
}

static bool RunOperation(const Hint& hint) {  // false: the panel is not open
    auto screens = UIScreenManager::Instance();
    if (!hint.panel) return true;
    if (hint.argument < 0) return screens->CallScreen(hint.panel, hint.operation);
    return screens->CallScreen(hint.panel, hint.operation, {hint.argument});
}

void LobbyGrowthHints::OnGrowupChildButtonClick(int index) {
    const Hint& hint = hints[index - 1];
    auto load = [] {
        return InventoryDataHandler::Instance().LoadInventoryData(InventoryDataHandler::everything |
                                                                  InventoryDataHandler::companions);
    };
    PanelEntrances::Enter({.panels = hint.panels, .load = load}, [this, &hint, index] {
        if (!RunOperation(hint)) return;
        tapped.insert(index - 1);
        SoundManager::StopNPCSFX();  // the smith only greets those who come to him
        Update();
    });
}
