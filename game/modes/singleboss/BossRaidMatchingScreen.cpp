// A team's waiting room. Once its leader starts, each game counts down for itself.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossRaidMatchingScreen : public BenchScreen {
public:
    Ref<Rows> slots;
    Ref<Text> title, note;
    Ref<Button> startButton;

    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
    void OnBackEvent();
    void OnQuit() override { RaidTeam::Leave(); }
    void InviteButtonClick();
    void OnReadyButtonClick() { RaidTeam::Start(); }

private:
    void OnExileButtonClick(const std::string& name);
    void WatchLeader();
    Task CountDown(std::string roomName);
    bool counts = false;
    double leaderGone = 0;  // since when, on the real clock; 0: there is one
};
FIELDS(BossRaidMatchingScreen, BenchScreen, slots, title, note, startButton)
CALLS(BossRaidMatchingScreen, OnBackEvent, InviteButtonClick, OnReadyButtonClick)

void BossRaidMatchingScreen::Redraw() {
    List<TeamMemberData> all = teamMembers;
    while (all.Count() < RaidTeam::most) all.Add({});
    title->text = BossTeamData ? BossTeamData->TitleName : "";
    startButton->node->SetActive(RaidTeam::Leads() && !counts);
    auto* leader = RaidTeam::Leader();
    std::string leads = leader ? leader->name : RaidTeam::Leads() ? FinalUsername : "";
    slots->Show(all, [this, leads](ListRow& row, const TeamMemberData& member) {
        bool free = member.name.empty();
        row.Say("Name", member.name), row.Say("Level", free ? "" : Format("LV {0}", member.level));
        row.Show("Leader", !free && member.name == leads);
        row.Show("Ban", !free && RaidTeam::Leads() && member.name != FinalUsername);
        row.Show("Plus", free && RaidTeam::Leads());
        row.OnTap("Ban", [this, name = member.name] { OnExileButtonClick(name); });
        row.OnTap("Plus", [this] { InviteButtonClick(); });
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
    if (counts || BossteamState == TeamState::NO) return;
    auto* leader = RaidTeam::Leader();
    if (BossteamState == TeamState::START || (leader && RaidTeam::StateOf(*leader) == TeamState::START))
        return void(StartTask(CountDown(RaidTeam::Room())));
    if (!RoomClient::Game().GetRoom()) return;  // it is this one that has lost the line
    WatchLeader();
    for (auto& member : teamMembers)
        if (member.name != FinalUsername && !RaidTeam::InRoom(member.name)) return RaidTeam::Forget(member.name);
}

// Whom the lead was handed to needs a moment to say so.
void BossRaidMatchingScreen::WatchLeader() {
    constexpr double patience = 2;
    if (RaidTeam::Leads() || RaidTeam::Leader()) {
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
    RaidTeam::Clear();
    SingleBoss::Go(roomName);
}
