#include "game/battle/rules/StageTime.h"

#include "engine/core/Time.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Speed.h"

static std::array<float, StageTime::WhyCount> factors{1, 1, 1, 1};

float StageTime::Chosen() { return Mode::Now().speedButtons ? GameInformation::TimeScaleRate() : 1; }

void StageTime::Slow(Why reason, float factor) {
    factors.at(reason) = factor;
    Refresh();
}

void StageTime::Refresh() {
    Time::scale = Chosen();
    for (float factor : factors) Time::scale *= factor;
}

void StageTime::Leave() {
    factors.fill(1);
    Time::scale = 1;
}
