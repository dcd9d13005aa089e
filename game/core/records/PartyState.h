// What other code needs of the player's party. The party manager sets these values and functions.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

enum class PartyState { NONE, MEMBER, MASTER };

struct PartyLink {
    static constexpr int cooperative = 2;
    static inline PartyState partyState = PartyState::NONE;
    static inline std::function<int()> maxStage;  // the party's highest stage; without a party, the player's
    static inline int partyDungeonType = 0;       // `cooperative`: a party for the temple
    // Tells the members' games what the leader has tapped on the temple's panel; `action` is 0 for that.
    static inline std::function<void(int action, int value)> EmitCooperativeSelect;
    // Orders all members into this temple: "Foxes_Temple_0/3".
    static inline std::function<void(const std::string& place)> EmitCooperativeStart;
    static inline int partyMaxMemberCount = 4;          // how many members the party can have
    static inline std::function<int()> memberCount;     // 0 without a party
    static inline std::function<int()> newbieCount;     // members who are new to the game
    static inline std::function<bool()> anyMemberDied;  // returns true if a member has died in this stage
    static inline std::string partyName;
    static inline std::string room;  // the room of the party's fight, or of its last one
    static inline std::function<std::vector<std::string>()> members;  // all members' names, the leader's first
    static std::string Names() {                                      // all names as the server gets them: "Ann,Ben"
        std::string names;
        if (members)
            for (auto& name : members()) names += (names.empty() ? "" : ",") + name;
        return names;
    }
    static inline std::function<void(int)> EmitChangeMaxStage;  // sends the player's highest stage to the party
    // Call it once all members have paid: it orders the other members into this room. The caller then enters the stage
    // itself. `stamina`: how much each member has left, by his name.
    static inline std::function<void(const std::string& room, const std::map<std::string, int>& stamina)>
        EmitStartStage;
    using Entries = std::map<std::string, int>;  // how many tickets or free entries each member has left, by his name
    static inline std::function<void(const std::string& room, const Entries& tickets, const Entries& free, bool again)>
        EmitStartDailyDungeon;
    static inline std::function<void(const std::string& why)> EmitStartStageFail;
    static inline std::function<void()> EmitLeaveParty;
    static inline std::function<bool()> LeavePartyIfAlone;  // leaves a party without other members; true if it did
    // Leaves the party if the server lets it play no more stages; returns true if it did.
    static inline std::function<bool()> DestroyParty;
    // Why the party cannot play on: a member has died, somebody's bag is full, or the server allows no more stages.
    static inline bool isDiePartyMember = false, inventoryFull = false, maxRepeat = false;
    static inline std::function<void(int item)> EmitCooperativeChoiceReward;  // the player has chosen a reward's card
    // Tells the server that the temple is won, so that all members get their reward.
    static inline std::function<void()> EmitCooperativeMissionComplete;
    static inline std::function<void()> PartyGoToLobby;  // this player returns to the village, still in the party
    // Sends all members to the world map. `stage`: the stage that is chosen there; -1: none.
    static inline std::function<void(int stage)> EmitGoWorldMap;
    static inline bool notReachable = false;  // the player has lost the connection to the other members
    // this stage was won without that connection, so it gave nothing
    static inline bool notReachableStageClear = false;
    // Sends an order of the leader (see PartyOrders) to the other members.
    static inline std::function<void(int action, int value)> EmitPartyWroldMapControl;
    // Asks the player whether to leave the party; `then` runs once he has left it.
    static inline std::function<void(std::function<void()> then)> ShowCheckPartyLeave;
};
