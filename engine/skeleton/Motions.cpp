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

// How much longer an attack takes. Large figures attack more slowly, so that players see it coming.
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

struct Blow {
    float raised, falls, down;  // when the weapon does so, as fractions of the motion's length
    bool fromBelow = false;
};

// Turns a bone back, then forwards to `struck` degrees, where it stays for a moment.
void Swing(const Mover& move, const Blow& blow, std::string_view bone, float back, float struck) {
    move(bone, Animation::Turn,
         {{0, 0}, {blow.raised, back}, {blow.falls, back * 1.1f}, {blow.down, struck}, {.8f, struck}, {1, 0}});
}
void StrikeWithWings(const Mover& move, const Blow& blow) {
    Swing(move, blow, "armFront", -36, 40);
    Swing(move, blow, "armBack", -36, 40);
}
void StrikeWithStaff(const Mover& move, const Blow& blow) {
    Swing(move, blow, "armFront", blow.fromBelow ? -20 : 70, blow.fromBelow ? 65 : 25);
    Swing(move, blow, "weapon", blow.fromBelow ? -50 : -62, blow.fromBelow ? -90 : -82);
}
void StrikeWithGreatBlade(const Mover& move, const Blow& blow) {
    Swing(move, blow, "armFront", -50, blow.fromBelow ? 50 : 30);
    Swing(move, blow, "weapon", blow.fromBelow ? -15 : 130, -60);
}
void StrikeWithFarArm(const Mover& move, const Blow& blow) {  // the one behind the body
    Swing(move, blow, "armFront", 20, -35);
    Swing(move, blow, "armBack", blow.fromBelow ? -60 : 150, blow.fromBelow ? 125 : 40);
}

bool HasSlot(const SkeletonData& data, std::string_view slot) { return data.FindSlot(slot) >= 0; }

// Wings and the arm of a golem or ghost would cover the face, and a staff would turn upside down, if they struck as an
// arm with a sword does. Returns false for all other figures, and does not move them.
bool StrikeWithoutSword(const Mover& move, const Blow& blow) {
    const SkeletonData& data = move.data;
    bool hasWings = HasSlot(data, "wingFront");
    bool hasBow = HasSlot(data, "bow");
    bool hasStaff = HasSlot(data, "staff") || HasSlot(data, "axe");
    bool isGolem = HasSlot(data, "armFrontFist");
    bool isGhost = HasSlot(data, "armFront") && data.FindBone("hip") < 0;
    if (hasWings) StrikeWithWings(move, blow);
    if (hasBow) Swing(move, blow, "armFront", -40, 15);
    if (hasStaff) StrikeWithStaff(move, blow);
    if (isGolem && HasSlot(data, "blade"))
        StrikeWithGreatBlade(move, blow);
    else if (isGolem || isGhost)
        StrikeWithFarArm(move, blow);
    // A ghost's arm is so short that it also has to move forwards.
    if (isGhost) move("armBack", Animation::X, {{0, 0}, {blow.raised, 9}, {.8f, 9}, {1, 0}});
    return hasWings || hasBow || hasStaff || isGolem || isGhost;
}

// --- Lying on the ground

// Moves a figure between standing and lying.
struct Fall {
    const Mover& move;
    const Keys& whenDown;  // 0: stands, 1: lies

    void operator()(std::string_view bone, Animation::What what, float standing, float lying) const {
        Keys keys = whenDown;
        for (auto& key : keys) key.value = standing + (lying - standing) * key.value;
        move(bone, what, std::move(keys));
    }
    const SkeletonData& Data() const { return move.data; }
    // The bone that turns the whole figure: the hip, but flyers and fish have none.
    std::string_view Middle() const { return Data().FindBone("hip") < 0 ? "body" : "hip"; }
    float MiddleHeight() const { return Data().bones[std::size_t(Data().FindBone(Middle()))].y; }
    // Turns the figure, and lets its middle end at this height.
    void Tip(float degrees, float height) const {
        (*this)(Middle(), Animation::Turn, 0, degrees);
        (*this)(Middle(), Animation::Y, 0, height - MiddleHeight());
    }
};

