// To another channel, and what a party has to do with leaving a place.
#include "engine/ui/Controls.h"
#include "game/core/runtime/Endings.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/Doors.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using namespace GameInformation;

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

// A door that one can only take alone asks before it shows where it leads. What is chosen there is not asked about
// again, but for a party that one has joined meanwhile.
static std::string leaves;
static const bool leavesEnds = EndsWithCharacter(leaves);  // the next one's may bear the same number
static bool HasAgreed() {
    return PartyID == leaves && (Manager().IsVisible("ChannelSelectPanel") || Manager().IsVisible("PortalPanel"));
}

void PartyManager::ShowCheckPartyLeave(std::function<void()> then) {
    if (PartyLink::memberCount() < 2 || HasAgreed()) return void(Instance().EmitLeaveParty(std::move(then)));
    Question::Ask(PartyOrders::costsParty, [then = std::move(then)] { Instance().EmitLeaveParty(then); });
}

static const bool answered = [] {
    Question::Yes(&Question::isChannelChange, [](Question& question) {
        auto go = [together = question.toCooperativeLobby] { Question::ChangeChannel(together); };
        PartyManager::IsMember() ? PartyManager::ShowCheckPartyLeave(go) : go();
    });
    Question::Yes(&Question::isPartyLeave, [](Question&) { PartyManager::Instance().EmitLeaveParty(); });
    Question::Yes(&Question::isBossLeave, [](Question&) {
        if (PartyManager::IsMember() && !PartyManager::Instance().EmitLeaveParty()) return;
        Manager().Tell("BossRaidMatchingPanel", "OnBackEvent");
    });
    Question::Yes(&Question::isPartyMine, [](Question&) {
        leaves = PartyID;
        Manager().Show("PortalPanel");
    });
    Question::No(&Question::isPartyMine, [](Question&) {
        if (auto hud = Manager().Open<LobbyHUDScreen>("LobbyHUDPanel"))
            hud->hudContainer->SetActive(hud->showHUDToggle->isOn);
    });
    return Question::Yes(&Question::IsPartyChannel, [](Question&) {
        leaves = PartyID;
        Doors::Press("ChannelSelectPanel");
    });
}();

// --- Another channel

// The village has one for the dungeon that is played together, the same for all servers.
void Question::ChangeChannel(bool together) {
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    if (!together) HubChannels::Choose(ChannelNumber);
    GameInformation::toCooperativeLobby = together;
    Ways::To(SceneName == "Mine" && !together ? "Mine" : "Lobby");
}

// --- A member of the party

static void AskAbout(Question& question, int member, std::string_view what,
                     void (PartyManager::*then)(const std::string&)) {
    std::string name = partyMembersName[member];
    question.nPartymemberIndex = member, question.strPartyMemberName = name;
    question.InitializeMessage(name + " " + Localization::Localize(what));
    question.YesButton()->onClick.Clear();
    question.YesButton()->onClick.Add([&question, name, then] {
        (PartyManager::Instance().*then)(name);
        question.OnBack();
    });
}
void Question::PartyMemberFire(int nIndex) { AskAbout(*this, nIndex, "is fire?", &PartyManager::EmitKickMember); }
void Question::PartyMemberAssign(int nIndex) { AskAbout(*this, nIndex, "is Assign?", &PartyManager::EmitMandate); }
