#include "engine/skeleton/Parts.h"

namespace engine {

namespace {

std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
    return lower;
}
bool ContainsAny(const std::string& text, std::initializer_list<std::string_view> words) {
    return std::any_of(words.begin(), words.end(), [&](auto word) { return text.find(word) != text.npos; });
}

// --- Motions, from the words in an animation's name

using Keys = std::vector<Animation::Key>;

struct Mover {
    const SkeletonData& data;
    Animation& animation;
    void operator()(std::string_view bone, Animation::What what, Keys keys) const {
        int index = data.FindBone(bone);
        if (index < 0) return;
        for (auto& key : keys) key.time *= animation.length;  // callers give times as fractions of the length
        animation.AddTrack(index, what, std::move(keys));
    }
};

// Large figures attack more slowly, so that players see it coming.
float AttackDurationFactor(const SkeletonData& data) {
    int root = data.FindBone("root");
    float size = root < 0 ? 1 : data.bones[std::size_t(root)].sy;
    return size < 1.2f ? 1 : size * size;
}

void Breathe(const Mover& move, float depth) {
    move("body", Animation::Y, {{0, 0}, {.5f, -2.5f * depth}, {1, 0}});
    move("body", Animation::ScaleY, {{0, 1}, {.5f, 1 - .03f * depth}, {1, 1}});
    move("head", Animation::Turn, {{0, 0}, {.5f, -3 * depth}, {1, 0}});
    move("armFront", Animation::Turn, {{0, -12}, {.5f, -6}, {1, -12}});
    move("armBack", Animation::Turn, {{0, 14}, {.5f, 8}, {1, 14}});
    move("tail", Animation::Turn, {{0, 0}, {.5f, 18}, {1, 0}});
}

// Wings and a golem's arm would cover the face, and a staff would turn upside down, if they struck as an arm with a
// sword does. Returns false for all other figures. `raised`, `falls` and `down` are the times of the blow.
bool StrikeWithoutSword(const Mover& move, float raised, float falls, float down, bool fromBelow) {
    auto has = [&](std::string_view slot) { return move.data.FindSlot(slot) >= 0; };
    auto turn = [&](std::string_view bone, float back, float struck) {
        move(bone, Animation::Turn,
             {{0, 0}, {raised, back}, {falls, back * 1.1f}, {down, struck}, {.8f, struck}, {1, 0}});
    };
    bool wings = has("wingFront"), bow = has("bow"), staff = has("staff") || has("axe"), golem = has("armFrontFist"),
         blade = has("blade");
    if (wings) turn("armFront", -36, 40), turn("armBack", -36, 40);
    if (bow) turn("armFront", -40, 15);
    if (staff) turn("armFront", fromBelow ? -20.f : 70.f, fromBelow ? 65.f : 25.f);
    if (staff) turn("weapon", fromBelow ? -50.f : -62.f, fromBelow ? -90.f : -82.f);
    if (golem && blade) turn("armFront", -50, fromBelow ? 50.f : 30.f), turn("weapon", fromBelow ? -15.f : 130.f, -60);
    if (golem && !blade)  // strikes with the arm behind its body
        turn("armFront", 20, -35), turn("armBack", fromBelow ? -60.f : 150.f, fromBelow ? 125.f : 40.f);
    return wings || bow || staff || golem;
}

// Lets the figure lie on the ground: `when` has the times, with 0 for standing and 1 for lying. Slimes melt, snakes
// drop their heads, other animals lie with their legs up, and who stands upright falls on his back.
void Lie(const Mover& move, const Keys& when) {
    const SkeletonData& data = move.data;
    auto track = [&](std::string_view bone, Animation::What what, float stands, float lies) {
        Keys keys = when;
        for (auto& key : keys) key.value = stands + (lies - stands) * key.value;
        move(bone, what, std::move(keys));
    };
    if (data.FindBone("armFront") < 0) {
        if (data.FindSlot("neck") >= 0) return track("body", Animation::Turn, 0, -80);
        return track("body", Animation::ScaleY, 1, .35f), track("body", Animation::ScaleX, 1, 1.25f);
    }
    std::string_view whole = data.FindBone("hip") < 0 ? "body" : "hip";
    float high = data.bones[std::size_t(data.FindBone(whole))].y, back = 28;  // how far its back is from that bone
    bool paws = data.FindSlot("paw1") >= 0, legsUp = paws;
    if (int slot = data.FindSlot("body"); slot >= 0) {
        auto body = data.skins[0].Find(slot, "body");
        legsUp |= whole == "body" && body->size.y < 100;
        back = (legsUp ? body->size.y / 2 + body->at.y : body->size.x / 2 - body->at.x) - 9;
    }
    track(whole, Animation::Turn, 0, legsUp ? 180 : 88);
    track(whole, Animation::Y, 0, back - high);
    if (!legsUp && whole == "hip") track(whole, Animation::X, 0, 62 - high);  // stays above its shadow
    // The head comes down to the ground. That of a turtle is low already.
    if (paws && data.skins[0].Find(data.FindSlot("face"), "face")->at.y >= 0) track("head", Animation::Y, 0, -34);
}

bool HasAnyOf(const SkeletonData& data, std::initializer_list<std::string_view> slots) {
    return std::any_of(slots.begin(), slots.end(), [&](auto slot) { return data.FindSlot(slot) >= 0; });
}

void Run(const Mover& move, float reach) {
    move("legFront", Animation::Turn, {{0, reach}, {.5f, -reach}, {1, reach}});
    move("legBack", Animation::Turn, {{0, -reach}, {.5f, reach}, {1, -reach}});
    // Who holds something swings that arm only forwards, and holds it a little lower, off the face.
    float back = HasAnyOf(move.data, {"sword", "blade", "staff", "axe"}) ? 0 : reach, lower = 12;
    move("armFront", Animation::Turn, {{0, -back}, {.5f, reach}, {1, -back}});
    move("armBack", Animation::Turn, {{0, reach}, {.5f, -reach}, {1, reach}});
    move("weapon", Animation::Turn, {{0, back - lower}, {.5f, -reach - lower}, {1, back - lower}});
    move("hip", Animation::Y, {{0, 0}, {.25f, 5}, {.5f, 0}, {.75f, 5}, {1, 0}});
    move("body", Animation::Turn, {{0, -6}, {1, -6}});
}

// Adds the gestures of an emotion. Returns false if the emotion has none of its own.
bool AddEmotion(const Mover& move, Animation& made, const std::string& name) {
    made.length = 2;
    auto arms = [&](Keys front, Keys back) {
        // Who holds something gestures with the free hand: the other one would cover the face.
        if (HasAnyOf(move.data, {"blade", "staff", "axe"}))
            return move("armBack", Animation::Turn, front[1].value > back[1].value ? front : back);
        move("armFront", Animation::Turn, std::move(front)), move("armBack", Animation::Turn, std::move(back));
    };
    if (name.find("sleep") != name.npos) {
        made.length = 3.2f;
        move("hip", Animation::Y, {{0, 0}, {.15f, -12}, {.85f, -12}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.15f, -24}, {.5f, -32}, {.85f, -24}, {1, 0}});
        move("legFront", Animation::Turn, {{0, 0}, {.15f, 50}, {.85f, 50}, {1, 0}});
        move("legBack", Animation::Turn, {{0, 0}, {.15f, 60}, {.85f, 60}, {1, 0}});
    } else if (name.find("sad") != name.npos) {
        move("head", Animation::Turn, {{0, 0}, {.2f, -22}, {.4f, -14}, {.6f, -24}, {.8f, -14}, {1, 0}});
        move("body", Animation::Turn, {{0, 0}, {.2f, -10}, {.8f, -10}, {1, 0}});
        arms({{0, 0}, {.2f, 125}, {.8f, 125}, {1, 0}}, {{0, 0}, {.2f, 110}, {.8f, 110}, {1, 0}});
    } else if (name.find("laugh") != name.npos) {
        move("body", Animation::Turn, {{0, 0}, {.2f, 14}, {.35f, 6}, {.5f, 16}, {.65f, 6}, {.8f, 14}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.2f, 16}, {.8f, 16}, {1, 0}});
        arms({{0, 0}, {.2f, 55}, {.8f, 55}, {1, 0}}, {{0, 0}, {.2f, 45}, {.8f, 45}, {1, 0}});
    } else if (name.find("happy") != name.npos) {
        move("root", Animation::Y, {{0, 0}, {.2f, 26}, {.4f, 0}, {.5f, 0}, {.7f, 26}, {.9f, 0}, {1, 0}});
        arms({{0, 0}, {.2f, -150}, {.8f, -150}, {1, 0}}, {{0, 0}, {.2f, 150}, {.8f, 150}, {1, 0}});
    } else if (name.find("angry") != name.npos) {
        move("root", Animation::X, {{0, 0}, {.2f, 4}, {.3f, -4}, {.4f, 4}, {.5f, -4}, {.6f, 4}, {.7f, -4}, {1, 0}});
        move("legFront", Animation::Turn, {{0, 0}, {.25f, 40}, {.35f, 0}, {.55f, 40}, {.65f, 0}, {1, 0}});
        arms({{0, 0}, {.2f, -35}, {.8f, -35}, {1, 0}}, {{0, 0}, {.2f, 35}, {.8f, 35}, {1, 0}});
    } else if (name.find("provoke") != name.npos || name.find("taunt") != name.npos) {
        bool taunt = name.find("taunt") != name.npos;
        move("body", Animation::Turn, {{0, 0}, {.2f, taunt ? 10.f : -14.f}, {.8f, taunt ? 10.f : -14.f}, {1, 0}});
        arms({{0, 0}, {.25f, 95}, {.4f, taunt ? 130.f : 85.f}, {.55f, 95}, {.7f, taunt ? 130.f : 85.f}, {1, 0}},
             {{0, 0}, {.2f, -30}, {.8f, -30}, {1, 0}});
    } else
        return false;
    return true;
}

}  // namespace

