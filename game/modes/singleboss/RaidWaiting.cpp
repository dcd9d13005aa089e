// Watches the player's team while it waits in the village. When the leader starts, each member's game counts down by
// itself.
#include "engine/core/Time.h"
#include "game/core/state/Account.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr const char* panel = "BossRaidMatchingPanel";

class RaidWaiting : public Component, public RoomEventReceiver {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnPlayerLeft(const RoomPlayer& player) override;

private:
    void WatchLeader();
    Task CountDown(std::string roomName);
    double notListedSince = 0;  // since when no leader has this player in his team, on the real clock; 0: one has
};
FIELDS(RaidWaiting, Component)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

// Whether this leader has started the fight, and listed this player in his team by then. The fight's room opens to
// nobody else.
static bool HasStartedWithPlayer(const RoomPlayer& leader) {
    return RaidTeam::TeamStateOf(leader) == TeamState::START &&
           RaidTeam::PublishedTeam(leader).names.Contains(FinalUsername);
}

void RaidWaiting::OnCreated() {
    RaidTeam::secondsUntilStart = 0;
    RoomClient::Game().AddReceiver(this, this);
}

void RaidWaiting::OnFrame() {
    if (RaidTeam::secondsUntilStart || BossteamState == TeamState::NO) return;
    auto* leader = RaidTeam::Leader();
    if (BossteamState == TeamState::START || (leader && HasStartedWithPlayer(*leader)))
        return void(StartTask(CountDown(RaidTeam::Room())));
    if (!Screens().HasPanelInFront()) Screens().Show(panel);  // the team's panel comes back, whatever has closed it
    if (!RoomClient::Game().GetRoom()) return;                // this game itself has lost its connection
    WatchLeader();
    for (auto& member : teamMembers)  // only one a frame, as `Forget` changes the list
        if (member.name != FinalUsername && !RaidTeam::FindInRoom(member.name)) return RaidTeam::Forget(member.name);
}

// If this game stood still while the leader counted down, it hears of the start only when he leaves the room.
void RaidWaiting::OnPlayerLeft(const RoomPlayer& player) {
    bool isOurs =
        std::any_of(teamMembers.begin(), teamMembers.end(), [&](auto& member) { return member.name == player.name; });
    if (!RaidTeam::secondsUntilStart && isOurs && BossteamState == TeamState::Normal && HasStartedWithPlayer(player))
        StartTask(CountDown(RaidTeam::Room(&player)));
}

// Leaves the team if it has had no leader for 2 seconds, because a new leader needs a moment to announce himself, or if
// its leader has filled it with others. Also leaves it if its leader has not listed this player for 12 seconds, more
// than most gaps in a phone's line last: then somebody else had invited him.
void RaidWaiting::WatchLeader() {
    auto* leader = RaidTeam::Leader();
    const auto listedNames = leader ? RaidTeam::PublishedTeam(*leader).names : List<std::string>();
    if (RaidTeam::IsTeamLeader() || listedNames.Contains(FinalUsername)) {
        notListedSince = 0;
        return;
    }
    const bool mayStillBeListed = leader && listedNames.Count() < RaidTeam::most;
    const double patience = mayStillBeListed ? 12 : 2;
    if (notListedSince == 0) notListedSince = Time::RealSecondsSinceStart();
    if (Time::RealSecondsSinceStart() - notListedSince < patience) return;
    notListedSince = 0;
    RaidTeam::Leave();
    Screens().ForceHide(panel);
    DynamicErrorScreen::Say("The connection to the party master is unstable.");
}

Task RaidWaiting::CountDown(std::string roomName) {
    int leaderLevel = PlayerLevel;
    for (auto& member : teamMembers)
        if (member.name == SingleBoss::Members(roomName)[0]) leaderLevel = member.level;
    RaidTeam::secondsUntilStart = 3;
    if (!Screens().IsVisible(panel)) Screens().Show(panel);
    for (; RaidTeam::secondsUntilStart > 0; RaidTeam::secondsUntilStart--) {
        UIScreenManager::Redraw();
        co_await RealSeconds(1);
    }
    // changed only here: the other players' games must still read START, see OnPlayerLeft
    BossteamState = TeamState::NO;
    teamMembers.clear();
    BossTeamData.reset();
    BossTeamString.clear();
    SingleBoss::Go(roomName, leaderLevel);
}
