#include "game/modes/arena/ArenaHandler.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/net/ServerFunction.h"
#include "game/ui/UIScreenManager.h"

using Data = ArenaStaticData;

// --- The match

int ArenaHandler::GetArenaType() {
    if (Data::is1VS1) return 0;
    if (Data::is1cVS1c) return 1;
    return Data::is3VS3 ? 2 : -1;
}
int ArenaHandler::GetMaxPlayer() {
    const int fighters = Data::is3VS3 ? 6 : 2, oneSide = fighters / 2;
    return HasAiOpponents() ? oneSide : fighters;
}
std::string ArenaHandler::GetMatchString() {
    return Localization::Localize(Data::is1cVS1c ? "1vs1 Team fight"
                                  : Data::is1VS1 ? "1vs1 Single fight"
                                                 : "3vs3 Team fight");
}
std::string ArenaHandler::GetRoomString() {
    if (Data::is1cVS1c) return "1CVS1C";
    return Data::is1VS1 ? "1VS1" : "3VS3";
}

int ArenaHandler::GetRating() {
    switch (Data::m_eMatchKind) {
        case eMatchKind::is1vs1:
        case eMatchKind::is1vs1_Ai:
            return Data::ArenaRating1;
        case eMatchKind::is1vs1c:
        case eMatchKind::is1vs1c_Ai:
            return Data::ArenaRating1c;
        case eMatchKind::is3vs3:
        case eMatchKind::is3vs3_Ai:
        case eMatchKind::is3vs3_Solo:
            return Data::ArenaRating3;
        default:
            return 0;
    }
}
int ArenaHandler::GetLevel() { return GameInformation::PlayerLevel; }
int ArenaHandler::GetWin() {
    if (Data::is1cVS1c) return Data::Arena1cWin;
    return Data::is1VS1 ? Data::Arena1Win : Data::Arena3Win;
}
int ArenaHandler::GetDefeate() {
    if (Data::is1cVS1c) return Data::Arena1cDefeate;
    return Data::is1VS1 ? Data::Arena1Defeate : Data::Arena3Defeate;
}

struct Tier {
    int nextTierFrom;  // the rating at which the next tier begins
    const char *name, *icon;
    int beginsAt;                         // also a rating
    int pointsForSecond, pointsForFirst;  // above `beginsAt`: from there on the tier's number is 2, and then 1
};
static const Tier& TierOf(int rating) {
    static constexpr Tier tiers[] = {{1500, "Bronze", "icon_tier_BRONZE", 1000, 200, 400},
                                     {2000, "Silver", "icon_tier_SILVER", 1500, 200, 400},
                                     {3000, "Gold", "icon_tier_GOLD", 2000, 400, 800},
                                     {4500, "Platinum", "icon_tier_PLATINUM", 3000, 500, 1000},
                                     {INT_MAX, "Diamond league", "icon_tier_DIAMOND", 4500, 500, 1000}};
    auto* tier = tiers;
    while (rating >= tier->nextTierFrom && tier->nextTierFrom != INT_MAX) tier++;
    return *tier;
}
std::string ArenaHandler::GetTierText(int rating, bool isForBundle) {
    return isForBundle ? TierOf(rating).icon : Localization::Localize(TierOf(rating).name);
}
std::string ArenaHandler::GetTierNumber(int rating) {
    const Tier& tier = TierOf(rating);
    if (rating < tier.beginsAt + tier.pointsForSecond) return "3";
    return rating < tier.beginsAt + tier.pointsForFirst ? "2" : "1";
}

// --- The fighters

void ArenaHandler::SetPlayerCustomProperties() {  // the room gets them when the player joins it
    using namespace GameInformation;
    MergeProps(RoomClient::Game().Local().props,
               {{"PlayerID", UserIDRandNumber}, {"PlayerLevel", PlayerLevel}, {"Gender", CharacterPlayer}});
}

namespace {
struct MatchPlayer {  // what his own game tells the room, see `SetPlayerCustomProperties`
    std::string name;
    int id, level, gender;
};
}  // namespace

// Returns the players of one side, without those who have left the room.
static std::vector<MatchPlayer> PlayersOf(const std::vector<PlayerId>& side) {
    constexpr std::size_t maxPlayers = 3;
    std::vector<MatchPlayer> players;
    for (PlayerId id : side) {
        const RoomPlayer* player = RoomClient::Game().FindPlayer(id.actor);
        if (!player || players.size() == maxPlayers) continue;
        players.push_back({.name = player->name,
                           .id = GetPropAs<int>(player->props, "PlayerID"),
                           .level = GetPropAs<int>(player->props, "PlayerLevel"),
                           .gender = GetPropAs<int>(player->props, "Gender")});
    }
    return players;
}

