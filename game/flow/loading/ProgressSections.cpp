// Reads the sections about the character's progress: reinforcement, draws, puzzles, dungeons, the tower, rewards.
#include "game/core/records/AnswerFields.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/core/tables/Accessories.h"
#include "game/core/tables/Dungeons.h"
#include "game/net/CharacterData.h"

using namespace GameInformation;

CHARACTER_SECTION(newBieCheck) { AmINewbie = section.AsInt() == 1; }

static CharacterReinforceData ReadReinforcement(const JSONNode& info) {
    using Stat = CharacterReinforceData;
    static constexpr AnswerField<Stat> fields[] = {
        {"id", &Stat::id},        {"grade", &Stat::grade},      {"level", &Stat::statLevel},
        {"comment", &Stat::stat}, {"now", &Stat::currentValue}, {"isOpen", &Stat::isUnlock}};
    static constexpr AnswerField<Stat> nextLevel[] = {{"next", &Stat::nextValue},
                                                      {"need_dia", &Stat::statUpDia},
                                                      {"need_Item", &Stat::needItemId},
                                                      {"need_ItemCount", &Stat::needItemCount}};
    constexpr int highest = -1;
    Stat stat;
    ReadFields(stat, info, fields);
    if (stat.statLevel == highest) return stat;
    ReadFields(stat, info, nextLevel);
    stat.statUpPrice = ParseLong(info["need_gold"].AsText());
    return stat;
}

CHARACTER_SECTION(getCharacterUpgrade) {
    constexpr int gradeToUnlock = 2;
    ReinforceDataList.clear();
    for (int i = 0; i < section["info"].Count(); i++) ReinforceDataList.Add(ReadReinforcement(section["info"][i]));
    reinforceFailedCnt = section["curCount"].AsInt();
    reinforceMaxCnt = section["maxCount"].AsInt();
    UnlockReinforce2 =
        std::ranges::any_of(ReinforceDataList, [](auto& stat) { return stat.grade == gradeToUnlock && stat.isUnlock; });
}

CHARACTER_SECTION(gachaLevel) {
    using Draw = ItemLotteryData;
    using Price = LotteryPriceData;
    static constexpr AnswerField<Draw> fields[] = {{"item_Type", &Draw::type},    {"title", &Draw::title},
                                                   {"icon", &Draw::iconName},     {"level", &Draw::level},
                                                   {"curCnt", &Draw::curr_Grade}, {"maxCnt", &Draw::max_Grade}};
    static constexpr AnswerField<Price> prices[] = {{"itemID", &Price::id},
                                                    {"amount", &Price::price},
                                                    {"needItem", &Price::needItem},
                                                    {"cnt", &Price::count},
                                                    {"ticketCount", &Price::ticketCount}};
    ItemLotteryDatas.clear();
    for (int i = 0; i < section.Count(); i++) {
        Draw& draw = ItemLotteryDatas.emplace_back();
        ReadFields(draw, section[i], fields);
        for (int j = 0; j < section[i]["list"].Count(); j++)
            ReadFields(draw.lotteryData.emplace_back(), section[i]["list"][j], prices);
    }
}

static void ClearPuzzles() {
    for (auto& [id, puzzle] : GameDictionary::puzzleNeedMaterials) puzzle.Reset();
}
// Needed because the data that is loaded for the tutorial lacks the section `puzzleUserState`.
static const bool puzzlesResetRegistered = ResetOnCharacterChange(ClearPuzzles);

CHARACTER_SECTION(puzzleUserState) {
    ClearPuzzles();
    for (int i = 0; i < section.Count(); i++) {
        int id = section[i]["id"].AsInt();
        PuzzleMaterialData* puzzle = GameDictionary::puzzleNeedMaterials.Find(id);
        if (!puzzle) Fail("퍼즐 재료정보 없음: the game's tables have no puzzle " + std::to_string(id));
        JSONNode pieces = section[i]["pieceList"];
        for (int j = 0; j < pieces.Count(); j++) puzzle->SetPieceCount(pieces[j]);
    }
}

CHARACTER_SECTION(cooperativeMissionUserInfo) {
    templeEnterRemainCount.Clear();
    maxEnterCount.Clear();
    for (int i = 0; i < section.Count(); i++) {
        int id = section[i]["idx"].AsInt();
        if (templeEnterRemainCount.Contains(id))
            Fail("협동던전 id : " + std::to_string(id) + " 중복: the server tells this temple's entries twice");
        templeEnterRemainCount.Add(id, section[i]["leftCount"].AsInt());
        maxEnterCount.Add(id, section[i]["maxCount"].AsInt());
    }
}

