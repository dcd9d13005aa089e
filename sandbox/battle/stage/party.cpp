// A party's leader starts a stage: all pay, or nobody does.
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/modes/Daily.h"

namespace sandbox {

struct Member {
    std::string key;
    Character character;
};

static std::vector<Member> Members(ScriptCall& call) {
    Account& account = Players::Of(call);
    Character leader = Players::CharacterInPlay(call, account);
    std::vector<std::string> names;
    if (PartyStart::members) names = PartyStart::members(call, leader);
    if (names.empty()) names = {leader.name};
    std::vector<Member> all;
    for (auto& name : names)
        if (auto owner = call.store.Get<NameOwner>(name))
            if (auto character = call.store.Get<Character>(owner->character)) {
                RegenerateStamina(*character);
                all.push_back({owner->character, *character});
            }
    return all;
}

SCRIPT("Party/partyStaminaCheck", "partyStaminaCheck") {
    int cost = Progress::Stamina(std::max(0, call.Number("stage") - 1));
    for (const char* list : {"resultValue", "partyId", "partyNames"}) call.answer[list] = Json::Array();
    for (auto& [key, character] : Members(call)) {
        auto account = call.store.Get<Account>(key.substr(0, key.find('/')));  // the key is "ACCOUNT/NUMBER"
        call.answer["resultValue"].Add(character.stamina >= cost ? 1 : 0);
        call.answer["partyId"].Add(account ? account->number : 0);
        call.answer["partyNames"].Add(character.name);
    }
}

SCRIPT("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party", "CharacterUseStaminaParty") {
    constexpr int badRequest = -10;
    auto members = Members(call);
    if (members.empty() || members.front().character.name != Players::CharacterInPlay(call, Players::Of(call)).name)
        call.Refuse(badRequest);  // only the party's leader can pay for all
    // only the daily dungeon has difficulties
    bool isDailyDungeon = !call.Field("difficulty").empty() && call.Number("difficulty") >= 0;
    int stage = isDailyDungeon ? 0 : call.Number("stage");  // 0, the first stage, is open to everybody
    int cost = isDailyDungeon ? Daily::Stamina() : Progress::Stamina(std::max(0, stage));
    PartyFee fee{.paid = {{{Stamina, cost}}},
                 .mode = isDailyDungeon ? "daily" : "",
                 .what = isDailyDungeon ? int(Daily::WithStamina) : stage};
    bool canAllPay = true;
    for (auto& member : members) {
        if (stage < 0 || stage > member.character.stage) call.Refuse(badRequest);
        if (member.character.stamina < cost) canAllPay = false;
    }
    call.answer["success"] = canAllPay;
    for (auto& [key, character] : members) {
        if (canAllPay) {
            character.stamina -= cost;
            call.store.Put(key, character);
            PartyFee::Keep(call.store, character, fee);
        }
        call.answer["name"].Add(character.name);
        call.answer["stamina"].Add(character.stamina);
    }
    // the others' fight begins when their games load it
    if (canAllPay) PartyFee::Begin(call.store, members.front().character);
}

}  // namespace sandbox
