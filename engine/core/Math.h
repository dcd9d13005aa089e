// Points, turns, colours, boxes, transforms, rounding and random numbers.
#pragma once
#include <cmath>
#include <cstdint>

namespace engine {

struct Vec2 {
    float x = 0, y = 0;
    friend bool operator==(const Vec2&, const Vec2&) = default;
    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, float f) { return {a.x * f, a.y * f}; }
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;
    Vec3() = default;
    constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vec3(Vec2 v) : x(v.x), y(v.y) {}
    friend bool operator==(const Vec3&, const Vec3&) = default;
    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator*(Vec3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
    Vec3& operator+=(Vec3 b) { return *this = *this + b; }
    Vec3& operator-=(Vec3 b) { return *this = *this - b; }
    Vec2 XY() const { return {x, y}; }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
};
inline float Distance(Vec3 a, Vec3 b) { return (a - b).Length(); }

struct Quat {  // a rotation in messages between players; nodes keep theirs in degrees
    float x = 0, y = 0, z = 0, w = 1;
    friend bool operator==(const Quat&, const Quat&) = default;
};

struct Color {  // 0 to 1; red, green and blue are not multiplied with alpha
    float r = 1, g = 1, b = 1, a = 1;
    friend bool operator==(const Color&, const Color&) = default;
    static constexpr Color Hex(std::uint32_t rgb, float a = 1) {  // 0xRRGGBB
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, a};
    }
};
constexpr Color White{1, 1, 1, 1}, Black{0, 0, 0, 1}, Clear{0, 0, 0, 0};

struct Box {  // an upright rectangle, y up
    float left = 0, bottom = 0, right = 0, top = 0;
    float Width() const { return right - left; }
    float Height() const { return top - bottom; }
    bool Has(Vec2 p) const { return p.x >= left && p.x <= right && p.y >= bottom && p.y <= top; }
    bool Overlaps(const Box& o) const {
        return left <= o.right && o.left <= right && bottom <= o.top && o.bottom <= top;
    }
    friend bool operator==(const Box&, const Box&) = default;
};

// A transform in the plane. It moves a point p to (a * p.x + c * p.y + x, b * p.x + d * p.y + y).
struct Flat {
    float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;
    bool operator==(const Flat&) const = default;
    Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    Flat operator*(const Flat& o) const {
        return {a * o.a + c * o.b, b * o.a + d * o.b,     a * o.c + c * o.d,
                b * o.c + d * o.d, a * o.x + c * o.y + x, b * o.x + d * o.y + y};
    }
};

template <class T>
constexpr T Clamp(T value, T low, T high) {
    return value < low ? low : value > high ? high : value;
}
inline float Clamp01(float f) { return f > 0 ? (f < 1 ? f : 1) : 0; }  // NaN gives 0
inline float Lerp(float a, float b, float f) { return a + (b - a) * Clamp01(f); }
inline Vec3 Lerp(Vec3 a, Vec3 b, float f) { return a + (b - a) * Clamp01(f); }
float MoveTowards(float from, float to, float step);
Vec3 MoveTowards(Vec3 from, Vec3 to, float step);  // returns `to` if it is at most `step` away

// These convert a real number to a whole one safely: they cut the decimals off and clamp the result to the type's
// range; NaN gives 0.
int ToInt(double value);
std::int64_t ToLong(double value);
// Halves are rounded to the even neighbour.
double Round(double value);
double Round(double value, int digits);
inline int RoundToInt(double value) { return ToInt(Round(value)); }

// Random numbers. They are the same in each run, so that tests can be repeated, unless the program calls SeedRandom.
int Random(int lowest, int highest);  // both included
float Random(float low = 0, float high = 1);
void SeedRandom(unsigned seed);

}  // namespace engine
