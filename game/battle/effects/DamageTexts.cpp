#include "game/battle/effects/DamageTexts.h"

#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/battle/rules/Pool.h"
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
constexpr DamageTextStyle styles[] = {{"NormalColor", White, 45},
                                      {"CritDamage", {1, .92156863f, .015686275f, 1}, 50},
                                      {"Poison", Color::Hex(0xB58CFF), 50},
                                      {"ReturnDamage", White, 50},
                                      {"SkillDamage", {1, .5411765f, 0, 1}, 45},
                                      {"PetDamage", {0, 1, .1f, 1}, 45},
                                      {"PetCritDamage", {1, .5f, 0, 1}, 65},
                                      {"TakeDamage", {1, 0, 0, 1}, 45, false}};
constexpr int most = 10;
}  // namespace

// Finds a place near `at` where the number does not cover another one. Wide numbers go above each other first.
static Vec3 Beside(Vec3 at, float width, float height) {
    struct Shown {
        Vec3 at;
        float width = 0, height = 0;
        double when = -1;
    };
    using Lanes = std::array<Vec3, 7>;  // x in widths of the number, y in units
    constexpr Lanes small{{{0, 0}, {1, .2f}, {-1, .2f}, {0, .6f}, {1, .8f}, {-1, .8f}, {0, 1.2f}}};
    constexpr Lanes large{{{0, 0}, {0, .6f}, {1, .3f}, {-1, .3f}, {1, .9f}, {-1, .9f}, {0, 1.2f}}};
    // `taken`: seconds for which a number keeps its place. `apart`: the least distance between numbers side by side.
    constexpr float taken = .7f, apart = .95f;
    static std::array<Shown, 12> last;
    static std::size_t next = 0;
    auto newestAt = [&](Vec3 place) {  // time of the newest number at this place; -1: the place is free
        double newest = -1;
        for (auto& other : last)
            if (Time::now - other.when < taken && Time::now >= other.when &&
                std::abs(other.at.x - place.x) < (other.width + width) / 2 &&
                std::abs(other.at.y - place.y) < (other.height + height) / 2)
                newest = std::max(newest, other.when);
        return newest;
    };
    Vec3 found;
    double oldest = Time::now + 1;  // if no place is free, the number covers the oldest one
    for (Vec3 lane : width > apart ? large : small) {
        Vec3 place = at + Vec3{lane.x * std::max(width + .05f, apart), lane.y};
        if (double newest = newestAt(place); newest < oldest) found = place, oldest = newest;
    }
    last[next++ % last.size()] = {found, width, height, Time::now};
    return found;
}

static void Rise(Vec3 at, const std::string& text, Color color, int size, float height) {
    Ref<Node> shown = Pool::Take("DamageText", most);
    if (!shown) return;
    constexpr float wide = .0078f, high = .011f;  // size of a character in units, for each point of the font's size
    float letters = float(std::min<std::size_t>(text.size(), 10));
    shown->SetPosition(Beside(at, wide * float(size) * letters, high * float(size)));
    shown->SetActive(true);
    auto counter = shown->Get<EnemyShowText>();
    counter->damageCounter->text = text == "Miss" ? Localization::Localize(text) : text;
    counter->damageCounter->color = color;
    counter->DamagePlayAnim(size, height);
}

void DamageTexts::Show(Vec3 at, double damage, std::string_view style) {
    for (auto& own : styles)
        if (own.name == style)
            return Rise(at, damage > 0 ? GameFormulas::DamageViewTypeTwo(damage) : "Miss", own.color, own.size,
                        own.rises);
}
void DamageTexts::Show(Vec3 at, const std::string& text, Color color, int size) { Rise(at, text, color, size, 0); }

void EnemyShowText::DamagePlayAnim(int maxSize, float nHeight) {
    largest = maxSize, height = nHeight, ageSeconds = 0;
    OnFrame();
}

void EnemyShowText::OnFrame() {
    constexpr float growing = .2f, whole = .9f, rise = 110, drift = 30;
    float grown = std::min(ageSeconds / growing, 1.f), faded = Clamp01((ageSeconds - growing) / (whole - growing));
    damageCounter->size = 10 + float(largest - 10) * grown;
    damageCounter->node->SetLocalPosition({0, height * (rise * grown * (2 - grown) + drift * faded), 0});
    damageCounter->color.a = 1 - faded * faded;
    ageSeconds += Time::delta;
    if (ageSeconds > whole) node->SetActive(false);
}
