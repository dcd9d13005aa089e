// The teams that wait in this village for somebody to join them.
#include <optional>

#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"

class BossTeamList : public BenchScreen {
public:
    Ref<Rows> teams, members;
    Ref<Node> BossCard;  // fills the room below a single team
    void Redraw() override;
    void OnResetTeam() { Redraw(); }
    void OnParticipationButtonClick();

private:
    using Place = std::optional<RaidTeam::PublishedTeam>;  // without a value: free
    void ShowTeam(ListRow& row, const RaidTeam::PublishedTeam& team);
    static List<Place> PlacesOf(const RaidTeam::PublishedTeam& team);
    static void ShowMember(ListRow& row, const Place& place);
    static void ShowCompanion(ListRow& row, const std::string& cell, const std::string& description);
    std::string chosen;              // name of the chosen team's leader
    double nextJoinRequestTime = 0;  // when the player may ask again to join, on the real clock
};
FIELDS(BossTeamList, BenchScreen, teams, members, BossCard)
CALLS(BossTeamList, OnResetTeam, OnParticipationButtonClick)

static List<RaidTeam::PublishedTeam> TeamsInRoom() {  // as their leaders' games tell of them
    List<RaidTeam::PublishedTeam> all;
    for (auto& player : RoomClient::Game().Others())
        if (RaidTeam::TeamStateOf(player) == RaidTeam::TeamState::TeamMaster) all.Add(RaidTeam::PublishedTeam(player));
    return all;
}

void BossTeamList::Redraw() {
    const List<RaidTeam::PublishedTeam> all = TeamsInRoom();
    teams->Show(all, [this](ListRow& row, const RaidTeam::PublishedTeam& team) { ShowTeam(row, team); });
    BossCard->SetActive(all.Count() == 1);
    auto chosenTeam = std::ranges::find(all, chosen, &RaidTeam::PublishedTeam::player);
    members->Show(chosenTeam == all.end() ? List<Place>() : PlacesOf(*chosenTeam), ShowMember);
}

void BossTeamList::ShowTeam(ListRow& row, const RaidTeam::PublishedTeam& team) {
    const bool isChosen = team.player == chosen;
    row.Picture("", Sprites::Find("renewuiresource", isChosen ? "window_MyRanking" : "window_GrayEdge"));
    row.Say("Title", team.title);
    row.Say("Boss", Localization::Localize(team.boss));
    row.Say("Count", Format("{0} / {1}", team.count, RaidTeam::most));
    row.OnTap("", [this, leader = team.player] {
        chosen = leader;
        needsRedraw = true;
    });
}

// First comes the team's leader, at the end the free places.
List<BossTeamList::Place> BossTeamList::PlacesOf(const RaidTeam::PublishedTeam& team) {
    List<Place> places{team};
    for (auto& name : team.names) {
        auto* member = RaidTeam::FindInRoom(name);
        if (member && name != team.player) places.Add(RaidTeam::PublishedTeam(*member));
    }
    while (places.Count() < RaidTeam::most) places.Add({});
    return places;
}

void BossTeamList::ShowMember(ListRow& row, const Place& place) {
    row.Show("Free", !place);
    if (!place) return;
    row.Say("Name", place->player);
    row.Say("Level", Localization::Level(place->level));
    for (int i = 0; i < std::min(place->companions.Count(), 4); i++)
        ShowCompanion(row, "Companion" + std::to_string(i), place->companions[i]);
}

// `description`: its name, grade and level, with commas between them.
void BossTeamList::ShowCompanion(ListRow& row, const std::string& cell, const std::string& description) {
    constexpr const char* framesByGrade[] = {"NORMAL", "ENHANCED", "MAGICAL", "RARE", "EPIC", "LEGENDARY"};
    constexpr int maxLevel = 5;
    List<std::string> parts = Split(description, ',');
    if (parts.Count() < 3) return;
    const int grade = std::atoi(parts[1].c_str()), level = std::atoi(parts[2].c_str());
    row.Show(cell, true);
    row.Picture(cell, Sprites::Find("innerbackgroundbundle", framesByGrade[std::clamp(grade, 1, 6) - 1]));
    row.Say(cell + "Grade", std::to_string(grade));
    row.Picture(cell + "Icon", Sprites::Find("peticonbundle", parts[0]));
    row.Say(cell + "Level", level == maxLevel ? "MAX" : Format("+ {0}", level));
}

void BossTeamList::OnParticipationButtonClick() {
    constexpr double secondsBetweenRequests = 2;
    if (Time::RealSecondsSinceStart() < nextJoinRequestTime)
        return void(DynamicErrorScreen::Say("I have already sent an application. Please try again in a few minutes."));
    auto* leader = chosen.empty() ? nullptr : RaidTeam::FindInRoom(chosen);
    if (!leader) {
        needsRedraw = true;  // the chosen team's leader may have left: draw the list without his team
        return void(DynamicErrorScreen::Say(teams->Count() ? "Choose a team." : "No teams right now."));
    }
    nextJoinRequestTime = Time::RealSecondsSinceStart() + secondsBetweenRequests;
    RaidTeam::Apply(*leader);
}
