// Two panels: one makes a team for the single boss, the other invites players into it.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/items/ListScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/net/ServerFunction.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/DynamicErrorScreen.h"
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
    constexpr int maxLevel = 150, argus = 0;
    const int level = std::atoi(Levelinput->text.c_str());
    if (!partyID.empty() && !partyMembers.empty()) {  // the party's members become the team
        if (ePartyMaster != E_PARTYMASTER::E_MASTER) return;
        auto isTooLow = [&](auto& member) { return member.level < std::clamp(level, 0, maxLevel); };
        if (std::ranges::any_of(partyMembers, isTooLow))
            return void(DynamicErrorScreen::Say("The condition of the party member is not correct."));
    }
    std::string title = TitleNameinput->text;
    RaidTeam::Found(title.empty() ? Localization::Localize("Let's help Raid eagerly.") : title, argus, level);
    OnBack();
    UIScreenManager::Instance()->Show("BossRaidMatchingPanel");
}

// --- Inviting players of this village

class BossInviteScreen : public ListScreen {
public:
    void Redraw() override;
    void OnResetView() { StartTask(Reload()); }

protected:
    TaskOf<bool> Load(int tab) override;

private:
    enum Tabs { All, Friends };
    void Invite(const std::string& name);
};
FIELDS(BossInviteScreen, ListScreen)
CALLS(BossInviteScreen, OnResetView)

TaskOf<bool> BossInviteScreen::Load(int tab) {
    if (tab == Friends) co_return bool(co_await ServerFunction::Friend().PlayerFriendsList());
    co_return true;
}

static bool ContainsName(const auto& list, const std::string& name) {
    return std::any_of(list.begin(), list.end(), [&](auto& entry) { return entry.name == name; });
}

void BossInviteScreen::Redraw() {
    List<RoomPlayer> others;
    for (auto& player : RoomClient::Game().Others())
        if (!ContainsName(teamMembers, player.name) &&
            (tab == All || ContainsName(FriendData::Of(FriendData::FRIEND), player.name)))
            others.Add(player);
    rows->Show(others, [this](ListRow& row, const RoomPlayer& player) {
        row.Say("Name", player.name);
        row.Say("Level", Localization::Level(GetPropAs<int>(player.props, "PlayerLevel")));
        row.OnTap("Invite", [this, name = player.name] { Invite(name); });
    });
}

void BossInviteScreen::Invite(const std::string& name) {
    auto* player = RaidTeam::FindInRoom(name);
    if (player && BossTeamData && GetPropAs<int>(player->props, "PlayerLevel") < BossTeamData->LevelSetting)
        return void(DynamicErrorScreen::Say("The level condition is not correct."));
    if (!RaidTeam::IsTeamLeader()) return;
    if (player) {
        RaidTeam::Invite(*player);
        LobbyPlayerScreen::ShowInvitationSent(name);
    } else
        DynamicErrorScreen::Say(
            Format(Localization::Localize("{0} is not connected. Please refresh and try again."), name));
    OnBack();
}
