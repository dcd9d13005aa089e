// Friends, friend requests, and blocked players.
#include "sandbox/social/Friends.h"

#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/social/Others.h"

namespace sandbox {

struct FriendBook {  // names of other characters; stored by the character's number
    std::vector<std::string> friends, sent, received, blocked;
};
RECORD(FriendBook, friends, sent, received, blocked)

namespace {

constexpr std::size_t maxFriends = 30, maxSentRequests = 20, maxReceivedRequests = 10, recommended = 10;
enum Code {
    TooManySent = -81,
    TooManyReceived = -82,
    AlreadyRequested = -83,
    AlreadyFriends = -84,
    Full = -85,
    OtherListFull = -86,
    AlreadyBlocked = -12,
    Unknown = -693
};

std::string Key(const Character& character) { return std::to_string(character.number); }
FriendBook BookOf(Store& store, const Character& character) {
    return store.Get<FriendBook>(Key(character)).value_or(FriendBook());
}
bool Contains(const std::vector<std::string>& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

// The player who sends the request, and the one whom it names. `Save` stores both.
struct PlayerPair {
    ScriptCall& call;
    Character own = Players::CharacterInPlay(call, Players::Of(call)), other;
    FriendBook book = BookOf(call.store, own), others;
    PlayerPair(ScriptCall& call, const char* field) : call(call) {
        auto found = Players::FindByName(call.store, call.Field(field));
        if (!found || found->name == own.name) call.Refuse(Unknown);
        other = *found;
        others = BookOf(call.store, other);
    }
    void Part() {  // removes each from the other's lists
        for (auto* names : {&book.friends, &book.sent, &book.received}) std::erase(*names, other.name);
        for (auto* names : {&others.friends, &others.sent, &others.received}) std::erase(*names, own.name);
    }
    void Befriend() {
        if (book.friends.size() >= maxFriends) call.Refuse(Full);
        if (others.friends.size() >= maxFriends) call.Refuse(OtherListFull);
        Part();
        book.friends.push_back(other.name);
        others.friends.push_back(own.name);
    }
    // `news`: what the other player is told, "asks" or "agrees".
    void Save(const char* news = "") {
        call.store.Put(Key(own), book);
        call.store.Put(Key(other), others);
        if (!Contains(others.blocked, own.name)) Tell(other, own, news);
    }
    void Tell(const Character& reader, const Character& about, const char* news) {
        auto* guest = call.world.events.FindGuest(reader.name);
        if (!guest) return;
        Json told;
        if (*news) {
            told["name"] = about.name;
            told["news"] = news;
        }
        guest->Emit("FRIENDS_CHANGED", told);
    }
};

Json PlayerToJson(Sandbox& world, const Character& one) {
    Json told;
    bool online = world.events.FindGuest(one.name);
    // The channel's number is at the end, as in "Lobby 2:Channel3".
    std::string digits = one.location.substr(one.location.find_last_not_of("0123456789") + 1);
    bool isInHall = one.location.find(":Cooperation") != one.location.npos;  // the temple's hall is no channel
    int channel = 0;
    if (online && one.location.starts_with("Lobby") && !isInHall)
        channel = digits.empty() ? 1 : std::atoi(digits.c_str());
    told["Player_Name"] = one.name;
    told["Player_Level"] = one.level;
    told["Player_ID"] = Others::AccountNumberOf(world.store, one);
    told["Player_Chargen"] = one.place;
    told["PlayerStatus"] = online ? "Online" : "Offline";
    told["Channel"] = std::to_string(channel);
    told["Player_Active_Date"] = one.lastDay;
    return told;
}
void PutOnlineFirst(ScriptCall& call, std::vector<std::string>& names) {
    std::ranges::stable_partition(names, [&](auto& name) { return call.world.events.FindGuest(name) != nullptr; });
}
void AnswerWithPlayers(ScriptCall& call, const char* member, const std::vector<std::string>& names) {
    Json& list = call.answer[member] = Json::Array();
    for (auto& name : names)
        if (auto one = Players::FindByName(call.store, name)) list.Add(PlayerToJson(call.world, *one));
}

// Invented characters (villagers) accept a friend request as soon as the player opens one of his lists.
void LetVillagersAccept(ScriptCall& call, const Character& own, FriendBook& book) {
    for (auto& name : std::vector(book.sent)) {
        auto villager = Players::FindByName(call.store, name);
        if (!villager || !Villagers::Is(villager->number) || book.friends.size() >= maxFriends) continue;
        std::erase(book.sent, name);
        book.friends.push_back(name);
        FriendBook others = BookOf(call.store, *villager);
        std::erase(others.received, own.name);
        call.store.Put(Key(*villager), others);
    }
    call.store.Put(Key(own), book);
}

// The lists of the player who sends the request, with what villagers have answered.
FriendBook UpdateOwnBook(ScriptCall& call) {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    FriendBook book = BookOf(call.store, own);
    if (!book.sent.empty()) LetVillagersAccept(call, own, book);
    return book;
}

}  // namespace

bool Friends::Are(Store& store, const Character& one, const Character& other) {
    return Contains(BookOf(store, one).friends, other.name);
}
void Friends::Forget(Sandbox& world, const Character& character) {
    Store& store = world.store;
    for (auto& owner : store.All<NameOwner>())
        if (auto one = store.Get<Character>(owner.character); one && one->number != character.number) {
            FriendBook book = BookOf(store, *one);
            std::size_t found = 0;
            for (auto* names : {&book.friends, &book.sent, &book.received, &book.blocked})
                found += std::erase(*names, character.name);
            if (!found) continue;
            store.Put(Key(*one), book);
            if (auto* guest = world.events.FindGuest(one->name)) guest->Emit("FRIENDS_CHANGED", Json());
        }
    store.Remove<FriendBook>(Key(character));
}

// --- Lists

SCRIPT("Friends/renew_PlayerFriendsList", "friendList") {
    auto names = UpdateOwnBook(call).friends;
    PutOnlineFirst(call, names);
    AnswerWithPlayers(call, "friendList", names);
}
SCRIPT("Friends/PlayerFriends", "") {  // for older games: number, names, levels and places of the friends
    std::string names, levels, places;
    int count = 0;
    for (auto& name : UpdateOwnBook(call).friends)
        if (auto one = Players::FindByName(call.store, name)) {
            std::string comma = count ? "," : "";
            count++;
            names += comma + name;
            levels += comma + std::to_string(one->level);
            places += comma + std::to_string(one->place);
        }
    call.plain = count ? std::to_string(count) + "-" + names + "-" + levels + "-" + places + "---" : "0";
}
SCRIPT("Friends/renew_Players_Players_FriendRequest", "friendRequest") {
    auto names = UpdateOwnBook(call).received;
    PutOnlineFirst(call, names);
    AnswerWithPlayers(call, "requestFriendList", names);
}
SCRIPT("Friends/renew_Players_FriendAddList", "addFriendList") {
    AnswerWithPlayers(call, "friendList", UpdateOwnBook(call).sent);
}

SCRIPT("Friends/renew_RecommendedFriends", "recommendedFriend") {  // answers with players of about the same level
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    FriendBook book = UpdateOwnBook(call);
    std::vector<std::pair<int, std::string>> others;
    std::string account = Players::AccountIdOf(call.store, own);
    for (auto& one : Others::CharactersOnSameServer(call.store, own)) {
        bool isKnown = Players::AccountIdOf(call.store, one) == account || Contains(book.friends, one.name) ||
                       Contains(book.sent, one.name) || Contains(book.received, one.name) ||
                       Contains(book.blocked, one.name);
        if (!isKnown) others.push_back({std::abs(one.level - own.level), one.name});
    }
    std::ranges::sort(others);
    std::vector<std::string> names;
    for (auto& [distance, name] : others)
        if (names.size() < recommended) names.push_back(name);
    AnswerWithPlayers(call, "recommendedFriendList", names);
}

// Answers with an empty object if nobody is found.
SCRIPT("Friends/renew_SearchPlayer", "searchFriend") {
    std::string name = call.Field("friendname"), wanted = ToLowerCase(name);
    auto found = Players::FindByName(call.store, name);
    if (!found)  // perhaps the name was typed with other capital letters
        for (auto& one : Others::CharactersOnSameServer(call.store, Players::CharacterInPlay(call, Players::Of(call))))
            if (ToLowerCase(one.name) == wanted) found = one;
    call.answer["friendList"] = found && found->made ? PlayerToJson(call.world, *found) : Json::Object();
}

// --- Friend requests, their answers, and the end of a friendship

SCRIPT("Friends/renew_AddFriends", "addFriend") {
    PlayerPair pair(call, "friendname");
    auto& [_, own, other, book, others] = pair;
    if (Contains(book.friends, other.name)) call.Refuse(AlreadyFriends);
    if (Contains(book.sent, other.name)) call.Refuse(AlreadyRequested);
    if (Contains(book.received, other.name)) {  // the other player has asked first
        pair.Befriend();
        pair.Save("agrees");
        return pair.Tell(own, other, "agrees");
    }
    if (book.sent.size() >= maxSentRequests) call.Refuse(TooManySent);
    if (others.received.size() >= maxReceivedRequests && !Villagers::Is(other.number)) call.Refuse(TooManyReceived);
    book.sent.push_back(other.name);
    // a player who has blocked the sender gets no request
    if (!Contains(others.blocked, own.name)) others.received.push_back(own.name);
    pair.Save("asks");
}

SCRIPT("Friends/renew_AcceptFriends", "acceptFriend") {
    constexpr int accept = 0, badRequest = -10;
    PlayerPair pair(call, "getfriend");
    // a "Cancel" that comes too late does not end the friendship
    if (Contains(pair.book.friends, pair.other.name)) call.Refuse(AlreadyFriends);
    if (call.Number("type") != accept) {
        pair.Part();
        return pair.Save();
    }
    if (!Contains(pair.book.received, pair.other.name)) call.Refuse(badRequest);
    pair.Befriend();
    pair.Save("agrees");
}

SCRIPT("Friends/renew_DeclineFriend", "declineFriend") {
    PlayerPair pair(call, "getfriend");
    pair.Part();
    pair.Save();
}

// Games also send these events, but the scripts have already done everything.
EVENT("ADD_FRIEND") {}
EVENT("DEL_FRIEND") {}

// --- Blocking

static Json BlockedPlayerToJson(Store& store, const Character& one) {
    Json told;
    told["name"] = one.name;
    told["PlayerLevel"] = std::to_string(one.level);
    told["PlayerRandId"] = std::to_string(Others::AccountNumberOf(store, one));
    told["PlayerCharacterGender"] = std::to_string(one.place);
    return told;
}

SCRIPT("LoadPlayerData_SP/Blocked_List/renew_Block_Character", "blockCharacter") {
    PlayerPair pair(call, "blockName");
    if (Contains(pair.book.blocked, pair.other.name)) call.Refuse(AlreadyBlocked);
    pair.Part();
    pair.book.blocked.push_back(pair.other.name);
    pair.Save();
    call.answer["data"] = BlockedPlayerToJson(call.store, pair.other);
}
// Unblocks a character, even one who was deleted meanwhile.
SCRIPT("LoadPlayerData_SP/Blocked_List/renew_Unblock_Character", "unblockCharacter") {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    FriendBook book = BookOf(call.store, own);
    std::erase(book.blocked, call.Field("blockName"));
    call.store.Put(Key(own), book);
}
SCRIPT("LoadPlayerData_SP/Blocked_List/renew_BlockList_canUnblock", "blockListCanUnblock") {
    Json& list = call.answer["blockInfo"] = Json::Array();
    for (auto& name : UpdateOwnBook(call).blocked)
        if (auto one = Players::FindByName(call.store, name)) {
            Json told;
            told["Player_Name"] = one->name;
            told["Player_Level"] = one->level;
            told["Blocked_ID"] = Others::AccountNumberOf(call.store, *one);
            told["Blocked_CharGen"] = one->place;
            list.Add(std::move(told));
        }
}
ENTRY_PART {
    Json& list = call.answer["Character_BlockLists"] = Json::Array();
    for (auto& name : BookOf(call.store, character).blocked)
        if (auto one = Players::FindByName(call.store, name)) list.Add(BlockedPlayerToJson(call.store, *one));
}

FURNISH(rich) {
    auto villagers = Villagers::All(store);
    auto names = [&](std::size_t first, std::size_t last) {
        std::vector<std::string> some;
        for (std::size_t i = first; i <= last && i < villagers.size(); i++) some.push_back(villagers[i].name);
        return some;
    };
    store.Put(
        Key(character),
        FriendBook{.friends = names(0, 5), .sent = names(9, 10), .received = names(6, 8), .blocked = names(11, 11)});
}
FURNISH(traveller) {
    auto villagers = Villagers::All(store);
    store.Put(Key(character), FriendBook{.friends = {villagers[10].name, villagers[12].name, villagers[13].name}});
}

}  // namespace sandbox
