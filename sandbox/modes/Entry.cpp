#include "sandbox/modes/Entry.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"

namespace sandbox {

struct BegunFight {  // stored by the character's number
    std::string mode;
    int what = 0;
    std::int64_t since = 0;
    int whatBefore = 0;  // the party's fight before this one, if its result may still come
    std::int64_t before = 0;
    bool isWon = false;
};
RECORD(BegunFight, mode, what, since, whatBefore, before, isWon)

static std::int64_t Now() { return engine::DateTime::UtcNow().milliseconds; }

void Entry::Begin(Store& store, const Character& who, const std::string& mode, int number, bool asParty,
                  std::int64_t since) {
    std::string key = std::to_string(who.number);
    BegunFight next{mode, number, since ? since : Now()};
    if (auto last = store.Get<BegunFight>(key); asParty && last && last->mode == mode) {
        next.whatBefore = last->what;
        next.before = last->since;
    }
    store.Put(key, next);
}

static double SecondsSince(std::int64_t time) {
    constexpr double aMinute = 60;  // assumed if the clock was set back meanwhile, so that the win counts
    const double seconds = double(Now() - time) / 1000;
    return seconds < 0 ? aMinute : std::max(.001, seconds);
}

double Entry::End(Store& store, const Character& who, const std::string& mode, int number) {
    std::string key = std::to_string(who.number);
    auto fight = store.Get<BegunFight>(key);
    if (!fight || fight->mode != mode) return 0;
    const BegunFight newest{mode, fight->what, fight->since}, previous{mode, fight->whatBefore, fight->before};
    const bool hasPrevious = previous.since;
    constexpr std::int64_t minFightMilliseconds = 1000;  // no fight is over so soon: the result is the previous one's
    const bool isAboutPrevious = hasPrevious && previous.what == number && Now() - newest.since < minFightMilliseconds;
    if (isAboutPrevious) {
        store.Put(key, newest);
        return SecondsSince(previous.since);
    }
    if (newest.what != number) return 0;
    if (hasPrevious)
        store.Put(key, previous);
    else
        store.Remove<BegunFight>(key);
    return SecondsSince(newest.since);
}

bool Entry::MarkFightWon(Store& store, const Character& who, const std::string& mode, int what) {
    std::string key = std::to_string(who.number);
    auto fight = store.Get<BegunFight>(key);
    if (!fight || fight->mode != mode || fight->what != what || fight->isWon) return false;
    fight->isWon = true;
    store.Put(key, *fight);
    return true;
}

}  // namespace sandbox
