// The local player's part in a party. The party manager owns it and answers for the party's values.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

enum class PartyState { NONE, MEMBER, MASTER };

struct PartyLink {
    static constexpr int cooperative = 2;
    static inline PartyState partyState = PartyState::NONE;
    static inline std::function<int()> maxStage;  // of the party there is; none without a party
    static inline int partyDungeonType = 0;       // 2: a party for cooperative dungeons
    static inline std::function<void(int action, int value)> EmitCooperativeSelect;    // its leader's choice
    static inline std::function<void(const std::string& place)> EmitCooperativeStart;  // "Foxes_Temple_0/3": all follow
    static inline int partyMaxMemberCount = 4;                                         // as many as it takes
    static inline std::function<int()> memberCount;                                    // none without a party
    static inline std::function<int()> newbieCount;                                    // among them
    static inline std::function<bool()> anyMemberDied;                                 // in this stage
    static inline std::string partyName;
    static inline std::string room;                                   // that the party fights in, or fought in last
    static inline std::function<std::vector<std::string>()> members;  // their names, the leader's first
    static std::string Names() {                                      // as servers are told them: "Ann,Ben"
        std::string names;
        if (members)
            for (auto& name : members()) names += (names.empty() ? "" : ",") + name;
        return names;
    }
    static inline std::function<void(int)> EmitChangeMaxStage;  // tells the others
    // All have paid: the others follow into this room, and this game enters the stage.
    static inline std::function<void(const std::string& room, const std::map<std::string, int>& stamina)>
        EmitStartStage;
    using Entries = std::map<std::string, int>;  // by member
    static inline std::function<void(const std::string& room, const Entries& tickets, const Entries& free, bool again)>
        EmitStartDailyDungeon;
    static inline std::function<void(const std::string& why)> EmitStartStageFail;
    static inline std::function<void()> EmitLeaveParty;
    static inline std::function<bool()> EndPartyIfAlone;  // one that nobody else is in; whether it did
    static inline std::function<bool()> DestroyParty;     // leaves one that has used up its tries; whether it did
    static inline bool isDiePartyMember = false, inventoryFull = false, maxRepeat = false;  // why it cannot go on
    static inline std::function<void(int item)> EmitCooperativeChoiceReward;                // a card was picked
    static inline std::function<void()> EmitCooperativeMissionComplate;  // the temple is won: all get their reward
    static inline std::function<void()> PartyGoToLobby;                  // still together
    static inline std::function<void(int stage)> EmitGoWorldMap;         // all go to the world map; -1: without a stage
    static inline bool notReachable = false;                             // the others cannot be reached
    static inline bool notReachableStageClear = false;                   // and so a cleared stage brings nothing
    static inline std::function<void(int action, int value)> EmitPartyWroldMapControl;  // the leader's orders
    // Asks whether to leave it; `then` runs once the player has.
    static inline std::function<void(std::function<void()> then)> ShowCheckPartyLeave;
};