std::unique_ptr<Animation> GenerateAnimation(const SkeletonData& data, std::string_view asked) {
    std::string name = Lower(asked);
    auto made = std::make_unique<Animation>();
    made->name = asked;
    if (ReadAnimationFromFile(data, asked, *made)) return made;
    Mover move{data, *made};
    bool flies = data.FindBone("hip") < 0 && data.FindBone("armFront") >= 0, jelly = data.FindBone("hip") < 0 && !flies;
    auto flap = [&](float times) {
        Keys front, back;
        for (float t = 0; t <= times; t++)
            front.push_back({t / times, int(t) % 2 ? 38.f : -30.f}),
                back.push_back({t / times, int(t) % 2 ? 30.f : -38.f});
        move("armFront", Animation::Turn, front), move("armBack", Animation::Turn, back);
    };
    // The figure appears with a hop, or disappears with one.
    auto hop = [&](bool comes) {
        const char* whole = data.FindBone("hip") < 0 ? "body" : "hip";
        made->length = .9f;
        for (auto side : {Animation::ScaleX, Animation::ScaleY})
            move(whole, side, comes ? Keys{{0, 0}, {.6f, 1.12f}, {1, 1}} : Keys{{0, 1}, {.4f, 1.12f}, {1, 0}});
        move("root", Animation::Y, {{0, 0}, {.5f, 26}, {1, 0}});
    };
    int number = 1;
    for (char c : name)
        if (std::isdigit(static_cast<unsigned char>(c))) number = c - '0';
    if (name == "entrance" || name == "exit" || name == "teleport" || name.starts_with("summon")) {
        hop(name != "exit" && name != "teleport");
    } else if (ContainsAny(name, {"mouth"})) {
        bool opens = ContainsAny(name, {"open"});
        made->length = .3f;
        move("jaw", Animation::Turn, {{0, opens ? 0.f : 42.f}, {.7f, opens ? 48.f : -4.f}, {1, opens ? 42.f : 0.f}});
    } else if (ContainsAny(name, {"dying", "death", "die"})) {
        made->length = 1.1f;
        float falls = AttackDurationFactor(data) > 1.7f ? .5f : .25f;  // only giants fall slowly
        Lie(move, {{0, 0}, {falls, 1}, {falls + .06f, .95f}, {falls + .12f, 1}, {1, 1}});
    } else if (ContainsAny(name, {"revive", "recover", "spawn", "appear"})) {
        made->length = ContainsAny(name, {"recover"}) ? .5f : 1.2f;
        Lie(move, {{0, 1}, {.5f, .35f}, {1, 0}});
    } else if (name == "hit3") {  // thrown to the ground
        made->length = .6f;
        Lie(move, {{0, 0}, {.1f, 1}, {.8f, 1}, {.92f, 0}, {1, 0}});
    } else if (ContainsAny(name, {"hit", "stun", "damage"})) {
        made->length = name.find("hit 3") != name.npos ? .6f : .35f;
        move("body", Animation::Turn, {{0, 0}, {.3f, 18.f + 4.f * float(number)}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.3f, 16}, {1, 0}});
        move("root", Animation::X, {{0, 0}, {.3f, -8}, {1, 0}});
    } else if (name == "aoe" || ContainsAny(name, {"skill", "reinforce", "selected", "victory", "win"})) {
        made->length = name == "aoe" ? 1 : (.95f + .1f * float(number)) * AttackDurationFactor(data);
        if (name != "aoe") made->events.push_back({made->length * .55f, "Skill", ""});
        if (!StrikeWithoutSword(move, .3f, .5f, .6f, false)) {
            move("armFront", Animation::Turn, {{0, 0}, {.3f, 165}, {.5f, 172}, {.6f, 20}, {.8f, 20}, {1, 0}});
            move("weapon", Animation::Turn, {{0, 0}, {.3f, 30}, {.6f, -30}, {1, 0}});
        }
        move("body", Animation::Turn, {{0, 0}, {.4f, 10}, {.6f, -20}, {1, 0}});
        move("root", Animation::Y, {{0, 0}, {.3f, 0}, {.5f, 22}, {.62f, 0}, {1, 0}});
        move("body", Animation::ScaleY, {{0, 1}, {.4f, 1.1f}, {.6f, .86f}, {1, 1}});
    } else if (ContainsAny(name, {"attack", "combo"})) {
        made->length = (.42f + .04f * float(number)) * AttackDurationFactor(data);
        made->events.push_back({made->length * .45f, "Attack", ""});
        bool under = number % 2 == 0;  // attacks with an even number strike from below, the others from above
        if (!StrikeWithoutSword(move, .22f, .32f, .5f, under)) {
            move("armFront", Animation::Turn,
                 under ? Keys{{0, -20}, {.25f, -60}, {.5f, 120}, {.7f, 130}, {1, 0}}
                       : Keys{{0, 20}, {.25f, 150}, {.5f, 10}, {.7f, -10}, {1, 0}});
            move("weapon", Animation::Turn, {{0, 0}, {.25f, 25}, {.5f, -35}, {1, 0}});
        }
        move("body", Animation::Turn, {{0, 0}, {.25f, 12}, {.5f, -18}, {1, 0}});
        move("root", Animation::X, {{0, 0}, {.25f, -5}, {.5f, 16}, {1, 0}});
        move("legFront", Animation::Turn, {{0, 0}, {.5f, -22}, {1, 0}});
        move("legBack", Animation::Turn, {{0, 0}, {.5f, 24}, {1, 0}});
        if (jelly) move("root", Animation::Y, {{0, 0}, {.45f, 30}, {.7f, 0}, {1, 0}});
    } else if (ContainsAny(name, {"jump", "falling", "fall"})) {
        made->length = .5f;
        move("legFront", Animation::Turn, {{0, 30}, {1, 34}});
        move("legBack", Animation::Turn, {{0, -28}, {1, -20}});
        move("armFront", Animation::Turn, {{0, 60}, {1, 70}});
        move("armBack", Animation::Turn, {{0, -50}, {1, -60}});
        if (name.find("x2") != name.npos) move("root", Animation::Turn, {{0, 0}, {1, -360}});
    } else if (ContainsAny(name, {"run", "walk", "move", "dash"})) {
        bool walk = name.find("walk") != name.npos;
        made->length = walk ? .8f : .56f;
        if (flies)
            flap(4);
        else if (jelly) {
            move("body", Animation::ScaleY, {{0, .86f}, {.4f, 1.12f}, {1, .86f}});
            move("root", Animation::Y, {{0, 0}, {.45f, 16}, {1, 0}});
        } else
            Run(move, walk ? 24.f : 42.f);
    } else if (ContainsAny(name, {"forging", "hammer"})) {
        made->length = 1.1f;
        move("armFront", Animation::Turn,
             {{0, 60}, {.25f, 64}, {.36f, 172}, {.5f, 176}, {.62f, 40}, {.7f, 52}, {1, 60}});
        move("armFront", Animation::X,
             {{0, 0}, {.25f, 0}, {.36f, -10}, {.5f, -10}, {.62f, 0}, {1, 0}});  // off the face
        move("weapon", Animation::Turn, {{0, -95}, {.25f, -95}, {.36f, -50}, {.5f, -50}, {.62f, -95}, {1, -95}});
        move("body", Animation::Turn, {{0, -8}, {.4f, 4}, {.62f, -16}, {1, -8}});
        move("armBack", Animation::Turn, {{0, 40}, {1, 40}});
    } else if (name.find("emotion") != name.npos && AddEmotion(move, *made, name)) {
    } else if (ContainsAny(name, {"dialogue", "trigger"})) {
        made->length = 2.4f;
        Breathe(move, 1);
        move("armBack", Animation::Turn, {{0, 14}, {.2f, 70}, {.35f, 55}, {.5f, 75}, {.7f, 14}, {1, 14}});
    } else if (ContainsAny(name, {"emotion", "greet", "hello", "dance", "talk", "laugh", "cry"})) {
        made->length = 1.6f;
        move("armFront", Animation::Turn,
             {{0, 0}, {.15f, 150}, {.3f, 175}, {.45f, 140}, {.6f, 175}, {.75f, 140}, {1, 0}});
        move("root", Animation::Y, {{0, 0}, {.2f, 8}, {.4f, 0}, {.6f, 8}, {.8f, 0}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.3f, 8}, {.6f, -8}, {1, 0}});
    } else if (ContainsAny(name, {"idle", "pause", "normal", "stand", "animation", "loop", "wait", "touch"})) {
        made->length = 1.5f + .2f * float(number);
        if (flies) {
            flap(4);
            move("body", Animation::Y, {{0, 0}, {.5f, 10}, {1, 0}});
        } else if (jelly)
            move("body", Animation::ScaleY, {{0, 1}, {.5f, .9f}, {1, 1}});
        else
            Breathe(move, 1);
    } else {  // for any other name the figure raises an arm; if the front one would cover its face, the other one
        made->length = 1;
        Breathe(move, 2);
        bool covers = HasAnyOf(data, {"armFrontFist", "sword"});
        move(covers ? "armBack" : "armFront", Animation::Turn, {{0, 0}, {.3f, 70}, {.7f, 60}, {1, 0}});
        if (jelly) move("body", Animation::ScaleY, {{0, 1}, {.4f, 1.15f}, {1, 1}});
    }
    return made;
}

}  // namespace engine
