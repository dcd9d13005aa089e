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
class PetEquipmentSlot;

struct ServerArea {
    virtual ~ServerArea() = default;
};

// Those with headers of their own, in their features' folders:
struct Achievement_Instance;
struct BlackSmith_Instance;
struct Friend_Instance;
struct GemStone_Instance;
struct IAP_Instance;
struct Inventory_Instance;
struct Login_Instance;
struct Mail_Instance;
struct Market_Instance;
struct OptionSystem_Instance;
struct Renew_Guild_Instance;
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

