#include "engine/skeleton/SkeletonAnimation.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/core/Turns.h"
#include "engine/core/UnusedAssets.h"
#include "engine/skeleton/Figures.h"

namespace engine {

FIELDS(SkeletonAnimation, Graphic, skeleton, startAnimation, skin, loop, flipX, timeScale)
CALLS(SkeletonAnimation, SetAnimationName)

namespace {
struct Library {
    std::map<std::string, std::shared_ptr<const SkeletonData>, std::less<>> known;
    Skeletons::Source source;
};
Library& FigureLibrary() {
    static auto& library = *[] {
        auto isUnused = [](auto& entry) { return entry.second.use_count() == 1; };  // only this library has it
        OnFreeUnusedAssets([=] { std::erase_if(FigureLibrary().known, isUnused); });
        return new Library;
    }();
    return library;
}
Turns<SkeletonAnimation>& Moving() {
    static auto& moving = *new Turns<SkeletonAnimation>;
    return moving;
}
}  // namespace

std::shared_ptr<const SkeletonData> Skeletons::Find(std::string_view name) {
    if (name.empty()) return nullptr;
    if (auto found = FigureLibrary().known.find(name); found != FigureLibrary().known.end()) return found->second;
    std::shared_ptr<const SkeletonData> data;
    if (FigureLibrary().source) Guard("figure " + std::string(name), [&] { data = FigureLibrary().source(name); });
    if (!data) data = Figures::Make(name);
    return FigureLibrary().known[std::string(name)] = data;
}
void Skeletons::SetSource(Source source) { FigureLibrary().source = std::move(source); }
void Skeletons::Forget() { FigureLibrary().known.clear(); }

void SkeletonAnimation::SetData(std::shared_ptr<const SkeletonData> next) { data = std::move(next); }

// A listener may give its figure a new state while the old one is still calling it. So replaced states are kept until
// all figures have advanced.
static std::vector<std::shared_ptr<SkeletonState>> replacedStates;

void SkeletonAnimation::Initialize(bool overwrite) {
    if (state && !overwrite) return;
    if (state) replacedStates.push_back(std::move(state));
    if (!data || data->name != skeleton) {
        if (auto found = Skeletons::Find(skeleton)) data = found;
    }
    state = data ? std::make_shared<SkeletonState>(data) : nullptr;
    if (!state) return;
    if (!skin.empty()) state->SetSkin(skin);
    state->onEvent = [this](const SkeletonEvent& event) { onEvent.Run(event); };
    state->onAnimationEnd = [this](const Animation& animation) { onAnimationEnd.Run(animation.name); };
    onEvent.Clear();
    onAnimationEnd.Clear();
    if (!startAnimation.empty()) state->Set(0, startAnimation, loop, 0);
}

SkeletonState* SkeletonAnimation::State() {
    if (!state) Initialize();
    return state.get();
}
float SkeletonAnimation::Duration(std::string_view animation) { return State() ? state->data->Duration(animation) : 0; }

std::string SkeletonAnimation::AnimationName() const {
    auto* playing = state ? state->Current(0) : nullptr;
    return playing ? playing->animation->name : "";
}
bool SkeletonAnimation::IsPlaying(std::string_view name) const {
    auto* playing = state ? state->Current(0) : nullptr;
    return playing ? playing->animation->name == name : name.empty();
}
bool SkeletonAnimation::Ended() const {
    auto* playing = state ? state->Current(0) : nullptr;
    return !playing || playing->complete;
}
void SkeletonAnimation::SetAnimationName(std::string_view name) {
    if (!State() || IsPlaying(name)) return;
    state->Set(0, name, loop);
}

void SkeletonAnimation::OnEnabled() {
    static bool hooked = false;
    if (!hooked) Loop::On(Loop::Phase::Animate, AdvanceAll);
    hooked = true;
    Moving().Join(this);
}
void SkeletonAnimation::OnDisabled() { Moving().Leave(this); }

void SkeletonAnimation::AdvanceAll() {
    auto advance = [](SkeletonAnimation& one) {
        if (!one.state) return;
        try {
            one.state->Advance(Time::delta * one.timeScale);
        } catch (const std::exception& failure) {
            LogError("figure " + one.skeleton + ": " + failure.what());
        }
    };
    Moving().Each(advance, [](SkeletonAnimation& one) { __builtin_prefetch(one.state.get()); });
    replacedStates.clear();
}

// Turns the figure's units (pixels) into those of its node: 100 pixels are one unit in the world, in a panel each is
// one.
Flat SkeletonAnimation::FigureToNodeTransform() const {
    float unit = node->IsWidget() ? 1 : .01f;
    return {flipX ? -unit : unit, 0, 0, unit, 0, raised};
}

Box SkeletonAnimation::Bounds() const {
    if (node->IsWidget()) return node->LocalBox();
    return {-1.2f, -.2f, 1.2f, 2.4f};
}

void SkeletonAnimation::Draw(Painter& painter, const Flat& place) {
    if (!State()) return;
    Color shown{color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a * fadeAlpha * drawnAlpha};
    if (shown.a <= 0) return;
    Flat figure = FigureToNodeTransform();
    figure.a *= drawnSize;
    figure.d *= drawnSize;
    state->Draw(painter, place * figure, shown);
}

void SkeletonAnimation::PreloadArt(Painter&, const Flat&) {
    auto art = data && data->name == skeleton ? data : Skeletons::Find(skeleton);
    if (!art || art->skins.empty()) return;
    for (auto& [slot, part] : art->skins[0].attachments)
        if (part->sprite) Pages::See(*part->sprite.operator->());
}

Vec3 SkeletonAnimation::BonePosition(std::string_view name) {
    int bone = State() ? state->data->FindBone(name) : -1;
    if (bone < 0) return node->Position();
    const Flat& at = state->BoneTransform(bone);
    Vec2 own = FigureToNodeTransform() * Vec2{at.x, at.y};
    return node->ToWorld({own.x, own.y, 0});
}

}  // namespace engine
