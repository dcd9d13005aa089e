#include "game/battle/bosses/BossClearScreen.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/figure/Outfit.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(BossClearScreen, ActiveScreen, PlayerDealList, PlayerInfoContainer, Slot1, OK)
CALLS(BossClearScreen, Leave)

void BossClearScreen::Show() {
    if (auto hud = UIScreenManager::Instance()->GetActiveScreen("ForestHUDPanel")) hud->node->SetActive(false);
    ActiveScreen::Show();
    StartTask(SetPlayerDeal());
    SoundManager::StopBGM();
    SoundManager::PlaySFX("StageCleared");
}

void BossClearScreen::SetPlayerInfo() {
    Outfit own = Outfit::Own();
    auto figure = PlayerInfoContainer->FindInTree(own.gender ? "Heroine" : "Hero")->Get<SkeletonAnimation>();
    figure->node->SetActive(true);
    own.Wear(figure);
    constexpr float justAboveHats = 196;
    if (auto title = figure->node->Find("TitleCostume")) title->SetLocalPosition({0, justAboveHats, .01f});
    PlayerInfoContainer->FindInTree("Name")->Get<Text>()->text = FinalUsername;
    PlayerInfoContainer->FindInTree("Level")->Get<Text>()->text = Localization::Level(PlayerLevel);
    PlayerInfoContainer->SetActive(true);
}

// The player with the least damage stands first.
void BossClearScreen::ShowDamageShares() {
    // such as "Marigold:1+Hazelnut:2": the names precede the colons
    List<std::string> members = Split(currentBossRoom, '+');
    std::vector<std::pair<double, std::string>> all;
    for (int i = 0; i < std::min(damageDealt.Count(), members.Count()); i++)
        all.emplace_back(damageDealt[i], members[i].substr(0, members[i].find(':')));
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.first < b.first; });
    int rows = std::min(int(all.size()), PlayerDealList->ChildCount());
    for (int i = 0; i < rows; i++) {
        auto& [damage, name] = all[std::size_t(i)];
        int share = TotalMonsterBossHP > 0 ? RoundToInt(float(damage / TotalMonsterBossHP) * 100) : 0;
        Ref<Node> row = PlayerDealList->Child(i);
        row->Child(0)->Get<Text>()->text = name;
        row->Child(1)->Get<Text>()->text = Format("{0} ({1}%)", damage, share);
        row->SetActive(true);
    }
}

void BossClearScreen::ShowGold() {
    if (Sprite gold = Sprites::Find("iconbundle", "Gold")) Slot1->Child(0)->Get<Image>()->sprite = gold;
    Slot1->Child(1)->Get<Text>()->text = Format("{0:n0}", BossGetGold);
    Slot1->SetActive(true);
}

Task BossClearScreen::SetPlayerDeal() {
    co_await RealSeconds(2.5);
    SetPlayerInfo();
    ShowDamageShares();
    ShowGold();
    OK->SetActive(true);
    co_await RealSeconds(5);
    Leave();
}

void BossClearScreen::Leave() {
    if (isLeaving) return;
    isLeaving = true;
    LeaveStage::Now();
}
