#include "game/items/gems/GemStoneCreationScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/GemStone.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/SmithSlots.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GemStoneCreateSelectScreen, BenchScreen, fragmentSlots)
FIELDS(GemStoneCreationScreen, BenchScreen, headerLabel, gemStoneEndProductSprite, createButton, fragmentSlot,
       sandSlots, sandMarks)
CALLS(GemStoneCreationScreen, OnCreateButtonClick)

constexpr int fragmentsNeeded = 100, sandNeeded = 10;
constexpr const char* sands[] = {"Unrefined Sand", "Greater Sand", "Illustrious Sand"};
static InventoryDataHandler& Tables() { return InventoryDataHandler::Instance(); }

// The server lists gemstones in an order of its own, so only the name tells which one these fragments become.
static std::string GemstoneOf(int kind) {
    const std::string& fragment = Tables().availableGemStoneFragments[kind];
    return fragment.substr(0, fragment.rfind("Fragment")) + "Gemstone";
}

static void ShowFragments(MaterialItemSlot& cell, int kind) {
    cell.Need(ToIntOr0(Tables().availableGemStoneFragmentsID[kind]), Tables().availableGemStoneFragments[kind],
              fragmentsNeeded);
}

void GemStoneCreateSelectScreen::OnCreated() {
    for (int i = 0; i < fragmentSlots.Count(); i++)
        fragmentSlots[i]->SetClickEvent([this, i] {
            SoundManager::PlayButtonTapSFX();
            if (!fragmentSlots[i]->HasEnough()) return ShowMaterialSources(Tables().availableGemStoneFragments[i]);
            if (auto screen = UIScreenManager::Instance()->Show("GemStoneCreationPanel").As<GemStoneCreationScreen>())
                screen->kind = i;
        });
}

void GemStoneCreateSelectScreen::Redraw() {
    for (int i = 0; i < fragmentSlots.Count(); i++) {
        bool exists = i < Tables().availableGemStoneFragments.Count();
        fragmentSlots[i]->SetActive(exists);
        if (exists) ShowFragments(*fragmentSlots[i], i);
    }
}

void GemStoneCreationScreen::OnCreated() {
    for (int i = 0; i < sandSlots.Count(); i++)
        sandSlots[i]->SetClickEvent([this, i] {
            SoundManager::PlayButtonTapSFX();
            if (!sandSlots[i]->HasEnough()) return ShowMaterialSources(sands[i]);
            sand = i;
            needsRedraw = true;
        });
}

void GemStoneCreationScreen::Redraw() {
    const std::string gem = GemstoneOf(kind);
    headerLabel->text = Localization::Localize(gem);
    gemStoneEndProductSprite->sprite = Sprites::Find("materialbundle", gem);
    ShowFragments(*fragmentSlot, kind);
    for (int i = 0; i < sandSlots.Count(); i++) {
        sandSlots[i]->Need(GemCosts::MaterialIdOf(sands[i]), sands[i], sandNeeded);
        if (i == sand && !sandSlots[i]->HasEnough()) sand = -1;  // it has been used up
        sandMarks[i]->SetActive(i == sand);
    }
    bool isReady = sand >= 0 && fragmentSlot->HasEnough();
    createButton->sprite = Sprites::Find("renewuiresource", isReady ? "button_orange" : "button_grey");
}

void GemStoneCreationScreen::OnCreateButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (sand < 0)
        DynamicErrorScreen::Say("Please select a sand to use in Gemstone creation");
    else if (!fragmentSlot->HasEnough())
        DynamicErrorScreen::Say("Not enough material");
    else
        StartTask(Work(Create()));
}

void GemStoneCreationScreen::OnMessageClosed() { UIScreenManager::Instance()->ForceHide(ScreenName()); }

Task GemStoneCreationScreen::Create() {
    const std::string gem = GemstoneOf(kind);
    Answer answer = co_await ServerFunction::gemStone().Create_Gemstone(fragmentSlot->EquipmentId(),
                                                                        sandSlots[sand]->EquipmentId());
    if (!answer) co_return;
    for (const char* panel : {"GemStoneCreationPanel", "GemStoneCreateSelectPanel"})
        UIScreenManager::Instance()->ForceHide(panel);
    for (auto& thing : Tables().Things(ItemSlot::Material))
        if (thing.Name() == gem)
            co_return void(CoroutineHandler::Instance()->RunCoroutine(ShowCraftResults({{thing.Name()}})));
}
