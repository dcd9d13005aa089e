// What can be asked of the game server, by area. Each area's feature implements it and says so with
// `ServerFunction::Provide`. An operation posts nothing until its task runs, and ends once the answer was handled.
#pragma once
#include <map>

#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct AchievementReward;
struct BuyItemData;
class GuildNewsScreen;
struct GuildRankingSlot;
struct ItemMallData;
class ItemMallSlot;
struct MailReward;
class MailScreen;
class PetEquipmentSlot;
struct SkillsItem;
class TradeSlot;

struct ServerArea {
    virtual ~ServerArea() = default;
};

// In game/items/areas, with headers of their own:
struct BlackSmith_Instance;
struct GemStone_Instance;
struct Inventory_Instance;
struct OptionSystem_Instance;
struct Save_Instance;

struct Achievement_Instance : ServerArea {
    virtual Task GetAchievements(bool isUnachievedTab) = 0;
    virtual Task UpdateAchievementState(AchievementReward reward) = 0;
    virtual Task ClaimAchievement(int achievementID, int totalProgress, AchievementReward reward) = 0;
};

struct Arena_Instance : ServerArea {
    virtual Task ArenaClear(int judg) = 0;
    virtual Task ArenaMyRanking() = 0;
    virtual Task ArenaPlayerInfo() = 0;
    virtual Task ArenaRandomAI(List<int> Properties) = 0;
    virtual Task ArenaRanking(int min, int max, int isfriend) = 0;
};

struct ChaosGate_Instance : ServerArea {
    virtual Task ChaosGateClear() = 0;
    virtual Task ChaosMyRanking() = 0;
    virtual Task ChaosRanking() = 0;
    virtual Task ChaosLoadData() = 0;
    virtual Task StartCheck() = 0;
    virtual Task ChaosMonster(int stage, std::function<void(const List<std::string>&)> action) = 0;
};

