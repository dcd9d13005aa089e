// The fight in the daily dungeon: a single wave with the day's monsters. After it the server says what the player has
// won.
#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Currency.h"
#include "game/items/inventory/renewInventory.h"
#include "game/modes/daily/DailyDungeon.h"
#include "game/net/Ask.h"
#include "game/ui/Connecting.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/TopNotification.h"

using namespace GameInformation;

constexpr int materialsFull = -42;  // the server's code for a victory whose rewards find no room

static TaskOf<Answer> ReportVictory() {
    auto& chosen = DailyDungeonData::Instance();
    const int newcomers = PartyLink::partyState != PartyState::NONE ? PartyLink::newbieCount() : int(AmINewbie);
    return Ask({.script = "DayDungen/renew_DayDungenClear",
                .root = "DayDungen_Clear",
                .form = {{"dayID", std::to_string(chosen.selectDay)},
                         {"grade", std::to_string(chosen.grade)},
                         {"battle_Type", std::to_string(chosen.difficulty)},
                         {"newBieCount", std::to_string(newcomers)}},
                .bags = renewInventory::Materials,
                .quiet = true,
                .failedAttemptCodes = {materialsFull}});
}

static List<Reward> ReadRewards(const Answer& answer) {
    List<Reward> rewards;
    if (!answer) return rewards;
    const JSONNode items = answer.data["Reward_Items"];
    for (int i = 0; i < items.Count(); i++)
        rewards.Add({.kind = ItemSlot::Material,
                     .name = items[i]["Equipment_Name"].AsText(),
                     .count = items[i]["Quantity"].AsLong()});
    return rewards;
}

class DailyDungeonGenerator : public ForestGenerator_Bounded {
public:
    using ForestGenerator_Bounded::ForestGenerator_Bounded;

    Task Begin() override {
        if (!DailyDungeon::paidWords.empty()) TopNotificationManager::ShowText(DailyDungeon::paidWords);
        co_return;
    }

    // The game of the room's master makes the monsters. The other players' games only add their own player's
    // companions.
    void SpawnWave() override {
        if (Here::IsRoomMaster()) return driver.StartWave();
        if (auto spawn = EnemySpawn::enemySpawn())
            driver.StartTask(spawn->CheckMaxSpawnCount(driver.m_wavePositionCount));
    }

    void OnFightEnded(bool won) override {
        auto own = PlayerController::playerController();
        if (own && PartyLink::partyState != PartyState::NONE)  // tells the members' games how many monsters are left
            Here::SendCall(*own, "PartyStageClearCheck", {monsterNeedTokill});
        ForestGenerator_Bounded::OnFightEnded(won);
    }

protected:
    Task LoadAndShowResult() override {
        // After a short fight its price would lie over the results. What the server's answer tells stays.
        TopNotificationManager::Hide();
        const double lastMonsterDown = Time::RealSecondsSinceStart() + lastFallSeconds;
        const Answer answer = co_await Connecting::CoverIfSlow(ReportVictory());
        co_await Until([=] { return Time::RealSecondsSinceStart() >= lastMonsterDown; });
        const bool hasLeftParty = PartyLink::DestroyParty && PartyLink::DestroyParty();
        if (hasLeftParty) co_return;  // the player is on his way home
        FightResult::isBagFull = answer.code == materialsFull;
        auto panel = ShowResult("DailyDungeonClearPanel").As<FightResult>();
        if (!panel) co_return;
        panel->node->FindInTree("Paid")->Get<Text>()->text = DailyDungeon::paidWords + " " + PartyOrders::WaitText();
        panel->SetClearTime(driver.clearTime);
        panel->SetRewards(ReadRewards(answer));
    }
};

static const bool modeRegistered = [] {
    Mode mode = ForestGenerator_Bounded::BaseMode(ForestType::DAILYDUNGEON);
    mode.core = Mode::New<DailyDungeonGenerator>;
    mode.allowsSpeedChoice = true;
    mode.soloPlayerStaysOnFirstTile = mode.restoresMonstersOnReconnect = true;
    mode.land = [] {
        constexpr int lands[] = {8, 9, 10, 1, 11, 6};  // the number of each day's landscape
        return std::to_string(lands[std::clamp(DailyDungeonData::Instance().selectDay, 1, 6) - 1]) + "_";
    };
    return Mode::Add(mode);
}();
