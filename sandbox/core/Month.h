// The current month. The ticket shop, some packages and the arena's season begin anew with each month.
#pragma once
#include "engine/data/Format.h"

namespace sandbox {

struct Month {
    engine::DateTime start, end;  // its first and its last second
    static Month Now() {
        auto today = engine::DateTime::Now();
        int next = today.Year() * 12 + today.Month();  // the next month, counted from January of the year 0
        return {engine::DateTime::Of(today.Year(), today.Month(), 1),
                engine::DateTime::Of(next / 12, next % 12 + 1, 1).AddSeconds(-1)};
    }
};

}  // namespace sandbox
