#include "game/flow/hub/DungeonSelectScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/Doors.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DungeonSelectScreen, ActiveScreen, dungeonButtons, titleText, contentsText)
CALLS(DungeonSelectScreen, OnClickDungeonButton, OnCloseClick)

static const bool here =
    Doors::Add({.panels = {"DungeonSelectPanel"}, .told = [] {
                    if (auto screen = UIScreenManager::Instance()->Open<DungeonSelectScreen>("DungeonSelectPanel"))
                        screen->SetButtonIndex({0, 1, 3, 4});
                }});

void DungeonSelectScreen::SetButtonIndex(const std::vector<int>& indexes) {
    for (auto& button : dungeonButtons) button->SetActive(false);
    for (int index : indexes)
        if (index >= 0 && index < dungeonButtons.Count()) dungeonButtons[index]->SetActive(true);
    Ref<Node> frame = node->Child(0);
    frame->SetSize({indexes.size() == 2 ? 538.f : 820.f, frame->Size().y});
}

void DungeonSelectScreen::OnClickDungeonButton(int type) {
    using enum DungeonType;
    SoundManager::PlaySFX("ButtonTap");
    auto kind = DungeonType(type);
    bool inParty = PartyLink::partyState != PartyState::NONE, leads = PartyLink::partyState == PartyState::MASTER;
    if (kind == DAILYDUNGEON && leads && PartyLink::partyDungeonType == PartyLink::cooperative)
        return void(DynamicErrorScreen::Say("Invalid party type."));
    if (kind != NONE && kind != ADVENTURE && kind != DAILYDUNGEON && inParty)
        return void(DynamicErrorScreen::Say("It's a dungeon that can't be carried out in a party state."));
    switch (kind) {
        case CHAOSGATE:
            return LobbyHUDScreen::Refresh(&LobbyHUDScreen::OnChaosGateButtonClick);
        case ADVENTURE:
            return LobbyHUDScreen::Refresh(&LobbyHUDScreen::OnWorldMapButtonClick);
        case DAILYDUNGEON:
            return void(Doors::Press("DailyDungeonStartPanel"));
        case EQUIPMENT:
            if (GameInformation::TutorialDone()) Doors::Press("EquipmentDungeonStartPanel");
            return;
        case COOPERATION: {
            auto question = DynamicYesNoConfirmationScreen::Ask("Do you wish to move to cooperative lobby?");
            question->isChannelChange = question->toCooperativeLobby = true;
            DynamicYesNoConfirmationScreen::ChannelNumber = 1;
            return;
        }
        case NONE:
            return;
    }
}

void DungeonSelectScreen::OnCloseClick() {
    OnBack();
    SoundManager::PlaySFX("ButtonTap");
}