struct Friend_Instance : ServerArea {
    virtual Task FriendBlockList(std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task FriendBlockPlayer(std::string friendName) = 0;
    virtual Task UnBlock(std::string name, std::function<void()> action) = 0;
    virtual Task RemoveFriend(std::string name, std::function<void()> action) = 0;
    virtual Task RecommendedFriends(std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task SearchPlayer(std::function<void(const std::map<std::string, std::string>&)> action,
                              std::string m_strName) = 0;
    virtual Task PlayerFriendsList(std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task AcceptFriends(List<std::string> m_arrData, int type, std::function<void()> action) = 0;
    virtual Task FriendRequest(std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task FriendAddList(std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task AddFriends(List<std::string> m_arrData, std::function<void()> action) = 0;
};

struct Guild_Instance : ServerArea {
    virtual Task Guild_Alliance(int eventType, std::string GuildName, std::function<void(int)> action) = 0;
    virtual Task OtherGuildAlliance() = 0;
    virtual Task ReleaseAlliance(std::string m_GuildName, std::function<void(int)> action) = 0;
    virtual Task AllianceData(Ref<Node> SmallLoadingWindow,
                              std::function<void(const List<std::string>&, const List<int>&)> SucessAction) = 0;
    virtual Task SetDelegationAndAppointment(int NextPosition, int PlayerID, int gender,
                                             std::function<void(bool)> action) = 0;
    virtual Task ExitPlayer(int PlayerID, int Gender, std::function<void(bool)> action) = 0;
    virtual Task GuildData(std::string GuildName, std::function<void(const std::string&)> action) = 0;
    virtual Task GetGuildPlayerData(std::string GuildName) = 0;
    virtual Task SingUpData(Ref<GuildNewsScreen> guildNews) = 0;
    virtual Task LoadRankingData(Shared<List<Ref<GuildRankingSlot>>> m_GuildRankingSlots,
                                 Ref<Node> ParentTransform) = 0;
    virtual Task JoinGuild(std::function<void(int)> action, std::string GuildName) = 0;
    virtual Task Accept_And_Refuse(int event_Type, int PlayerID, int playerGender, std::string playerName) = 0;
    virtual Task NewsData(Ref<GuildNewsScreen> newsScreen) = 0;
    virtual Task CreateGuildPHP(std::string guildName, int joinway, std::string introduce, std::string binaryString,
                                int width, int height, int format) = 0;
    virtual Task OnModifyData(std::string guild_name, std::string binaryData, int width, int height, int format,
                              int join_way, std::string guild_Introduce, int modifyEven,
                              std::function<void(int)> action) = 0;
    virtual Task GuildLeave(std::string guildName) = 0;
    virtual Task RandomGuildData(std::function<void(const std::string&)> action) = 0;
    virtual Task GuildCompensation(std::function<void(const std::string&)> action) = 0;
    virtual Task LoadFundData(std::function<void()> action) = 0;
    virtual Task DonatePHP(std::function<void(bool)> action, std::int64_t guild_Gold, std::int64_t target_Gold) = 0;
    virtual Task Divide_Guild_Gold(std::function<void(bool)> action, int guild_Gold, int target_Gold,
                                   int target_PlayerCount) = 0;
    virtual Task OrherCompanionData(Ref<PetEquipmentSlot> slot, int idnum, int chargen) = 0;
    virtual Task LoadInfomation(std::function<void(const std::string&)> action, std::string targetName) = 0;

    static std::string DateCalculation(const std::string& Date);  // "Last login : 3 days ago"
};

struct IAP_Instance : ServerArea {
    virtual Task LoadPackage() = 0;
    virtual Task LoadPackage2() = 0;
    virtual Task GoogleChechk(std::function<void(bool)> action) = 0;
    virtual Task ServerPurchasePHP(std::string id, std::string pid, std::string time, std::string tid,
                                   std::string PaymentSequence, std::string AccessToken) = 0;
    virtual Task ServerPurchasePHP2(std::string id, std::string pid, std::string time, std::string tid) = 0;

    static inline bool g_firstLoad = false, g_firstLoad2 = false;  // the two lists are loaded
    Task Item(bool reload);                                        // loads them, once unless told otherwise
};

struct Login_Instance : ServerArea {
    virtual Task IncreaseDualLoginCount(std::string emailID, std::string email_address) = 0;
    virtual Task CheckLogin(std::string emailID, std::string accountType, std::string emailUsername,
                            std::string email_address) = 0;
};

struct Mail_Instance : ServerArea {
    virtual Task OpenMail(int char_mailID, int mail_type) = 0;
    virtual Task DeleteMail(int mailID) = 0;
    virtual Task MailReceive(int mail_id, int mailType, MailReward reward) = 0;
    virtual Task AllMailReceive() = 0;
    virtual Task LoadMail(Ref<MailScreen> mailScreen) = 0;
    virtual Task CheckMailAlarm() { co_return; }
};

struct Market_Instance : ServerArea {
    virtual Task Add_Item(int item_inventory_ID, std::string gold_price, std::string dia_price, int duration_type,
                          int market_type, int inventoryType, int Count) = 0;
    virtual Task Buy_Item(int marketID, int currency, int Count) = 0;
    virtual Task Edit_Price(int marketID, int currencyType, int newAmount, int slotIndex) = 0;
    virtual Task Item_List(int inventory_type, int market_id,
                           std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task Item_View(Ref<TradeSlot> tradeSlot, bool isBuyView) = 0;
};

struct Renew_Guild_Instance : ServerArea {
    virtual Task CreateGuild(std::string name, std::string desription, std::string emblemImageName, int joinType,
                             std::function<void(const JSONNode&)> action) = 0;
    virtual Task GetGuildInfo(int guildID, std::function<void(const JSONNode&)> action,
                              std::function<void()> errorAction) = 0;
    virtual Task JoinOrQuitGuild(int type, int guildId, std::function<void(const JSONNode&)> action) = 0;
    virtual Task GetGuildListInfo(int levelIndex, int joinIndex, int dateIndex, std::string guildName,
                                  std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildBuyBuff(int buffType, int buffId, std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildChangeGrade(int id, int gender, int serverId, int grade,
                                  std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildBanishMember(int id, int gender, int serverId, std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildAttendence(std::function<void(const JSONNode&)> action) = 0;
    virtual Task GetGuildNews(std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildJoinAcceptOrList(int type, int waitingIndex, std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildChangeInfo(std::string emblemName, int joinType, std::string description,
                                 std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildDonate(int dia, std::function<void(const JSONNode&)> action) = 0;
    virtual Task GetGuildQuest(std::function<void(const JSONNode&)> action) = 0;
    virtual Task GuildFreepassJoin(int guildId, bool isAccept, std::function<void(const JSONNode&)> action) = 0;
};

struct Shop_Instance : ServerArea {
    virtual Task Buy(int slotID, int typeID, std::string prodID, std::string transactionID, int nItemCount,
                     bool isSendMail) = 0;
    virtual Task BuyCompanion(int slotID) = 0;
    virtual Task BuyEquipment(int slotID, std::function<void(const List<std::string>&)> action) = 0;
    virtual Task InitializeItemMallData(std::function<void(const std::string&)> action) = 0;
    virtual Task Expand(int inventoryType) = 0;
    virtual Task CostumeStats(std::string costumeName) = 0;
    virtual Task InitializeMerchantData() = 0;
    virtual Task BuyMaterials(int materialID, int materialCount) = 0;
    virtual Task BuyPotions(int PotionID, int PotionCount) = 0;
    virtual Task InitializeMerchantTokenData() = 0;
    virtual Task ReNewBuyItemNoItemMall(int slotID, int typeID, int count,
                                        std::function<void(const List<BuyItemData>&)> action,
                                        std::function<void()> errorAction) = 0;
    virtual Task BuyItemNoItemMall(int prodId, int count, std::function<void(const List<BuyItemData>&)> action,
                                   std::function<void()> errorAction) = 0;
    virtual Task BuyItemNoItemMallMulti(List<int> prodIds, List<int> counts,
                                        std::function<void(const List<BuyItemData>&)> action,
                                        std::function<void()> errorAction) = 0;
    virtual Task ResetBossMallItems() = 0;
    virtual Task BuyBossRandomDrawItem(Ref<ItemMallSlot> slot, Shared<ItemMallData> data) = 0;
    virtual void ResetBossMall_Items(JSONNode JsonData) = 0;
};

struct Skill_Instance : ServerArea {
    virtual Task YesProductionLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                           int skillPoints) = 0;
    virtual Task YesLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                 int skillPoints) = 0;
    virtual Task ResetSkills(List<Value> obj) = 0;
    virtual Task UnEquip_Skill(List<Value> obj) = 0;
    virtual Task Load_Init_Player_Skills_Info(std::function<void(int)> action) = 0;
    virtual Task Skill_Data(int skill_Type, int skill_ID, int skill_Level) = 0;
    virtual Task ProductionSkill() = 0;

    // How far a skill is learnt, from the answer's entry of that key.
    static void SetSkill(const JSONNode& JsonData, SkillsItem& skill, const std::string& SkillKey);
    Task ProductionSkillData();  // as new again, then as far as they are learnt
};

struct Story_Instance : ServerArea {
    virtual Task GetStoryLine(int Area, int Number, int Timing, int ClassJob,
                              std::function<void(const std::string&)> action) = 0;
    virtual Task AllStoryCheck(int ClassJob, std::function<void(const std::string&)> action) = 0;
};
