#include "engine/draw/Effects.h"
#include "engine/skeleton/Figures.h"

namespace engine {

static constexpr int effectSlot = 0;  // the only one

static void AddEffectPicture(SkeletonData& data, const Effect& effect, int index, const std::string& name) {
    auto picture = std::make_shared<Attachment>();
    picture->name = name;
    picture->sprite = effect.Picture(index);
    if (!picture->sprite) return;
    picture->size = picture->sprite->size;
    if (effect.stands) picture->at.y = picture->size.y / 2;
    picture->UpdateEdges();
    data.skins[0].Set(effectSlot, std::move(picture));
}

// The motion "Empty" hides the effect.
static std::unique_ptr<Animation> HideEffect() {
    auto animation = std::make_unique<Animation>();
    animation->name = "Empty";
    animation->length = .1f;
    animation->slots.push_back({effectSlot, {{0, ""}}, {}});
    return animation;
}

// How often the effect runs while the motion lasts. It is slowed down a little before it runs once more.
static int RoundsIn(float motionSeconds, const Effect& effect) {
    constexpr float mostSlowedDown = 1.3f;
    return std::max(1, ToInt(motionSeconds / effect.seconds / mostSlowedDown));
}

// Shows the effect's pictures one after the other.
static std::unique_ptr<Animation> PlayEffect(SkeletonData& data, const Effect& effect, std::string_view motion) {
    float wantedSeconds = Figures::lasts ? Figures::lasts(motion) : 0;  // 0: any
    int rounds = RoundsIn(wantedSeconds, effect);
    Animation::SlotTrack pictures{effectSlot, {}, {}};
    for (int i = 0; i < effect.count * rounds; i++) {
        std::string name = effect.kind + std::to_string(i % effect.count);
        bool isFirstRound = i < effect.count;
        if (isFirstRound) AddEffectPicture(data, effect, i, name);
        pictures.attachments.emplace_back(effect.seconds * float(i) / float(effect.count), name);
    }
    auto animation = std::make_unique<Animation>();
    animation->name = motion;
    animation->length = effect.seconds * float(rounds);
    bool staysAtEnd = effect.loops || effect.kind == "frost";
    if (!staysAtEnd) pictures.attachments.emplace_back(animation->length * .999f, "");
    animation->slots.push_back(std::move(pictures));
    if (wantedSeconds > 0) animation->StretchTo(wantedSeconds);
    return animation;
}

std::shared_ptr<SkeletonData> Figures::MakeEffectFigure(std::string_view name) {
    auto effect = Effect::FindByName(name);
    if (!effect) return nullptr;
    auto data = std::make_shared<SkeletonData>();
    data->name = name;
    data->bones.push_back({"root"});
    data->slots.push_back({"effect", 0, ""});
    data->skins.push_back({"default", {}});
    for (int i = 0; i < effect->count; i++) AddEffectPicture(*data, *effect, i, effect->kind + std::to_string(i));
    data->generateAnimation = [own = data.get(), usual = *effect](const SkeletonData&, std::string_view motion) {
        if (motion == "Empty") return HideEffect();
        auto effectOfMotion = usual.general ? Effect::FindByName(motion) : std::nullopt;
        return PlayEffect(*own, effectOfMotion.value_or(usual), motion);
    };
    return data;
}

}  // namespace engine
