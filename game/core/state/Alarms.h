// What the village's badges tell the player, advert counts and the player's guild.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/records/GuildGrade.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

inline bool IsGiftCard = false;       // the event banner pop-up was already shown since play started
inline bool SkillAlarmCheck = false;  // the character has unspent skill points
inline bool InventoryAlarmCheck = false;
inline bool CharacterReinforceAlarmCheck = false;  // a stat of the character can be reinforced
// the server counts other companions than at the last check, so the player has won or lost some
inline bool CompanionAlarmCheck = false;
inline bool EventAlarmCheck = false;  // an attendance gift can be claimed
inline int CompanionCount = 0;        // the server's number of companions at the last check
// a companion has a free rune slot and the bag holds a rune, or the bag holds two runes of a kind
inline bool companionGrowupAlarmCheck = false;
inline bool ExistMail = false;                 // the mailbox holds a message, read or not
inline bool ExistCompletedQuest = false;       // a daily quest can be claimed
inline bool ExistGiftForFirstCharged = false;  // the gift for the first purchase can be claimed
inline bool ExistGiftForCharged = false;       // a gift for the money spent so far can be claimed
inline bool ExistGiftForUsedDia = false;       // a gift for the diamonds spent so far can be claimed
inline bool ExistGiftForLevel = false;         // a level gift can be claimed
inline bool IsHadBenefits = false;             // the village shows its diamond-benefit button while this is false
inline bool isReceivedToday = false;           // today's attendance gift was received, but has not been shown yet
inline bool isSpecialEvent = false;            // a special event pop-up is to be shown
inline int leftAdWatchingCount = 0;            // adverts that may still be watched
inline int maxAdWatchingCount = 0;
inline int leftAdWatchingSec = 0;  // seconds until the next advert may be watched

inline bool Entry = false;  // a party member is in a fight that the player could join; no code reads it
inline bool WaitEntry = false, EntryImpossible = false;  // a member waits to enter, or cannot enter; no code reads them

inline std::string GuildNames;         // the name of the player's guild
inline int GuildPoition = 0;           // the player's position (rank) in the guild
inline int GuildBuff = 0;              // level of the guild's buff, which sets the members' bonuses; 0: none
inline int g_GuildMemberMaxCount = 0;  // how many members the guild can have
inline int GuildID = 0;

inline int FullChattingView = 0;  // 1 while the chat window is in full view
inline float f_zAxis = -0.7f;     // the depth at which the village places the next other player's figure
inline bool isLogout = false;     // set true by signing out in the settings

inline GUILD_GRADE GuildGrade = GUILD_GRADE::NONE;
void ReadGiftAlarms(const JSONNode& pointCheck);
inline bool ExistGiftForSomething() { return ExistGiftForFirstCharged || ExistGiftForLevel; }

inline const bool alarmsResetRegistered = ResetOnCharacterChange(
    SkillAlarmCheck, InventoryAlarmCheck, CharacterReinforceAlarmCheck, CompanionAlarmCheck, EventAlarmCheck,
    CompanionCount, companionGrowupAlarmCheck, ExistMail, ExistCompletedQuest, ExistGiftForFirstCharged,
    ExistGiftForCharged, ExistGiftForUsedDia, ExistGiftForLevel, IsHadBenefits, isReceivedToday, isSpecialEvent,
    leftAdWatchingCount, maxAdWatchingCount, leftAdWatchingSec);
inline const bool guildResetRegistered =
    ResetOnCharacterChange(GuildNames, GuildPoition, GuildBuff, g_GuildMemberMaxCount, GuildID, GuildGrade);

}  // namespace GameInformation
