// The panel of a team that waits for its start. It stays open as long as the player belongs to the team.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/window/TalkLines.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossRaidMatchingScreen : public BenchScreen {
public:
    Ref<Rows> slots;
    Ref<Text> title, note;
    Ref<Button> inviteButton, startButton;
    Ref<TalkLines> bossRaidChat;
    Ref<InputField> chatField;

    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
    void OnBackEvent();
    void InviteButtonClick();
    void OnReadyButtonClick() { RaidTeam::Start(); }
    void SendBossRaidMessage();

private:
    void OnExileButtonClick(const std::string& name);
    void OnInformation(const TeamMemberData& member);
    void ShowMember(ListRow& row, const TeamMemberData& member);
    void ShowChat();
    int drawnChatChange = -1;  // `ChatUI::changes` when the chat was last drawn
    std::string shownLeader;   // name of the player whose row shows a crown
};
FIELDS(BossRaidMatchingScreen, BenchScreen, slots, title, note, inviteButton, startButton, bossRaidChat, chatField)
CALLS(BossRaidMatchingScreen, OnBackEvent, InviteButtonClick, OnReadyButtonClick, SendBossRaidMessage)

static std::string WhoLeads() {
    if (auto* leader = RaidTeam::Leader()) return leader->name;
    return RaidTeam::IsTeamLeader() ? FinalUsername : "";
}

void BossRaidMatchingScreen::OnFrame() {
    ShowChat();
    if (shownLeader != WhoLeads()) needsRedraw = true;  // after a leader has left, the next one is known a moment later
}

void BossRaidMatchingScreen::Redraw() {
    title->text = BossTeamData ? BossTeamData->TitleName : "";
    const bool isCountdownRunning = RaidTeam::secondsUntilStart != 0;
    for (auto& button : {inviteButton, startButton})
        button->node->SetActive(RaidTeam::IsTeamLeader() && !isCountdownRunning);
    if (isCountdownRunning)
        note->text = Format(Localization::Localize("Start in {0} seconds"), RaidTeam::secondsUntilStart);
    shownLeader = WhoLeads();
    List<TeamMemberData> places = teamMembers;
    while (places.Count() < RaidTeam::most) places.Add({});  // free ones
    slots->Show(places, [this](ListRow& row, const TeamMemberData& member) { ShowMember(row, member); });
}

void BossRaidMatchingScreen::ShowMember(ListRow& row, const TeamMemberData& member) {
    const bool isFree = member.name.empty(), isOther = !isFree && member.name != FinalUsername;
    row.Say("Name", member.name);
    row.Say("Level", isFree ? "" : Localization::Level(member.level));
    row.Show("Face", !isFree);
    row.Picture("Face", Outfit::PortraitOf(member.name, member.gender));
    row.Show("Leader", !isFree && member.name == shownLeader);
    row.Show("Ban", isOther && RaidTeam::IsTeamLeader());
    row.OnTap("Ban", [this, name = member.name] { OnExileButtonClick(name); });
    row.Show("Plus", isFree && RaidTeam::IsTeamLeader());
    row.OnTap("Plus", [this] { InviteButtonClick(); });
    row.Show("Info", isOther);
    row.OnTap("Info", [this, member] { OnInformation(member); });
}

void BossRaidMatchingScreen::InviteButtonClick() {
    if (!RaidTeam::secondsUntilStart) UIScreenManager::Instance()->Show("BossInvitePanel");
}

void BossRaidMatchingScreen::OnExileButtonClick(const std::string& name) {
    if (RaidTeam::secondsUntilStart) return;
    if (!RaidTeam::IsTeamLeader()) return void(DynamicErrorScreen::Say("You have not power"));
    RaidTeam::Ban(name);
    DynamicErrorScreen::Say(Format(Localization::Localize("You have banned {0}."), name));
}

void BossRaidMatchingScreen::OnInformation(const TeamMemberData& member) {
    if (!RaidTeam::secondsUntilStart)
        LobbyPlayerScreen::ViewInfo({std::to_string(member.r_id), std::to_string(member.gender), member.name});
}

// --- The team's chat: what its members have said in the village's chat since they joined

void BossRaidMatchingScreen::SendBossRaidMessage() {
    if (!ChatUI::Instance().Say(ChatUI::Normal, chatField->text)) return;
    chatField->SetText("");
    bossRaidChat->ScrollToEnd();
}

void BossRaidMatchingScreen::ShowChat() {
    auto& chat = ChatUI::Instance();
    const auto lines = chat.Lines(ChatUI::Normal);
    auto& lastLines = RaidTeam::lastLineBeforeJoining;  // what members said before is no talk of the team
    for (auto& member : teamMembers) lastLines.try_emplace(member.name, lines.empty() ? 0 : lines.back().number);
    if (drawnChatChange == chat.changes) return;
    drawnChatChange = chat.changes;
    std::deque<ChatMessage> teamLines;
    for (auto& line : lines) {
        auto lastLine = lastLines.find(line.Sender);
        if (lastLine != lastLines.end() && line.number > lastLine->second) teamLines.push_back(line);
    }
    bossRaidChat->Show(teamLines, ChatUI::Draw);
}

// --- Leaving the team

void BossRaidMatchingScreen::OnBack() {
    if (RaidTeam::secondsUntilStart) return;
    auto question = DynamicYesNoConfirmationScreen::Ask("", [self = Ref(this)] {
        if (PartyManager::IsInParty() && !PartyManager::Instance().EmitLeaveParty()) return;
        if (self) self->OnBackEvent();
    });
    if (!question) return;
    question->InitializeMessage("Would you like to leave the Boss Attack Party?",
                                "(If there is a regular party, the regular party will be canceled.)");
}
void BossRaidMatchingScreen::OnBackEvent() {
    RaidTeam::Leave();
    OnBackAll();
}
