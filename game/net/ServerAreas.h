// What can be asked of the game server, by area. Each area's feature implements it and says so with
// `ServerFunction::Provide`. An operation posts nothing until its task runs, and ends once the answer was handled.
#pragma once
#include <map>

#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/data/Json.h"
#include "game/core/Game.h"

class GuildNewsScreen;
struct GuildRankingSlot;
struct MailReward;
class MailScreen;
class PetEquipmentSlot;

struct ServerArea {
    virtual ~ServerArea() = default;
};

// Those with headers of their own, in their features' folders:
struct Achievement_Instance;
struct BlackSmith_Instance;
struct GemStone_Instance;
struct IAP_Instance;
struct Inventory_Instance;
struct Login_Instance;
struct Market_Instance;
struct OptionSystem_Instance;
struct Save_Instance;
struct Shop_Instance;
struct Skill_Instance;
struct Story_Instance;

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

struct Mail_Instance : ServerArea {
    virtual Task OpenMail(int char_mailID, int mail_type) = 0;
    virtual Task DeleteMail(int mailID) = 0;
    virtual Task MailReceive(int mail_id, int mailType, MailReward reward) = 0;
    virtual Task AllMailReceive() = 0;
    virtual Task LoadMail(Ref<MailScreen> mailScreen) = 0;
    virtual Task CheckMailAlarm() { co_return; }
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
