// Rankings, counts, chat and achievements.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

inline std::string PlayerReputationPoints;  // reputation points of the older automatic duel mode
inline std::string PlayerClassRank;         // the character's duel class
inline std::string PlayerRank;              // the character's rank within its class, set by the arena ranking load
inline std::string PvpPoints;               // duel points shown on the duel end banners

inline int DailyFreeCount = 0;     // free daily dungeon entries left today
inline int DailyTicketCount = -1;  // daily dungeon tickets owned; -1: not loaded yet

inline float Chat_RepPoints_ConstCooldown = 0;  // seconds between two reputation-point messages of the boss raid chat
// The seconds of the wait that runs now: at first what is left of it by the server's count ("Chat_RepPointsCooldown"),
// later the whole time between two messages.
inline float Chat_RepPoints_CurrentCooldown = 0;
inline bool isChat_RepPoints_Ready = false;  // a reputation-point message may be sent

inline bool LevelEventExit = false;  // the offer of the level package was closed

// achievement names waiting to be announced (filled by the character data load)
inline List<std::string> AchievementsToNotify;
inline bool existCompleteAchievement = false;  // an achievement reward can be claimed

}  // namespace GameInformation
