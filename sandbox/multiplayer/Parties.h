// Parties as the event server runs them. Who may do what goes by the link's name.
#pragma once
#include <optional>

#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Party {
    static constexpr int hidden = 1, cooperative = 2;  // type: needs a password; dungeonType

    struct Card {  // of a mission that was won: each member takes one
        int kind = 0, count = 1, bag = 0;
        std::string name, owner;
    };
    int number = 0, type = 0, dungeonType = 0, size = 5;
    std::string name, password, server;         // of the password only a digest
    engine::List<std::string> members, asking;  // the leader first; who would like to join
    std::string room;                           // of what they play now
    struct Call {
        std::string event;
        Json data;
    };
    std::map<std::string, Call> calls;  // into that room or out of the last one, by member
    int stage = -1, day = -1, mission = -1;
    bool isOnMap = false;         // to which it was led
    double missionStartTime = 0;  // 0: not yet
    int maxStage = -1;            // as they were told
    std::vector<Card> cards;
    double cardChoiceEndTime = 0;

    const std::string& Leader() const { return members.front(); }
    bool IsFull() const { return int(members.size()) >= size; }
    bool HasOtherMembers() const { return members.size() > 1; }  // else it ends as soon as its leader joins another
    void EndStage() { room.clear(), calls.clear(), stage = day = mission = -1, cards.clear(), isOnMap = false; }
};

class Parties {
public:
    static inline double disconnectGraceSeconds = 30, cardChoiceSeconds = 12;  // seconds
    explicit Parties(EventServer& server);
    ~Parties();
    static Parties& Of(EventServer& server) { return server.FeatureData<Parties>(); }

    Party* With(const std::string& player);
    Party* FindByNumber(int number);
    Party& Found(Party party, const std::string& leader);
    void Enter(Party& party, const std::string& player);
    void RemoveJoinRequest(Party& party, const std::string& player);  // and tells its leader
    void Remove(const std::string& player);                           // and tells the others; the next one leads

    struct Person {
        std::string key;  // in the store
        Character character;
        int account = 0;
    };
    std::optional<Person> Who(const std::string& player) const;

    // --- What games are told
    int MaxStage(const Party& party) const;  // that all have reached
    Json PartyToJson(const Party& party) const;
    Json With(const Party& party, const char* key = "party") const;  // an answer that holds it
    static Json Cards(const Party& party);                           // face down
    Json JoinRequestsToJson(const std::string& player) const;        // the parties that he asked
    void AnswerWaitingList(const Party& party, Json& answer) const;
    void SendJoinRequestNotice(const Party& party);  // its leader, if somebody would like to join
    void SendToMembers(const Party& party, std::string_view event, const Json& data,
                       const std::string& exceptPlayer = "");
    void SendToPlayer(const std::string& player, std::string_view event, const Json& data);
    // Into its room, or out of it: who is away hears it once he is back.
    void Call(Party& party, const std::string& player, const std::string& event, const Json& data);
    void CallOthers(Party& party, const std::string& caller, const std::string& event, const Json& data);
    void RepeatCall(const std::string& player);
    void BeginFight(Party& party, const std::string& room);
    void CancelFight(Party& party);
    void RefundEntryFee(const std::string& player);  // what he has paid, if he was not there
    void SendPartyState(const std::string& player);
    void SendMaxStage(Party& party);  // if it has changed

    struct Invitation {
        std::string from, to;
        int party = -1;  // none: one is founded
        double until = 0;
    };
    std::vector<Invitation> invitations;
    std::vector<Party> all;
    std::map<std::string, double> lost;  // who has no link, and since when

    void Poll();
    void EndCardChoice(Party& party);
    static double Now();

private:
    void PassOnLead(Party& party);  // once its leader stands elsewhere while others fight
    void SaveState();               // for servers that fall: who comes back within a minute finds the party as it was
    EventServer& server;
    int last = 0;
    std::string savedState;
    double nextSaveTime = 0;
};

}  // namespace sandbox
