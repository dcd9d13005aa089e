// Both mailboxes: the character's own and the account's.
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/economy/Market.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/items/ItemDetails.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;

namespace {

constexpr int alreadyClaimed = -128, notice = 1, gift = 2;
constexpr bool charactersBox = false, accountsBox = true;

// --- Letters as the game reads them

int TypeOf(const ItemDetails& details) {
    constexpr std::pair<int, int> money[] = {{Gold, 1}, {Gems, 2}, {Stamina, 10}};
    constexpr std::pair<BagBit, int> bags[] = {{CompanionBag, 3}, {PotionBag, 4},    {WeaponBag, 5},  {ArmorBag, 6},
                                               {MaterialBag, 7},  {AccessoryBag, 8}, {CostumeBag, 12}};
    for (auto [kind, type] : money)
        if (kind == details.kind) return type;
    for (auto [bag, type] : bags)
        if (bag == details.bag) return type;
    return 0;
}

engine::DateTime ExpirationOf(const Letter& letter) {
    constexpr double millisecondsPerDay = 86'400'000;
    return {letter.sentAt * 1000 + std::int64_t(letter.days * millisecondsPerDay)};
}

// Adds what the letter contains as its reward with this number, from 1.
void AddReward(Json& json, std::size_t number, const ItemDetails& details) {
    const std::string reward = "mail_reward" + std::to_string(number) + "_";
    json[reward + "Type"] = std::to_string(TypeOf(details));
    json[reward + "Item"] = details.name;
    json[reward + "Count"] = std::to_string(details.count);
    json[reward + "ItemGrade"] = std::to_string(details.stars);
    json[reward + "ReqLevel"] = std::to_string(details.level);
    json[reward + "itemType"] = details.isRaidPiece ? "1" : "";
    json[reward + "Upgrade"] = std::to_string(details.upgrade);
    json[reward + "MaxUpgrade"] = std::to_string(details.maxUpgrades);
}

Json LetterToJson(const Letter& letter, const Character& reader) {
    const auto rewards = ItemDetails::Of(letter.parcel, reader);
    Json json;
    json["mail_ID"] = letter.id;
    json["mail_type"] = rewards.empty() ? notice : gift;
    json["mail_isRead"] = letter.isRead ? 1 : 0;
    json["mail_subjectTitle"] = letter.title;
    json["mail_messageDescription"] = letter.text;
    json["mail_expiration"] = ToLocalTime(ExpirationOf(letter)).ToString();
    if (rewards.empty()) json["mail_reward1_Type"] = "";
    for (std::size_t i = 0; i < rewards.size(); i++) AddReward(json, i + 1, rewards[i]);
    return json;
}

void AnswerWithMailbox(ScriptCall& call, bool ofAccount) {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Json& letters = call.answer["mailData"] = Json::Array();
    for (auto& letter : Mails::In(call.store, character, ofAccount)) letters.Add(LetterToJson(letter, character));
    call.answer["otherMailCheck"] = Mails::In(call.store, character, !ofAccount).empty() ? 0 : 1;
}

// --- Claiming

std::optional<Letter> FindLetter(Store& store, const Character& character, int id) {
    for (bool ofAccount : {false, true})
        for (auto& letter : Mails::In(store, character, ofAccount))
            if (letter.id == id) return letter;
    return {};
}

void AnswerWithCurrencies(ScriptCall& call, const Character& character) {
    call.answer["Gold"] = character.gold;
    call.answer["Gem"] = character.gems;
    call.answer["Stamina"] = character.stamina;
}

void Claim(ScriptCall& call, bool ofAccount) {
    Deal deal(call);
    auto letter = FindLetter(call.store, deal.character, call.Number("mail_id"));
    if (!letter || letter->ofAccount != ofAccount) call.Refuse(alreadyClaimed);
    deal.GiveAll(letter->parcel);
    Mails::Remove(call.store, deal.character, *letter);
    deal.SaveAndAnswer();
    AnswerWithCurrencies(call, deal.character);
}

// Claims all letters except those without things and those for which the bag has no room. Refuses if none has things.
void ClaimAll(ScriptCall& call, bool ofAccount) {
    Deal deal(call);
    auto letters = Mails::In(call.store, deal.character, ofAccount);
    std::erase_if(letters, [](auto& letter) { return letter.parcel.IsEmpty(); });
    if (letters.empty()) call.Refuse(alreadyClaimed);
    for (auto& letter : letters)
        if (deal.TryGiveAll(letter.parcel) >= 1) Mails::Remove(call.store, deal.character, letter);
    deal.SaveAndAnswer();
    AnswerWithCurrencies(call, deal.character);
}

}  // namespace

