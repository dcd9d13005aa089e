#include "engine/skeleton/Figures.h"

#include "engine/draw/Words.h"
#include "engine/skeleton/Parts.h"

namespace engine {

static std::unique_ptr<Animation> GenerateTimedAnimation(const SkeletonData& data, std::string_view asked) {
    auto made = GenerateAnimation(data, asked);
    // If the motion shows no sword's trail and no face of its own, it hides those of the motion before it.
    for (std::string_view name : {"trail", "pain"}) {
        int slot = data.FindSlot(name);
        bool showsOwn =
            std::any_of(made->slots.begin(), made->slots.end(), [&](auto& one) { return one.slot == slot; });
        if (slot < 0 || showsOwn) continue;
        bool isSad = name == "pain" && asked.starts_with("[Story");  // nobody laughs in the intro
        made->slots.push_back({slot, {{0, isSad ? "earnest" : ""}}, {}});
    }
    float wanted = Figures::lasts ? Figures::lasts(asked) : 0;
    if (wanted > 0) made->StretchTo(wanted);
    return made;
}

// Figures are drawn looking right, but must look left unless `flipX` is set: adds a root bone that mirrors them.
static void FlipToLookLeft(SkeletonData& data) {
    for (auto& bone : data.bones) bone.parent++;
    for (auto& slot : data.slots) slot.bone++;
    SkeletonData::Bone mirror{.name = "mirror", .sx = -1};
    data.bones.insert(data.bones.begin(), std::move(mirror));
}

static void Wear(SkeletonData& data, std::string_view slot, Sprite piece) {
    int at = data.FindSlot(slot);
    auto bare = data.skins[0].Find(at, slot);
    if (!bare) return;  // a creature has no hair
    auto worn = std::make_shared<Attachment>(*bare);
    worn->sprite = piece;
    worn->size = piece->size;
    worn->UpdateEdges();
    data.skins[0].Set(at, std::move(worn));
}

std::shared_ptr<SkeletonData> Figures::Make(std::string_view asked) {
    if (auto effect = MakeEffectFigure(asked)) return effect;
    std::string name(asked);
    Words words(asked);
    std::shared_ptr<SkeletonData> data;
    if (words.HaveAny({"female", "woman", "girl", "princess"}))
        data = Person({.isWoman = true, .isArmed = !words.Have("npc"), .clothes = "BasicFemale"});
    else if (words.HaveAny({"male", "swordsman", "player", "hero"}))
        data = Person({.isWoman = false, .isArmed = true, .clothes = "BasicMale"});
    else if (words.HaveAny({"npc", "merchant", "blacksmith", "karensmith", "guard", "village"})) {
        bool isArmed = words.HaveAny({"blacksmith", "captain", "guard"}), isGoddess = words.Have("goddess");
        bool hasHat = !isGoddess && !words.HaveAny({"blacksmith", "karen"});
        bool isWoman = isGoddess || words.Have("karen") || (!isArmed && Hash(asked) & 1);  // half of the others
        data = Person({.isWoman = isWoman, .isArmed = isArmed, .size = 1.05f, .clothes = name});
        if (hasHat) Wear(*data, "head", FigurePartSprite("head", name));
        if (isGoddess) Wear(*data, "back", FigurePartSprite("back", name));
    } else if (words.Have("plant") && !words.Have("golem")) {
        data = Plant();
    } else {
        bool isFriendly = words.HaveAny({"pet", "companion", "follower", "lobby"});
        data = MakeCreature(asked, isFriendly);
    }
    // A name like "MaleNormalHair 2,MaleNormalFace 1" says which hair and which face the figure has.
    if (auto comma = name.find(','); comma != name.npos) {
        Wear(*data, "hair", FigurePartSprite("hair", name.substr(0, comma)));
        Wear(*data, "face", FigurePartSprite("face", name.substr(comma + 1)));
    }
    data->name = name;
    data->generateAnimation = GenerateTimedAnimation;
    FlipToLookLeft(*data);
    return data;
}

Sprite Figures::Dress(std::string_view slot, std::string_view atlas) {
    static auto& made = *new std::map<std::string, Sprite>;
    std::string key = std::string(slot) + ":" + std::string(atlas);
    auto [found, isNew] = made.try_emplace(key);
    if (isNew) found->second = FigurePartSprite(std::string(slot), std::string(atlas));
    return found->second;
}

}  // namespace engine
