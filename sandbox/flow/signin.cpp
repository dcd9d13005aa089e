// Signs a phone in to its account, and shows the account's characters to choose from.
#include "engine/data/Digest.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/SamplePlayers.h"

namespace sandbox {

constexpr int stopped = -12, badRequest = -10;

static Account FindOrCreateAccount(ScriptCall& call) {
    std::string id = call.Field("emailid");
    // Characters are stored as "ACCOUNT/NUMBER" and "villager/NUMBER", so no id may look like these.
    if (id.empty() || id.size() > 200 || id.find('/') != id.npos || id == "villager") call.Refuse(badRequest);
    if (auto known = call.store.Get<Account>(id)) return *known;
    if (auto resident = SamplePlayers::CreateAccount(call.store, id)) return *resident;
    return {.id = id, .number = int(call.store.NextNumber("account")), .key = engine::RandomHex(16)};
}

SCRIPT("Login/renew_IncreaseDualLoginCount", "IncreaseDualLoginCount") {
    Account account = FindOrCreateAccount(call);
    account.logins++;
    Players::Save(call.store, account);
    call.answer["loginTemp"] = account.logins;
}

SCRIPT("Login/renew_PlayerLogin", "login") {
    Account account = FindOrCreateAccount(call);
    if (account.stopCode) {
        call.answer["retCode"] = stopped;
        call.answer["code"] = account.stopCode;
        return;
    }
    bool hasSignedInBefore = !account.uuid.empty();
    if (account.address.empty())
        account.address =
            call.Field("acctype") == "Guest" ? "guest" + std::to_string(account.number) : call.Field("emailaddress");
    call.answer["uuID"] = Players::NewUuid(call.store, account);
    call.answer["Quorvantik_Account_ID"] = account.number;
    call.answer["encryptionKey"] = account.key;
    call.answer["emailAddress"] = account.address;
    call.answer["FirstJoin"] = hasSignedInBefore ? 1 : 0;  // the game reads 0 as "yes"
}

SCRIPT("Login/renew_CheckDualLogin", "CheckDualLogin") {  // refused once the account has signed in elsewhere
    if (Players::Of(call).logins != call.Number("loginCount")) call.Refuse(0);
}

SCRIPT("Login/ChangeUUID", "changeUUID") {
    Account account = Players::Of(call);
    std::string own = call.Field("uuid");
    auto isOther = [&](const std::string& uuid) { return call.store.Get<Session>(uuid).value_or(Session()).isOther; };
    constexpr bool isRenewed = true;
    if (own == account.uuid)
        own = Players::NewUuid(call.store, account, isRenewed);
    else if (isOther(own) == isOther(account.uuid))  // the same phone: it has missed the answer with its new "uuid"
        own = account.uuid;
    call.answer["uuid"] = own;  // still the old one while another phone plays
}

static Json StyleToJson(const Character& character) {
    Json style;
    style["PlayerCharacterGender"] = character.place;
    style["Hair_Style"] = character.hair;
    style["Face_Style"] = character.face;
    style["PlayerCharacterName"] = character.name;
    style["PlayerLevel"] = character.level;
    return style;
}
static Json WornToJson(const Worn& worn, int place) {
    Json item;
    item["PlayerCharacterGender"] = place;
    item["Equipment_Type_ID"] = worn.type;
    item["Equipment_ID"] = worn.id;
    item["Equipment_Name"] = worn.name;
    return item;
}

// Answers with how the account's characters look, for the choice of a character.
SCRIPT("Login/Characters_InitData/renew_Equipment", "Equipment") {
    Account& account = Players::Of(call);
    const bool hasChosenServer = call.Number("serverId") && call.Number("serverId") != account.server;
    if (hasChosenServer) {
        account.server = Players::RequestedServer(call, "serverId");
        Players::Save(call.store, account);
    }
    Json styles = Json::Array(), items = Json::Array(), costumes = Json::Array();
    for (int place : {0, 1}) {
        auto character = Players::Find(call.store, account, place);
        if (!character) continue;
        styles.Add(StyleToJson(*character));
        for (auto& worn : character->worn) (worn.costume ? costumes : items).Add(WornToJson(worn, place));
    }
    call.answer["Login_Character_Style"] = std::move(styles);
    call.answer["Login_EquippedItems"] = std::move(items);
    call.answer["Login_EquippedCostume"] = std::move(costumes);
}

}  // namespace sandbox