SCRIPT("Mail/renew_Mail_with_MartketItem", "withMarketItem") {
    CloseEndedListings(call);
    AnswerWithMailbox(call, charactersBox);
}
SCRIPT("Mail/account_mail_list", "account_mail_list") { AnswerWithMailbox(call, accountsBox); }
SCRIPT("Mail/renew_Claim_Mail_Reward", "mailReward") { Claim(call, charactersBox); }
SCRIPT("Mail/account_mail_reward", "accountReward") { Claim(call, accountsBox); }
SCRIPT("Mail/renew_Claim_Get_AllReward", "getAllReward") { ClaimAll(call, charactersBox); }
SCRIPT("Mail/account_mail_all_reward", "accountAllReward") { ClaimAll(call, accountsBox); }

SCRIPT("Mail/renew_Character_OpenMail", "openMail") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    auto letter = FindLetter(call.store, character, call.Number("mail_id"));
    if (!letter) call.Refuse(alreadyClaimed);
    Mails::MarkRead(call.store, character, *letter);
}

// The game reads the answer under the key "".
SCRIPT("Mail/renew_Character_RemoveMail", "") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    auto letter = FindLetter(call.store, character, call.Number("mail_id"));
    if (letter) Mails::Remove(call.store, character, *letter);
    call.plain = letter ? R"({"":{"retCode":1}})" : R"({"":{"retCode":-128}})";
}

// --- Letters for new characters

namespace sandbox {

struct Welcomed {  // stored by the character's number, and by "account/" and the account's id
    int letters = 0;
};
RECORD(Welcomed, letters)

static std::string AccountKey(const std::string& id) { return "account/" + id; }

// Older worlds stored accounts by their id alone. An id that is a number may have been a character's there, so it does
// not count: a second letter does less harm than none.
static bool IsWelcomed(Store& store, const std::string& account) {
    bool isNumber = account.find_first_not_of("0123456789") == account.npos;
    return store.Get<Welcomed>(AccountKey(account)) || (!isNumber && store.Get<Welcomed>(account));
}

// Tips that the game gives nowhere else, and enough things for the first evening.
static void SendFirstLetters(Store& store, const Character& character) {
    constexpr int healthPotion = 254, potions = 5, shirt = 2;
    Mails::Send(store, character,
                {.title = "What the village knows",
                 .text = "Tap somebody to talk, trade or become friends. Friends meet in the arena by pressing "
                         "Match at the same moment, and in a raid by the same gate, without a party. The mine opens "
                         "at level 10, market and trade at 20, the Chaos gate after stage 4-8. The coupon LANTERN, "
                         "typed into the settings, brings a gift."});
    Mails::Send(store, character,
                {.title = "Welcome to the village",
                 .text = "A little something for the road.",
                 .parcel = {{Clears(1), {healthPotion, potions}, {Catalogue::BestPieceFor(shirt, 1).id}}}});
}
static void SendAccountsFirstLetter(Store& store, const Character& character) {
    constexpr int diamonds = 10, stamina = 100;
    Mails::Send(store, character,
                {.title = "For one of your characters",
                 .text = "First come, first served.",
                 .parcel = {{{Gems, diamonds}, {Stamina, stamina}}},
                 .ofAccount = true});
}
ENTRY_PART {
    const std::string number = std::to_string(character.number);
    const bool isNewCharacter = !call.store.Get<Welcomed>(number);
    if (isNewCharacter) {
        call.store.Put(number, Welcomed{1});
        SendFirstLetters(call.store, character);
    }
    const std::string account = Players::AccountIdOf(call.store, character);
    const bool isNewAccount = !account.empty() && !IsWelcomed(call.store, account);
    if (isNewAccount) {
        call.store.Put(AccountKey(account), Welcomed{1});
        SendAccountsFirstLetter(call.store, character);
    }
}

FURNISH(rich) {  // three pages of letters; one has more than any bag can hold
    constexpr int swords = 500, letters = 20, healthPotion = 254;
    Mails::Send(store, character,
                {.title = "Five hundred swords",
                 .text = "The smith has cleared his shelves.",
                 .parcel = {{{Catalogue::BestPieceFor(1, 1).id, swords}}}});
    for (int i = 1; i <= letters; i++)
        Mails::Send(store, character,
                    {.title = "A gift from the fair",
                     .text = "You guessed the weight of the pumpkin.",
                     .parcel = {{{Gold, 100 * i}, {healthPotion, i}}}});
}

FURNISH(traveller) {  // has read the first letters long ago, and gets one for last month's place in the arena
    for (auto& whom : {std::to_string(character.number), AccountKey(Players::AccountIdOf(store, character))})
        store.Put(whom, Welcomed{1});
    Mails::Send(store, character,
                {.title = "Arena season", .text = "Your rank earned you this!", .parcel = {{{Gems, 20}}}});
}

}  // namespace sandbox
