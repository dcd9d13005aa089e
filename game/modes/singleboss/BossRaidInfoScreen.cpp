// The first panel of the single boss: how strong the player should be, who would come along, and the ways to a team.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/net/OlderRequest.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossRaidInfoScreen : public BenchScreen {
public:
    Ref<Image> BannerImage;
    Ref<Rows> players;
    Ref<Text> PlayerCountText, BossInfoText;
    List<Ref<Image>> BossRaidMonsterInfos;
    Ref<Button> findButton, createButton;

    void Show() override;
    void Redraw() override;
    void OnFrame() override;
    void OnFindBossTeam() { Open("BossRaidTeamView"); }
    void CreateARoom() { Open("BossRaidCreateTeam"); }
    void OnQueueButtonClick() { Open("BossBattleReadyPanel"); }
    void CompanionOrganizeButtonClick() {
        if (!UIScreenManager::Instance()->IsVisible("BossRaidCreateTeam"))
            PanelEntrances::Press("CompanionInventoryPanel");
    }

private:
    static bool IsInParty() { return !partyID.empty() && !partyMembers.empty(); }
    static int CountPresentMembers();
    static List<Member> PlayersWithFreePlaces();
    static void ShowPlayer(ListRow& row, const Member& player);
    void ShowBoss();
    void Open(const char* panel);
    void Read(const std::string& answer);
    int shownMembers = 0;  // how many of the party's members the panel shows
};
FIELDS(BossRaidInfoScreen, BenchScreen, BannerImage, players, PlayerCountText, BossInfoText, BossRaidMonsterInfos,
       findButton, createButton)
CALLS(BossRaidInfoScreen, OnFindBossTeam, CreateARoom, OnQueueButtonClick, CompanionOrganizeButtonClick)

void BossRaidInfoScreen::Show() {
    BenchScreen::Show();
    if (BossteamState != TeamState::NO) return Open("BossRaidMatchingPanel");
    StartTask(OlderRequest::Post("BossRaid/BossRaidBestInfo", {}, [self = Ref(this)](const std::string& answer) {
        if (self) self->Read(answer);
    }));
}

void BossRaidInfoScreen::Read(const std::string& answer) {
    const List<std::string> recommended = SingleBoss::ReadRecommended(answer);
    if (recommended.empty()) return;
    BossInfoText->text = Format(Localization::Localize("Recommended attack: {0}"), recommended[0]) + "\n" +
                         Format(Localization::Localize("Recommended armor: {0}"), recommended[1]);
}

int BossRaidInfoScreen::CountPresentMembers() {
    return int(std::ranges::count_if(partyMembers, RaidTeam::FindInRoom, &Member::name));
}

void BossRaidInfoScreen::Redraw() {
    ShowBoss();
    PlayerCountText->text = Format(Localization::Localize("Participants: {0} / {1}"),
                                   IsInParty() ? partyMembers.Count() + 1 : 1, RaidTeam::most);
    players->Show(PlayersWithFreePlaces(), ShowPlayer);
    shownMembers = CountPresentMembers();
    findButton->interactable = !IsInParty();
    createButton->interactable = !IsInParty() || ePartyMaster == E_PARTYMASTER::E_MASTER;
}

void BossRaidInfoScreen::ShowBoss() {
    static constexpr const char* helpers[] = {"Flamberg", "Gasha", "Aegrus"};
    BannerImage->sprite = Sprites::Find("bossraid", "ArgusBanner");
    for (int i = 0; i < std::min(BossRaidMonsterInfos.Count(), int(std::size(helpers))); i++)
        BossRaidMonsterInfos[i]->sprite = Sprites::Find("monstericonbundle", helpers[i]);
}

// The player and the members of his party who are here, the leader first. Entries without a name are free places.
List<Member> BossRaidInfoScreen::PlayersWithFreePlaces() {
    List<Member> all{{.name = FinalUsername, .gender = CharacterPlayer, .level = PlayerLevel}};
    if (IsInParty()) std::ranges::copy_if(partyMembers, std::back_inserter(all), RaidTeam::FindInRoom, &Member::name);
    auto isLeader = [](auto& member) { return IsInParty() && member.name == partyMasterName; };
    std::stable_partition(all.begin(), all.end(), isLeader);
    while (all.Count() < RaidTeam::most) all.Add({});
    return all;
}

void BossRaidInfoScreen::ShowPlayer(ListRow& row, const Member& player) {
    const bool isFree = player.name.empty();
    row.Show("Free", isFree);
    row.Show("Face", !isFree);
    if (isFree) return;
    row.Picture("Face", Outfit::PortraitOf(player.name, player.gender));
    row.Say("Name", player.name);
    row.Say("Level", Localization::Level(player.level));
}

void BossRaidInfoScreen::OnFrame() {
    if (IsInParty() && shownMembers != CountPresentMembers()) needsRedraw = true;
}

void BossRaidInfoScreen::Open(const char* panel) {
    if (!UIScreenManager::Instance()->IsVisible("BossRaidCreateTeam")) UIScreenManager::Instance()->Show(panel);
}
