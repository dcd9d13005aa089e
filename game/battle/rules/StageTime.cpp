#include "game/battle/rules/StageTime.h"

#include "engine/core/Time.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Speed.h"

static std::array<float, StageTime::SlowReasonCount> slowFactors{1, 1, 1, 1};

float StageTime::Chosen() { return Mode::Now().allowsSpeedChoice ? GameInformation::TimeScaleRate() : 1; }

void StageTime::Slow(SlowReason reason, float factor) {
    slowFactors.at(reason) = factor;
    Refresh();
}

void StageTime::Refresh() {
    Time::scale = Chosen();
    for (float factor : slowFactors) Time::scale *= factor;
}

void StageTime::Leave() {
    slowFactors.fill(1);
    Time::scale = 1;
}
