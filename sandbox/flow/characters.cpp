// Making, choosing and deleting characters.
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/social/Friends.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

constexpr int badRequest = -10, nameTaken = -19, nameRefused = -147, noCharacter = -14;

static int RequestedPlace(ScriptCall& call, std::string_view field) {
    int place = call.Number(field);
    if (place != 0 && place != 1) call.Refuse(badRequest);
    return place;
}

// Names under which the game itself writes in the chat.
static bool IsReservedName(const std::string& name) {
    return name == "Notice" || name == "Error" || name.find("System") != std::string::npos;
}
static bool IsAllowedName(const std::string& name) {
    constexpr const char* signs = "`~!@#$%^&*()-_=+[]{};:'\\|\",.<>/? ";  // some of them separate the names in lists
    constexpr int minLetters = 4, maxLetters = 9;
    int letters = 0;
    for (std::size_t at = 0; at < name.size(); letters++) engine::NextLetter(name, at);  // which moves `at` on
    bool isPlain = name.find_first_of(signs) == std::string::npos && engine::ToCleanSingleLine(name) == name;
    return letters >= minLetters && letters <= maxLetters && isPlain && !IsReservedName(name);
}

SCRIPT("Username/renew_MaleUsername", "maleUserName") {
    Account& account = Players::Of(call);
    int place = RequestedPlace(call, "chargen");
    std::string name = call.Field("username");
    if (!IsAllowedName(name)) call.Refuse(nameRefused);
    auto own = Players::Find(call.store, account, place);
    for (auto& other : call.store.All<Character>()) {
        bool isOwn = own && own->number == other.number;
        bool isSameName = ToLowerCase(other.name) == ToLowerCase(name);  // different capital letters are not enough
        if (isSameName && !isOwn) call.Refuse(nameTaken);
    }
    Character character = own.value_or(Character{.number = int(call.store.NextNumber("character")), .place = place});
    if (!character.name.empty() && character.name != name) call.Refuse(badRequest);  // it already has a name
    character.name = name;
    call.store.Put(name, NameOwner{Players::Key(account, place)});
    Players::Save(call.store, account, character);
}

SCRIPT("InsertNewData/Insert_New_Player_Character/renew_Add_New_Character_Shape", "addNewCharacterShape") {
    Account& account = Players::Of(call);
    auto character = Players::Find(call.store, account, RequestedPlace(call, "chargen"));
    if (!character) call.Refuse(noCharacter);
    character->hair = std::clamp(call.Number("hair"), 0, 2);
    character->face = std::clamp(call.Number("face"), 0, 2);
    Players::Save(call.store, account, *character);
}

SCRIPT("InsertNewData/renew_ChangeCharacter", "changecharacter") {
    Account& account = Players::Of(call);
    account.place = RequestedPlace(call, "ch_no");
    Character character = Players::CharacterInPlay(call, account);
    Players::Save(call.store, account);
    constexpr int hasSeenIntro = 1;
    call.answer["Intro"] = newcomerGuideEnabled ? character.intro : hasSeenIntro;
    call.answer["chNo"] = account.place;
}

SCRIPT("UpdatePlayerStatus/renew_UpdatePlayerStatusOnline", "UpdatePlayerStatusOnline") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    character.location = call.Field("charloc");
    Players::Save(call.store, account, character);
}

SCRIPT("UpdatePlayerStatus/renew_UpdatePlayerStatusOffline", "UpdatePlayerStatusOffline") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    character.location.clear();
    Players::Save(call.store, account, character);
}

SCRIPT("UpdatePlayerStatus/renew_UpdatePlayerTotalPlayTime", "UpdatePlayerTotalPlayTime") {
    Account& account = Players::Of(call);
    auto character = Players::Find(call.store, account, account.place);
    if (!character) return;  // the account has no character yet
    constexpr int maxPlayTime = 1000000000;
    character->playTime = std::min(maxPlayTime, character->playTime + std::max(0, call.Number("addtime")));
    Players::Save(call.store, account, *character);
}

// A character's stars as ranking points, and the money paid for them, which is always 0.
SCRIPT("Leaderboard/Version2/Character_PointsAndReward", "") {
    int points = 0;
    for (auto& account : call.store.All<Account>())
        if (account.number == call.Number("idnum"))
            if (auto character = Players::Find(call.store, account, RequestedPlace(call, "chargen")))
                for (int stars : character->stars) points += stars;
    call.plain = std::to_string(points) + "#0";
}

static void Forget(ScriptCall& call, const Account& account, const Character& character) {
    Store& store = call.store;
    auto guild = Guilds::Of(store, character);
    Guilds::Forget(store, character);
    Friends::Forget(call.world, character);
    store.Remove<NameOwner>(character.name);  // last, because the calls above find the character by its name
    store.Remove<Character>(Players::Key(account, character.place));
    call.world.events.Forget(character.name);
    // Otherwise a new character with this name would be in his party.
    Parties::Of(call.world.events).Remove(character.name);
    if (!guild) return;
    for (auto& member : Guilds::MembersOf(store, guild->first))  // one of them may be the new guild master
        if (auto* guest = call.world.events.FindGuest(member.name)) guest->Emit("GUILD_MEMBER", Json());
}

SCRIPT("DeleteCharacter/renew_DeleteChar", "deleteChar") {
    Account& account = Players::Of(call);
    auto character = Players::Find(call.store, account, RequestedPlace(call, "chargen"));
    if (!character) call.Refuse(noCharacter);
    Forget(call, account, *character);
    Character fresh;  // the game goes on with the values of a new character
    Stats stats = StatsOf(fresh);
    call.answer["STR"] = stats.strength;
    call.answer["INT"] = stats.intelligence;
    call.answer["VIT"] = stats.vitality;
    call.answer["DEX"] = stats.dexterity;
    call.answer["AGI"] = stats.agility;
    call.answer["CRIT_DMG"] = stats.criticalDamage;
    call.answer["PlayerLevel"] = fresh.level;
}

SCRIPT("Login/DeleteAccount", "DeleteServer") {
    Account account = Players::Of(call);
    for (int place : {0, 1})
        if (auto character = Players::Find(call.store, account, place)) Forget(call, account, *character);
    call.store.Remove<Account>(account.id);  // the session stays, so that a repeated request gets its answer
}

}  // namespace sandbox
