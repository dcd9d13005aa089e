// The daily dungeon: one free entry a day, then entries cost tickets.
#include "sandbox/modes/Daily.h"

#include "engine/core/Math.h"
#include "engine/data/Format.h"
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Deal.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Guests.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr int ticket = 731, badRequest = -10;
using enum Daily::Paid;

int Daily::Stamina() { return Progress::Stamina(0); }
int Daily::MonsterLevel(int difficulty) { return 10 + 25 * difficulty; }

// Returns the day of the week. 0 is Sunday, when players may choose any day's dungeon.
static int Weekday(double secondsAgo = 0) { return engine::DateTime::Now().AddSeconds(-secondsAgo).DayOfWeek(); }
static int FreeEntriesLeft(Counters counters) {
    return std::max(0, freeDungeonEntriesPerDay - counters["today/daily"]);
}

SCRIPT("DayDungen/renew_DayDungen_Data", "DayDungen_Data") {
    constexpr int difficulties = 3;
    Players::RefuseUnlessSignedIn(call);
    call.answer["Today"] = Weekday();
    for (int difficulty = 0; difficulty < difficulties; difficulty++) {
        call.answer["key"].Add(1);
        call.answer["monsterLevel"].Add(Daily::MonsterLevel(difficulty));
    }
}

SCRIPT("DayDungen/DayDungen_Ticket", "DayDungen_Ticket") {
    constexpr bool wholeParty = false;
    Guest guest = Guest::Of(call, wholeParty).front();
    call.answer["ticket"] = guest.OwnedCount(ticket);
    call.answer["free"] = FreeEntriesLeft(guest.counters);
}

// Takes a free entry, or else a ticket.
static Daily::Paid PayEntry(ScriptCall& call, Guest& guest) {
    constexpr int memberCannotEnter = -203;
    const Daily::Paid paid = FreeEntriesLeft(guest.counters) ? Free : WithTicket;
    if (paid == WithTicket && !Belongings::Take(guest.own.materials, ticket, 1)) call.Refuse(memberCannotEnter);
    guest.counters["today/daily"]++;
    guest.Save(call.store);
    return paid;
}

static void EnterAlone(ScriptCall& call, Guest& player) {
    Entry::Begin(call, player.character, "daily", PayEntry(call, player));
    call.answer["ticket"] = player.OwnedCount(ticket);
    call.answer["free"] = FreeEntriesLeft(player.counters);
}
static void EnterAsParty(ScriptCall& call, std::vector<Guest>& members) {
    for (auto& member : members) {
        const Daily::Paid paid = PayEntry(call, member);
        // a refund is always a ticket, even for a free entry
        PartyFee::Keep(call.store, member.character, {{{{ticket, 1}}}, "daily", paid});
        call.answer["party"].Add(member.character.name);
        call.answer["ticket"].Add(member.OwnedCount(ticket));
        call.answer["free"].Add(FreeEntriesLeft(member.counters));
    }
    const Guest& leader = members.front();
    PartyFee::CountAsOwnPayment(call.store, leader.character);
}

// Pays the entry of the player, or of all members of his party.
SCRIPT("DayDungen/DayDungen_UseTicket", "DayDungen_UseTicket") {
    const bool isParty = !call.Field("party").empty();
    auto guests = Guest::Of(call, isParty);
    if (isParty)
        EnterAsParty(call, guests);
    else
        EnterAlone(call, guests.front());
}

SCRIPT("DayDungen/dayDungeon_StaminaSet", "dayDungeon_StaminaSet") {
    constexpr int staminaLack = -45;
    Deal deal(call);
    RegenerateStamina(deal.character);
    if (deal.character.stamina < Daily::Stamina()) call.Refuse(staminaLack);
    deal.character.stamina -= Daily::Stamina();
    deal.SaveAndAnswer();
    Entry::Begin(call, deal.character, "daily", WithStamina);
    call.answer["stamina"] = deal.character.stamina;
}