constexpr float emptyEdge = 9;      // about so much room a picture has around its shape
constexpr float backOfPerson = 28;  // how far it is from the middle

AttachmentRef FindBody(const SkeletonData& data) {  // people have a shirt instead
    int slot = data.FindSlot("body");
    return slot < 0 ? nullptr : data.skins[0].Find(slot, "body");
}

void Melt(const Fall& fall) {
    fall("body", Animation::ScaleY, 1, .35f);
    fall("body", Animation::ScaleX, 1, 1.25f);
}

// How far what is on top of a standing beast or fish is from its middle. A fish also has spikes or a crown there.
float HeightAboveMiddle(const SkeletonData& data, bool isFish) {
    AttachmentRef body = FindBody(data);
    float height = body ? body->size.y / 2 + body->at.y - emptyEdge : backOfPerson;
    if (!isFish) return height;
    int middle = data.FindBone("body");
    for (auto& [slot, part] : data.skins[0].attachments)
        if (data.slots[std::size_t(slot)].bone == middle)
            height = std::max(height, part->size.y / 2 + part->at.y - emptyEdge);
    return height;
}
void TurnOver(const Fall& fall) {
    const SkeletonData& data = fall.Data();
    bool isFish = HasSlot(data, "finFront");
    fall.Tip(180, HeightAboveMiddle(data, isFish));
    if (isFish) return;
    bool isTurtle = data.skins[0].Find(data.FindSlot("face"), "face")->at.y < 0;  // its head is low already
    if (!isTurtle) fall("head", Animation::Y, 0, -34);
}

void FallOnBack(const Fall& fall) {
    AttachmentRef body = FindBody(fall.Data());
    fall.Tip(88, body ? body->size.x / 2 - body->at.x - emptyEdge : backOfPerson);
    bool hasHip = fall.Middle() == "hip";
    if (hasHip) fall("hip", Animation::X, 0, 62 - fall.MiddleHeight());  // so that it stays above its shadow
    if (!HasSlot(fall.Data(), "wingFront")) return;
    for (auto wing : {"armFront", "armBack"}) fall(wing, Animation::Turn, 0, -90);  // beside it, not in the ground
}

