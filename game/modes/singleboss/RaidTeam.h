// A team of players who go to the single boss (Spirit Reaver) together. It is made in the village. The members' games
// send each other what happens in it, and its leader publishes it for players who look for a team.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/state/RaidTeam.h"

namespace RaidTeam {
using GameInformation::TeamState;
constexpr int most = 5;

std::string Write(const TeamMemberData& member);  // "Hero,48213,1001,1,35": name, account, view, gender, level
std::optional<TeamMemberData> ReadMember(const std::string& text);  // empty if the text does not describe a member

struct PublishedTeam {  // what a player's property "BossTeamString" says
    std::string title, boss, player;
    int count = 0, level = 0;
    // The members' names; the player's companions, each "name,grade,level", or "" for a free slot.
    List<std::string> names, companions;
    explicit PublishedTeam(const RoomPlayer& player);
};

bool IsTeamLeader();
const RoomPlayer* FindInRoom(std::string_view name);  // another player in this room, or null
const RoomPlayer* Leader();  // the team's leader; null if that is this player, or if he has left the room
TeamState TeamStateOf(const RoomPlayer& player);

// Makes a team of this player and the members of his party.
void Found(const std::string& title, int bossType, int level);
void Invite(const RoomPlayer& player);
void Apply(const RoomPlayer& leader);
void Ban(const std::string& name);
void Forget(const std::string& name);  // takes a member off this game's list
void Leave();                          // if this player leads the team, its next member becomes the leader
void Start();                          // begins the countdown in all members' games, see RaidWaiting.cpp
inline std::map<std::string, int> lastLineBeforeJoining;  // for each member: number of that line in the chat
inline int secondsUntilStart = 0;                         // 0: no countdown runs
std::string Room(const RoomPlayer* leader = Leader());    // the name of the fight's room: all members' names, "Ann+Ben"
void Clear();                                             // forgets the team: this player has none any more
}  // namespace RaidTeam
