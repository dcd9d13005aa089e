#include "engine/core/Math.h"

#include <limits>
#include <random>

namespace engine {

float MoveTowards(float from, float to, float step) {
    if (std::fabs(to - from) <= step) return to;
    return to > from ? from + step : from - step;
}

Vec3 MoveTowards(Vec3 from, Vec3 to, float step) {
    Vec3 way = to - from;
    float length = way.Length();
    return length <= step || length == 0 ? to : from + way * (step / length);
}

template <class Whole>
static Whole TruncateTo(double value) {
    constexpr Whole low = std::numeric_limits<Whole>::min(), high = std::numeric_limits<Whole>::max();
    if (std::isnan(value)) return 0;
    if (value <= double(low)) return low;
    if (value >= double(high)) return high;
    return Whole(value);
}
int ToInt(double value) { return TruncateTo<int>(value); }
std::int64_t ToLong(double value) { return TruncateTo<std::int64_t>(value); }

double Round(double value) { return std::nearbyint(value); }  // the default mode rounds halves to even
double Round(double value, int digits) {
    double scale = digits == 2 ? 100 : std::pow(10.0, digits), scaled = value * scale;
    return std::isfinite(scaled) ? std::nearbyint(scaled) / scale : value;
}

static std::mt19937 chance;
int Random(int lowest, int highest) {
    return highest <= lowest ? lowest : std::uniform_int_distribution(lowest, highest)(chance);
}
float Random(float low, float high) {
    constexpr int bits = 24;  // as many as a float holds exactly
    return low + (high - low) * (float(chance() >> (32 - bits)) / float(1 << bits));
}
void SeedRandom(unsigned seed) { chance.seed(seed); }

}  // namespace engine