CHARACTER_SECTION(DespairTowerCurStage) {
    JSONNode tower = section[0];
    DespairTowerCurStage = tower["stage"].AsInt();
    DespairTowerMaxStageIndx = tower["maxStage"].AsInt();
    DespairTowerMaxStage = DespairTowerCurStage == DespairTowerMaxStageIndx;
    if (!DespairTowerMaxStage) DespairTowerCurStage++;  // the next stage to play
    DespairTowerFreeCount = tower["freeCount"].AsInt();
    DespairTowerPopUpName = tower["popupItemName"].ToString();
}

// --- Rewards for paying, for spending diamonds, and for new levels

static void ReadRewardSteps(const JSONNode& list, const char* threshold, List<RewardListCheck>& steps,
                            List<ItemData>& rewards) {
    steps.clear();
    rewards.clear();
    for (int i = 0; i < list.Count(); i++) {
        steps.Add({list[i][threshold].AsInt(), list[i]["check"].AsInt()});
        ItemData& step = rewards.emplace_back();
        for (int j = 0; j < list[i]["items"].Count(); j++) {
            JSONNode item = list[i]["items"][j];
            step.itemID.Add(item["itemID"].AsInt());
            step.itemType.Add(item["itemType"].AsInt());
            step.itemName.Add(item["itemName"].ToString());
            step.itemAmount.Add(item["itemAmount"].AsLong());
            step.starGrade.Add(item["starGrade"].AsInt());
            step.itemDescription.Add(item["comment"].ToString());
        }
    }
}

// The weapon or armour for a player's first payment; null for other types.
static Shared<EquipmentItem> ReadFirstPurchaseReward(const JSONNode& entry) {
    constexpr int weaponType = 1, firstArmorType = 2, lastArmorType = 5;
    int type = entry["Equipment_Type_ID"].AsInt();
    if (type == weaponType) {
        auto weapon = Shared<WeaponItem>::New();
        weapon->attackMinValue = entry["stat1"].AsDouble();
        weapon->attackMaxValue = entry["stat2"].AsDouble();
        return weapon;
    }
    if (type < firstArmorType || type > lastArmorType) return {};
    auto armor = Shared<ArmorItem>::New();
    armor->defValue = entry["stat1"].AsDouble();
    armor->itemType = ArmorItem::ItemType(type - 1);  // 1 to 4: shirt, trousers, gloves, shoes
    return armor;
}

static const bool rewardsResetRegistered = ResetOnCharacterChange(rewardData);

static void ReadFirstPurchaseRewards(const JSONNode& list, List<Shared<EquipmentItem>>& rewards) {
    rewards.clear();
    for (int i = 0; i < list.Count(); i++)
        if (auto item = ReadFirstPurchaseReward(list[i])) rewards.Add(item);
}

CHARACTER_SECTION(getPoint) {
    PlayerRewardData& rewards = rewardData;
    rewards.retCode = section["retCode"].AsInt();
    if (rewards.retCode >= 1 || section.IsMissing()) return;  // the answer has the lists only if the code is 0
    static constexpr AnswerField<PlayerRewardData> fields[] = {
        {"rewardTotalCheck", &PlayerRewardData::rewardTotalCheck},
        {"total_price", &PlayerRewardData::totalPrice},
        {"point", &PlayerRewardData::point},
        {"level", &PlayerRewardData::level},
        {"first_rewardCheck", &PlayerRewardData::firstRewardCheck},  // of the reward for the first purchase
        {"used_Gem", &PlayerRewardData::usedGem}};
    ReadFields(rewards, section, fields);
    ReadRewardSteps(section["pointList"], "point", rewards.rewardListCheck, rewards.itemData);
    ReadRewardSteps(section["gemList"], "useGem", rewards.gemrewardListCheck, rewards.gemItemData);
    ReadRewardSteps(section["levelList"], "level", rewards.levelListCheck, rewards.levelItemData);
    ReadFirstPurchaseRewards(section["firstList"], rewards.firstItem);
    playerLvEvent = true;  // so that the village offers a level's reward that waits
    rewards.isInit = true;
    rewards.firstChargeFlag = rewards.firstRewardCheck;
}
