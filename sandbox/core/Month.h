// What goes on for a month, and then begins anew: the ticket shop, the packages beside it, the arena's season.
#pragma once
#include "engine/data/Format.h"

namespace sandbox {

struct Month {
    engine::DateTime start, end;  // which is the next one's start
    static Month Now() {
        auto today = engine::DateTime::Now();
        int next = today.Year() * 12 + today.Month();  // counted from 0
        return {engine::DateTime::Of(today.Year(), today.Month(), 1),
                engine::DateTime::Of(next / 12, next % 12 + 1, 1)};
    }
};

}  // namespace sandbox
