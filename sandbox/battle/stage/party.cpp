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

static std::vector<Member> PartyMembers(ScriptCall& call) {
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
    for (auto& [key, character] : PartyMembers(call)) {
        auto account = call.store.Get<Account>(key.substr(0, key.find('/')));  // the key is "ACCOUNT/NUMBER"
        call.answer["resultValue"].Add(character.stamina >= cost ? 1 : 0);
        call.answer["partyId"].Add(account ? account->number : 0);
        call.answer["partyNames"].Add(character.name);
    }
}

static bool IsLedByPlayer(ScriptCall& call, const std::vector<Member>& members) {
    Character player = Players::CharacterInPlay(call, Players::Of(call));
    return !members.empty() && members.front().character.name == player.name;
}
static bool IsOpenToAll(int stage, const std::vector<Member>& members) {
    return stage >= 0 && std::ranges::all_of(members, [stage](auto& one) { return stage <= one.character.stage; });
}
// A receipt says for which fight a member has paid, and what. It is valid when his game loads that fight.
static PartyFee ReceiptForStage(int stage) { return {.what = stage}; }
static PartyFee ReceiptForDailyDungeon() { return {.mode = "daily", .what = Daily::WithStamina}; }
// Takes the stamina from the member, and stores his receipt.
static void PayForFight(Store& store, Member& member, int staminaCost, PartyFee receipt) {
    member.character.stamina -= staminaCost;
    store.Put(member.key, member.character);
    receipt.paid.amounts = {{Stamina, staminaCost}};
    PartyFee::Keep(store, member.character, receipt);
}

// The party's leader starts a fight. All members pay for it, or nobody does.
SCRIPT("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party", "CharacterUseStaminaParty") {
    constexpr int badRequest = -10, firstStage = 0;  // which is open to everybody
    std::vector<Member> members = PartyMembers(call);
    if (!IsLedByPlayer(call, members)) call.Refuse(badRequest);  // ends the script
    // only the daily dungeon has difficulties
    bool isDailyDungeon = !call.Field("difficulty").empty() && call.Number("difficulty") >= 0;
    int stage = isDailyDungeon ? firstStage : call.Number("stage");
    if (!IsOpenToAll(stage, members)) call.Refuse(badRequest);
    int staminaCost = isDailyDungeon ? Daily::Stamina() : Progress::Stamina(stage);
    bool canAllPay =
        std::ranges::all_of(members, [staminaCost](auto& one) { return one.character.stamina >= staminaCost; });
    if (canAllPay) {
        PartyFee receipt = isDailyDungeon ? ReceiptForDailyDungeon() : ReceiptForStage(stage);
        for (auto& member : members) PayForFight(call.store, member, staminaCost, receipt);
        // The leader's game begins the fight now. The others' receipts count when their games load it.
        const Character& leader = members.front().character;
        PartyFee::CountAsOwnPayment(call.store, leader);
    }
    call.answer["success"] = canAllPay;
    for (auto& member : members) {
        call.answer["name"].Add(member.character.name);
        call.answer["stamina"].Add(member.character.stamina);
    }
}

}  // namespace sandbox
