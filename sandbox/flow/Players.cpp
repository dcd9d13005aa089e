#include "sandbox/flow/Players.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Digest.h"
#include "sandbox/flow/Villagers.h"

namespace sandbox {

constexpr int signedInElsewhere = -13, noCharacter = -14;

RECORD(Account, id, number, address, key, server, place, logins, stopCode, uuid, lastUuid)
RECORD(Session, account, isOther)
RECORD(NameOwner, character)
RECORD(Worn, type, id, name, costume, strength)
RECORD(Character, name, number, place, hair, face, level, playTime, intro, made, worn, gains, guildBuffs, experience,
       location, gold, staminaAt, gems, eventItems, stamina, skillPoints, stage, days, lastDay, seenDay, stars,
       reinforced, reinforceFailures, secondReinforcement)

Account& Players::Of(ScriptCall& call) {
    static Account account;  // of the last request, so that scripts can keep a reference and change it
    auto session = call.store.Get<Session>(call.Field("uuid"));
    auto found = session ? call.store.Get<Account>(session->account) : std::nullopt;
    if (!found) call.Refuse(signedInElsewhere);
    account = std::move(*found);
    return account;
}

std::string Players::NewUuid(Store& store, Account& account, bool isRenewed) {
    if (!account.lastUuid.empty()) store.Remove<Session>(account.lastUuid);
    account.lastUuid = account.uuid;  // requests on their way still carry the old one
    auto last = store.Get<Session>(account.uuid);
    bool isOther = false;  // changes with each new sign-in, by which an account's phones are told apart
    if (last) isOther = isRenewed ? last->isOther : !last->isOther;
    account.uuid = engine::RandomHex(32);
    store.Put(account.uuid, Session{account.id, isOther});
    Save(store, account);
    return account.uuid;
}

bool Players::OwnsCharacter(Store& store, std::string_view uuid, std::string_view character) {
    auto session = uuid.empty() ? std::nullopt : store.Get<Session>(uuid);
    auto owner = store.Get<NameOwner>(character);
    return session && owner && owner->character.starts_with(session->account + "/");
}

Character Players::CharacterInPlay(ScriptCall& call, const Account& account) {
    auto character = Find(call.store, account, account.place);
    if (!character) call.Refuse(noCharacter);
    return *character;
}

std::optional<Character> Players::FindByName(Store& store, std::string_view name) {
    auto owner = store.Get<NameOwner>(name);
    return owner ? store.Get<Character>(owner->character) : std::nullopt;
}

std::optional<Character> Players::FindByNameAndNumber(Store& store, std::string_view name, int number) {
    auto character = FindByName(store, name);
    return character && character->number == number ? character : std::nullopt;
}

std::string ToLowerCase(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter = char(letter - 'A' + 'a');
    return text;
}

std::string Players::AccountIdOf(Store& store, const Character& character) {
    auto owner = store.Get<NameOwner>(character.name);
    std::string account = owner ? owner->character.substr(0, owner->character.find('/')) : "";
    return store.Get<Account>(account) ? account : "";
}

Character Players::RequestedCharacter(ScriptCall& call, std::string_view placeField) {
    std::string name = call.Field("name");
    int number = call.Number("idnum");
    std::optional<Character> character;
    if (!name.empty())
        character = FindByName(call.store, name);
    else if (Villagers::Is(number))
        character = Villagers::Find(call.store, number);
    else if (!number)
        character = Find(call.store, Of(call), Of(call).place);
    else
        for (auto& account : call.store.All<Account>())
            if (account.number == number) character = Find(call.store, account, call.Number(placeField));
    if (!character) call.Refuse(noCharacter);
    return *character;
}

}  // namespace sandbox
