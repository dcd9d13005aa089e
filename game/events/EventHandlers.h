// The data of the events that are running, as the server sends them: a type for each kind of event.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct AbstaractEventDataHandler {
    int EventID = 0, EventType = 0;
    std::string ScreenName;  // the event's panel: that of its type, unless the server names another one that exists

    virtual ~AbstaractEventDataHandler() = default;
    virtual void Init(const JSONNode& info, const JSONNode& user);
};

struct AttendenceEventDataHandler : AbstaractEventDataHandler {
    AttendenceEventDataHandler() { ScreenName = "AttendenceEventPanel"; }
    struct Data {  // a day's reward
        std::string spriteName;
        int day = 0, inventoryType = 0, equipmentTypeID = 0, type = 0, itemID = 0, starGrade = 0, quantity = 0;
    };
    List<Data> datas;
    List<int> canReward;            // by day: 0 not reached, 1 can be claimed, 2 claimed
    int MaxCount = 0, MyCount = 0;  // days of the event; days that the character has reached
    bool TodayAttendence = false;

    void Init(const JSONNode& info, const JSONNode& user) override;
    std::string GetImageName(int day) const { return datas[day - 1].spriteName; }
    int GetQuantity(int day) const { return datas[day - 1].quantity; }
    void Attendence() { TodayAttendence = true; }
};

enum class ItemExchangeType { INPUT, OUTPUT };
struct ItemExchangeData {
    std::string itemName;
    ItemExchangeType pairType = ItemExchangeType::INPUT;
    int itemID = 0, starGrade = 0, count = 0, chNum = 0, inventoryType = 0;
};

struct ItemExchangeEventDataHandler : AbstaractEventDataHandler {
    ItemExchangeEventDataHandler() { ScreenName = "ItemExchangeEventPanel"; }
    struct ItemExchangeDataPair {  // an exchange: what it costs and what it gives
        List<ItemExchangeData> inputData, outputData;
        int buyCount = 0, maxCount = 0;
    };
    Dict<int, ItemExchangeDataPair> dataPairDic;

    void Init(const JSONNode& info, const JSONNode& user) override;
    const List<ItemExchangeData>& GetItemExchangeDatas(int pair, ItemExchangeType type) const {
        return type == ItemExchangeType::OUTPUT ? dataPairDic[pair].outputData : dataPairDic[pair].inputData;
    }
};

struct MegaEventDataHandler : AbstaractEventDataHandler {
    struct ItemExchangeData {
        int pairID = 0, equipmentID = 0, itemCount = 0, starGrade = 0, chNum = 0, pairType = 0, inventoryType = 0;
        std::string equipmentName;
    };
    struct EventInventoryItem {
        int equipmentID = 0, itemCount = 0;
        std::string equipmentName;
    };
    static inline List<ItemExchangeData> giveItems, getItems;
    static inline List<EventInventoryItem> eventInventory;

    void Init(const JSONNode& info, const JSONNode& user) override;
};

// Shows a picture above the heads of other players during some periods.
struct HolidayIconEventDataHandler : AbstaractEventDataHandler {
    struct Period {
        std::string icon;
        double start = 0, end = 0;  // seconds, as `Time::RealSecondsSinceStart` counts them
    };
    List<Period> periods;

    void Init(const JSONNode& info, const JSONNode& user) override;
    std::string IconName() const;  // the picture to show now; "" for none
};
