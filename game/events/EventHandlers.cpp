#include "game/events/EventHandlers.h"

#include "engine/core/Time.h"
#include "engine/template/Templates.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/state/Account.h"
#include "game/events/EventItemInventoryDataHandler.h"

void AbstaractEventDataHandler::Init(const JSONNode& info, const JSONNode&) {
    EventID = info["Id"].AsInt();
    EventType = info["Type"].AsInt();
    const std::string panel = info["Info"]["screenName"].ToString();
    if (Templates::Find(panel)) ScreenName = panel;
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

static ItemExchangeData ReadExchangeItem(const JSONNode& entry) {
    using Item = ItemExchangeData;
    static constexpr AnswerField<Item> fields[] = {
        {"EquipmentName", &Item::itemName}, {"EquipmentID", &Item::itemID}, {"StarGrade", &Item::starGrade},
        {"ItemCount", &Item::count},        {"ChNum", &Item::chNum},        {"InventoryTypeID", &Item::inventoryType}};
    Item item;
    ReadFields(item, entry, fields);
    const bool isGiven = entry["PairType"].AsInt() != 0;  // otherwise it is a part of the price
    item.pairType = isGiven ? ItemExchangeType::OUTPUT : ItemExchangeType::INPUT;
    return item;
}
static bool IsForThisCharacter(const ItemExchangeData& item) {  // some things differ between the characters' genders
    constexpr int everyone = -1;
    return item.chNum == everyone || item.chNum == GameInformation::CharacterPlayer;
}

void ItemExchangeEventDataHandler::Init(const JSONNode& info, const JSONNode& user) {
    AbstaractEventDataHandler::Init(info, user);
    const JSONNode items = info["List"], bought = user["UserInfo"];
    // The list begins with the coin, which all exchanges cost.
    EventItemInventoryDataHandler::Instance().exchangeEquipmentID = items[0]["EquipmentID"].AsInt();
    for (int i = 0; i < items.Count(); i++) {
        const int id = items[i]["PairID"].AsInt();
        if (!dataPairDic.Contains(id)) dataPairDic.Add(id, {});
        const ItemExchangeData item = ReadExchangeItem(items[i]);
        if (!IsForThisCharacter(item)) continue;
        auto& pair = dataPairDic[id];
        (item.pairType == ItemExchangeType::OUTPUT ? pair.outputData : pair.inputData).Add(item);
    }
    for (int i = 0; i < bought.Count(); i++)
        if (auto* pair = dataPairDic.Find(bought[i]["PairID"].AsInt())) {
            pair->buyCount = bought[i]["buyCount"].AsInt();
            pair->maxCount = bought[i]["LimitBuy"].AsInt();
        }
}

static MegaEventDataHandler::ItemExchangeData ReadMegaEventItem(const JSONNode& entry) {
    using Item = MegaEventDataHandler::ItemExchangeData;
    static constexpr AnswerField<Item> fields[] = {{"PairID", &Item::pairID},
                                                   {"EquipmentID", &Item::equipmentID},
                                                   {"ItemCount", &Item::itemCount},
                                                   {"StarGrade", &Item::starGrade},
                                                   {"ChNum", &Item::chNum},
                                                   {"PairType", &Item::pairType},
                                                   {"EquipmentName", &Item::equipmentName},
                                                   {"InventoryTypeID", &Item::inventoryType}};
    Item item;
    ReadFields(item, entry, fields);
    return item;
}

void MegaEventDataHandler::Init(const JSONNode& info, const JSONNode& user) {
    constexpr int price = 0;  // the type of things that an exchange takes
    AbstaractEventDataHandler::Init(info, user);
    giveItems.clear();
    getItems.clear();
    eventInventory.clear();
    for (int i = 0; i < info["List"].Count(); i++) {
        const ItemExchangeData item = ReadMegaEventItem(info["List"][i]);
        (item.pairType == price ? giveItems : getItems).Add(item);
    }
    const JSONNode owned = user["UserInfo"];
    eventInventory.Add({owned["Equipment_ID"].AsInt(), owned["ItemCount"].AsInt(), owned["Equipment_Name"].AsText()});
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
