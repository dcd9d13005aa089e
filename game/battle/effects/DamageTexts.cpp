#include "game/battle/effects/DamageTexts.h"

#include <span>

#include "engine/core/Time.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "game/battle/effects/DrawnApart.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/stage/GeneratorParent.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"

FIELDS(EnemyShowText, Component, damageCounter)

namespace {
struct DamageTextStyle {
    std::string_view name;
    Color color;
    int size;
    bool rises = true;
};
constexpr Color gold = Color::Hex(0xFFD66B), orange = Color::Hex(0xFFAE5C), good = Color::Hex(0x9BE08A),
                danger = Color::Hex(0xFF8A80);
constexpr DamageTextStyle styles[] = {{"NormalColor", White, 42},           {"CritDamage", gold, 48},
                                      {"Poison", Color::Hex(0xC9ABFF), 42}, {"ReturnDamage", White, 48},
                                      {"SkillDamage", orange, 42},          {"PetDamage", good, 34},
                                      {"PetCritDamage", orange, 56},        {"TakeDamage", danger, 36, false}};
constexpr int most = 10;
}  // namespace

// A number grows while it rises for 0.2 s, then drifts upwards and fades: 0.9 s in all. It is not seen while it
// is still too small to be read, and stays solid until it is nearly gone.
constexpr float growing = .2f, whole = .9f, rise = 55, drift = 30, canvasUnit = .019f;

namespace {
struct ShownNumber {
    Vec3 at;  // after it has risen
    float width = 0, height = 0;
    float drifts = 0;  // how far it moves up while it fades
    double when = -1;
};
std::array<ShownNumber, most + 2> latestNumbers;

// How far to the right and up a number's middle may be, so that it covers no button and no bar.
struct Limits {
    float right = 1e9f, top = 1e9f;
    float comboLeft = 1e9f, belowCombo = 1e9f;  // further right than `comboLeft` numbers stay below the combo, too

    bool Allow(Vec3 place) const { return place.x <= right && place.y <= (place.x > comboLeft ? belowCombo : top); }
};

Limits LimitsOn(Box screen, float width, float height, float drifts) {
    // The parts of the screen that numbers leave free at the top: everywhere for bars and the names of bosses, further
    // right also for the combo.
    constexpr float combo = .41f, comboStarts = .68f;
    const float bars =
        std::string_view(Mode::Now().scene) == "ArenaField" ? .27f : .355f;  // there names are high, and no bars
    const float screenHeight = screen.top - screen.bottom;
    Limits limits;
    limits.right = DrawnApart::FreeView().right - width / 2;
    limits.top = screen.top - bars * screenHeight - height / 2 - drifts;
    limits.belowCombo = limits.top - (combo - bars) * screenHeight;
    if (GeneratorParent::forestGenerator)
        limits.comboLeft = screen.left + comboStarts * (screen.right - screen.left) - width / 2;
    return limits;
}

// Returns when the newest number there, or on the way up to it, was shown; -1: there is none.
double NewestNumberAt(Vec3 place, float width, float height, float up) {
    constexpr float taken = .8f;  // seconds for which a number keeps its place
    double newest = -1;
    for (auto& other : latestNumbers) {
        double age = Time::now - other.when;
        if (age >= taken || age < 0 || std::abs(other.at.x - place.x) >= (other.width + width) / 2) continue;
        const float faded = Clamp01((float(age) - growing) / (whole - growing));
        const float above = place.y - other.at.y - other.drifts * faded, apart = (other.height + height) / 2;
        const bool isInTheWay = above > -apart && above < apart + up;
        if (isInTheWay) newest = std::max(newest, other.when);
    }
    return newest;
}
}  // namespace

// The places to try for a number, in widths and heights of it. Numbers that rise stand side by side in a fight, to
// leave faces free. New ones stay below the older ones, so that none rises through another. Those that don't rise go
// above each other, so that they leave the face free.
static std::span<const Vec2> PlacesToTry(bool rises) {
    static constexpr Vec2 stacked[] = {{0, 0}, {0, -1}, {0, -2}, {1, 0}, {-1, 0}, {1, -1}, {-1, -1}, {0, -3}};
    static constexpr Vec2 sideBySide[] = {{0, 0},  {1, 0},  {-1, 0},  {0, -1}, {1, -1}, {-1, -1}, {2, 0},
                                          {-2, 0}, {2, -1}, {-2, -1}, {0, -2}, {1, -2}, {-1, -2}, {0, -3}};
    if (rises && GeneratorParent::forestGenerator) return sideBySide;
    return stacked;
}

static void RememberNumber(const ShownNumber& shown) {  // in place of the oldest one
    static std::size_t next = 0;
    latestNumbers[next % latestNumbers.size()] = shown;
    next++;
}

// How far a number moves up before it begins to fade.
static float HeightOfRise(bool rises) { return rises ? rise * canvasUnit : 0; }

