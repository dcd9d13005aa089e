// This player's party, and all messages between it and the event server. It exists until the game ends. Other features
// read the party in core/records/PartyState.h and core/state/Party.h, which this class fills.
#pragma once
#include <deque>

#include "engine/data/JsonValue.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Scenes.h"
#include "game/multiplayer/party/PartyData.h"

namespace engine {
struct RoomPlayer;
}

class PartyManager : public Component {
public:
    struct InvitePartyData {
        std::string characterName, partyName;  // `partyName` is "" if the inviter has no party yet
        int partyId = -1;
        static constexpr float seconds = 5;
        float remainingSeconds = seconds;  // counted down while the invitation is shown
    };

    static PartyManager& Instance();
    static bool IsInParty() { return PartyLink::partyState != PartyState::NONE; }
    static bool IsLeader() { return PartyLink::partyState == PartyState::MASTER; }
    static const RoomPlayer* FindPlayerInRoom(const std::string& name);  // null if he is not in this room

    std::optional<PartyData> myParty;
    const List<GameInformation::Member>& Members() const;  // empty without a party
    std::deque<InvitePartyData> inviteDatas;               // the first one is shown
    std::function<void()> LeaveAction;  // runs once the server has confirmed that this player has left
    // members of the party that this player left for the temple's hall, to be invited there
    List<GameInformation::Member> membersToInvite;

    // What a player who was sent back to the village is told there. PartyLink holds further reasons.
    bool isBackMemberOut = false;  // he had to leave his party, too
    std::string fullInventoryMembers;

    // Called after each change of the party. Panels that show it add themselves.
    static inline std::vector<std::function<void()>> onPartyChanged;

    // --- Forming (Forming.cpp)
    void EmitGetList();
    void EmitCreate(const std::string& name, int type, int dungeonType, const std::string& pass, int maxMember);
    void EmitInvite(const std::string& name);            // the player is told that it was sent, and if nobody accepts
    void OnInvitationDeclined(const std::string& name);  // or run out, as the other player's game tells
    void EmitInviteOk();                                 // the invitation stays open if this can't be sent
    void OnPartyInviteCancel();
    void EmitKickMember(const std::string& name) { SendRequest("PARTY_KICK_MEMBER", With("target", name)); }
    void EmitMandate(const std::string& name) { SendRequest("PARTY_MANDATE", With("target", name)); }
    // The player has tapped for it, so he reads if the server is slow, or the link closed. Returns whether it was sent.
    // `then` runs once the server has confirmed; without it the player reads that he has left.
    bool EmitLeaveParty(std::function<void()> then = {});
    bool EmitLeavePartyQuietly(std::function<void()> then = {});  // the same if he has not tapped for it
    bool LeavePartyIfAlone();  // leaves a party without other members, in the village only; returns whether it left
    void EmitPartyJoin(int partyId, const std::string& pass);
    void EmitPartyJoinOk(const std::string& name) { SendRequest("PARTY_JOIN_OK", With("userName", name)); }
    void EmitPartyJoinReject(const std::string& name) { SendRequest("PARTY_JOIN_REJECT", With("userName", name)); }
    void EmitPartyJoinCancel(int partyId) { SendRequest("PARTY_JOIN_CANCEL", With("partyId", partyId)); }
    void EmitGetPartyJoinWaitingList(int partyId) {
        SendRequest("PARTY_GET_JOIN_WAITING_LIST", With("partyId", partyId));
    }
    void RenewalPartyData() { Emit("PARTY_DATA"); }
    void EmitChangeMaxStage(int maxStage) { Emit("PARTY_CHANGE_MAXSTAGE", With("maxStage", maxStage)); }
    static std::string MemberCountTextFormat(int count, int maxCount);
    static std::string GetDungeonTypeString(int type);
    void PartyBuffSetting();

