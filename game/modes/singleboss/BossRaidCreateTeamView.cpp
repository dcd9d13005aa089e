// Founding a team for the single boss, and asking others in.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossRaidCreateTeamView : public BenchScreen {
public:
    Ref<InputField> TitleNameinput, Levelinput;
    void OnCreateTeamButtonClick();
};
FIELDS(BossRaidCreateTeamView, BenchScreen, TitleNameinput, Levelinput)
CALLS(BossRaidCreateTeamView, OnCreateTeamButtonClick)

void BossRaidCreateTeamView::OnCreateTeamButtonClick() {
    constexpr int highest = 150, argus = 0;
    int level = std::atoi(Levelinput->text.c_str());
    if (!partyID.empty() && !partyMembersName.empty()) {
        if (ePartyMaster != E_PARTYMASTER::E_MASTER) return;
        for (auto& member : partyMembersLevel)
            if (std::atoi(member.c_str()) < std::clamp(level, 0, highest))
                return void(DynamicErrorScreen::Say("The condition of the party member is not correct."));
    }
    std::string title = TitleNameinput->text;
    RaidTeam::Found(title.empty() ? Localization::Localize("Let's help Raid eagerly.") : title, argus, level);
    OnBack();
    UIScreenManager::Instance()->Show("BossRaidMatchingPanel");
}

// --- Asking others

class BossInviteScreen : public BenchScreen {
public:
    Ref<Rows> players;
    void Redraw() override;
    void OnResetView() { Redraw(); }

private:
    void Invite(const std::string& name);
};
FIELDS(BossInviteScreen, BenchScreen, players)
CALLS(BossInviteScreen, OnResetView)

void BossInviteScreen::Redraw() {
    List<RoomPlayer> others;
    for (auto& player : RoomClient::Game().Others())
        if (std::none_of(teamMembers.begin(), teamMembers.end(), [&](auto& one) { return one.name == player.name; }))
            others.Add(player);
    players->Show(others, [this](ListRow& row, const RoomPlayer& player) {
        row.Say("Name", player.name), row.Say("Level", Format("Lv.{0}", PropAs<int>(player.props, "PlayerLevel")));
        row.OnTap("Invite", [this, name = player.name] { Invite(name); });
    });
}

void BossInviteScreen::Invite(const std::string& name) {
    auto* player = RaidTeam::InRoom(name);
    if (player && BossTeamData && PropAs<int>(player->props, "PlayerLevel") < BossTeamData->LevelSetting)
        return void(DynamicErrorScreen::Say("The level condition is not correct."));
    if (!RaidTeam::Leads()) return;
    if (player)
        RaidTeam::Invite(*player);
    else
        DynamicErrorScreen::Say(
            Format(Localization::Localize("{0} is not connected. Please refresh and try again."), name));
    OnBack();
}
