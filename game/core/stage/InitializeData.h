// Who waits in the stage that is about to open: asked of the server, then laid out in the game state by kind of monster
// and by wave. It also keeps lists that other loaders fill.
#pragma once
#include "game/core/Game.h"
#include "game/items/inventory/ItemRecords.h"

class InitializeData {
public:
    static InitializeData& Instance();

    // Fails if no monsters came, or some that cannot be read: then the stage must not be entered.
    Task LoadSpawnMonsterDetails(int stage);

    List<std::string> m_arrMonsterSpawnInfo;  // the record as it came, by `MonsterRequests::SpawnSlot`

    // The chaos gate sends its monsters in groups: kind and number of each.
    using Group = List<std::pair<int, int>>;
    List<Group> m_listListTest;

    // --- The loot of a stage on the world map
    Task InitializeWorldMapLootData(int stage);
    void ResetLoot();
    std::string mapLootDescription;
    List<std::string> itemLootName, starValue, itemRewardCount, itemReqLevel;

    // --- Friends
    enum class PlayerFriendsMainButtonState { MyFriends, Recommended, FriendRequest, Blocked, Invite };
    struct playerFriendsInfo {
        std::string playerFriendsName;
        int playerFriendLevel = 0;
        std::string playerState;
        int playerFriendGender = 0, playerID = 0;
    };
    PlayerFriendsMainButtonState friendsMainButtonState = PlayerFriendsMainButtonState::MyFriends;
    List<playerFriendsInfo> playerFriendsList;
    int totalOnline = 0, totalFriends = 0;

    // --- The merchant's goods
    enum class NPCMerchantShopMainButtonState { Consumables, Companion, Materials };
    struct merchantShopInfo {
        Item item;
    };
    NPCMerchantShopMainButtonState merchantShopMainButtonState = NPCMerchantShopMainButtonState::Consumables;
    List<merchantShopInfo> merchantList = List<merchantShopInfo>(20);
    int merchantItemCount = 0;  // of them that are shown

private:
    using Waves = List<List<int>>;  // how many come, by wave and kind

    void InitMonsterInfo() const;
    Waves ReadWaves() const;
    void InitTotalPoint(const Waves& waves) const;
    void InitMonsterPos(int waves) const;
    void InitSpawnWave(const Waves& waves);
    void GroupForChaosGate(const Waves& waves);
};
