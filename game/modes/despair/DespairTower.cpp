#include "game/modes/despair/DespairTower.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/items/buying/Need.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

// --- Rewards, ranking and entry

List<Reward> DespairTower::RewardsOf(int floor) {
    List<Reward> rewards;
    for (auto& data : GameDictionary::despairTowerDatas)
        if (data.stage == floor)
            for (auto& reward : data.despairTowerRewadDatas)
                if (auto* thing = GameDictionary::FindEquipment(reward.equipmentid))
                    rewards.Add(Reward::Of(Reward::InventoryNumbers, thing->Inventory_Type_ID, thing->Equipment_Name,
                                           ToIntOr0(reward.itemCount), 0, thing->Required_Level));
    return rewards;
}

void DespairTower::StartFight() {
    InventoryDataHandler::Instance().MarkBagsStale(renewInventory::Materials);  // the server may take a ticket
    englishMapName = "Despair Top";
    Ways::To("Forest", ForestType::DESPAIRTOWER);
}

constexpr int ticket = 1090, localTicket = 734;  // the local servers' tickets have another number
int DespairTower::Tickets() {
    auto& bags = InventoryDataHandler::Instance();
    return bags.OwnedMaterialCount(ticket) + bags.OwnedMaterialCount(localTicket);
}

TaskOf<Answer> DespairTower::Ranking() {
    return Ask({.script = "DespairTower/ranking",
                .root = "despairTowerRanking",
                .quiet = true,
                .take = [](const JSONNode& data) {
                    if (data.HasKey("freeCount")) DespairTowerFreeCount = data["freeCount"].AsInt();
                }});
}

Task DespairTower::Enter() {
    if (DespairTowerFreeCount < 1) co_await Ranking();  // a new day may have brought free entries
    if (!PartyOrders::MayOpenSoloPanel()) co_return;
    if (DespairTowerFreeCount > 0 || Tickets() > 0) {
        if (PartyOrders::MayEnterSoloMode()) StartFight();
        co_return;
    }
    const Need missing{localTicket, 1};
    const bool isForDiamonds = DespairTowerPopUpName.empty() && missing.ShopProductId();
    if (isForDiamonds) co_return OfferMissingMaterials({missing}, UIScreenManager::Redraw);
    DynamicErrorScreen::Say(Format(Localization::Localize("More tickets needed: {0}."), 1),
                            [] { OfferProduct("DespairTowerPopUp", DespairTowerPopUpName); });
}

TaskOf<Answer> DespairTower::Claim() {
    constexpr int damaged = -694;
    std::string why = "An error occurred while transferring data. Please contact \\n official cafe.";
    return Ask({.script = "DespairTower/rewardProcess",
                .root = "rewardProcess",
                .form = {{"stage", std::to_string(DespairTowerCurStage)}},
                .bags = renewInventory::Materials,
                .words = {{damaged, Localization::Localize(why) + " -694"}}});
}

Task DespairTower::SendMessage(std::string value) {
    return WWWUtility::Post("Test/errorReport", {{"uuid", userUniqueID}, {"errorText", std::move(value)}});
}

// --- The fight

void DespairTower::HideReviveOption() {
    auto panel = UIScreenManager::Instance()->GetActiveScreen("GameOverPanel");
    if (!panel) return;
    for (const char* aboutReviving : {"Revive", "Note"})
        if (Ref<Node> part = panel->node->FindInTree(aboutReviving)) part->SetActive(false);
    const bool hasFallen = CurHp < 1;
    if (!hasFallen) panel->node->FindInTree("Title")->Get<Text>()->text = Localization::Localize("Time Out");
}

class DespairTowerGenerator : public ForestGenerator_Bounded {
public:
    using ForestGenerator_Bounded::ForestGenerator_Bounded;

    void Run() override {
        constexpr float burnsFrom = 30;  // seconds on the fight's clock, which runs twice as fast as real time
        ForestGenerator_Bounded::Run();
        const bool isFightOver = driver.isIncreaseExp;
        if (isBurning || isFightOver || driver.clearTime < burnsFrom) return;
        isBurning = true;
        if (driver.DespairTowerFire) driver.DespairTowerFire->SetActive(true);
        driver.StartTask(DrainPlayerHealth());
    }

    void GameOver() override {
        ForestGenerator_Bounded::GameOver();
        DespairTower::HideReviveOption();
        driver.End(false);
    }

    void OnFightEnded(bool won) override {
        if (driver.DespairTowerFire) driver.DespairTowerFire->SetActive(false);
        ForestGenerator_Bounded::OnFightEnded(won);
    }

protected:
    Task LoadAndShowResult() override {
        Answer won = co_await DespairTower::Claim();
        List<Reward> rewards;
        if (won) {
            rewards = DespairTower::RewardsOf(DespairTowerCurStage);
            if (DespairTowerCurStage < DespairTowerMaxStageIndx)
                DespairTowerCurStage++;
            else
                DespairTowerMaxStage = true;  // all floors are won
        }
        auto panel = ShowResult("DespairTowerClearPanel").As<FightResult>();
        if (panel) {
            panel->SetClearTime(driver.clearTime);
            panel->SetRewards(rewards);
        }
    }

private:
    // The fire ignores armour and buffs. A character with exactly one point of health left is safe from it.
    Task DrainPlayerHealth() {
        constexpr float hotterFrom = 60;
        constexpr bool isHitFront = true, isGrounded = true;
        while (true) {
            if (CurHp > 1) {
                const double burntShare = driver.clearTime > hotterFrom ? .03 : .01;
                CurHp -= burntShare * MaxHp;
                driver.HpSliderChange();
            } else if (CurHp < 1) {
                if (auto body = PlayerControlEvent::playerControlEvent()) body->Die(isHitFront, isGrounded);
                co_return;
            }
            co_await Seconds(1);
        }
    }
    bool isBurning = false;
};

Mode DespairTower::BaseMode(ForestType type) {
    Mode mode = ForestGenerator_Bounded::BaseMode(type);
    mode.land = [] { return std::string("Temple"); };
    mode.throws = false;
    mode.rangedMonsterDistance = 3;  // ranged monsters stay close, as the player has no time to run after them
    return mode;
}

static const bool modeRegistered = [] {
    Mode mode = DespairTower::BaseMode(ForestType::DESPAIRTOWER);
    mode.core = Mode::New<DespairTowerGenerator>;
    mode.spawnerClass = "EnemySpawn_DespairTower";
    mode.characterRegenerates = false;
    return Mode::Add(mode);
}();