    // --- Playing (Following.cpp)
    static constexpr int noStage = -1;  // only to the map. A lower number in the answer refuses a party for the temple
    void EmitGoWorldMap(int stage);
    void CallToMap();  // calls the members if this player is on the world map, or on his way there
    void EmitStartStage(const std::string& room, const std::map<std::string, int>& stamina);
    void EmitStartDailyDungeon(const std::string& room, const std::map<std::string, int>& tickets,
                               const std::map<std::string, int>& freeEntries, bool isRestart);
    void EmitStartStageFail(const std::string& why);  // also tells this player, who leads the party
    void EmitPartyWroldMapControl(int action, int value);
    void PartyComeBackEmit();
    void PartyInventoryCheckEmit() { Emit("PARTY_INVENTORYCHECK"); }
    void Crazy_DisconnectEmit(int i) { Emit("CRAZY_DISCONNECT", With("disconnect", i)); }
    void PartyGoToLobby();        // sends this player to the village; he stays in the party
    bool IsInPartyFight() const;  // this player is in the party's fight, or on the way there
    static void ShowCheckPartyLeave(std::function<void()> then);
    // Leaves the party if it has no tries left for the stage. Returns whether it left.
    bool DestroyParty();
    bool CheckPartyPlayerState() const {
        return isBackMemberOut || PartyLink::isDiePartyMember || PartyLink::inventoryFull;
    }
    std::string GetMessage() const;
    void OffPartyPlayerState() { isBackMemberOut = PartyLink::isDiePartyMember = PartyLink::inventoryFull = false; }

    // --- The temple's missions (Missions.cpp)
    enum MissionAction { ShowChoice, EnterMission, FailMission };  // the numbers that games and servers know
    void EmitCooperativeSelect(int action, int value, const std::string& place = {});
    void EmitCooperativeDungeonClear();  // repeated until the server answers with the cards
    void EmitCooperativeChoiceReward(int rewardId) { Emit("PARTY_COOPERATIVEMISSION_CHOICE", With("id", rewardId)); }

    using Handler = void (PartyManager::*)(const JSONNode& data);
    static bool AddHandler(const char* event, Handler handler);

    bool Emit(const char* event, const JsonValue& data = JsonValue::Raw(""));  // returns false if the link is closed
    // Emits what the player has tapped for. He reads an error if the link is closed, and "Connecting..." if the answer
    // is slow.
    bool SendRequest(const char* event, const JsonValue& data = JsonValue::Raw(""));
    static JsonValue With(const char* key, JsonValue value);
    static bool ShowErrorIfUnsent(bool isSent);  // the player reads an error if `isSent` is false; returns `isSent`

    void OnCreated() override;
    void OnFrame() override;
    static void ResetPartyState();
    // Runs the orders that the server sent before the player was in the village.
    Task RunQueuedOrders();

private:
    static const bool formingHandlersAdded, followingHandlersAdded, missionHandlersAdded;
    void RunOrQueueOrder(std::function<void()> order);
    void NotifyChanged();  // call it after each change of the party or its members
    void UpdatePartyRole();
    static void BecomeRoomMaster();
    static void MarkTicketsOutdated();      // a fight may have cost one: the bag that holds them is loaded again
    void EnterParty(const JSONNode& data);  // this player is in that party from now on
    void ForgetParty();                     // he is in none any more
    void OnPartyLost();                     // he was put out of it while his connection was lost
    void OnOwnLeaveConfirmed();
    void OnMemberLeft(const JSONNode& party);
    bool LeavePartyAtOnce();
    void CopyPartyToGameState();
    void ListMembers();
    void ShowInvitation();
    void CountDownInvitation();
    void ShowDelayedJoinRequest();
    void WelcomeNewMembers(const List<GameInformation::Member>& before);
    void GoToScene(const std::string& scene);
    bool AcceptOrder(const JSONNode& order);     // false: it must be ignored. An accepted order's id is remembered
    enum class Entrance { Anywhere, WorldMap };  // from where the fight can be entered
    void FollowIntoRoom(std::string room, Entrance from, std::function<void()> enter);
    Task Follow(Entrance from, std::function<void()> enter);
    Task AwaitInvitedPlayer(std::string name);
    Task OutForestParty();
    void LeaveUntilCalled();  // the leader invites this player again from the temple's hall
    void FollowHome(int order);
    Task GoHomeOnceLoaded();
    Task WaitClearScreen();
    Task SetCardData(JSONNode itemList);
    void OnMissionStarted(const JSONNode& order);
    void OnMissionFailed();
    static void ShowCardOwners(const JSONNode& owners);