// Lets the figure lie on the ground. `whenDown` has the times, with 0 for standing and 1 for lying.
void Lie(const Mover& move, const Keys& whenDown) {
    const SkeletonData& data = move.data;
    Fall fall{move, whenDown};
    bool hasArms = data.FindBone("armFront") >= 0;  // or forelegs, wings, fins
    bool isSnake = !hasArms && HasSlot(data, "neck");
    bool isSlime = !hasArms && !isSnake;
    bool isGhostWithWings = HasSlot(data, "wing1");
    bool isDragon = HasSlot(data, "wingFront") && HasSlot(data, "tail");
    bool isBeastOrFish = HasSlot(data, "paw1") || HasSlot(data, "finFront");
    if (isSnake) return fall("body", Animation::Turn, 0, -80);  // only its neck and head come down
    if (isSlime) return Melt(fall);
    // These two fall forwards, so that no wing or tail sticks in the ground.
    if (isGhostWithWings) return fall.Tip(-88, 36);
    if (isDragon) return fall.Tip(-55, 62);
    if (isBeastOrFish) return TurnOver(fall);
    FallOnBack(fall);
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

// --- Emotions

// Who holds something gestures with the free hand: the other one would cover the face. Of the two gestures, it makes
// the one that goes further forwards.
void Gesture(const Mover& move, Keys front, Keys back) {
    if (HasAnyOf(move.data, {"blade", "staff", "axe"}))
        return move("armBack", Animation::Turn, front[1].value > back[1].value ? front : back);
    move("armFront", Animation::Turn, std::move(front));
    move("armBack", Animation::Turn, std::move(back));
}

void SitAndSleep(const Mover& move) {
    move.animation.length = 3.2f;
    move("hip", Animation::Y, {{0, 0}, {.15f, -12}, {.85f, -12}, {1, 0}});
    move("head", Animation::Turn, {{0, 0}, {.15f, -24}, {.5f, -32}, {.85f, -24}, {1, 0}});
    move("legFront", Animation::Turn, {{0, 0}, {.15f, 50}, {.85f, 50}, {1, 0}});
    move("legBack", Animation::Turn, {{0, 0}, {.15f, 60}, {.85f, 60}, {1, 0}});
}
void Weep(const Mover& move) {
    move("head", Animation::Turn, {{0, 0}, {.2f, -22}, {.4f, -14}, {.6f, -24}, {.8f, -14}, {1, 0}});
    move("body", Animation::Turn, {{0, 0}, {.2f, -10}, {.8f, -10}, {1, 0}});
    Gesture(move, {{0, 0}, {.2f, 125}, {.8f, 125}, {1, 0}}, {{0, 0}, {.2f, 110}, {.8f, 110}, {1, 0}});
}
void Laugh(const Mover& move) {
    move("body", Animation::Turn, {{0, 0}, {.2f, 14}, {.35f, 6}, {.5f, 16}, {.65f, 6}, {.8f, 14}, {1, 0}});
    move("head", Animation::Turn, {{0, 0}, {.2f, 16}, {.8f, 16}, {1, 0}});
    Gesture(move, {{0, 0}, {.2f, 55}, {.8f, 55}, {1, 0}}, {{0, 0}, {.2f, 45}, {.8f, 45}, {1, 0}});
}
void JumpForJoy(const Mover& move) {
    move("root", Animation::Y, {{0, 0}, {.2f, 26}, {.4f, 0}, {.5f, 0}, {.7f, 26}, {.9f, 0}, {1, 0}});
    Gesture(move, {{0, 0}, {.2f, -150}, {.8f, -150}, {1, 0}}, {{0, 0}, {.2f, 150}, {.8f, 150}, {1, 0}});
}
void StampWithAnger(const Mover& move) {
    move("root", Animation::X, {{0, 0}, {.2f, 4}, {.3f, -4}, {.4f, 4}, {.5f, -4}, {.6f, 4}, {.7f, -4}, {1, 0}});
    move("legFront", Animation::Turn, {{0, 0}, {.25f, 40}, {.35f, 0}, {.55f, 40}, {.65f, 0}, {1, 0}});
    Gesture(move, {{0, 0}, {.2f, -35}, {.8f, -35}, {1, 0}}, {{0, 0}, {.2f, 35}, {.8f, 35}, {1, 0}});
}
// Turns the body by these degrees, and waves the opponent closer with an arm that goes up to `armRaised`.
void WaveCloser(const Mover& move, float bodyTurn, float armRaised) {
    move("body", Animation::Turn, {{0, 0}, {.2f, bodyTurn}, {.8f, bodyTurn}, {1, 0}});
    Gesture(move, {{0, 0}, {.25f, 95}, {.4f, armRaised}, {.55f, 95}, {.7f, armRaised}, {1, 0}},
            {{0, 0}, {.2f, -30}, {.8f, -30}, {1, 0}});
}

// Adds the gestures of the emotion that the name contains. Returns false if it has none of its own.
bool AddEmotion(const Mover& move, const std::string& name) {
    auto has = [&](std::string_view word) { return name.find(word) != name.npos; };
    move.animation.length = 2;
    if (has("sleep"))
        SitAndSleep(move);
    else if (has("sad"))
        Weep(move);
    else if (has("laugh"))
        Laugh(move);
    else if (has("happy"))
        JumpForJoy(move);
    else if (has("angry"))
        StampWithAnger(move);
    else if (has("taunt"))
        WaveCloser(move, 10, 130);
    else if (has("provoke"))
        WaveCloser(move, -14, 85);
    else
        return false;
    return true;
}

// --- The motions. The length is always set first, because it scales the times that follow.

// Only figures that stand upright have a hip. Of the others, those with arms or wings fly; the rest are slimes.
bool HasHip(const Mover& move) { return move.data.FindBone("hip") >= 0; }
bool Flies(const Mover& move) { return !HasHip(move) && move.data.FindBone("armFront") >= 0; }
bool IsSlime(const Mover& move) { return !HasHip(move) && !Flies(move); }

void Flap(const Mover& move) {
    move("armFront", Animation::Turn, {{0, -30}, {.25f, 38}, {.5f, -30}, {.75f, 38}, {1, -30}});
    move("armBack", Animation::Turn, {{0, -38}, {.25f, 30}, {.5f, -38}, {.75f, 30}, {1, -38}});
}

void HopAndScale(const Mover& move, const Keys& scale) {
    move.animation.length = .9f;
    const char* whole = HasHip(move) ? "hip" : "body";
    for (auto side : {Animation::ScaleX, Animation::ScaleY}) move(whole, side, scale);
    move("root", Animation::Y, {{0, 0}, {.5f, 26}, {1, 0}});
}
void AppearWithHop(const Mover& move) { HopAndScale(move, {{0, 0}, {.6f, 1.12f}, {1, 1}}); }
void DisappearWithHop(const Mover& move) { HopAndScale(move, {{0, 1}, {.4f, 1.12f}, {1, 0}}); }

void MoveJaw(const Mover& move, bool opens) {
    move.animation.length = .3f;
    if (opens)
        move("jaw", Animation::Turn, {{0, 0}, {.7f, 48}, {1, 42}});
    else
        move("jaw", Animation::Turn, {{0, 42}, {.7f, -4}, {1, 0}});
}

void Die(const Mover& move) {
    move.animation.length = 1.1f;
    float falls = AttackDurationFactor(move.data) > 1.7f ? .5f : .25f;  // only giants fall slowly
    Lie(move, {{0, 0}, {falls, 1}, {falls + .06f, .95f}, {falls + .12f, 1}, {1, 1}});
}

void StandUp(const Mover& move, float seconds) {
    move.animation.length = seconds;
    Lie(move, {{0, 1}, {.5f, .35f}, {1, 0}});
}

void FallAndStandUp(const Mover& move) {
    move.animation.length = .6f;
    Lie(move, {{0, 0}, {.1f, 1}, {.8f, 1}, {.92f, 0}, {1, 0}});
}

// Staggers back from a hit.
void Recoil(const Mover& move, float seconds, int strength) {
    move.animation.length = seconds;
    move("body", Animation::Turn, {{0, 0}, {.3f, 18.f + 4.f * float(strength)}, {1, 0}});
    move("head", Animation::Turn, {{0, 0}, {.3f, 16}, {1, 0}});
    move("root", Animation::X, {{0, 0}, {.3f, -8}, {1, 0}});
}

// A leap with a blow from high above.
void LeapAndStrike(const Mover& move) {
    if (!StrikeWithoutSword(move, {.raised = .3f, .falls = .5f, .down = .6f})) {
        move("armFront", Animation::Turn, {{0, 0}, {.3f, 165}, {.5f, 172}, {.6f, 20}, {.8f, 20}, {1, 0}});
        move("weapon", Animation::Turn, {{0, 0}, {.3f, 30}, {.6f, -30}, {1, 0}});
    }
    move("body", Animation::Turn, {{0, 0}, {.4f, 10}, {.6f, -20}, {1, 0}});
    move("root", Animation::Y, {{0, 0}, {.3f, 0}, {.5f, 22}, {.62f, 0}, {1, 0}});
    move("body", Animation::ScaleY, {{0, 1}, {.4f, 1.1f}, {.6f, .86f}, {1, 1}});
}

void UseSkill(const Mover& move, int number) {
    Animation& animation = move.animation;
    animation.length = (.95f + .1f * float(number)) * AttackDurationFactor(move.data);
    animation.events.push_back({animation.length * .55f, "Skill", ""});
    LeapAndStrike(move);
}
void StrikeAllAround(const Mover& move) {
    move.animation.length = 1;
    LeapAndStrike(move);
}

void Attack(const Mover& move, int number) {
    Animation& animation = move.animation;
    animation.length = (.42f + .04f * float(number)) * AttackDurationFactor(move.data);
    animation.events.push_back({animation.length * .45f, "Attack", ""});
    bool fromBelow = number % 2 == 0;
    if (!StrikeWithoutSword(move, {.raised = .22f, .falls = .32f, .down = .5f, .fromBelow = fromBelow})) {
        if (fromBelow)
            move("armFront", Animation::Turn, {{0, -20}, {.25f, -60}, {.5f, 120}, {.7f, 130}, {1, 0}});
        else
            move("armFront", Animation::Turn, {{0, 20}, {.25f, 150}, {.5f, 10}, {.7f, -10}, {1, 0}});
        move("weapon", Animation::Turn, {{0, 0}, {.25f, 25}, {.5f, -35}, {1, 0}});
    }
    move("body", Animation::Turn, {{0, 0}, {.25f, 12}, {.5f, -18}, {1, 0}});
    move("root", Animation::X, {{0, 0}, {.25f, -5}, {.5f, 16}, {1, 0}});
    move("legFront", Animation::Turn, {{0, 0}, {.5f, -22}, {1, 0}});
    move("legBack", Animation::Turn, {{0, 0}, {.5f, 24}, {1, 0}});
    if (IsSlime(move)) move("root", Animation::Y, {{0, 0}, {.45f, 30}, {.7f, 0}, {1, 0}});
}

void Jump(const Mover& move, bool somersault) {
    move.animation.length = .5f;
    move("legFront", Animation::Turn, {{0, 30}, {1, 34}});
    move("legBack", Animation::Turn, {{0, -28}, {1, -20}});
    move("armFront", Animation::Turn, {{0, 60}, {1, 70}});
    move("armBack", Animation::Turn, {{0, -50}, {1, -60}});
    if (somersault) move("root", Animation::Turn, {{0, 0}, {1, -360}});
}

void Advance(const Mover& move, bool walks) {
    move.animation.length = walks ? .8f : .56f;
    if (Flies(move)) return Flap(move);
    if (!IsSlime(move)) return Run(move, walks ? 24 : 42);
    move("body", Animation::ScaleY, {{0, .86f}, {.4f, 1.12f}, {1, .86f}});
    move("root", Animation::Y, {{0, 0}, {.45f, 16}, {1, 0}});
}

void Forge(const Mover& move) {
    move.animation.length = 1.1f;
    move("armFront", Animation::Turn, {{0, 60}, {.25f, 64}, {.36f, 172}, {.5f, 176}, {.62f, 40}, {.7f, 52}, {1, 60}});
    move("armFront", Animation::X, {{0, 0}, {.25f, 0}, {.36f, -10}, {.5f, -10}, {.62f, 0}, {1, 0}});  // off the face
    move("weapon", Animation::Turn, {{0, -95}, {.25f, -95}, {.36f, -50}, {.5f, -50}, {.62f, -95}, {1, -95}});
    move("body", Animation::Turn, {{0, -8}, {.4f, 4}, {.62f, -16}, {1, -8}});
    move("armBack", Animation::Turn, {{0, 40}, {1, 40}});
}

void Talk(const Mover& move) {
    move.animation.length = 2.4f;
    Breathe(move, 1);
    move("armBack", Animation::Turn, {{0, 14}, {.2f, 70}, {.35f, 55}, {.5f, 75}, {.7f, 14}, {1, 14}});
}

void Greet(const Mover& move) {
    move.animation.length = 1.6f;
    move("armFront", Animation::Turn, {{0, 0}, {.15f, 150}, {.3f, 175}, {.45f, 140}, {.6f, 175}, {.75f, 140}, {1, 0}});
    move("root", Animation::Y, {{0, 0}, {.2f, 8}, {.4f, 0}, {.6f, 8}, {.8f, 0}, {1, 0}});
    move("head", Animation::Turn, {{0, 0}, {.3f, 8}, {.6f, -8}, {1, 0}});
}

void Wait(const Mover& move, int number) {
    move.animation.length = 1.5f + .2f * float(number);
    if (Flies(move)) {
        Flap(move);
        move("body", Animation::Y, {{0, 0}, {.5f, 10}, {1, 0}});
    } else if (IsSlime(move)) {
        move("body", Animation::ScaleY, {{0, 1}, {.5f, .9f}, {1, 1}});
    } else {
        Breathe(move, 1);
    }
}

void RaiseArm(const Mover& move) {
    move.animation.length = 1;
    Breathe(move, 2);
    bool wouldCoverFace = HasAnyOf(move.data, {"armFrontFist", "sword"});
    move(wouldCoverFace ? "armBack" : "armFront", Animation::Turn, {{0, 0}, {.3f, 70}, {.7f, 60}, {1, 0}});
    if (IsSlime(move)) move("body", Animation::ScaleY, {{0, 1}, {.4f, 1.15f}, {1, 1}});
}

int LastDigit(const std::string& name) {  // 1 if there is none
    auto digit = name.find_last_of("0123456789");
    return digit == name.npos ? 1 : name[digit] - '0';
}

// Chooses the motion by the first of these words that the name contains. The name is in lower case.
void AddMotion(const Mover& move, const std::string& name) {
    auto has = [&](auto... words) { return ContainsAny(name, {words...}); };
    int number = LastDigit(name);
    if (name == "entrance" || name.starts_with("summon")) return AppearWithHop(move);
    if (name == "exit" || name == "teleport") return DisappearWithHop(move);
    if (has("mouth")) return MoveJaw(move, has("open"));
    if (has("dying", "death", "die")) return Die(move);
    if (has("recover")) return StandUp(move, .5f);
    if (has("revive", "spawn", "appear")) return StandUp(move, 1.2f);
    if (name == "hit3") return FallAndStandUp(move);  // a monster's. A player's "[battle] hit 3" is a long recoil
    if (has("hit", "stun", "damage")) return Recoil(move, has("hit 3") ? .6f : .35f, number);
    if (name == "aoe") return StrikeAllAround(move);
    if (has("skill", "reinforce", "selected", "victory", "win")) return UseSkill(move, number);
    if (has("attack", "combo")) return Attack(move, number);
    if (has("jump", "fall")) return Jump(move, has("x2"));
    if (has("run", "walk", "move", "dash")) return Advance(move, has("walk"));
    if (has("forging", "hammer")) return Forge(move);
    if (has("emotion") && AddEmotion(move, name)) return;
    if (has("dialogue", "trigger")) return Talk(move);
    if (has("emotion", "greet", "hello", "dance", "talk", "laugh", "cry")) return Greet(move);
    if (has("idle", "pause", "normal", "stand", "animation", "loop", "wait", "touch")) return Wait(move, number);
    RaiseArm(move);
}

}  // namespace

std::unique_ptr<Animation> GenerateAnimation(const SkeletonData& data, std::string_view name) {
    auto animation = std::make_unique<Animation>();
    animation->name = name;
    if (!ReadAnimationFromFile(data, name, *animation)) AddMotion({data, *animation}, Lower(name));
    return animation;
}

}  // namespace engine
