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
    static void ShowMember(ListRow& row, const std::optional<RaidTeam::Told>& place);
    std::string chosen;              // name of the chosen team's leader
    double nextJoinRequestTime = 0;  // when the player may ask again to join, on the real clock
};
FIELDS(BossTeamList, BenchScreen, teams, members, BossCard)
CALLS(BossTeamList, OnResetTeam, OnParticipationButtonClick)

void BossTeamList::Redraw() {
    List<RaidTeam::Told> all;
    for (auto& player : RoomClient::Game().Others())
        if (RaidTeam::TeamStateOf(player) == RaidTeam::TeamState::TeamMaster) all.Add(RaidTeam::Told(player));
    teams->Show(all, [this](ListRow& row, const RaidTeam::Told& team) {
        row.Picture("",
                    Sprites::Find("renewuiresource", team.player == chosen ? "window_MyRanking" : "window_GrayEdge"));
        row.Say("Title", team.title);
        row.Say("Boss", Localization::Localize(team.boss));
        row.Say("Count", Format("{0} / {1}", team.count, RaidTeam::most));
        row.OnTap("", [this, leader = team.player] {
            chosen = leader;
            needsRedraw = true;
        });
    });
    BossCard->SetActive(all.Count() == 1);
    List<std::optional<RaidTeam::Told>> places;  // those of the chosen team: first its leader, at the end the free ones
    auto team = std::ranges::find(all, chosen, &RaidTeam::Told::player);
    if (team != all.end()) {
        places.Add(*team);
        for (auto& name : team->names) {
            auto* member = RaidTeam::FindInRoom(name);
            if (member && name != chosen) places.Add(RaidTeam::Told(*member));
        }
        while (places.Count() < RaidTeam::most) places.Add({});
    }
    members->Show(places, ShowMember);
}

void BossTeamList::ShowMember(ListRow& row, const std::optional<RaidTeam::Told>& place) {
    static constexpr const char* frames[] = {"NORMAL", "ENHANCED", "MAGICAL", "RARE", "EPIC", "LEGENDARY"};  // by grade
    row.Show("Free", !place);
    if (!place) return;
    const RaidTeam::Told& one = *place;
    row.Say("Name", one.player);
    row.Say("Level", Localization::Level(one.level));
    for (int i = 0; i < std::min(one.companions.Count(), 4); i++) {
        List<std::string> told = Split(one.companions[i], ',');  // name, grade, level
        if (told.Count() < 3) continue;
        std::string cell = "Companion" + std::to_string(i);
        int grade = std::atoi(told[1].c_str()), level = std::atoi(told[2].c_str());
        row.Show(cell, true);
        row.Picture(cell, Sprites::Find("innerbackgroundbundle", frames[std::clamp(grade, 1, 6) - 1]));
        row.Say(cell + "Grade", std::to_string(grade));
        row.Picture(cell + "Icon", Sprites::Find("peticonbundle", told[0]));
        row.Say(cell + "Level", level == 5 ? "MAX" : Format("+ {0}", level));
    }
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
