#include "game/events/EventHandlers.h"

#include "engine/core/Time.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/state/Account.h"
#include "game/events/EventItemInventoryDataHandler.h"

void AbstaractEventDataHandler::Init(const JSONNode& info, const JSONNode&) {
    EventID = info["Id"].AsInt();
    EventType = info["Type"].AsInt();
    if (info["Info"].HasKey("screenName")) ScreenName = info["Info"]["screenName"].ToString();
}

void AttendenceEventDataHandler::Init(const JSONNode& info, const JSONNode& user) {
    static constexpr AnswerField<Data> fields[] = {{"Equipment_Name", &Data::spriteName},
                                                   {"Day", &Data::day},
                                                   {"Inventory_Type_ID", &Data::inventoryType},
                                                   {"Equipment_Type_ID", &Data::equipmentTypeID},
                                                   {"RewardType", &Data::type},
                                                   {"RewardEquipmentID", &Data::itemID},
                                                   {"RewardStarGrade", &Data::starGrade},
                                                   {"Quantity", &Data::quantity}};
    AbstaractEventDataHandler::Init(info, user);
    MaxCount = info["Info"]["Date"].AsInt();
    JSONNode list = info["List"], days = user["UserInfo"];
    for (int i = 0; i < list.Count(); i++) ReadFields(datas.emplace_back(), list[i], fields);
    for (int i = 0; i < days.Count(); i++) {
        canReward.Add(days[i]["CanReward"].AsInt());
        if (canReward[i] > 0) MyCount++;
    }
    TodayAttendence = MyCount > 0;
}

void ItemExchangeEventDataHandler::Init(const JSONNode& info, const JSONNode& user) {
    using Row = ItemExchangeData;
    static constexpr AnswerField<Row> fields[] = {
        {"EquipmentName", &Row::itemName}, {"EquipmentID", &Row::itemID}, {"StarGrade", &Row::starGrade},
        {"ItemCount", &Row::count},        {"ChNum", &Row::chNum},        {"InventoryTypeID", &Row::inventoryType}};
    constexpr int everyone = -1;
    AbstaractEventDataHandler::Init(info, user);
    JSONNode list = info["List"], bought = user["UserInfo"];
    // The list begins with the coin, which all exchanges cost.
    EventItemInventoryDataHandler::Instance().exchangeEquipmentID = list[0]["EquipmentID"].AsInt();
    for (int i = 0; i < list.Count(); i++) {
        int pair = list[i]["PairID"].AsInt();
        if (!dataPairDic.Contains(pair)) dataPairDic.Add(pair, {});
        Row row;
        ReadFields(row, list[i], fields);
        if (row.chNum != everyone && row.chNum != GameInformation::CharacterPlayer) continue;
        bool output = list[i]["PairType"].AsInt() != 0;
        row.pairType = output ? ItemExchangeType::OUTPUT : ItemExchangeType::INPUT;
        (output ? dataPairDic[pair].outputData : dataPairDic[pair].inputData).Add(row);
    }
    for (int i = 0; i < bought.Count(); i++)
        if (auto* pair = dataPairDic.Find(bought[i]["PairID"].AsInt())) {
            pair->buyCount = bought[i]["buyCount"].AsInt();
            pair->maxCount = bought[i]["LimitBuy"].AsInt();
        }
}

void MegaEventDataHandler::Init(const JSONNode& info, const JSONNode& user) {
    using Row = ItemExchangeData;
    static constexpr AnswerField<Row> fields[] = {{"PairID", &Row::pairID},
                                                  {"EquipmentID", &Row::equipmentID},
                                                  {"ItemCount", &Row::itemCount},
                                                  {"StarGrade", &Row::starGrade},
                                                  {"ChNum", &Row::chNum},
                                                  {"PairType", &Row::pairType},
                                                  {"EquipmentName", &Row::equipmentName},
                                                  {"InventoryTypeID", &Row::inventoryType}};
    AbstaractEventDataHandler::Init(info, user);
    giveItems.clear();
    getItems.clear();
    eventInventory.clear();
    for (int i = 0; i < info["List"].Count(); i++) {
        Row row;
        ReadFields(row, info["List"][i], fields);
        (row.pairType == 0 ? giveItems : getItems).Add(row);
    }
    JSONNode item = user["UserInfo"];
    eventInventory.Add({item["Equipment_ID"].AsInt(), item["ItemCount"].AsInt(), item["Equipment_Name"].AsText()});
}

void HolidayIconEventDataHandler::Init(const JSONNode& info, const JSONNode& user) {
    AbstaractEventDataHandler::Init(info, user);
    for (int i = 0; i < info["List"].Count(); i++) {
        JSONNode row = info["List"][i];
        periods.Add({row["icon"].ToString(), Time::RealSecondsSinceStart() + row["startWaitDate"].AsInt(),
                     Time::RealSecondsSinceStart() + row["elseDate"].AsInt()});
    }
}

std::string HolidayIconEventDataHandler::IconName() const {
    const Period* latest = nullptr;
    for (auto& period : periods)
        if (period.start <= Time::RealSecondsSinceStart() && (!latest || period.start >= latest->start))
            latest = &period;
    return latest && Time::RealSecondsSinceStart() <= latest->end ? latest->icon : "";
}
