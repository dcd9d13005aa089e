// A party as the event server describes it.
#pragma once
#include "engine/data/Json.h"
#include "game/core/state/Party.h"

struct PartyData {
    static constexpr int hidden = 1;                     // a `partyType`: the party needs a password
    enum DungeonType { adventure, daily, cooperative };  // for ordinary stages, the daily dungeon, the temple
    static constexpr int minMembers = 2, maxMembers = 5;

    int partyId = 0;
    List<GameInformation::Member> members;  // the leader first
    std::string partyName, master;
    std::string nameFromServer;  // `partyName` before its translation
    int partyType = 0, partyDungeonType = 0, partyMaxMemberCount = 0, maxStage = 0;

    explicit PartyData(const JSONNode& party);
    void ChangeMember(const JSONNode& party);
    void ChangeLeader(const std::string& name);
    bool IsFull() const { return members.Count() >= partyMaxMemberCount; }
    // Ids of the buffs for the number of members, and of newcomers among them; 0: none.
    static int MemberBuffId(int members) { return members >= 2 ? 501 + 2 * (members - 2) : 0; }
    static int NewbieBuffId(int newcomers) { return newcomers ? 600 + newcomers - 1 : 0; }
    int NewbieCount() const { return int(std::ranges::count(members, true, &GameInformation::Member::isNewbie)); }
    struct Bonus {
        float gold = 0, experience = 0;  // percent
    };
    Bonus TotalBonus() const;  // of both buffs
};

std::string LocalizeServerText(const std::string& text);  // translates a text such as "key@name", and inserts the name
