#include "game/flow/select/PetHandler.h"

#include "engine/skeleton/SkeletonAnimation.h"

FIELDS(Character_PetEvent, Component, pet, first)
FIELDS(PetHandler, Character_PetEvent, cycle)

constexpr bool once = false;  // for PetAnim: does not loop
constexpr float usualSpeed = 1;

static std::string AnyIdle() { return Random(0, 1) ? "Idle2" : "Idle"; }
static bool IsIdle(const std::string& motion) { return motion == "Idle" || motion == "Idle2"; }

void Character_PetEvent::OnFirstFrame() {
    if (first.empty()) return;
    PetAnim(once, first, usualSpeed);
    StartTask(ComplePetAnim(first));
}

bool Character_PetEvent::IsTree() const { return pet->node->name == TreeName(); }

void Character_PetEvent::PetAnim(bool loop, const std::string& animation, float timeScale) {
    auto own = node->Get<SkeletonAnimation>();
    own->loop = loop;
    own->timeScale = timeScale;
    constexpr int track = 0;
    own->State()->Set(track, animation, loop);
}

Task Character_PetEvent::ComplePetAnim(std::string startedMotion) {
    while (true) {
        float length = pet->Duration(startedMotion);
        co_await Seconds(length);
        auto next = After(startedMotion);
        if (!next) co_return;
        if (startedMotion == "Exit" && IsTree()) co_await Seconds(length);  // it stays away twice as long
        PetAnim(next->loop, next->name, usualSpeed);
        startedMotion = next->name;
    }
}

std::optional<Character_PetEvent::Motion> Character_PetEvent::After(const std::string& finishedMotion) {
    if (finishedMotion == "Entrance") return Motion{AnyIdle(), true};
    if (finishedMotion == "Exit") return Motion{"Entrance", false};
    if (!IsIdle(finishedMotion)) return {};
    const int choice = Random(0, 2);
    if (choice == 1) return Motion{"Idle", true};
    if (choice == 2) return Motion{"Idle2", true};
    return IsTree() ? Motion{AnyIdle(), true} : Motion{"Exit", false};
}

std::optional<Character_PetEvent::Motion> PetHandler::After(const std::string& finishedMotion) {
    if (finishedMotion == "Entrance") return Motion{AnyIdle(), false};
    if (finishedMotion == "Exit") return Motion{"Entrance", false};
    return IsIdle(finishedMotion) ? std::optional(Motion{"Exit", false}) : std::nullopt;
}

// --- Companions with their own order of motions

using NextMotion = std::function<std::string(const std::string& finished)>;  // "": the current motion goes on

static std::string NextMotionAfter(const std::string& finished) {
    static const std::map<std::string, std::string> next{
        {"Entrance", "Idle"}, {"Idle", "Idle2"}, {"Idle2", "Exit"}, {"Exit", "Entrance"}};
    auto found = next.find(finished);
    return found == next.end() ? "" : found->second;
}

static Task Follow(Ref<SkeletonAnimation> model, std::string started, NextMotion after) {
    while (true) {
        constexpr float beforeEnd = .1f;  // otherwise the motion would begin again for a moment
        co_await Seconds(model->Duration(started) - beforeEnd);
        constexpr int track = 0;
        if (std::string next = after(started); !next.empty()) model->State()->Set(track, next, model->loop);
        started = model->AnimationName();
    }
}

Task PetHandler::CompleMermaidAnim(Ref<SkeletonAnimation> model, std::string startedMotion) {
    return Follow(model, std::move(startedMotion), [](const std::string& finished) {
        return finished == "Attack" ? "Idle2" : NextMotionAfter(finished);
    });
}
Task PetHandler::CompleSkelAnim(Ref<SkeletonAnimation> model, std::string startedMotion) {
    return Follow(model, std::move(startedMotion), NextMotionAfter);
}
Task PetHandler::CompleTreeAnim(Ref<SkeletonAnimation> model, std::string startedMotion) {
    constexpr int repeats = 16;
    return Follow(model, std::move(startedMotion), [this](const std::string& finished) -> std::string {
        if (finished == "Exit") treeIdleCounter = 0;
        if (finished != "Idle" || treeIdleCounter >= repeats) return NextMotionAfter(finished);
        treeIdleCounter++;
        return "Idle";
    });
}

void PetHandler::OnFirstFrame() {
    if (cycle == Order::Companion || first.empty()) return Character_PetEvent::OnFirstFrame();
    PetAnim(once, first, usualSpeed);
    if (cycle == Order::Mermaid)
        StartTask(CompleMermaidAnim(pet, first));
    else if (cycle == Order::Tree)
        StartTask(CompleTreeAnim(pet, first));
    else
        StartTask(CompleSkelAnim(pet, first));
}
