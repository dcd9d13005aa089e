#include "sandbox/battle/stage/PartyStart.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

RECORD(PartyFee, paid, mode, what, paidAt)

static PartyFee Take(Store& store, const std::string& key) {
    auto fee = store.Get<PartyFee>(key);
    if (fee) store.Remove<PartyFee>(key);
    return fee && fee->what >= 0 ? *fee : PartyFee();
}

void PartyFee::Keep(Store& store, const Character& member, PartyFee fee) {
    Return(store, member);
    fee.paidAt = engine::DateTime::UtcNow().milliseconds;
    store.Put(std::to_string(member.number), fee);
}

void PartyFee::Begin(Store& store, const Character& of) {
    std::string key = std::to_string(of.number);
    PartyFee fee = Take(store, key);
    if (fee.what < 0) return;
    if (fee.mode.empty())
        store.Put(key, PaidStage{fee.what, store.Get<PaidStage>(key).value_or(PaidStage()).stage});
    else  // Counts from the payment, so that one who arrives after midnight wins the dungeon of the day that was paid
          // for. The temple accepts no late reports, because the server itself knows who has won there.
        Entry::Begin(store, of, fee.mode, fee.what, fee.mode != "temple", fee.paidAt);
    if (fee.mode != "temple") return;
    Counters counters = Counters::Of(store, of);  // only who is there has used up one of the day's entries
    counters["today/dungeon/" + std::to_string(fee.what)]++;
    counters.Save(store, of);
}

void PartyFee::Return(Store& store, const Character& to) {
    PartyFee fee = Take(store, std::to_string(to.number));
    if (fee.what < 0) return;
    Mails::Send(
        store, to,
        {.title = "Party", .text = "The others fought without you. Here's your entry fee back.", .parcel = fee.paid});
}

}  // namespace sandbox
