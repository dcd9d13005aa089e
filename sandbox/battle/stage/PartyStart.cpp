#include "sandbox/battle/stage/PartyStart.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

RECORD(PartyFee, paid, mode, what, paidAt)

// Takes the stored fee out of the store, if there is one that is of use.
static std::optional<PartyFee> Take(Store& store, const std::string& key) {
    auto fee = store.Get<PartyFee>(key);
    if (!fee) return {};
    store.Remove<PartyFee>(key);
    bool isFromOldSave = fee->what < 0;
    return isFromOldSave ? std::nullopt : fee;
}

void PartyFee::Keep(Store& store, const Character& member, PartyFee fee) {
    Return(store, member);
    fee.paidAt = engine::DateTime::UtcNow().milliseconds;
    store.Put(std::to_string(member.number), fee);
}

void PartyFee::CountAsOwnPayment(Store& store, const Character& member) {
    std::string key = std::to_string(member.number);
    auto fee = Take(store, key);
    if (!fee) return;
    bool isStage = fee->mode.empty();
    if (isStage) {
        int paidBefore = store.Get<PaidStage>(key).value_or(PaidStage()).stage;
        store.Put(key, PaidStage{fee->what, paidBefore});
        return;
    }
    bool isTemple = fee->mode == "temple";
    // Counts from the payment, so that one who arrives after midnight wins the dungeon of the day that was paid for.
    // The temple accepts no late reports, because the server itself knows who has won there.
    bool acceptsLateReports = !isTemple;
    Entry::Begin(store, member, fee->mode, fee->what, acceptsLateReports, fee->paidAt);
    if (!isTemple) return;
    Counters counters = Counters::Of(store, member);  // only who is there has used up one of the day's entries
    counters["today/dungeon/" + std::to_string(fee->what)]++;
    counters.Save(store, member);
}

void PartyFee::Return(Store& store, const Character& to) {
    auto fee = Take(store, std::to_string(to.number));
    if (!fee) return;
    Mails::Send(
        store, to,
        {.title = "Party", .text = "The others fought without you. Here's your entry fee back.", .parcel = fee->paid});
}

}  // namespace sandbox
