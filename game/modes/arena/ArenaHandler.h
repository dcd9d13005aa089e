// One visit to the arena: which match, who fights on which side, how it ended. `ArenaStaticData` holds what the server
// has sent.
#pragma once
#include <memory>

#include "engine/core/Value.h"
#include "game/core/records/ArenaStaticData.h"

class AIPlayerData;
namespace engine {
struct RoomPlayer;
}

class ArenaHandler {
public:
    // --- The kind of match that the player has chosen
    static int GetArenaType();  // for the server: 0 alone, 1 with companions, 2 three against three; -1 none
    static int GetMaxPlayer();  // how many players its room holds
    static std::string GetMatchString();
    static std::string GetRoomString();
    static int GetRating(), GetWin(), GetDefeate(), GetLevel();
    static std::string GetTierText(int rating, bool isForBundle = false);  // the tier's name, or that of its icon
    static std::string GetTierNumber(int rating);                          // "3", "2", "1" within a tier

    // --- Who fights. The matching screen sets these values, and the fight's scene reads them.
    static inline int isUser = 0;  // 1: the opponents are characters that the game controls, not users
    static bool HasAiOpponents() { return isUser; }
    static inline bool isMaster = false;  // this player is the matching room's master, and makes the fight's room
    static inline bool MatchingDone = false;
    static inline int PlayerCountForWait = 0;  // how many players come to the fight, this one included
    static inline std::vector<PlayerId> roomBluePlayer, roomRedPlayer;
    // Characters that the game controls: one or three opponents, and two on the player's side, or none.
    static inline std::vector<std::shared_ptr<AIPlayerData>> enemyAiData, aliasAiData;
    static void SetPlayerCustomProperties();  // tells the room this player's id, level and gender
    static void GetEnemyPlayer();  // fills the names in `ArenaStaticData` from `roomBluePlayer` and `roomRedPlayer`
    static Task GetAiData();       // asks the server for opponents; costs a ticket
    static Task AiDataSet();       // loads the opponents' characters, and those on the player's side
    // Loads another player's character, so that the game can control it. Set by the field.
    static inline std::function<TaskOf<std::shared_ptr<AIPlayerData>>(int id, std::string name, int gender)>
        loadAiPlayer;
    static void TeamListReset();
    static void ResetHandleData();

    // --- The result, and the ways between the scenes
    static inline int judg = 1;            // 1 won, 0 lost
    static inline bool isReMatch = false;  // true: the arena's lobby opens the matching panel at once
    // The kind of match for which the server has already chosen opponents and taken a ticket; -1: none. These opponents
    // stay until their fight begins, also after a lost connection.
    static inline int drawn = -1;
    static bool HasAssignedOpponents() { return drawn >= 0 && drawn == GetArenaType(); }
    static bool HasTicket() {
        return HasAssignedOpponents() || ArenaStaticData::ArenaFreeTicketCount > 0 ||
               ArenaStaticData::ArenaTicketCount > 0;
    }
    static void ToArena();
    static void ToArenaMatch();
    static void ToLobby();
    static Task GetArenaInfo();  // loads the player's rating, wins and tickets
    static Task ArenaWinResult();
};
