// A team that goes to the single boss together. It is founded in the village, and what happens in it is told from
// player to player; who leads publishes it, too, for those who look for one.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/state/RaidTeam.h"

namespace RaidTeam {
using GameInformation::TeamState;
constexpr int most = 5;

std::string Write(const TeamMemberData& member);                    // "Hero,48213,1001,1,35"
std::optional<TeamMemberData> ReadMember(const std::string& text);  // none: it says no such thing

struct Told {  // of a player's "BossTeamString"
    std::string title, boss, player;
    int count = 0, level = 0;
    List<std::string> names, companions;  // of the team; of the player: "name,grade,level", some empty
    explicit Told(const RoomPlayer& player);
};

bool IsTeamLeader();
const RoomPlayer* FindInRoom(std::string_view name);  // one of the others here
const RoomPlayer* Leader();                           // of this player's team; none: he has gone
TeamState TeamStateOf(const RoomPlayer& player);

void Found(const std::string& title, int bossType, int level);  // brings the party's members along
void Invite(const RoomPlayer& player);
void Apply(const RoomPlayer& leader);
void Ban(const std::string& name);
void Forget(const std::string& name);                   // has left the room
void Leave();                                           // the next one leads on
void Start();                                           // all count down, see RaidWaiting.cpp
inline std::map<std::string, int> since;                // the line of talk after which each has come
inline int secondsUntilStart = 0;                       // seconds; 0: nobody has started
std::string Room(const RoomPlayer* leader = Leader());  // the members' names, as he tells them
void Clear();                                           // there is no team any more
}  // namespace RaidTeam
