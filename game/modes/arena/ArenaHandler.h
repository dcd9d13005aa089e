// One visit to the arena: which match, who fights on which side, how it ended. What the server tells stays in
// `ArenaStaticData`.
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
    // --- The match, from the choice of its kind on
    static int GetArenaType();  // for the server: 0 alone, 1 with companions, 2 three against three; -1 none
    static int GetMaxPlayer();  // that its room holds
    static std::string GetMatchString();
    static std::string GetRoomString();
    static int GetRating(), GetWin(), GetDefeate(), GetLevel();
    static std::string GetTierText(int rating, bool isForBundle = false);  // the word, or the name of its icon
    static std::string GetTierNumber(int rating);                          // "3", "2", "1" within a tier

    // --- Who fights. The matching screen settles it, the field reads it.
    static inline int isUser = 0;         // 1: the game leads the others, from those players' data
    static inline bool isMaster = false;  // of the matching room: makes the field's
    static inline bool MatchingDone = false;
    static inline int PlayerCountForWait = 0;  // players who come to the field, this one too
    static inline std::vector<PlayerId> roomBluePlayer, roomRedPlayer;
    // Whom the game leads. Foes: one, or three; beside the player: two, or none.
    static inline std::vector<std::shared_ptr<AIPlayerData>> enemyAiData, aliasAiData;
    static void SetPlayerCustomProperties();  // what others read of this player in a room
    static void GetEnemyPlayer();             // fills opponents and own side from the two lists
    static Task GetAiData();                  // asks the server for opponents; costs a ticket
    static Task AiDataSet();                  // and loads them
    // How the field loads a character that it will lead.
    static inline std::function<TaskOf<std::shared_ptr<AIPlayerData>>(int id, std::string name, int gender)>
        loadAiPlayer;
    static void TeamListReset();
    static void ResetHandleData();

    // --- Its end, and the ways between
    static inline int judg = 1;            // 1 won, 0 lost
    static inline bool isReMatch = false;  // the lobby goes on to matching at once
    // The kind of match whose opponents have been drawn, and so paid for. It waits for its fight, also after a lost
    // line.
    static inline int drawn = -1;
    static bool HasDrawnOpponents() { return drawn >= 0 && drawn == GetArenaType(); }
    static bool HasTicket() {
        return HasDrawnOpponents() || ArenaStaticData::ArenaFreeTicketCount > 0 ||
               ArenaStaticData::ArenaTicketCount > 0;
    }
    static void ToArena();
    static void ToArenaMatch();
    static void ToLobby();
    static Task GetArenaInfo();  // the own record
    static Task ArenaWinResult();
};
