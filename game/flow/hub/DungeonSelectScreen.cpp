#include "game/flow/hub/DungeonSelectScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/Landmarks.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DungeonSelectScreen, ActiveScreen, dungeonButtons, titleText, contentsText)
CALLS(DungeonSelectScreen, OnClickDungeonButton, OnCloseClick)

static const bool entranceRegistered = PanelEntrances::Add(
    {.panels = {"DungeonSelectPanel"}, .told = [] {
         if (auto screen = UIScreenManager::Instance()->Open<DungeonSelectScreen>("DungeonSelectPanel"))
             screen->SetButtonIndex({0, 1, 3, 4});  // without the adventure, which the world map's button leads to
     }});

void DungeonSelectScreen::SetButtonIndex(const std::vector<int>& indexes) {
    for (auto& button : dungeonButtons) button->SetActive(false);
    for (int index : indexes)
        if (index >= 0 && index < dungeonButtons.Count()) dungeonButtons[index]->SetActive(true);
    constexpr float widthForTwo = 572, widthForMore = 1040;
    Ref<Node> frame = node->Child(0);
    frame->SetSize({indexes.size() == 2 ? widthForTwo : widthForMore, frame->Size().y});
}

void DungeonSelectScreen::OnClickDungeonButton(int type) {
    SoundManager::PlaySFX("ButtonTap");
    Enter(DungeonType(type));
}

static void GoToTempleHall() {
    constexpr int firstChannel = 1;  // the hall is the same for all channels
    constexpr bool toTempleHall = true;
    HubChannels::Move(firstChannel, toTempleHall);
}

// Why a player whose party has other members can't go there now; null: he can.
static const char* WhyPartyMayNotEnter(DungeonSelectScreen::DungeonType type, bool isPartyForTemple) {
    using enum DungeonSelectScreen::DungeonType;
    if (type == DAILYDUNGEON && isPartyForTemple) return "Invalid party type.";
    const bool isForOne = type == CHAOSGATE || type == EQUIPMENT;
    return isForOne ? "It's a dungeon that can't be carried out in a party state." : nullptr;
}

bool DungeonSelectScreen::Enter(DungeonType type) {
    using enum DungeonType;
    const bool inCompany = PartyLink::memberCount() > 1;
    const bool isPartyForTemple = PartyLink::partyDungeonType == PartyLink::cooperative;
    const char* refusal = inCompany ? WhyPartyMayNotEnter(type, isPartyForTemple) : nullptr;
    if (refusal) {
        DynamicErrorScreen::Say(refusal);
        return false;
    }
    switch (type) {
        case CHAOSGATE:
            return PanelEntrances::Press("ChaosGateStartPanel");
        case ADVENTURE:
            return GoTo(Landmark::WorldMap);
        case DAILYDUNGEON:
            return PanelEntrances::Press("DailyDungeonStartPanel");
        case EQUIPMENT:
            return PanelEntrances::Press("EquipmentDungeonStartPanel");
        case COOPERATION:
            if (inCompany && !isPartyForTemple)
                GoToTempleHall();  // this itself asks the player what happens to his party
            else
                DynamicYesNoConfirmationScreen::Ask("Do you wish to move to cooperative lobby?", GoToTempleHall);
            return true;
        case NONE:
            return false;
    }
    return false;
}

void DungeonSelectScreen::OnCloseClick() {
    OnBack();
    SoundManager::PlaySFX("ButtonTap");
}
