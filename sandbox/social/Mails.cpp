#include "sandbox/social/Mails.h"

#include "engine/core/ClassInfo.h"
#include "sandbox/flow/ServerTime.h"

namespace sandbox {

RECORD(Letter, title, text, parcel, days, ofAccount, isRead, id, sentAt)

struct LatestLetter {  // the time of the latest letter in all mailboxes
    std::int64_t sentAt = 0;
};
RECORD(LatestLetter, sentAt)

// Returns how the keys of all letters in a character's or its account's mailbox begin; "" for invented characters
// (villagers), who get no letters.
static std::string Box(Store& store, const Character& of, bool ofAccount) {
    std::string account = Players::AccountIdOf(store, of);
    if (account.empty()) return "";
    return ofAccount ? "account/" + account + "/" : "character/" + std::to_string(of.number) + "/";
}
static std::string Key(const std::string& box, int id) {
    constexpr std::size_t digits = 9;  // keys are sorted as text, so all ids get the same length
    std::string number = std::to_string(id);
    return box + std::string(digits - std::min(digits, number.size()), '0') + number;
}

void Mails::Send(Store& store, const Character& to, Letter letter) {
    std::string box = Box(store, to, letter.ofAccount);
    if (box.empty()) return;
    // While the clock is behind, letters get the time of the latest one. Otherwise, they would seem too old as soon as
    // the clock is right again.
    letter.sentAt = std::max(ServerTime(), store.Get<LatestLetter>("").value_or(LatestLetter()).sentAt);
    store.Put("", LatestLetter{letter.sentAt});
    auto parts = letter.parcel.Split(maxRewardsPerLetter);
    if (parts.empty()) parts.emplace_back();
    for (auto& part : parts) {
        letter.parcel = std::move(part);
        letter.id = int(store.NextNumber("letter"));
        store.Put(Key(box, letter.id), letter);
    }
}

static void Append(Parcel& parcel, const Parcel& more) {
    auto append = [](auto& list, const auto& newElements) {
        list.insert(list.end(), newElements.begin(), newElements.end());
    };
    append(parcel.amounts, more.amounts);
    append(parcel.things.pieces, more.things.pieces);
    append(parcel.things.accessories, more.things.accessories);
    append(parcel.things.costumes, more.things.costumes);
    append(parcel.things.companions, more.things.companions);
    append(parcel.things.potions, more.things.potions);
    append(parcel.things.materials, more.things.materials);
}

void Mails::GiveOrSendByMail(Deal& deal, Parcel parcel, std::string title) {
    constexpr std::size_t oneThing = 1;
    Letter letter{.title = std::move(title), .text = "This didn't fit in your bag."};
    for (auto& part : parcel.Split(oneThing)) {
        const bool hasFitted = deal.TryGiveAll(part) == Parcel::success;
        if (!hasFitted) Append(letter.parcel, part);
    }
    if (letter.parcel.IsEmpty()) return;
    Send(deal.store, deal.character, std::move(letter));
    deal.hasMailedRest = true;
}

std::vector<Letter> Mails::In(Store& store, const Character& owner, bool ofAccount) {
    constexpr std::int64_t secondsPerDay = 86400;
    std::string box = Box(store, owner, ofAccount);
    if (box.empty()) return {};
    auto all = store.All<Letter>(box);
    std::int64_t now = ServerTime();
    for (auto& letter : all) letter.sentAt = CorrectFutureTime(letter.sentAt);
    std::erase_if(all, [&](const Letter& letter) { return letter.sentAt + letter.days * secondsPerDay <= now; });
    std::reverse(all.begin(), all.end());
    return all;
}

void Mails::Remove(Store& store, const Character& owner, const Letter& letter) {
    store.Remove<Letter>(Key(Box(store, owner, letter.ofAccount), letter.id));
}
void Mails::MarkRead(Store& store, const Character& owner, const Letter& letter) {
    std::string key = Key(Box(store, owner, letter.ofAccount), letter.id);
    auto kept = store.Get<Letter>(key);  // not `letter`, whose `sentAt` may have been corrected
    if (kept) {
        kept->isRead = true;
        store.Put(key, *kept);
    }
}

}  // namespace sandbox
