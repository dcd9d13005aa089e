// Handles the event server's messages other than chat: buffs for all players and for guilds, and the parties of older
// servers. Today's parties are in PartyManager.
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/modes/worldmap/WorldMapPhoton.h"
#include "game/social/chat/ChatUI.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static EventClient& Events() { return EventClient::Game(); }

// --- Buffs

static void OnGuildBuffBought(const JSONNode& data) {
    constexpr bool updatesPower = true, sendsStats = true;
    const int kind = data["buffId"].AsInt() * 10000, level = data["level"].AsInt();  // a buff's id is their sum
    auto& buffs = BuffManager::Instance();
    for (int older = 0; older < level; older++)
        if (buffs.HasBuff(kind + older)) buffs.RemoveBuff(kind + older, !updatesPower, !sendsStats);
    buffs.AddBuff(kind + level, updatesPower);
    // The arena sets the character's health itself.
    if (Scenes::Active() != "ArenaField") GameStatsInfo::UpdateStatsInfo(data["stat"]);
}

// --- Parties of older servers

enum class Joined { BeforePlayer, AfterPlayer };

// Returns false if the player is in the party already.
static bool AddMember(const JSONNode& data, Joined when) {
    Member who{.name = data["name"].AsText(), .level = data["level"].AsInt()};
    who.health = data["hp"].AsDouble();
    who.mana = data["mp"].AsFloat();
    List<std::string> parts = Split(data["gender"].AsText(), ',');  // gender, account number, view id, actor number
    if (who.name == FinalUsername || parts.Count() != 4) return false;
    who.gender = ParseInt(parts[0]);
    who.id = ParseInt(parts[1]);
    who.view = ParseInt(parts[2]);
    who.actor = ParseInt(parts[3]);
    if (std::ranges::count(partyMembers, who.id, &Member::id)) return false;
    partyMembers.Add(who);
    auto& names = partyMyNumberCheck;  // in the order in which they joined
    names.insert(when == Joined::BeforePlayer ? names.begin() : names.end(), who.name);
    UIScreenManager::Redraw();
    return true;
}

static void OnMemberJoined(const JSONNode& data) {
    if (!AddMember(data, Joined::AfterPlayer)) return;
    JsonValue own;
    own["partyid"] = PartyID;
    own["name"] = FinalUsername;
    own["level"] = std::to_string(PlayerLevel);
    own["hp"] = Format("{0}", MaxHp);
    own["mp"] = Format("{0}", MaxMp);
    own["curhp"] = Format("{0}", CurHp);
    own["curmp"] = Format("{0}", CurMp);
    own["gender"] = Format("{0},{1},{2},{3}", Gender(), UserIDRandNumber, myPhotonView ? myPhotonView->id : 0,
                           RoomClient::Game().Local().actor);
    own["master"] = ePartyMaster == E_PARTYMASTER::E_MASTER ? "1" : "0";
    own["place"] = "1";
    Events().Emit("PASS_TOMYPARTY_STATS", own.Text());
}

// After joining, the player hears from each member who was there before.
static void OnEarlierMember(const JSONNode& data) { AddMember(data, Joined::BeforePlayer); }

static std::map<std::string, int> memberStates;
static const bool statesResetRegistered = ResetOnCharacterChange(memberStates);

static std::string BecomePartyLeader() {
    ePartyMaster = E_PARTYMASTER::E_MASTER;
    if (myPhotonView)
        RoomClient::Game().Call(myPhotonView, "PartyMasterChangeRPC", RoomTarget::OthersBuffered,
                                {UserIDRandNumber, myPhotonView->id, FinalUsername});
    if (auto map = Node::FindComponent<PartyWorldMapPhotonViewCreate>()) map->SendOutfit();
    std::string news = Format(Localization::Localize("{0} became the party leader."), FinalUsername);
    for (auto& player : RoomClient::Game().Others())
        if (myPhotonView && std::ranges::count(partyMembers, player.actor, &Member::actor))
            RoomClient::Game().Call(myPhotonView, "PartyMessage", player, {news});
    return news;
}

// Forgets which stage was chosen. The choice is kept during a stage, because the result is reported with it, and while
// the player is about to start a stage.
static void ResetStageChoice() {
    if (Scenes::Active().ends_with("Forest") || UIScreenManager::Instance()->IsVisible("WorldMapStartPanel")) return;
    auto* room = RoomClient::Game().GetRoom();
    StageAvailable = 0;
    WorldMapNumber = 1;
    currentRoom = room ? room->name : "";
}

static void ForgetEndedParty() {
    ePartyMaster = E_PARTYMASTER::E_NONE;
    partyMyNumberCheck.clear();
    partyMasterName.clear();
    PartyID.clear();
    Entry = EntryImpossible = WaitEntry = false;
    ResetStageChoice();
}

// The first of the remaining names leads. Returns whether that is now this player, who has not led before.
static bool ChooseNextLeader() {
    partyMasterName = partyMyNumberCheck[0];
    const bool isOther = std::ranges::count(partyMembers, partyMasterName, &Member::name) > 0;
    return !isOther && ePartyMaster != E_PARTYMASTER::E_MASTER;
}

