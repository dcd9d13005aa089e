#include "sandbox/modes/Entry.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"

namespace sandbox {

struct BegunFight {  // by the character's number
    std::string mode;
    int what = 0;
    std::int64_t since = 0;
};
RECORD(BegunFight, mode, what, since)

static std::int64_t Now() { return engine::DateTime::UtcNow().milliseconds; }

void Entry::Begin(Store& store, const Character& who, const std::string& mode, int what) {
    store.Put(std::to_string(who.number), BegunFight{mode, what, Now()});
}

double Entry::End(Store& store, const Character& who, const std::string& mode, int what) {
    std::string key = std::to_string(who.number);
    auto fight = store.Get<BegunFight>(key);
    if (!fight || fight->mode != mode || fight->what != what) return 0;
    store.Remove<BegunFight>(key);
    return std::max(.001, double(Now() - fight->since) / 1000);
}

}  // namespace sandbox
