// Parties of players, managed by the event server. What a player may do depends on the name that his connection has
// proved.
#pragma once
#include <optional>

#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Party {
    // `hidden` is a `type`: the party needs a password. `cooperative` is a `dungeonType`: the party is for the temple.
    static constexpr int hidden = 1, cooperative = 2;

    struct Card {  // a prize after a won mission; each member takes one card
        int kind = 0, count = 1, bag = 0;
        std::string name, owner;
    };
    int number = 0, type = 0, dungeonType = 0, size = 5;
    std::string name, password, server;         // name: "" if it has the leader's; password: only a digest of it
    engine::List<std::string> members, asking;  // members: the leader first; asking: players who want to join
    std::string room;                           // where the party fights now; "": nowhere
    struct Call {
        std::string event;
        Json data;
    };
    std::map<std::string, Call> calls;  // the latest call to each member: into `room`, or out of the last one
    int stage = -1, day = -1, mission = -1;
    bool isOnWorldMap = false;    // the leader has taken the party to the world map
    double missionStartTime = 0;  // 0: the mission has not begun yet
    int maxStage = -1;            // the highest stage that all members have reached, as last sent to them
    std::vector<Card> cards;
    double cardChoiceEndTime = 0;

    const std::string& Leader() const { return members.front(); }
    std::string Name() const { return name.empty() ? "{0}'s party@" + Leader() : name; }
    bool IsFull() const { return int(members.size()) >= size; }
    // if the leader is alone in his party, it ends when he joins another one
    bool HasOtherMembers() const { return members.size() > 1; }
    bool HasCard(const std::string& member) const { return std::ranges::count(cards, member, &Card::owner); }
    Card* DealCard(const std::string& member) {  // one that is left; null if he has one, or none is left
        auto left = std::ranges::find(cards, "", &Card::owner);
        if (HasCard(member) || left == cards.end()) return nullptr;
        left->owner = member;
        return &*left;
    }
    void ResetStageState() {
        room.clear();
        calls.clear();
        stage = day = mission = -1;
        cards.clear();
        isOnWorldMap = false;
    }
};

class Parties {
public:
    static inline double disconnectGraceSeconds = 30, cardChoiceSeconds = 12;
    explicit Parties(EventServer& server);
    ~Parties();
    static Parties& Of(EventServer& server) { return server.FeatureData<Parties>(); }

    Party* PartyOf(const std::string& player);
    Party* FindByNumber(int number);
    Party& FoundParty(Party party, const std::string& leader);
    void Enter(Party& party, const std::string& player);
    void RemoveJoinRequest(Party& party, const std::string& player);  // also tells the party's leader
    // also tells the other members; if he was the leader, the next member is it now
    void Remove(const std::string& player);

    struct Person {
        std::string key;  // the character's key in the store
        Character character;
        int account = 0;
    };
    std::optional<Person> FindPerson(const std::string& player) const;

    // --- What games are told
    int HighestCommonStage(const Party& party) const;  // returns the highest stage that all members have reached
    Json PartyToJson(const Party& party) const;
    Json Answer(const Party& party) const;                     // with the party's data as "party"
    static Json Cards(const Party& party);                     // the cards, without their owners
    Json JoinRequestsToJson(const std::string& player) const;  // the parties that he has asked to join
    void AnswerWithWaitingList(const Party& party, Json& answer) const;
    void SendJoinRequestNotice(const Party& party);  // tells the leader if players want to join
    void SendToMembers(const Party& party, std::string_view event, const Json& data,
                       const std::string& exceptPlayer = "");
    void SendToPlayer(const std::string& player, std::string_view event, const Json& data);
    // Calls a member into the party's room, or out of it. A member without a connection gets the call again when he
    // reconnects.
    void Call(Party& party, const std::string& player, const std::string& event, const Json& data);
    void CallOtherMembers(Party& party, const std::string& caller, const std::string& event, const Json& data);
    void RepeatCall(const std::string& player);
    void BeginFight(Party& party, const std::string& room);
    void CancelFight(Party& party);
    void RefundEntryFee(const std::string& player);  // gives back what he has paid for a fight that he did not reach
    void SendPartyState(const std::string& player);
    void SendMaxStage(Party& party);  // tells the members their highest common stage, if it has changed

    struct Invitation {
        std::string from, to;
        int party = -1;  // -1: a party is founded when the invitation is accepted
        double until = 0;
    };
    std::vector<Invitation> invitations;
    std::vector<Party> all;
    std::map<std::string, double> disconnectedSince;  // the players without a connection

    void Poll();
    void SendCardOwner(const Party& party, const Party::Card& card);
    void EndCardChoice(Party& party);
    bool IsCardOnItsWay(const Party& party) const;
    static double Now();

private:
    bool MayChooseMaster(const std::string& room, const std::string& player);
    bool MayEnter(const std::string& room, const std::string& player);
    void RestoreAfterCrash();
    void RemoveDisconnected();
    void GivePrizes(const Party& party);
    void SendPurse(const std::string& player);
    void TransferLeadership(Party& party);  // to a member in the fight, if the leader is in another room
    void SaveState();  // so that parties go on after a crash of the servers, for members who are back within a minute
    EventServer& server;
    int lastNumber = 0;
    std::string savedState;
    double nextSaveTime = 0;
};

}  // namespace sandbox