// Moves a number in view, so that it covers no bar and no button. Returns where else it may be.
static Limits KeepOffBarsAndButtons(ShownNumber& number) {
    auto camera = Camera::Main();
    const Box screen = camera ? camera->VisibleArea() : Box();
    const bool isInView = number.at.x > screen.left && number.at.x < screen.right;
    if (!isInView) return {};
    const Limits limits = LimitsOn(screen, number.width, number.height, number.drifts);
    number.at.x = std::max(std::min(number.at.x, limits.right), screen.left + number.width / 2);
    number.at.y = std::min(number.at.y, number.at.x > limits.comboLeft ? limits.belowCombo : limits.top);
    return limits;
}

// Returns the first place near `number` where it covers no other one. If there is none, it covers the oldest one.
static Vec3 FindPlace(const ShownNumber& number, const Limits& limits, bool rises) {
    constexpr float narrowest = 2.8f;  // so that a short number gets past a long one
    const float columnWidth = std::max(number.width + .1f, rises ? narrowest : 0);
    const float rowHeight = number.height + .05f;
    Vec3 best;
    double oldest = Time::now + 1;
    for (Vec2 offset : PlacesToTry(rises)) {
        const float y = offset.y * rowHeight;  // upwards for numbers that rise, else downwards
        const Vec3 place = number.at + Vec3{offset.x * columnWidth, rises ? y : -y};
        if (!limits.Allow(place)) continue;
        const double newest = NewestNumberAt(place, number.width, number.height, HeightOfRise(rises));
        const bool isFree = newest < 0;
        if (isFree) return place;
        if (newest >= oldest) continue;
        best = place;
        oldest = newest;
    }
    return best;
}

// Returns where a number near `at` must start, so that it will cover no other one, no bar at the top and no button.
static Vec3 FreePlace(Vec3 at, float width, float height, bool rises) {
    const Vec3 rise{0, HeightOfRise(rises)};
    ShownNumber number{
        .at = at + rise, .width = width, .height = height, .drifts = rises ? drift * canvasUnit : 0, .when = Time::now};
    const Limits limits = KeepOffBarsAndButtons(number);
    number.at = FindPlace(number, limits, rises);
    RememberNumber(number);
    return number.at - rise;
}

static int CountLetters(std::string_view text) {  // without tags such as <color=...>
    int letters = 0;
    bool inTag = false;
    for (char c : text) {
        if (c == '<') inTag = true;
        if (!inTag) letters++;
        if (c == '>') inTag = false;
    }
    return letters;
}

static Ref<Node> TakeText() { return Pool::Take("DamageText", most); }

// `rises`: if not, it stays where it appears.
static void Start(Ref<Node> shown, Vec3 at, const std::string& text, Color color, int size, bool rises) {
    // Size of a character in units, for each point of the font's size.
    constexpr float wide = .63f * canvasUnit, high = .82f * canvasUnit;
    shown->SetPosition(FreePlace(at, wide * float(size * CountLetters(text)), high * float(size), rises));
    shown->SetActive(true);
    auto counter = shown->Get<EnemyShowText>();
    counter->damageCounter->text = text == "Miss" ? Localization::Localize(text) : text;
    counter->damageCounter->color = color;
    counter->DamagePlayAnim(size, rises ? 1 : 0);
}

void DamageTexts::Show(Vec3 at, double damage, std::string_view style) {
    Ref<Node> shown = TakeText();
    if (!shown) return;
    for (auto& own : styles)
        if (own.name == style)
            return Start(shown, at, damage > 0 ? GameFormulas::DamageViewTypeTwo(damage) : "Miss", own.color, own.size,
                         own.rises);
}
void DamageTexts::Show(Vec3 at, const std::string& text, Color color, int size) {
    constexpr bool rises = false;
    if (Ref<Node> shown = TakeText()) Start(shown, at, text, color, size, rises);
}

void EnemyShowText::DamagePlayAnim(int maxSize, float nHeight) {
    largest = maxSize;
    height = nHeight;  // a factor for how far it moves up
    ageSeconds = 0;
    OnFrame();
}

void EnemyShowText::OnFrame() {
    constexpr int smallest = 10;
    // both go from 0 to 1, one after the other
    float grown = std::min(ageSeconds / growing, 1.f), faded = Clamp01((ageSeconds - growing) / (whole - growing));
    float missing = (1 - grown) * (1 - grown) * (1 - grown);  // it grows fast at first
    damageCounter->size = float(largest) - float(largest - smallest) * missing;
    const float movedUp = rise * grown * (2 - grown) + drift * faded;
    damageCounter->node->SetLocalPosition({0, height * movedUp, 0});
    damageCounter->color.a = Clamp01(grown * 4) * (1 - std::pow(faded, 8.f));
    ageSeconds += Time::delta;
    if (ageSeconds > whole) node->SetActive(false);
}
