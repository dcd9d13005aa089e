// To another channel, and what a party has to do with leaving a place.
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "game/core/records/ChannelInfo.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/Doors.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using namespace GameInformation;

void LeaveChannel(const std::string& next) {
    ChannelInfo{next}.Write();
    otherPlayerListing.clear(), otherPlayerListingName.clear();
}

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static const bool answered = [] {
    Question::Yes(&Question::isChannelChange, [](Question& question) {
        if (PartyManager::IsMember()) PartyManager::Instance().EmitLeaveParty([] {});  // as the player has been told
        Question::ChangeChannel(question.toCooperativeLobby);
    });
    Question::Yes(&Question::isPartyLeave, [](Question&) { PartyManager::Instance().EmitLeaveParty(); });
    Question::Yes(&Question::isBossLeave, [](Question&) {
        Manager().Tell("BossRaidMatchingPanel", "OnBackEvent");
        if (PartyManager::IsMember()) PartyManager::Instance().EmitLeaveParty();
    });
    Question::Yes(&Question::isPartyMine, [](Question&) { Manager().Show("PortalPanel"); });
    Question::No(&Question::isPartyMine, [](Question&) {
        if (auto hud = Manager().Open<LobbyHUDScreen>("LobbyHUDPanel"))
            hud->hudContainer->SetActive(hud->showHUDToggle->isOn);
    });
    return Question::Yes(&Question::IsPartyChannel, [](Question&) { Doors::Press("ChannelSelectPanel"); });
}();

// --- Another channel

// The hub has a channel of its own for the dungeon that is played together; each has its own talk.
static const char* ChannelKind(bool together) {
    if (SceneName == "Mine") {
        isMining = false, ToProduction = true;
        return Character_Location == "Jungle" ? "JungleChannel" : "MineChannel";
    }
    if (SceneName != "Lobby") {
        SceneName = "Lobby", ToLobby = true;
        return "Channel";
    }
    toCooperativeLobby = together;
    ChangeToScene(EToScene::LOBBY);
    return together ? "CooperationChannel" : "Channel";
}

void Question::ChangeChannel(bool together) {
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    ChannelNumber = std::max(1, ChannelNumber);  // the first, where none was chosen
    std::string channel = ChannelKind(together) + std::to_string(ChannelNumber);
    LeaveChannel(channel);
    std::string server = GameInformation::toCooperativeLobby ? "All" : Split(FirstChannel(), ':')[0];
    channelToConnect = currentChannel = server + ":" + channel;
    if (!GameInformation::toCooperativeLobby) GameInformation::ChannelNumber = ChannelNumber;
    RoomClient::Game().Leave();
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
