// A team's waiting room. Once its leader starts, each game counts down for itself.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/window/TalkLines.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossRaidMatchingScreen : public BenchScreen, public RoomEvents {
public:
    Ref<Rows> slots;
    Ref<Text> title, note;
    Ref<Button> inviteButton, startButton;
    Ref<TalkLines> bossRaidChat;
    Ref<InputField> chatField;

    void OnCreated() override { RoomClient::Game().AddReceiver(this, this); }
    void OnPlayerLeft(const RoomPlayer& player) override;
    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
    void OnBackEvent();
    void OnQuit() override { RaidTeam::Leave(); }
    void InviteButtonClick();
    void OnReadyButtonClick() { RaidTeam::Start(); }
    void SendBossRaidMessage();

private:
    void OnExileButtonClick(const std::string& name);
    void OnInformation(const TeamMemberData& member);
    void ShowTalk();
    void WatchLeader();
    Task CountDown(std::string roomName);
    bool counts = false;
    double leaderGone = 0;  // since when, on the real clock; 0: there is one
    int heard = -1;         // of the talk
};
FIELDS(BossRaidMatchingScreen, BenchScreen, slots, title, note, inviteButton, startButton, bossRaidChat, chatField)
CALLS(BossRaidMatchingScreen, OnBackEvent, InviteButtonClick, OnReadyButtonClick, SendBossRaidMessage)

void BossRaidMatchingScreen::Redraw() {
    List<TeamMemberData> all = teamMembers;
    while (all.Count() < RaidTeam::most) all.Add({});
    title->text = BossTeamData ? BossTeamData->TitleName : "";
    for (auto& button : {inviteButton, startButton}) button->node->SetActive(RaidTeam::Leads() && !counts);
    auto* leader = RaidTeam::Leader();
    std::string leads = leader ? leader->name : RaidTeam::Leads() ? FinalUsername : "";
    slots->Show(all, [this, leads](ListRow& row, const TeamMemberData& member) {
        bool free = member.name.empty();
        row.Say("Name", member.name), row.Say("Level", free ? "" : Format("LV {0}", member.level));
        row.Show("Face", !free), row.Picture("Face", Sprites::Find("extrasbundle", std::to_string(member.gender)));
        row.Show("Leader", !free && member.name == leads);
        row.Show("Ban", !free && RaidTeam::Leads() && member.name != FinalUsername);
        row.Show("Plus", free && RaidTeam::Leads());
        row.OnTap("Ban", [this, name = member.name] { OnExileButtonClick(name); });
        row.OnTap("Plus", [this] { InviteButtonClick(); });
        row.Show("Info", !free && member.name != FinalUsername);
        row.OnTap("Info", [this, member] { OnInformation(member); });
    });
}

void BossRaidMatchingScreen::InviteButtonClick() {
    if (!counts) UIScreenManager::Instance()->Show("BossInvitePanel");
}

void BossRaidMatchingScreen::OnExileButtonClick(const std::string& name) {
    if (counts) return;
    if (!RaidTeam::Leads()) return void(DynamicErrorScreen::Say("You have not power"));
    RaidTeam::Ban(name);
    DynamicErrorScreen::Say(Format(Localization::Localize("You have banned {0}."), name));
}

void BossRaidMatchingScreen::OnInformation(const TeamMemberData& member) {
    if (!counts) LobbyPlayerScreen::ViewInfo({std::to_string(member.r_id), std::to_string(member.gender), member.name});
}

// --- What they say: the village's talk, but only of the team

void BossRaidMatchingScreen::SendBossRaidMessage() {
    if (!chatField->text.empty() && ChatUI::Instance().Say(ChatUI::Normal, chatField->text)) chatField->SetText("");
}

void BossRaidMatchingScreen::ShowTalk() {
    auto& talk = ChatUI::Instance();
    if (std::exchange(heard, talk.changes) == talk.changes) return;
    std::deque<ChatMessage> ours;
    for (auto& line : talk.Lines(ChatUI::Normal))
        if (std::any_of(teamMembers.begin(), teamMembers.end(), [&](auto& one) { return one.name == line.Sender; }))
            ours.push_back(line);
    bossRaidChat->Show(ours, ChatUI::Draw);
}

// --- Leaving it

void BossRaidMatchingScreen::OnBack() {
    if (counts) return;
    auto question = DynamicYesNoConfirmationScreen::Ask("");
    if (!question) return;
    question->isBossLeave = true;
    question->InitializeMessage("Would you like to leave the Boss Attack Party?",
                                "(If there is a regular party, the regular party will be canceled.)");
}
void BossRaidMatchingScreen::OnBackEvent() {
    RaidTeam::Leave();
    OnBackAll();
}

// --- Those who have gone

void BossRaidMatchingScreen::OnFrame() {
    ShowTalk();
    if (counts || BossteamState == TeamState::NO) return;
    auto* leader = RaidTeam::Leader();
    if (BossteamState == TeamState::START || (leader && RaidTeam::StateOf(*leader) == TeamState::START))
        return void(StartTask(CountDown(RaidTeam::Room())));
    if (!RoomClient::Game().GetRoom()) return;  // it is this one that has lost the line
    WatchLeader();
    for (auto& member : teamMembers)
        if (member.name != FinalUsername && !RaidTeam::InRoom(member.name)) return RaidTeam::Forget(member.name);
}

// A game that stood still while the leader counted down hears of his start and of his leaving at once.
void BossRaidMatchingScreen::OnPlayerLeft(const RoomPlayer& player) {
    bool isOurs =
        std::any_of(teamMembers.begin(), teamMembers.end(), [&](auto& one) { return one.name == player.name; });
    if (!counts && isOurs && BossteamState == TeamState::Normal && RaidTeam::StateOf(player) == TeamState::START)
        StartTask(CountDown(RaidTeam::Room(&player)));
}

// Whom the lead was handed to needs a moment to say so, and so does a leader who counts somebody in. He does not if the
// team was full, or if another one had invited him.
void BossRaidMatchingScreen::WatchLeader() {
    auto* leader = RaidTeam::Leader();
    double patience = leader ? 5 : 2;
    if (RaidTeam::Leads() || (leader && RaidTeam::Told(*leader).names.Contains(FinalUsername))) {
        leaderGone = 0;
        return;
    }
    if (leaderGone == 0) leaderGone = Time::Real();
    if (Time::Real() - leaderGone < patience) return;
    OnBackEvent();
    DynamicErrorScreen::Say("The connection to the party master is unstable.");
}

Task BossRaidMatchingScreen::CountDown(std::string roomName) {
    counts = true, isOld = true;
    for (int left = 3; left > 0; left--) {
        note->text = Format(Localization::Localize("Start in {0} seconds"), left);
        co_await RealSeconds(1);
    }
    BossteamState = TeamState::NO;  // which nobody is told here: see OnPlayerLeft
    teamMembers.clear(), BossTeamData.reset(), BossTeamString.clear();
    SingleBoss::Go(roomName);
}
