// The party of this player, and all that goes between it and the event server. Made in the village, it lives as long as
// the game. What others need to know stands in core/records/PartyState.h and core/state/Party.h: only this writes it.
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
        std::string characterName, partyName;  // the second is empty if there is no party yet
        int partyId = -1;
        float remainingSeconds = 5;  // seconds, once it is shown
    };

    static PartyManager& Instance();
    static bool IsInParty() { return PartyLink::partyState != PartyState::NONE; }
    static bool IsLeader() { return PartyLink::partyState == PartyState::MASTER; }
    static const RoomPlayer* FindInRoom(const std::string& name);  // null: elsewhere

    std::optional<PartyData> myParty;
    const List<GameInformation::Member>& Members() const;  // none without a party
    std::deque<InvitePartyData> inviteDatas;               // the first is shown
    std::function<void()> LeaveAction;                     // once, when the server says that this player has left
    List<GameInformation::Member>
        membersToInvite;  // of the party that was left for the temple's hall: they wait for a call

    // Why the player is back in the village, told there.
    bool isBackMemberOut = false;  // and those of PartyLink
    std::string fullInventoryMembers;

    // What shows the party: called after each change.
    static inline std::vector<std::function<void()>> onChanged;

    // --- Forming (Forming.cpp)
    void EmitGetList();
    void EmitCreate(const std::string& name, int type, int dungeonType, const std::string& pass, int maxMember);
    bool EmitInvite(const std::string& name);  // the player reads if nobody comes
    bool EmitInviteOk();                       // false: it can be accepted again
    void OnPartyInviteCancel();
    void EmitKickMember(const std::string& name) { EmitText("PARTY_KICK_MEMBER", "target", name); }
    void EmitMandate(const std::string& name) { EmitText("PARTY_MANDATE", "target", name); }
    // Whether the server is told. No wish: the player is on his way out.
    bool EmitLeaveParty(std::function<void()> then = {}, bool showsError = true);
    bool EndIfAlone();  // in the village; whether it did
    void EmitPartyJoin(int partyId, const std::string& pass);
    void EmitPartyJoinOk(const std::string& name) { EmitText("PARTY_JOIN_OK", "userName", name); }
    void EmitPartyJoinReject(const std::string& name) { EmitText("PARTY_JOIN_REJECT", "userName", name); }
    void EmitPartyJoinCancel(int partyId) { ShowErrorIfUnsent(EmitNumber("PARTY_JOIN_CANCEL", "partyId", partyId)); }
    void EmitGetPartyJoinWaitingList(int partyId) { EmitNumber("PARTY_GET_JOIN_WAITING_LIST", "partyId", partyId); }
    void EmitAllPartyMemebers() { Emit("PARTY_ALL_MEMBERS"); }
    void RenewalPartyData() { Emit("PARTY_DATA"); }
    void EmitChangeMaxStage(int maxStage) { EmitNumber("PARTY_CHANGE_MAXSTAGE", "maxStage", maxStage); }
    static std::string MemberCountTextFormat(int count, int maxCount);
    static std::string GetDungeonTypeString(int type);
    void PartyBuffSetting();

    // --- Playing (Following.cpp)
    void EmitGoWorldMap(int stage);
    void EmitStartStage(const std::string& room, const std::map<std::string, int>& stamina);
    void EmitStartDailyDungeon(const std::string& room, const std::map<std::string, int>& tickets,
                               const std::map<std::string, int>& freeEntries, bool isRestart);
    void EmitPartyWroldMapControl(int action, int value);
    void PartyComeBackEmit();
    void PartyInventoryCheckEmit() { Emit("PARTY_INVENTORYCHECK"); }
    void Crazy_DisconnectEmit(int i) { EmitNumber("CRAZY_DISCONNECT", "disconnect", i); }
    void PartyGoToLobby();  // and stays in the party
    static void ShowCheckPartyLeave(std::function<void()> then);
    bool DestroyParty();  // leaves one that may not go on
    bool CheckPartyPlayerState() const {
        return isBackMemberOut || PartyLink::isDiePartyMember || PartyLink::inventoryFull;
    }
    std::string GetMessage() const;
    void OffPartyPlayerState() { isBackMemberOut = PartyLink::isDiePartyMember = PartyLink::inventoryFull = false; }

    // --- Missions for a party of their own kind (Missions.cpp)
    void EmitCooperativeSelect(int action, int value, const std::string& place = {});
    void EmitCooperativeDungeonClear();  // until the cards come
    void EmitCooperativeChoiceReward(int rewardId) { EmitNumber("PARTY_COOPERATIVEMISSION_CHOICE", "id", rewardId); }

    using Handler = void (PartyManager::*)(const JSONNode& data);
    static bool AddHandler(const char* event, Handler handler);

    bool Emit(const char* event, const JsonValue& data = JsonValue::Raw(""));
    void EmitText(const char* event, const char* key, const std::string& value);
    bool EmitNumber(const char* event, const char* key, int value);
    static bool ShowErrorIfUnsent(bool isSent);  // what the player has tapped: he reads it if the line is away

    void OnCreated() override;
    void OnFrame() override;
    static void ResetPartyState();
    Task RunQueuedOrders();  // in the village

private:
    static const bool formingHandlersAdded, followingHandlersAdded, missionHandlersAdded;
    void RunOrQueue(std::function<void()> order);
    void Changed();  // of the party or its members: tells everybody
    void UpdateRole();
    static void BecomeRoomMaster();
    void Take(const JSONNode& data);  // the party this player is in from now on
    void Drop();
    bool LeaveAtOnce();
    void UpdateSharedState();
    void ShowInvitation();
    void GoToScene(const std::string& scene);
    bool IsInPartyFight() const;  // in the fight that the party is in, or on the way there
    bool ShouldIgnoreOrder(const JSONNode& order);
    void FollowIntoRoom(const std::string& room, bool fromMap, std::function<void()> enter);
    Task Follow(bool fromMap, std::function<void()> enter);
    Task AwaitInvitedPlayer(std::string name);
    Task OutForestParty();
    Task WaitClearScreen();
    Task SetCardData(JSONNode itemList);
    static void MarkCardOwners(const JSONNode& owners);

    // Where all go: into a fight that they have paid for, or out of it.
    void Call(const char* event, const JsonValue& data, bool startsFight);
    struct UnsentEvent {
        const char* event;
        JsonValue data;
        bool startsFight;
    };
    std::optional<UnsentEvent> unsentEvent;          // the last one, while the line is away: goes out once it is back
    std::deque<std::function<void()>> queuedOrders;  // said before there was a character
    bool hasJoinRequest = false;  // to let somebody join, while away from the village: read once back
    bool isLeaving = false;       // the server has been told, and has not answered

    void OnNameRequested(const JSONNode&);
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
    std::string lastFollowedOrder;              // the last call
    std::map<std::string, TaskHandle> invited;  // until they have come
};