struct EndedFight {
    Daily::Paid paid = Free;
    double seconds = 0;  // 0: no fight was begun
};
static EndedFight EndFight(ScriptCall& call, const Character& who) {
    for (Daily::Paid paid : {Free, WithTicket, WithStamina})
        if (double seconds = Entry::End(call, who, "daily", paid)) return {paid, seconds};
    return {};
}

static void GiveBackEntry(Deal& deal, Daily::Paid paid) {
    if (paid == WithStamina) {
        deal.character.stamina += Daily::Stamina();
        return;
    }
    int& entries = deal.counters["today/daily"];
    if (entries > 0) entries--;
    if (paid == WithTicket) deal.Give(ticket);
}

struct DailyReward {
    int kind, count;
    std::string name;
};
// Returns what the table has for this day, grade and difficulty. Each count is drawn between two numbers.
static std::vector<DailyReward> DrawRewards(ScriptCall& call) {
    enum Column { Day, Grade, Difficulty, Kind, Name, MinCount, MaxCount };
    static const engine::JSONNode table = ReadTopicTables("dungeons")["DayDungen"]["DayDungen_Reward"];
    std::vector<DailyReward> rewards;
    for (int i = 1; i < table.Count(); i++) {  // the first row names the columns
        const engine::JSONNode row = table[i];
        const bool isForThisFight = row[Day].AsInt() == call.Number("dayID") &&
                                    row[Grade].AsInt() == call.Number("grade") &&
                                    row[Difficulty].AsInt() == call.Number("battle_Type");
        if (!isForThisFight) continue;
        const int count = engine::Random(row[MinCount].AsInt(), row[MaxCount].AsInt());
        rewards.push_back({row[Kind].AsInt(), count, row[Name].AsText()});
    }
    return rewards;
}

// Gives all rewards of this fight, and puts those without room in the bag into `letter`. Returns whether there was room
// for any.
static bool GiveRewards(ScriptCall& call, Deal& deal, Letter& letter) {
    bool hasGivenSome = false;
    call.answer["Reward_Items"] = Json::Array();
    for (auto& reward : DrawRewards(call)) {
        const bool hasRoom = deal.Room(MaterialBag) > 0 || deal.OwnedCount(reward.kind);
        if (hasRoom) {
            deal.Give(reward.kind, reward.count);
            hasGivenSome = true;
        } else
            letter.parcel.amounts.push_back({reward.kind, reward.count});
        Json item;
        item["Equipment_ID"] = reward.kind;
        item["Equipment_Name"] = reward.name;
        item["Quantity"] = reward.count;
        call.answer["Reward_Items"].Add(std::move(item));
    }
    return hasGivenSome;
}

// Whether this day's dungeon was open as the player entered, or in the minute before, when he chose it.
static bool WasOpen(int day, const EndedFight& fight) {
    constexpr double secondsToChoose = 60;
    auto isOpenOn = [day](int weekday) { return weekday == 0 || weekday == day; };
    return isOpenOn(Weekday(fight.seconds)) || isOpenOn(Weekday(fight.seconds + secondsToChoose));
}

// Rewards without room in the bag come by letter. If there is room for none, the entry is given back instead.
SCRIPT("DayDungen/renew_DayDungenClear", "DayDungen_Clear") {
    constexpr int materialsFull = -42;
    constexpr double minFightSeconds = 1;  // enough for very strong players at triple speed
    Deal deal(call);
    const EndedFight fight = EndFight(call, deal.character);
    if (fight.seconds < minFightSeconds || !WasOpen(call.Number("dayID"), fight)) call.Refuse(badRequest);
    Letter rest{.title = "Daily Dungeon", .text = "This didn't fit in your bag."};
    const bool hasGivenSome = GiveRewards(call, deal, rest);
    const bool isBagFull = !hasGivenSome && !rest.parcel.IsEmpty();
    if (isBagFull) GiveBackEntry(deal, fight.paid);
    deal.SaveAndAnswer(MaterialBag);
    if (isBagFull)
        call.answer["retCode"] = materialsFull;
    else if (!rest.parcel.IsEmpty()) {
        Mails::Send(call.store, deal.character, rest);
        call.answer["mailed"] = 1;
    }
}

}  // namespace sandbox
