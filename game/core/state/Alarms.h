// What waits for the player: alarms, gifts, the guild.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/records/GuildGrade.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

inline bool IsGiftCard = false;       // the event banner pop-up was already shown since play started
inline bool SkillAlarmCheck = false;  // the hub's alarm check sets it when the character has unspent skill points
inline bool InventoryAlarmCheck = false;
inline bool CharacterReinforceAlarmCheck = false;  // set from the lobby check answer
inline bool CompanionAlarmCheck =
    false;  // set true by the lobby check answer when its "companionCount" differs from CompanionCount
inline bool EventAlarmCheck = false;  // set from the lobby check answer
inline int CompanionCount = 0;        // how many there were at the last check
inline bool companionGrowupAlarmCheck =
    false;  // set true by the lobby check when "runeCheck" is 1 and the material bag holds a rune material
inline bool ExistMail = false;                 // unread mail exists
inline bool ExistCompletedQuest = false;       // a daily quest can be claimed
inline bool ExistGiftForFirstCharged = false;  // a first-charge gift can be claimed
inline bool ExistGiftForCharged = false;       // a charge-amount gift can be claimed
inline bool ExistGiftForUsedDia = false;       // a diamond-spending gift can be claimed
inline bool ExistGiftForLevel = false;         // a level gift can be claimed
inline bool IsHadBenefits = false;             // the hub shows its diamond-benefit button while it is false
inline bool isReceivedToday = false;           // today's attendance was recorded just now
inline bool isSpecialEvent = false;            // a special event pop-up is to be shown
inline int leftAdWatchingCount = 0;            // adverts that may still be watched
inline int maxAdWatchingCount = 0;
inline int leftAdWatchingSec = 0;  // until the next one

inline bool Entry = false;  // read by the world map's update and when the room service connects in a stage scene
inline bool WaitEntry = false, EntryImpossible = false;  // cleared with Entry

inline std::string GuildNames;               // the name of the player's guild
inline int GuildPoition = 0;                 // the player's position (rank) in the guild
inline int GuildBuff = 0;                    // the guild buff value
inline int g_GuildMemberMaxCount = 0;        // the guild's member limit (guild data load)
inline int GuildID = 0;                      // the guild's id
inline bool GuildAttendencePossible = true;  // guild attendance can still be claimed today

inline int FullChattingView = 0;  // 1 while the chat window is in full view
inline float f_zAxis = -0.7f;     // the depth given to the next other player's figure placed in the hub
inline bool isLogout = false;     // set true by signing out in the settings

inline GUILD_GRADE GuildGrade = GUILD_GRADE::NONE;
void ReadGiftAlarms(const JSONNode& pointCheck);
inline bool ExistGiftForSomething() { return ExistGiftForFirstCharged || ExistGiftForLevel; }

inline const bool alarmsResetRegistered = ResetWithCharacter(
    SkillAlarmCheck, InventoryAlarmCheck, CharacterReinforceAlarmCheck, CompanionAlarmCheck, EventAlarmCheck,
    CompanionCount, companionGrowupAlarmCheck, ExistMail, ExistCompletedQuest, ExistGiftForFirstCharged,
    ExistGiftForCharged, ExistGiftForUsedDia, ExistGiftForLevel, IsHadBenefits, isReceivedToday, isSpecialEvent,
    leftAdWatchingCount, maxAdWatchingCount, leftAdWatchingSec);
inline const bool guildResetRegistered = ResetWithCharacter(GuildNames, GuildPoition, GuildBuff, g_GuildMemberMaxCount,
                                                            GuildID, GuildAttendencePossible, GuildGrade);

}  // namespace GameInformation
