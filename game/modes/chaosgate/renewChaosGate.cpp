// Requests to the server about the chaos gate: whether a run may begin, what the player wins in it, and the season's
// ranks.
#include "engine/data/Format.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/PanelEntrances.h"

using Loading = ChaosGateData::EDataLoading;

static ChaosGateData& Run() { return ChaosGateData::Instance(); }

static ChaosGateData::tagPlayerData ReadRankRow(const JSONNode& row) {
    return {row["Player_Name"].AsText(), row["Rank"].AsText(), row["Point"].AsText(), row["Player_Level"].AsText()};
}
static void ReadOwnRank(const JSONNode& answer) {
    const JSONNode own = answer["myRank"];
    if (own.Count())
        Run().m_tPlayerData = ReadRankRow(own);
    else {
        Run().m_tPlayerData.strRanking = "X";  // no run yet in this week
        Run().m_tPlayerData.strPoint = "0";
    }
}
static void ReadRanking(const JSONNode& answer) {
    Run().m_arrTotalPlayerData.clear();
    for (int i = 0; i < answer["ranking"].Count(); i++)
        Run().m_arrTotalPlayerData.Add(ReadRankRow(answer["ranking"][i]));
}

static Task Get(const char* script, const char* root, std::function<void(const JSONNode&)> onChosen) {
    return WWWUtility::Post(std::string("ChaosGate/") + script, {{"uuid", GameInformation::userUniqueID}},
                            [=](const std::string& text) { onChosen(WWWUtility::Open(text, root)); });
}

static void ReadRewards(const JSONNode& answer) {
    Run().m_bLuluSpawn = answer["LuLu"].AsText() == "true";
    const JSONNode rewards = answer["reward_info"];
    for (int i = 0; i < rewards.Count(); i++)
        Run().m_listRewards.Add(
            {rewards[i]["Reward_No"].AsInt(), rewards[i]["EquipmentName"].AsText(), rewards[i]["Quantity"].AsInt()});
}

void ChaosGateData::InitInfoData(const std::string& strData) {
    List<std::string> parts = Split(strData, '@');  // "true@5,5@Ruby,Opal@3,1": LuLu, then kinds, names and numbers
    m_bLuluSpawn = parts[0] == "true";
    if (parts.Count() < 2 || parts[1].empty()) return;
    List<std::string> kinds = Split(parts[1], ','), names = Split(parts[2], ','), numbers = Split(parts[3], ',');
    for (int i = 0; i < kinds.Count(); i++) m_listRewards.Add({ParseInt(kinds[i]), names[i], ParseInt(numbers[i])});
}

struct renewChaosGate : ChaosGate_Instance {
    Task StartCheck() override {
        Answer started = co_await Ask({.script = "ChaosGate/renew_ChaosGateStart", .root = "chaosgateStart"});
        Run().isRunAccepted = bool(started);
    }
    Task ChaosMonster(int stage, std::function<void(const JSONNode&)> action) override {
        return WWWUtility::PostQueued(
            "MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_ChaosGate_Monster",
            {{"uuid", GameInformation::userUniqueID}, {"stage", std::to_string(stage + 1)}},
            [action](const std::string& text) { action(WWWUtility::Open(text, "chaosgate_monster")); });
    }
    Task ChaosGateClear() override {
        ChaosGateData& run = Run();
        run.m_nReachWave = run.m_nCurChaosKill / ChaosGateData::killsPerWave;
        int checksum = run.m_nChaosGatePoint + run.m_nLuluSpawnCount + run.m_nReachWave;
        co_await Ask({.script = "ChaosGate/renew_ChaosGateClear",
                      .root = "chaos_clear",
                      .form = {{"point", std::to_string(run.m_nChaosGatePoint)},
                               {"lulu", std::to_string(run.m_nLuluSpawnCount)},
                               {"wave", std::to_string(run.m_nReachWave)},
                               {"kill", std::to_string(run.m_nCurChaosKill)},
                               {"encodeClient", std::to_string(CEncryption::createEncode(checksum))}},
                      .bags = renewInventory::Materials,
                      .take = ReadRewards});
    }
    Task ChaosLoadData() override {
        return Get("renew_ChaosGateLoadData", "chaosgateLoadData", [](const JSONNode& answer) {
            if (answer.HasKey("dateString")) Run().m_DateTime = answer["dateString"].AsText();
            if (answer.HasKey("paidRuns")) Run().paidRuns = answer["paidRuns"].AsInt();
            ReadOwnRank(answer);
            ReadRanking(answer);
            Run().loadData = true;
        });
    }
    Task ChaosMyRanking() override {
        return Get("renew_ChaosGateMyRanking", "chaos_my_ranking", [](const JSONNode& answer) {
            ReadOwnRank(answer);
            Run().m_arrDataLoading[std::size_t(Loading::MY_RANK)] = true;
        });
    }
    Task ChaosRanking() override {
        return Get("renew_ChaosGateRanking", "chaos_ranking", [](const JSONNode& answer) {
            ReadRanking(answer);
            Run().m_arrDataLoading[std::size_t(Loading::TOTAL_RANK)] = true;
        });
    }
};
// Loads the season's ranks, potions, accessories and companions before the gate's panel opens.
static Task LoadGate() {
    constexpr int drinks = renewInventory::Consumables, jewels = renewInventory::Accessories;
    Run().loadData = false;  // the answer sets it
    co_await ServerFunction::ChaosGate().ChaosLoadData();
    if (!Run().loadData) Fail("the chaos gate stays closed");
    co_await InventoryDataHandler::Instance().LoadInventoryData(drinks | jewels | InventoryDataHandler::companions);
}
static const bool entranceRegistered = PanelEntrances::Add({.panels = {"ChaosGateStartPanel"}, .load = LoadGate});

static const bool requestsRegistered = ServerFunction::RegisterArea<ChaosGate_Instance, renewChaosGate>();
static const bool runResetRegistered = ResetOnCharacterChange([] { Run() = {}; });
