#include "engine/skeleton/Figures.h"

#include "engine/draw/Words.h"
#include "engine/skeleton/Parts.h"

namespace engine {

// Lets the motion clear a slot, unless it shows something there: it would keep what the motion before it has shown.
static void ClearIfUnused(Animation& animation, int slot, const char* emptyPicture) {
    bool isUsed = std::ranges::any_of(animation.slots, [slot](auto& track) { return track.slot == slot; });
    if (slot >= 0 && !isUsed) animation.slots.push_back({slot, {{0, emptyPicture}}, {}});
}

static std::unique_ptr<Animation> GenerateTimedAnimation(const SkeletonData& data, std::string_view motion) {
    auto animation = GenerateAnimation(data, motion);
    bool isIntro = motion.starts_with("[Story");  // nobody laughs there
    ClearIfUnused(*animation, data.FindSlot("trail"), "");
    ClearIfUnused(*animation, data.FindSlot("pain"), isIntro ? "earnest" : "");
    float wantedSeconds = Figures::lasts ? Figures::lasts(motion) : 0;
    if (wantedSeconds > 0) animation->StretchTo(wantedSeconds);
    return animation;
}

// Figures are drawn looking right, but must look left unless `flipX` is set: adds a root bone that mirrors them.
static void FlipToLookLeft(SkeletonData& data) {
    for (auto& bone : data.bones) bone.parent++;
    for (auto& slot : data.slots) slot.bone++;
    SkeletonData::Bone mirror{.name = "mirror", .sx = -1};
    data.bones.insert(data.bones.begin(), std::move(mirror));
}

// Shows another picture in a slot. A figure without this slot, such as a creature without hair, stays as it is.
static void Wear(SkeletonData& data, std::string_view slotName, Sprite picture) {
    int slot = data.FindSlot(slotName);
    auto before = data.skins[0].Find(slot, slotName);
    if (!before) return;
    auto worn = std::make_shared<Attachment>(*before);
    worn->sprite = picture;
    worn->size = picture->size;
    worn->UpdateEdges();
    data.skins[0].Set(slot, std::move(worn));
}

static std::shared_ptr<SkeletonData> Villager(const std::string& name, const Words& words) {
    bool isGoddess = words.Have("goddess"), isKaren = words.Have("karen");
    bool isArmed = words.HaveAny({"blacksmith", "captain", "guard"});
    bool isOneOfHalf = Hash(name) & 1;
    bool isWoman = isGoddess || isKaren || (!isArmed && isOneOfHalf);
    bool hasHat = !isGoddess && !isKaren && !words.Have("blacksmith");
    auto data = Person({.isWoman = isWoman, .isArmed = isArmed, .size = 1.05f, .clothes = name});
    if (hasHat) Wear(*data, "head", FigurePartSprite("head", name));
    if (isGoddess) Wear(*data, "back", FigurePartSprite("back", name));  // wings
    return data;
}

// Chooses the kind of figure by the words in its name.
static std::shared_ptr<SkeletonData> MakeByWords(const std::string& name) {
    Words words(name);
    if (words.HaveAny({"female", "woman", "girl", "princess"}))
        return Person({.isWoman = true, .isArmed = !words.Have("npc"), .clothes = "BasicFemale"});
    if (words.HaveAny({"male", "swordsman", "player", "hero"}))
        return Person({.isWoman = false, .isArmed = true, .clothes = "BasicMale"});
    if (words.HaveAny({"npc", "merchant", "blacksmith", "karensmith", "guard", "village"}))
        return Villager(name, words);
    if (words.Have("plant") && !words.Have("golem")) return Plant();
    bool isFriendly = words.HaveAny({"pet", "companion", "follower", "lobby"});
    return MakeCreature(name, isFriendly);
}

// A name like "MaleNormalHair 2,MaleNormalFace 1" says which hair and which face the figure has.
static void WearHairAndFace(SkeletonData& data, const std::string& name) {
    auto comma = name.find(',');
    if (comma == name.npos) return;
    Wear(data, "hair", FigurePartSprite("hair", name.substr(0, comma)));
    Wear(data, "face", FigurePartSprite("face", name.substr(comma + 1)));
}

std::shared_ptr<SkeletonData> Figures::Make(std::string_view asked) {
    if (auto effect = MakeEffectFigure(asked)) return effect;
    std::string name(asked);
    auto data = MakeByWords(name);
    WearHairAndFace(*data, name);
    data->name = name;
    data->generateAnimation = GenerateTimedAnimation;
    FlipToLookLeft(*data);
    return data;
}

Sprite Figures::Dress(std::string_view slot, std::string_view atlas) {
    static auto& known = *new std::map<std::string, Sprite>;
    std::string key = std::string(slot) + ":" + std::string(atlas);
    auto [found, isNew] = known.try_emplace(key);
    if (isNew) found->second = FigurePartSprite(std::string(slot), std::string(atlas));
    return found->second;
}

}  // namespace engine
