// The arena's state: the player's record, the chosen kind of fight, opponents, ranking. Its requests write it, its
// panels read it.
#pragma once
#include <array>

#include "engine/data/Format.h"
#include "game/core/Game.h"

struct ArenaScoreInfo {  // a reward of the season
    int type = 0, index = 0, score = 0, itemCount = 0, rewardType = 0;
    bool isDone = false;
};

enum class eTeam { none, Red, Blue };
enum class eMatchKind { none, is1vs1, is1vs1_Ai, is1vs1c, is1vs1c_Ai, is3vs3, is3vs3_Ai, is3vs3_Solo, is3vs3c };

struct ArenaStaticData {
    static constexpr const char *Arena_Clear_Screen = "ArenaClearScreen", *Arena_Field_Scense = "ArenaField",
                                *Arena_Lobby_Scense = "ArenaLobby", *Arena_Select_Screen = "ArenaSelectPanel",
                                *Arena_Lobby_Screen = "ArenaLobbyPanel", *Arena_Matching_Screen = "MatchingPanel";
    // The chosen kind of fight: one against one, the same with companions, three against three.
    static inline bool is1VS1 = false, is1cVS1c = false, is3VS3 = false;
    // The kind of fight and of opponents, "_Ai" for absent players whom the game plays. Decides which rating counts.
    static inline eMatchKind m_eMatchKind = eMatchKind::none;
    static inline eTeam m_eTeam = eTeam::none;  // the player's side in this fight
    static inline int posIndex = -1;            // the player's index in his team; -1: not known yet

    // --- The player's record, for each of the three kinds of fights
    static inline int ArenaMedal = 0, ArenaTicketCount = 0, ArenaFreeTicketCount = 0;
    static inline int ArenaRating1 = 0, Arena1Win = 0, Arena1Defeate = 0, Arena1WinningCount = 0;
    static inline int ArenaRating1c = 0, Arena1cWin = 0, Arena1cDefeate = 0, Arena1cWinningCount = 0;
    static inline int ArenaRating3 = 0, Arena3Win = 0, Arena3Defeate = 0, Arena3WinningCount = 0;
    static inline DateTime StartTime, EndTime;  // of the season; 0 if they are not known
    static inline bool isRecordLoaded = false;  // false again after a match, which changes the record
    static inline List<ArenaScoreInfo> pvpScoreList, pvpCompanionList, pvp3ScoreList;

    // --- The next opponents
    using Team = std::array<int, 3>;
    static inline int arenaEnemyRandID = 0, arenaEnemyChGen = 0, arenaEnemyLevel = 0;
    static inline std::string arenaEnemyName;
    static inline Team arenaEnemyTeamRandID, arenaEnemyTeamChGen, arenaEnemyTeamLevel;
    static inline Team arenaAliasTeamRandID, arenaAliasTeamChGen, arenaAliasTeamLevel;
    static inline std::array<std::string, 3> arenaEnemyTeamName, arenaAliasTeamName;
    static inline bool MachingFail = false;  // no opponent was found
    // In a fight of the tutorial, sets the opponent and returns true; otherwise returns false.
    static inline std::function<bool()> useTutorialOpponent;

    // --- The ranking, row by row
    static inline List<int> ArenaRank, ArenaRankID, ArenaRankGender, ArenaRankPoint;
    static inline List<std::string> ArenaRankName;
    static inline int ArenaMyRank = 0;
    static inline bool ArenaRankUpdate = false;  // a new ranking has been loaded

    static inline int plusScore = 0;  // rating won or lost in the last fight
};
