// The boss raid and its teams.
#pragma once
#include <array>
#include <cstdint>

#include "engine/data/Format.h"
#include "game/core/Game.h"
#include "game/core/records/Raid.h"

namespace GameInformation {

enum class pvpType { Impossible, AllPlayer, ExcludeGuild };
enum class TeamState { NO, Normal, TeamMaster, FULL, START };

inline std::string joinBossRoom;  // the raid's room that the player joins or is in, by name
// the room's ranking type ("rankingType" from the join answer, or the room property "RankType")
inline int bossRaidRankType = 0;
inline bool GuildBossRaid = false;      // the raid joined is a guild raid
inline double bossRaidHP = 0;           // the boss's full hit points, set when a raid boss or stage boss is spawned
inline bool bossIsDie = false;          // the server has reported that the raid is won
inline bool bossRaidIsLose = false;     // the server has reported that the raid is lost
inline bool hasRaidReward = false;      // the player got something from the raid that has ended last
inline bool FirstBossSocketOn = false;  // the raid's event-server handlers are registered
inline bool DyingInPvpArea = false;     // the player died where players may fight each other
inline double roomTotalDamage = 0;      // damage that all players in the room have done to the boss
inline int playerGarnet = 0;            // the raid shop currency (garnets) of the character
inline std::int64_t BossGetGold = 0;    // the gold earned in the raid just ended, shown on the clear screen
inline std::string BossMatchedCode;     // identifies the fight against Spirit Reaver to the server

inline std::string BossTeamString;  // the raid-team description built by SetBossString

inline pvpType bossRaidPVPType = pvpType::Impossible;
inline DateTime bossRaidEndTime;
inline List<PlayerDamageData> DamageGraphData, GuildDamageGraphData;
inline List<BossRaidPlayerEquipmentData> bossRaidOtherPlayerEquipmentData;
inline std::map<std::string, List<BoxRewardInfo>> BossRewardData;  // the reward boxes, by the boss's name
inline TeamState BossteamState = TeamState::NO;
inline std::optional<TeamMainData> BossTeamData;
inline List<TeamMemberData> teamMembers;  // the raid team's players, its leader first
// For each battle slot its companion, as "name,grade,level"; "" for a free slot.
inline std::function<List<std::string>()> DescribeCompanions;
void SetBossString(int bossType);  // describes the raid team for an invitation

}  // namespace GameInformation