    // A call leads all members into a fight, or out of it. If the connection is lost, it is sent after the reconnect.
    struct Call {
        const char* event;
        JsonValue data;
        bool startsFight;
    };
    void CallIntoFight(const char* event, const JsonValue& data) { Send({event, data, true}); }
    void CallOutOfFight(const char* event, const JsonValue& data) { Send({event, data, false}); }
    void Send(const Call& call);
    std::optional<Call> unsentCall;                  // the last one, if the connection was lost
    std::deque<std::function<void()>> queuedOrders;  // the server's events from before the character was loaded
    int eventsReceived = 0;                          // from the server, without invitations
    bool isJoinNoticeDelayed = false;                // shown once the player is free to read it
    bool isLeaving = false;                          // PARTY_LEAVE was sent, and is not answered yet

    void OnNameRequested(const JSONNode&);
    void RepeatUnsentCall();
    void OnGetList(const JSONNode& data);
    void OnInvite(const JSONNode& data);
    void OnInviteFail(const JSONNode& data);
    void OnInviteOk(const JSONNode& data);
    void OnInviteOkFail(const JSONNode& data);
    void OnKickMember(const JSONNode& data);
    void OnMandate(const JSONNode& data);
    void OnCreate(const JSONNode& data);
    void OnCreateFail(const JSONNode& data);
    void OnLeaveParty(const JSONNode& data);
    void OnPartyJoin(const JSONNode& data);
    void OnPartyJoinFail(const JSONNode& data);
    void OnPartyJoinOk(const JSONNode& data);
    void OnPartyJoinOkFail(const JSONNode& data);
    void OnPartyJoinCancel(const JSONNode& data);
    void OnPartyJoinWatingList(const JSONNode& data);
    void OnChangeMaxStage(const JSONNode& data);
    void OnCallChangeMaxStage(const JSONNode&);
    void OnPartyAllMembers(const JSONNode& data);
    void OnPartyData(const JSONNode& data);
    void OnGoWorldMap(const JSONNode& data);
    void OnPartyStageStart(const JSONNode& data);
    void OnPartyStageStartFail(const JSONNode& data);
    void SayWhyNotStarted(const std::string& why) const;
    void OnPartyStartDailyDungeon(const JSONNode& data);
    void OnPartyWorldMapControl(const JSONNode& data);
    void OnPartyComeBack(const JSONNode& data);
    void OnPartyInventoryCheck(const JSONNode& data);
    void OnPartyStageTryCount(const JSONNode& data) { PartyLink::maxRepeat = data["isMax"].AsBool(); }
    void OnCooperativeSelect(const JSONNode& data);
    void OnCooperativeComplete(const JSONNode& data);
    void OnChooseOneReward(const JSONNode& data);
    void OnCooperativeEndChoice(const JSONNode& data);
    void OnCooperativeResult(const JSONNode& data);

    static inline Ref<PartyManager> instance;
    int curExpBuff = 0, curNewbieBuff = 0;
    TaskHandle followTask;
    std::string lastFollowedOrderId;                   // the id of the last order: the server may repeat it
    std::map<std::string, TaskHandle> tasksOfInvited;  // by name: they wait until that player has joined
    std::string lastInvited;
};
