#include "sandbox/flow/Players.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Digest.h"

namespace sandbox {

constexpr int unknownPlayer = -23, noCharacter = -14;

RECORD(Account, id, number, address, key, server, place, logins, stopCode, uuid, lastUuid)
RECORD(Session, account)
RECORD(NameOwner, character)
RECORD(Worn, type, id, name, costume, strength)
RECORD(Character, name, number, place, hair, face, level, playTime, intro, made, worn, gains, experience, location,
       gold, staminaAt, gems, stamina, skillPoints, stage, days, lastDay, stars, reinforced, reinforceFailures,
       secondReinforcement)

Account& Players::Of(ScriptCall& call) {
    static Account account;
    auto session = call.store.Get<Session>(call.Field("uuid"));
    auto found = session ? call.store.Get<Account>(session->account) : std::nullopt;
    if (!found) call.Refuse(unknownPlayer);
    return account = std::move(*found);
}

std::string Players::NewUuid(Store& store, Account& account) {
    if (!account.lastUuid.empty()) store.Remove<Session>(account.lastUuid);
    account.lastUuid = account.uuid;  // requests on their way still carry it
    account.uuid = engine::RandomHex(32);
    store.Put(account.uuid, Session{account.id});
    Save(store, account);
    return account.uuid;
}

Character Players::Playing(ScriptCall& call, const Account& account) {
    auto character = Find(call.store, account, account.place);
    if (!character) call.Refuse(noCharacter);
    return *character;
}

Character Players::AskedFor(ScriptCall& call, std::string_view placeField) {
    const Account& own = Of(call);
    std::string key;
    if (auto owner = call.store.Get<NameOwner>(call.Field("name"))) key = owner->character;
    for (auto& account : key.empty() ? call.store.All<Account>() : std::vector<Account>{})
        if (account.number == call.Number("idnum")) key = Key(account, call.Number(placeField));
    if (key.empty()) key = Key(own, own.place);
    auto character = call.store.Get<Character>(key);
    if (!character) call.Refuse(noCharacter);
    return *character;
}

}  // namespace sandbox