static void OnMemberLeft(const JSONNode& data) {
    const std::string name = data["name"].AsText();
    const bool wasMember = std::erase_if(partyMembers, [&](auto& member) { return member.name == name; }) > 0;
    if (!wasMember) return;
    std::erase(partyMyNumberCheck, name);
    memberStates.erase(name);
    std::string news = name + " " + Localization::Localize("has left the party.");
    if (partyMembers.empty()) {
        ForgetEndedParty();
        news = Localization::Localize("Party was broken");
    } else if (!partyMyNumberCheck.empty() && ChooseNextLeader()) {
        news += " " + BecomePartyLeader();
    }
    TopNotificationManager::ShowText(news);
    UIScreenManager::Redraw();
}

static void OnMemberDisconnected(const JSONNode& data) {  // removes the member's offer from the trade board
    std::string name = data["name"].AsText();
    for (int i = 0; i < otherPlayerListingName.Count(); i++) {
        auto same = [](char a, char b) { return std::tolower(a) == std::tolower(b); };
        if (!std::ranges::equal(otherPlayerListingName[i], name, same)) continue;
        otherPlayerListingName.RemoveAt(i);
        if (i < otherPlayerListing.Count()) otherPlayerListing.RemoveAt(i);
        return;
    }
}

static void OnMemberMoved(const JSONNode& data) {
    const int place = data["loc"].AsInt();
    const bool hasStage = place == 1 || place == 2;
    for (auto& member : partyMembers)
        if (hasStage && member.name == data["name"].AsText()) member.stage = data["stage"].AsInt();
}

enum MemberState { Forgotten = -1, Waits = 1, Fights = 2, Cannot = 3 };

// Tells whether the party can enter a fight, by the states of all members.
static void UpdateEntryFlags() {
    auto isAny = [](MemberState wanted) {
        return std::ranges::any_of(memberStates, [wanted](auto& member) { return member.second == wanted; });
    };
    const bool isOnTheWay = Scenes::Active().ends_with("Forest") || Scenes::Active() == "WorldMap";
    EntryImpossible = isAny(Cannot);
    WaitEntry = !EntryImpossible && isAny(Waits);
    Entry = !EntryImpossible && !WaitEntry && isAny(Fights) && !isOnTheWay;
}

// `text`: the stage, its room and the map, with a "+" between them.
static void TakeStage(const std::string& text) {
    const List<std::string> parts = Split(text, '+');
    if (parts.Count() != 3) return;
    StageAvailable = ParseInt(parts[0]);
    currentRoom = Split(parts[1], '-')[0];
    WorldMapNumber = ParseInt(parts[2]);
}

static void OnMemberState(const JSONNode& data) {
    Entry = EntryImpossible = WaitEntry = false;
    const bool hasParty = !PartyID.empty() || !partyMembers.empty();
    if (!hasParty) return memberStates.clear();
    const int state = data["state"].AsInt();
    memberStates[data["name"].AsText()] = state;
    std::erase_if(memberStates, [](auto& member) { return member.second == Forgotten; });
    UpdateEntryFlags();
    if (state == Fights) TakeStage(data["stageNumber"].AsText());
}

static void OnInvited(const JSONNode& data) {
    if (SceneName != "Forest" && SceneName != "CooperativeForest") return;
    JsonValue busy;
    busy["map"] = SceneName;
    busy["inviter"] = data["name"].AsText();
    busy["friend"] = FinalUsername;
    Events().Emit("IS_PLAYING", busy.Text());
}

void ChatUI::AddServerEventHandlers() {
    auto hear = [this](const char* event, void (*act)(const JSONNode&)) { Events().On(event, act, this); };
    hear("EVENT_BUFFON", [](const JSONNode& data) {
        constexpr bool updatesPower = false;
        BuffManager::Instance().AddBuffToBuffId(data["buffId"].AsInt(), data["remainSecond"].AsDouble(), updatesPower);
    });
    hear("EVENT_BUFFOFF", [](const JSONNode& data) {
        constexpr bool updatesPower = true, sendsStats = true;
        BuffManager::Instance().RemoveBuff(data["buffId"].AsInt(), updatesPower, sendsStats);
    });
    hear("GUILD_BUFF_BUY", OnGuildBuffBought);
    hear("INVITE", OnInvited);
    hear("PLAYING_DUNGEON", [](const JSONNode& data) {
        DynamicErrorScreen::Say(data["name"].AsText() + " " + Localization::Localize("is playing."));
    });
    hear("NEW_PARTY_MEMBER", OnMemberJoined);
    hear("PARTY", OnEarlierMember);  // from each member who was in the party before this player
    hear("LEFT_MEMBER", OnMemberLeft);
    hear("ISMY_PARTYMEMBER_DC", OnMemberDisconnected);
    hear("PARTYMEMBER_LOC", OnMemberMoved);
    hear("ADVENTURE_MEMBER_STATE", OnMemberState);
}
