#include "game/battle/rules/Chance.h"

#include "game/core/Game.h"

static std::deque<double> said;

static std::optional<double> TakePresetRandomNumber() {
    if (said.empty()) return {};
    double next = said.front();
    said.pop_front();
    return next;
}

void Chance::Next(std::initializer_list<double> draws) { said.assign(draws); }

float Chance::RandomFloat(float low, float high) {
    auto next = TakePresetRandomNumber();
    return next ? float(*next) : Random(low, high);
}

int Chance::RandomInt(int lowest, int highest) {
    auto next = TakePresetRandomNumber();
    return next ? ToInt(*next) : Random(lowest, highest);
}

bool Chance::Critical(double rate) {
    float limit = float(rate) * 10000;
    // so even a rate of 0 is critical once in 10,000 hits
    return std::isfinite(limit) && ToInt(limit) >= RandomInt(0, 9999);
}
