#include "sandbox/battle/stage/PartyStart.h"

#include "engine/core/ClassInfo.h"

namespace sandbox {

RECORD(PartyFee, paid)

void PartyFee::Keep(Store& store, const Character& of, Amount paid) {
    store.Put(std::to_string(of.number), PartyFee{{{paid}}});
}
Parcel PartyFee::Take(Store& store, const Character& of) {
    std::string key = std::to_string(of.number);
    Parcel paid = store.Get<PartyFee>(key).value_or(PartyFee()).paid;
    store.Remove<PartyFee>(key);
    return paid;
}

}  // namespace sandbox