static void SetSingleOpponent(const MatchPlayer& opponent) {  // read where one fights against one
    Data::arenaEnemyName = opponent.name;
    Data::arenaEnemyRandID = opponent.id;
    Data::arenaEnemyLevel = opponent.level;
    Data::arenaEnemyChGen = opponent.gender;
}
static void SetOpponent(std::size_t place, const MatchPlayer& opponent) {
    Data::arenaEnemyTeamName[place] = opponent.name;
    Data::arenaEnemyTeamRandID[place] = opponent.id;
    Data::arenaEnemyTeamLevel[place] = opponent.level;
    Data::arenaEnemyTeamChGen[place] = opponent.gender;
}
static void SetTeamMember(std::size_t place, const MatchPlayer& member) {
    Data::arenaAliasTeamName[place] = member.name;
    Data::arenaAliasTeamRandID[place] = member.id;
    Data::arenaAliasTeamLevel[place] = member.level;
    Data::arenaAliasTeamChGen[place] = member.gender;
}

void ArenaHandler::GetEnemyPlayer() {
    const bool isRed = Data::m_eTeam == eTeam::Red;
    const auto opponents = PlayersOf(isRed ? roomBluePlayer : roomRedPlayer);
    const auto ownTeam = PlayersOf(isRed ? roomRedPlayer : roomBluePlayer);
    if (!opponents.empty()) SetSingleOpponent(opponents[0]);
    for (std::size_t place = 0; place < opponents.size(); place++) SetOpponent(place, opponents[place]);
    for (std::size_t place = 0; place < ownTeam.size(); place++) SetTeamMember(place, ownTeam[place]);
}

Task ArenaHandler::GetAiData() {
    constexpr std::size_t team = 3;
    List<int> mates;  // "PlayerID" and gender of each other player on this side
    if (RoomClient& room = RoomClient::Game(); Data::is3VS3 && room.Players().size() == team)
        for (auto& mate : room.Others()) {
            mates.Add(GetPropAs<int>(mate.props, "PlayerID"));
            mates.Add(GetPropAs<int>(mate.props, "Gender"));
        }
    co_await ServerFunction::Arena().ArenaRandomAI(mates);
}

using AiPlayers = std::vector<std::shared_ptr<AIPlayerData>>;

static TaskOf<AiPlayers> LoadOpposingTeam() {
    AiPlayers opponents;
    for (std::size_t i = 0; i < Data::arenaEnemyTeamName.size(); i++)
        opponents.push_back(co_await ArenaHandler::loadAiPlayer(
            Data::arenaEnemyTeamRandID[i], Data::arenaEnemyTeamName[i], Data::arenaEnemyTeamChGen[i]));
    for (std::size_t i = 0; i < opponents.size(); i++)
        // The server sends the opponents' levels only to the room's master.
        if (opponents[i]) Data::arenaEnemyTeamLevel[i] = opponents[i]->aiArenaData.Level;
    co_return opponents;
}

static TaskOf<AiPlayers> LoadRestOfOwnTeam() {  // the first places belong to the players in the room
    AiPlayers mates;
    const std::size_t players = RoomClient::Game().Players().size();
    for (std::size_t i = players; i < Data::arenaAliasTeamName.size(); i++)
        mates.push_back(co_await ArenaHandler::loadAiPlayer(Data::arenaAliasTeamRandID[i], Data::arenaAliasTeamName[i],
                                                            Data::arenaAliasTeamChGen[i]));
    co_return mates;
}

Task ArenaHandler::AiDataSet() {
    if (!loadAiPlayer) co_return;
    AiPlayers opponents, mates;
    if (Data::is3VS3) {
        opponents = co_await LoadOpposingTeam();
        mates = co_await LoadRestOfOwnTeam();
    } else
        opponents.push_back(co_await loadAiPlayer(Data::arenaEnemyRandID, Data::arenaEnemyName, Data::arenaEnemyChGen));
    enemyAiData = std::move(opponents);
    aliasAiData = std::move(mates);
}

void ArenaHandler::TeamListReset() {
    roomBluePlayer.clear();
    roomRedPlayer.clear();
}
void ArenaHandler::ResetHandleData() {
    PlayerCountForWait = 0;
    isUser = 0;  // see `HasAiOpponents`
    MatchingDone = false;
    enemyAiData.clear();
    aliasAiData.clear();
    TeamListReset();
}

// --- The result, and the ways between the scenes

Task ArenaHandler::GetArenaInfo() {
    co_await ServerFunction::Arena().ArenaPlayerInfo();
    UIScreenManager::Redraw();
}
Task ArenaHandler::ArenaWinResult() { co_await ServerFunction::Arena().ArenaClear(judg); }

void ArenaHandler::ToArena() {
    CoroutineHandler::Instance()->RunCoroutine(GetArenaInfo());
    Ways::To(Data::Arena_Lobby_Scense);
}
void ArenaHandler::ToArenaMatch() {
    isReMatch = true;
    ToArena();
}
void ArenaHandler::ToLobby() { Ways::To("Lobby"); }
