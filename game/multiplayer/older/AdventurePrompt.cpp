#include "game/multiplayer/older/AdventurePrompt.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(AdventurePrompt, Component)

static const char* const question = "DynamicYesNoConfirmationPanel";

void AdventurePrompt::LoadLevelConfirm() {
    UIScreenManager::Instance()->ForceHide("DynamicErrorPanel");
    for (auto* task : {"Offer", "TimeLimit"}) StopTasks(task);
    StartTask(Offer());
    StartTask(TimeLimit());
}
Task AdventurePrompt::Offer() {
    bool agrees = co_await DynamicYesNoConfirmationScreen::AskYesNo("Would you like to enter the adventure stage?");
    if (agrees)
        YesClick();
    else
        NoClick();
}
Task AdventurePrompt::TimeLimit() {
    co_await Seconds(7);
    NoClick();
}

void AdventurePrompt::SendToMembers(const std::string& call, const std::string& name) {
    RoomClient& room = RoomClient::Game();
    auto view = node->Get<NetworkView>();
    for (auto& player : room.Players())
        if (!player.isLocal && std::ranges::count(partyMembers, player.name, &Member::name))
            room.Call(view, call, player, name.empty() ? Values() : Values{name});
}

void AdventurePrompt::YesClick() {
    StopTasks("TimeLimit");
    nConfirmcount++;
    SendToMembers("IncreaseCount");
    StartTask(SelectDelay());
}

Task AdventurePrompt::SelectDelay() {
    constexpr int patience = 10;
    auto waits = DynamicYesNoConfirmationScreen::Ask("");
    for (auto& button : waits->node->GetAllInChildren<Button>()) button->node->SetActive(false);
    for (int second = 0; second < patience; second++) {
        if (!waits) co_return;
        waits->messageLabel->text =
            Format("{0}{1}\n{2}/{3}", Localization::Localize("Waiting for selection"), std::string(second % 3 + 1, '.'),
                   nConfirmcount + nNoCount + 1, partyMembers.Count() + 1);
        co_await Seconds(1);
    }
    ResetAndLobby();
}

void AdventurePrompt::NoClick() {
    SendToMembers("ResetAndLobby");
    SendToMembers("RefuseRPC", FinalUsername);
    ResetAndLobby();
    RefuseRPC(FinalUsername);
}
void AdventurePrompt::ResetAndLobby() {
    nConfirmcount = nNoCount = 0;
    for (auto* task : {"Offer", "TimeLimit"}) StopTasks(task);
    UIScreenManager::Instance()->ForceHide(question);
}
void AdventurePrompt::RefuseRPC(const std::string& name) {
    UIScreenManager::Instance()->ForceHide(question);
    DynamicErrorScreen::Say(Format(Localization::Localize("{0} declined adventure."), name));
    StopAllTasks();
}

void AdventurePrompt::LoadLoadingScene() {
    Character_Location = "World Map";
    ChangeStageAvail = std::min(ChangeStageAvail, GameManager::MAX_STAGENUM - 1);
    nConfirmcount = nNoCount = 0;
    Ways::To("WorldMap");
}
