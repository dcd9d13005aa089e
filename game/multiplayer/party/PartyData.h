// A party as the event server describes it.
#pragma once
#include "engine/data/Json.h"
#include "game/core/state/Party.h"

struct PartyData {
    // A party whose `partyType` is `hidden` needs a password. One whose `partyDungeonType` is `cooperative` is for the
    // temple.
    static constexpr int hidden = 1, cooperative = 2;

    int partyId = 0;
    List<GameInformation::Member> members;  // the leader first
    std::string partyName, master;
    int partyType = 0, partyDungeonType = 0, partyMaxMemberCount = 0, maxStage = 0;

    explicit PartyData(const JSONNode& party);
    void ChangeMember(const JSONNode& party);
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
