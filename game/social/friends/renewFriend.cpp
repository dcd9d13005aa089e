#include "game/social/friends/renewFriend.h"

#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static const bool requestsRegistered = ServerFunction::RegisterArea<Friend_Instance, Friend_Instance>();

// --- The lists

static std::array<List<Friend>, FriendData::END> lists;
static const bool listsResetRegistered = ResetOnCharacterChange([] { lists = {}; });
List<Friend>& FriendData::Of(int kind) { return lists.at(std::size_t(kind)); }

Friend Friend::Read(const JSONNode& data) {
    auto text = [&](const char* key) { return data[key].AsText(); };
    return {text("Player_Name"),  text("Player_Level"), text("Player_Chargen"),    text("Player_ID"),
            text("PlayerStatus"), text("Channel"),      text("Player_Active_Date")};
}

static TaskOf<Answer> GetList(FriendData::EDataKinds kind, const char* script, const char* root, const char* member) {
    return Ask({.script = script,
                .root = root,
                .form = {{"getname", FinalUsername}},
                .quiet = true,
                .take = [kind, member](const JSONNode& data) {
                    JSONNode players = data[member];
                    FriendData::Of(kind).clear();
                    for (int i = 0; i < players.Count(); i++) FriendData::Of(kind).Add(Friend::Read(players[i]));
                }});
}
TaskOf<Answer> Friend_Instance::PlayerFriendsList() {
    return GetList(FriendData::FRIEND, "Friends/renew_PlayerFriendsList", "friendList", "friendList");
}
TaskOf<Answer> Friend_Instance::RecommendedFriends() {
    return GetList(FriendData::RECOMMEND, "Friends/renew_RecommendedFriends", "recommendedFriend",
                   "recommendedFriendList");
}
TaskOf<Answer> Friend_Instance::FriendRequest() {
    return GetList(FriendData::REQUEST, "Friends/renew_Players_Players_FriendRequest", "friendRequest",
                   "requestFriendList");
}
TaskOf<Answer> Friend_Instance::FriendAddList() {
    return GetList(FriendData::SEND, "Friends/renew_Players_FriendAddList", "addFriendList", "friendList");
}
TaskOf<Answer> Friend_Instance::FriendBlockList() {
    return Ask({.script = "LoadPlayerData_SP/Blocked_List/renew_BlockList_canUnblock",
                .root = "blockListCanUnblock",
                .take = [](const JSONNode& data) {
                    JSONNode players = data["blockInfo"];
                    FriendData::Of(FriendData::BLOCK).clear();
                    for (int i = 0; i < players.Count(); i++) {
                        Friend blocked = Friend::Read(players[i]);
                        blocked.id = players[i]["Blocked_ID"].AsText();
                        blocked.gender = players[i]["Blocked_CharGen"].AsText();
                        FriendData::Of(FriendData::BLOCK).Add(blocked);
                    }
                }});
}
TaskOf<Answer> Friend_Instance::SearchPlayer(std::string name) {
    return Ask({.script = "Friends/renew_SearchPlayer",
                .root = "searchFriend",
                .form = {{"getname", FinalUsername}, {"friendname", std::move(name)}},
                .take = [](const JSONNode& data) {
                    // If nobody was found, the answer holds an empty object.
                    FriendData::Of(FriendData::SEARCH).clear();
                    if (JSONNode player = data["friendList"]; player.Count())
                        FriendData::Of(FriendData::SEARCH).Add(Friend::Read(player));
                }});
}

// --- Requests that change the lists

static const std::map<int, std::string> words{
    {-81, "The number of friend requests has reached the limit. Please delete the existing request."},
    {-82, "The friend request list for the destination is full."},
    {-83, "I already made a request."},
    {-84, "He's already friends."},
    {-85, "The friend window is full."},
    {-86, "Target's friends are full."},
    {-693, "The user does not exist."}};  // a character deleted meanwhile

