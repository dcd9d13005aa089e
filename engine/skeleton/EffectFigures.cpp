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

// Shows the effect's pictures one after the other. If the motion must last much longer, it repeats them.
static std::unique_ptr<Animation> Play(SkeletonData& data, Effect effect, std::string_view motion) {
    auto made = std::make_unique<Animation>();
    made->name = motion;
    if (motion == "Empty") {
        made->length = .1f;
        made->slots.push_back({effectSlot, {{0, ""}}, {}});
        return made;
    }
    if (effect.general)
        if (auto own = Effect::FindByName(motion)) effect = *own;
    float wanted = Figures::lasts ? Figures::lasts(motion) : 0;
    constexpr float leastStretch = 1.3f;  // of each round: it rather gets slower than begins once more
    int rounds = std::max(1, ToInt(wanted / effect.seconds / leastStretch));
    Animation::SlotTrack shown{effectSlot, {}, {}};
    for (int i = 0; i < effect.count * rounds; i++) {
        std::string name = effect.kind + std::to_string(i % effect.count);
        bool isFirstRound = i < effect.count;
        if (isFirstRound) AddEffectPicture(data, effect, i, name);
        shown.attachments.emplace_back(effect.seconds * float(i) / float(effect.count), name);
    }
    made->length = effect.seconds * float(rounds);
    bool staysAtEnd = effect.loops || effect.kind == "frost";
    if (!staysAtEnd) shown.attachments.emplace_back(made->length * .999f, "");
    made->slots.push_back(std::move(shown));
    if (wanted > 0) made->StretchTo(wanted);
    return made;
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
    data->generateAnimation = [own = data.get(), effect = *effect](const SkeletonData&, std::string_view motion) {
        return Play(*own, effect, motion);
    };
    return data;
}

}  // namespace engine