TaskOf<Answer> Friend_Instance::AddFriends(Friend who) {
    Answer asked = co_await Ask({.script = "Friends/renew_AddFriends",
                                 .root = "addFriend",
                                 .form = {{"getname", FinalUsername},
                                          {"friend_idnum", who.id},
                                          {"friend_chargen", who.gender},
                                          {"friendname", who.name}},
                                 .words = words});
    // A new friend must not stay blocked: the player could not read his messages.
    if (asked && IsBlocked(who.name)) co_await UnBlock(who.name);
    co_return asked;
}
TaskOf<Answer> Friend_Instance::AcceptFriends(Friend who, Answering type) {
    constexpr int takenBack = -10;
    auto refusals = words;
    refusals[takenBack] = "This request no longer exists.";
    return Ask({.script = "Friends/renew_AcceptFriends",
                .root = "acceptFriend",
                .form = {{"getname", FinalUsername},
                         {"friend_idnum", who.id},
                         {"friend_chargen", who.gender},
                         {"getfriend", who.name},
                         {"type", std::to_string(int(type))}},
                .words = std::move(refusals)});
}

static void SendFriendRemoval(const std::string& name) {
    JsonValue pair;
    pair["name"] = FinalUsername;
    pair["friend"] = name;
    EventClient::Game().Emit("DEL_FRIEND", pair.Text());
}
TaskOf<Answer> Friend_Instance::RemoveFriend(std::string name) {
    return Ask({.script = "Friends/renew_DeclineFriend",
                .root = "declineFriend",
                .form = {{"getname", FinalUsername}, {"getfriend", name}},
                .words = words,
                .take = [name](const JSONNode&) { SendFriendRemoval(name); }});
}

// Brings back the characters that HideFromEachOther has removed from the village: this game joins its room anew.
static void ShowToEachOther(const std::string& name) {
    RoomClient& room = RoomClient::Game();
    if (SceneName == "Lobby" && std::ranges::count(room.Others(), name, &RoomPlayer::name)) room.Disconnect();
}
TaskOf<Answer> Friend_Instance::UnBlock(std::string name) {
    return Ask({.script = "LoadPlayerData_SP/Blocked_List/renew_Unblock_Character",
                .root = "unblockCharacter",
                .form = {{"blockName", name}},
                .take = [name](const JSONNode&) {
                    for (auto& player : ChatBlockList)
                        if (player.name == name) blockedPlayersList.Remove(player.id);
                    std::erase_if(ChatBlockList, [&](const BlockedPlayer& player) { return player.name == name; });
                    ShowToEachOther(name);
                }});
}

// In the village both characters disappear at once, here and in the other player's game. Elsewhere they stay visible.
static void HideFromEachOther(const BlockedPlayer& who) {
    if (SceneName != "Lobby") return;
    RoomClient& room = RoomClient::Game();
    for (auto& player : room.Others()) {
        if (player.name != who.name) continue;
        if (myPhotonView) room.Call(myPhotonView, "RemoveMyPlayer", player, {playerViewID, ToIntOr0(who.id)});
        auto figure = PlayerGameObjectList.find(player.actor);
        if (figure != PlayerGameObjectList.end() && figure->second) figure->second->Destroy();
    }
}
static const bool blockHandlerRegistered = [] {  // hides them also when one of them enters the other's room later
    PhotonNetworkMovement::onCharacterSpawned.push_back([](PhotonNetworkMovement& character, NetworkView& view) {
        if (toCooperativeLobby) return;  // in the temple's hall they stay visible
        for (auto& blocked : ChatBlockList)
            if (view.IsMine() || blocked.name == character.playerName) HideFromEachOther(blocked);
    });
    return true;
}();
static void OnBlocked(const std::string& name, const JSONNode& player) {
    BlockedPlayer blocked{.name = player["name"].AsText(),
                          .level = player["PlayerLevel"].AsText(),
                          .id = player["PlayerRandId"].AsText(),
                          .gender = player["PlayerCharacterGender"].AsText()};
    SendFriendRemoval(name);
    blockedPlayersList.Add(blocked.id);
    HideFromEachOther(blocked);
    ChatBlockList.Add(blocked);
}

TaskOf<Answer> Friend_Instance::FriendBlockPlayer(std::string name) {
    const bool isInOwnParty = PartyLink::members && std::ranges::count(PartyLink::members(), name) > 0;
    if (isInOwnParty) {  // members of a party need each other's messages
        DynamicErrorScreen::Say("You can't proceed with the party status.");
        co_return Answer();
    }
    co_return co_await Ask({.script = "LoadPlayerData_SP/Blocked_List/renew_Block_Character",
                            .root = "blockCharacter",
                            .form = {{"blockName", name}},
                            .words = {{-12, "The user is already blocked."}, {-693, "The user does not exist."}},
                            .take = [name](const JSONNode& answer) { OnBlocked(name, answer["data"]); }});
}
