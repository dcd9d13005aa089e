// How a hit moves a monster: it flinches, is pushed back or thrown. Each skill and companion has a row in a table. The
// other players' games receive the hit, and use the same row.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"

using State = EnemyControlEvent::EnemyBehaviourEvent;
using Combo = PhotonControl::PlayerAttackCombo;

namespace {

constexpr int keeps = -1;  // `bounce` stays as the last throw has set it
constexpr std::string_view lastHitBoxName = "skill_last_damage_1";
constexpr std::string_view pushedBySword = "0", liftedBySword = "1";  // in calls to the other players' games
constexpr float getsUpAfter = 2.4f;  // seconds in the motion "Hit3": until then the monster falls and lies

struct Way {  // a clip that moves the monster away from the attacker, and up
    const char* state = nullptr;
    float away = 0, up = 0;
    int bounce = keeps;           // after landing: 0 none, 1 to 4 as in `secondBounces`
    bool hasMirroredClip = true;  // there is a clip for the other side: "... Left"
};

}  // namespace

struct ThrowRule {
    enum Blow { Any, Last, Other };
    enum Stun { Never, StunsIfThrown, StunsAlways };
    std::string_view by;
    Blow blow = Any;
    // How fast the monster falls after the clip, in units for each fixed step. `fall` 0: the speed stays as it was.
    // `fallSpeedInAir` 0: the same speed as `fall`.
    float fall = 0, fallSpeedInAir = 0;
    bool setsFallSpeedWhenSkipped = false;  // sets the speed even if the throw is skipped
    std::string_view skippedDuringClips;
    Stun stun = Never;
    Way low, high;
};

namespace {

using enum ThrowRule::Blow;
using enum ThrowRule::Stun;

// clang-format off
constexpr ThrowRule skillThrows[] = {
    // The columns: by, blow, fall, fallSpeedInAir, setsFallSpeedWhenSkipped, skippedDuringClips, stun; then low and
    // high, each with state, away, up, bounce, hasMirroredClip.
    {"Bash", Any, 1, 0, true, "Bash|Bash Air|Bash Left|Bash Air Left", Never,
        {"Bash", 2.5f, 1.6f, 0}, {"Bash Air", 2.5f, 1, 1}},
    {"Sword Impact", Last, .5f, 0, true, "Sword Impact Last|Sword Impact Last Left", Never,
        {"Sword Impact Last", 3, 2, 0}, {nullptr, 0, 0, 1}},
    {"Sword Impact", Other, .5f, 0, false, "", Never,
        {"Sword Impact", 1.5f, .3f}, {"Sword Impact Air", 0, .5f, keeps, false}},
    {"Charge", Any, 1.2f, 0, false, "Charge|Charge Left", StunsIfThrown,
        {"Charge", 4, 1.5f, 0}, {"Charge Air", 4, 1, 2}},
    {"Sword Cannon", Any, 1, 0, true, "Sword Cannon|Sword Cannon Left", Never,
        {"Sword Cannon", 4, 1.5f}, {"Sword Cannon", 4, 1.5f}},
    {"Raging Force", Any, 1.7f, 0, true, "Raging Force Last|Raging Force Last Air|Raging Force Last Left", Never,
        {"Raging Force Last", 5, 3, 0}, {"Raging Force Last", 5, 3, 0}},
    {"Blade Rain", Last, .8f, 0, false,
        "Energy Burst Last|Energy Burst Last Air|Energy Burst Last Left|Energy Burst Last Air Left", StunsAlways,
        {"Energy Burst Last", 3, 2.5f, 0}, {"Energy Burst Last Air", 3, 1.5f, 1}},
    {"Blade Rain", Other, .8f, .5f, false, "", StunsAlways,
        {"Energy Burst", 0, .8f, keeps, false}, {"Energy Burst Air", 0, .4f, keeps, false}},
    {"Tornado Slash", Last, 2.1f, 0, true, "Shockwave Last|Shockwave Last Air", Never,
        {"Shockwave Last", 4, 3, 0}, {"Shockwave Last Air", 4, 2, 2}},
    {"Tornado Slash", Other, 2.1f, 0, false, "", Never,
        {"Shockwave", 0, 1.5f, keeps, false}, {"Shockwave Air", 0, .6f, keeps, false}},
    {"Unlimited Blades", Last, 6, 0, true, "Unlimited Blades Last|Unlimited Blades Air", Never,
        {"Unlimited Blades Last", 5, 4, 0}, {"Unlimited Blades Air", 5, 2.5f, 2}},
    {"Unlimited Blades", Other, 6, 0, false, "", Never,
        {"Unlimited Blades", .3f, 1}, {"Unlimited Blades", .3f, 1}},
    {"Fatal Slash", Any, 1.5f, 0, true, "Fatal Slash|Fatal Slash Air", Never,
        {"Fatal Slash", 4, 2, 0}, {"Fatal Slash Air", 4, 1.5f, 4}},
    {"Madness", Last, 1, 0, false, "Madness Last|Madness Last Air", Never,
        {"Madness Last", 4, 3, 0}, {"Madness Last Air", 4, 2, 2}},
    {"Madness", Other, 1, .5f, false, "", Never,
        {"Madness", .3f, .8f}, {"Madness Air", 0, .4f, keeps, false}}};

constexpr ThrowRule companionThrows[] = {  // for hit boxes whose name contains the row's name
    {.by = "Agni"},
    {"Alexia", Any, 1, 0, false, "Alexia|Alexia Air|Alexia Air Left|Alexia Left", Never,
        {"Alexia", 3, 2, 0}, {"Alexia Air", 3, 1.2f, 1}},
    {"Amunet", Any, 1, 0, false, "Amunet|Amunet Air|Amunet Air Left|Amunet Left", Never,
        {"Amunet", 3, 2, 0}, {"Amunet Air", 3, 1.2f, 2}},
    {"Blair", Any, 1, 0, false, "Blair|Blair Air|Blair Air Left|Blair Left", Never,
        {"Blair", 3, 2, 0}, {"Blair Air", 3, 1.2f, 2}},
    {"Deianeira", Any, 1, 0, false, "Deianeira|Deianeira Air", Never,
        {"Deianeira", 0, 2.5f, 0, false}, {"Deianeira Air", 0, 1.2f, 2, false}},
    {.by = "Lucy"},
    {.by = "Mia"},
    {"Scarlett", Any, 1, 0, false, "", Never, {"Scarlett", 2, 2, 0}, {"Scarlett Air", 2, 1.2f, 2}}};
// clang-format on

// For the first blow of a sword's combo, and for companions' hits that have no row above.
constexpr std::string_view liftClips =
    "Normal Attack One Ground|Normal Attack One Air|Normal Attack One Ground Left|Normal Attack One Air Left";
constexpr ThrowRule liftThrow{.skippedDuringClips = liftClips,
                              .low = {"Normal Attack One Ground", .5f, 1.5f},
                              .high = {"Normal Attack One Air", .5f, .6f}};
constexpr Way pushBackThrow{"Push Back", .6f};

struct SecondBounce {
    const char* state;
    float up;
};
constexpr SecondBounce secondBounces[] = {{"Second Easy Bounce", .5f},
                                          {"Second Normal Bounce", .9f},
                                          {"Second Medium Bounce", 1.3f},
                                          {"Second Hard Bounce", 1.8f}};

bool IsPlayingAnyClip(const ClipPlayer& clips, std::string_view states) {
    while (!states.empty()) {
        std::string_view state = states.substr(0, states.find('|'));
        if (clips.IsPlaying(state)) return true;
        states.remove_prefix(std::min(states.size(), state.size() + 1));
    }
    return false;
}

// Plays the clip, and makes it first if it is missing. Distances are divided by the root's scale, so that larger
// monsters fly no farther.
void Play(ClipPlayer& clips, const std::string& state, float away, float up) {
    if (!clips.HasClip(state)) {
        const Affine& root = clips.node->Parent()->World();
        Vec2 unit{root.x.Length(), root.y.Length()};
        float seconds = .5f + .1f * std::min(up, 4.f);
        Clip clip{.name = state, .length = seconds};
        clip.tracks.push_back({"", "x", {{0, 0}, {seconds, away / unit.x}}});
        clip.tracks.push_back({"", "y", {{0, 0}, {seconds * .45f, up / unit.y}, {seconds, 0}}});
        clips.AddClip(state, std::make_shared<const Clip>(std::move(clip)));
    }
    clips.Play(state);
}

template <std::size_t count>
const ThrowRule* FindThrowRule(const ThrowRule (&rows)[count], std::string_view name, bool isLastBlow) {
    const ThrowRule::Blow blow = isLastBlow ? ThrowRule::Last : ThrowRule::Other;
    for (auto& row : rows)
        if (row.by == name && (row.blow == ThrowRule::Any || row.blow == blow)) return &row;
    return nullptr;
}

// Called at every hit, so names are compared only where one can begin.
const ThrowRule& CompanionThrowRule(std::string_view box) {
    for (; !box.empty(); box.remove_prefix(1))
        for (auto& row : companionThrows)
            if (row.by[0] == box[0] && box.starts_with(row.by)) return row;
    return liftThrow;
}

Ref<PlayerController> PlayerControllerOf(Ref<Node> root) {
    return root && root->ChildCount() ? root->Child(0)->Get<PlayerController>() : Ref<PlayerController>();
}

}  // namespace

// --- Throwing

bool EnemyControlEvent::Throw(const ThrowRule& row, bool onGround, bool toTheLeft) {
    if (!enemyBounceGround) return false;
    const Way& way = onGround ? row.low : row.high;
    const float fallSpeed = !onGround && row.fallSpeedInAir > 0 ? row.fallSpeedInAir : row.fall;
    if (row.setsFallSpeedWhenSkipped) skillBounceSpeed = fallSpeed;
    if (row.stun == ThrowRule::StunsAlways) isStun = true;
    const bool isSkipped = IsPlayingAnyClip(*enemyBounceGround, row.skippedDuringClips);
    if (isSkipped) return false;
    if (row.stun == ThrowRule::StunsIfThrown) isStun = true;
    if (fallSpeed > 0) skillBounceSpeed = fallSpeed;
    if (way.bounce != keeps) strengthBounce = way.bounce;
    MoveRootToThrownBody();
    if (way.state) Move(way.state, toTheLeft && way.hasMirroredClip, way.away, way.up);
    isSkillBouncePlaying = true;
    return true;
}

void EnemyControlEvent::Move(const char* state, bool toTheLeft, float away, float up) {
    float size = Mode::Now().hasMonsterAreas ? .625f : 1;  // monsters are smaller in these modes, and fly less far
    std::string clip = state;
    if (toTheLeft) {
        clip += " Left";
        away = -away;
    }
    Play(*enemyBounceGround, clip, away * size, up * size);
}

bool EnemyControlEvent::PushBack(bool toTheLeft) {
    if (!enemyBounceGround || IsPlayingAnyClip(*enemyBounceGround, "Push Back|Push Back Left")) return false;
    MoveRootToThrownBody();
    Move(pushBackThrow.state, toTheLeft, pushBackThrow.away, 0);
    isPushBackPlaying = true;
    return true;
}

bool EnemyControlEvent::Lift(bool onGround, bool toTheLeft) {
    if (onGround && enemy->IsPlaying("Hit3") && !isUpAlreadyByNormalAttack)
        return false;  // it is rising already, or lies on the ground
    return Throw(liftThrow, onGround, toTheLeft);
}

bool EnemyControlEvent::BounceAgain() {
    if (strengthBounce < 1 || strengthBounce > 4) return false;
    auto& bounce = secondBounces[strengthBounce - 1];
    Move(bounce.state, false, 0, bounce.up);
    return true;
}

bool EnemyControlEvent::ThrowBySword(std::string_view how, bool onGround, bool toTheLeft) {
    if (!Mode::Now().throws) return false;
    if (how == pushedBySword) return PushBack(toTheLeft);
    if (!enemyBounceGround || IsPlayingAnyClip(*enemyBounceGround, liftThrow.skippedDuringClips)) return false;
    constexpr int noSecondBounce = 0;
    strengthBounce = noSecondBounce;
    skillBounceSpeed = .6f;
    if (!onGround) return false;  // the sword lifts nobody who is in the air
    return Lift(onGround, toTheLeft);
}

bool EnemyControlEvent::ThrowBySkill(const std::string& skill, const std::string& boxName, bool low, bool left,
                                     Ref<Node> player) {
    const bool fliesHigh = root->name.starts_with("Ar");
    // "Charge" throws bosses that fly; nothing else throws a boss
    const bool isThrown = m_eMonsterType == EMonsterType::NORMAL || (fliesHigh && skill == "Charge");
    if (!isThrown) return isCanBounce && PushBack(left);
    const ThrowRule* row = Mode::Now().throws ? FindThrowRule(skillThrows, skill, boxName == lastHitBoxName) : nullptr;
    if (!row) return false;
    const bool isLastBlade = skill == "Unlimited Blades" && row->blow == ThrowRule::Last;
    const bool onGround = isLastBlade ? root->LocalPosition().y == 0 : low;
    if (!Throw(*row, onGround, left)) return false;
    // Between the blows of "Madness" it doesn't lie on the ground, where the next one would not count.
    const bool awaitsNextBlow = skill == "Madness" && row->blow == ThrowRule::Other && !onGround;
    if (awaitsNextBlow && enemy->State()) {
        enemy->State()->Set(0, "Hit3", false, 0);
        if (auto* track = enemy->State()->Current(0)) track->time = getsUpAfter;
    }
    if (skill == "Charge") ShowChargeImpact(player);
    return true;
}

void EnemyControlEvent::ShowChargeImpact(Ref<Node> player) {
    auto charging = PlayerControllerOf(player);
    if (!charging) return;
    auto stage = GeneratorParent::forestGenerator;
    const bool isCutSceneShown = stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount();
    const bool isOwn = charging == PlayerController::playerController();
    if (isOwn && !isCutSceneShown)
        if (auto camera = Camera::Main()) camera->node->GetOrAdd<CameraShake>()->Shake(.25f, .3f);
    if (charging->chargeObject)
        if (auto effect = charging->chargeObject->Get<ClipPlayer>()) effect->Stop();
}

bool EnemyControlEvent::ThrowByCompanion(const ThrowRule& row, bool low, bool left) {
    if (!isCanBounce) return PushBack(left);
    if (&row == &liftThrow) return Lift(low, left);
    const bool throws = row.low.state;  // some companions have a row only because they throw nobody
    return throws && Throw(row, low, left);
}

// --- Reacting to a hit

// While a companion's skill holds the monster, no sword or other companion throws it.
bool EnemyControlEvent::IsHeldByCompanion() const {
    auto figure =
        petUseSkillIgnoreBounce ? petUseSkillIgnoreBounce->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    if (!figure) return false;
    std::string motion = figure->AnimationName();
    return motion.find("Skill") != motion.npos && motion.find("End") == motion.npos;
}

bool EnemyControlEvent::IsLyingDown() {
    auto* track = enemy->State() ? enemy->State()->Current(0) : nullptr;
    bool lifted = node->LocalPosition().y > 0 || (root->LocalPosition().y > 0 && !Mode::Now().walksOnTwoAxes);
    return track && track->animation->name == "Hit3" && track->time < getsUpAfter && !lifted;
}

// With two axes a monster that stands higher is only farther away, so the height of its figure above the root counts.
bool EnemyControlEvent::IsInAir() const {
    constexpr float justAboveGround = -1.9f;
    return Mode::Now().walksOnTwoAxes ? node->LocalPosition().y > 0 : node->Position().y >= justAboveGround;
}

// Bosses of raids and of the battle tower only tremble when they are hit.
bool EnemyControlEvent::ResistsKnockback() const {
    return m_eMonsterType == EMonsterType::BOSSRAID || m_eMonsterType == EMonsterType::BATTLETOWER;
}

void EnemyControlEvent::Struck(const Strike& strike) {
    const bool toTheLeft = strike.from && root->Position().x < strike.from->Position().x;
    const bool onGround = isCanBounce && !IsInAir();
    if (ResistsKnockback()) {
        CheckBossRaidBounce();
        // The other games let it tremble, too. Nothing is thrown, but their call needs the name and kind of a throw.
        const char* anyThrow = strike.kind == Strike::Skill ? "Charge" : "";
        const int kind = strike.kind == Strike::CompanionSkill ? int(Strike::Companion) : strike.kind;
        return SendThrow(strike, anyThrow, kind, onGround, toTheLeft);
    }
    lastHitTime = Time::now;
    switch (strike.kind) {
        case Strike::Sword:
            return ReactToSword(strike, onGround, toTheLeft);
        case Strike::Skill:
            return ReactToSkill(strike, onGround, toTheLeft);
        default:
            return ReactToCompanionHit(strike, onGround, toTheLeft);
    }
}

void EnemyControlEvent::ReactToSword(const Strike& strike, bool onGround, bool toTheLeft) {
    auto striker = PlayerControllerOf(strike.from);
    const Combo combo = striker ? striker->playerAttackCombo : Combo::Clear;
    const bool staysOnGround = !isCanBounce || isFreezeFragment;
    if (!IsHeldByCompanion()) {
        Turn(toTheLeft);
        // each blow pushes it back if it stays on the ground; else only the first blow of a combo lifts it
        const std::string_view how = staysOnGround ? pushedBySword : liftedBySword;
        const bool isMoved = staysOnGround || combo == Combo::FirstAttack;
        if (isMoved && ThrowBySword(how, onGround, toTheLeft))
            SendThrow(strike, how, Strike::Sword, onGround, toTheLeft);
    }
    if (staysOnGround) return;
    const bool flinchesByChance = Chance::RandomInt(0, 19) > 4;  // from three blows in four
    if (flinchesByChance || combo == Combo::FourthdAttack || isStunFragment)
        FlinchFromPlayer(strike, "sword", EnumName(combo));
}

void EnemyControlEvent::ReactToSkill(const Strike& strike, bool onGround, bool toTheLeft) {
    if (IsLyingDown() && strike.skill != "Raging Force") return;
    Turn(toTheLeft);
    if (ThrowBySkill(strike.skill, strike.box, onGround, toTheLeft, strike.from))
        SendThrow(strike, strike.skill, Strike::Skill, onGround, toTheLeft);
    FlinchFromPlayer(strike, "skill", strike.skill);
}

void EnemyControlEvent::FlinchFromPlayer(const Strike& strike, const char* strikerTag, std::string_view comboOrSkill) {
    const int motionVariant = Chance::RandomInt(0, 1);
    const int speedVariant = Chance::RandomInt(0, 4);
    EnemyHitAnim("Player", strikerTag, strike.at, strike.box, motionVariant, speedVariant, comboOrSkill);
    SendFlinch("Player", strikerTag, strike, motionVariant, speedVariant, comboOrSkill);
}

void EnemyControlEvent::SendThrow(const Strike& strike, std::string_view name, int kind, bool onGround,
                                  bool toTheLeft) const {
    auto view = strike.from ? strike.from->Get<NetworkView>() : Ref<NetworkView>();
    std::string_view box = kind == Strike::Sword ? std::string_view() : strike.box;
    Here::SendCall(*this, "EnemyBounce", {name, onGround, ViewId(), kind, box, view ? view->id : 0, toTheLeft});
}

void EnemyControlEvent::ReactToCompanionHit(const Strike& strike, bool onGround, bool toTheLeft) {
    const bool isSkill = strike.kind == Strike::CompanionSkill;
    const bool isHeld = IsHeldByCompanion();
    if (isSkill || !isHeld) Turn(toTheLeft);
    if (!isHeld) {
        const ThrowRule& row = CompanionThrowRule(strike.box);
        const bool isMoved = !isCanBounce || row.low.state;  // some companions throw nobody: their row has no clip
        if (isMoved) {
            ThrowByCompanion(row, onGround, toTheLeft);
            SendThrow(strike, "", Strike::Companion, onGround, toTheLeft);
        }
    }
    const bool flinches = isSkill || !Chance::RandomInt(0, 1);
    if (flinches) FlinchFromCompanion(strike);
}

void EnemyControlEvent::FlinchFromCompanion(const Strike& strike) {
    constexpr std::string_view gentle[] = {"Mia", "Agni", "Lucy", "Hillary", "Ariella"};  // with skills like blows
    auto isStriker = [&](std::string_view name) { return strike.box.find(name) != strike.box.npos; };
    const bool countsAsSkill = strike.kind == Strike::CompanionSkill && std::ranges::none_of(gentle, isStriker);
    const char* tag = countsAsSkill ? "skill" : "DamagePet";
    const int motionVariant = Chance::RandomInt(0, 1);
    const int speedVariant = Chance::RandomInt(0, 4);
    // What the player does meanwhile: for a skill his own skill, for a blow his combo, which only the other games need.
    std::string_view usedHere, usedElsewhere;
    auto player = PlayerControllerParent::GetController();
    if (countsAsSkill && player && player->controllerScreen)
        usedHere = usedElsewhere = player->controllerScreen->skillNameUsed;
    if (!countsAsSkill && player) usedElsewhere = EnumName(player->playerAttackCombo);
    EnemyHitAnim("Pet", tag, strike.at, strike.box, motionVariant, speedVariant, usedHere);
    SendFlinch("Pet", tag, strike, motionVariant, speedVariant, usedElsewhere);
}

void EnemyControlEvent::SendFlinch(std::string_view strikerKind, std::string_view strikerTag, const Strike& strike,
                                   int motionVariant, int speedVariant, std::string_view comboOrSkill) const {
    Here::SendCall(
        *this, "EnemyHitAnim",
        {strikerKind, strikerTag, strike.at, strike.box, motionVariant, speedVariant, comboOrSkill, ViewId()});
}

// --- Calls from other players' games

void EnemyControlEvent::EnemyBounceAnimation(const std::string& Name, bool isLowerPosition, int type,
                                             const std::string& colName, int playerViewid, bool isLeft) {
    if (Dead()) return;
    if (ResistsKnockback()) return CheckBossRaidBounce();
    auto striker = RoomClient::Game().FindView(playerViewid);
    constexpr bool onGround = true;  // the sword lifts nobody who is in the air
    if (type == Strike::Sword)
        ThrowBySword(Name, onGround, isLeft);
    else if (type == Strike::Skill)
        ThrowBySkill(Name, colName, isLowerPosition, isLeft, striker ? striker->node : Ref<Node>());
    else if (type == Strike::Companion)
        ThrowByCompanion(CompanionThrowRule(colName), isLowerPosition, isLeft);
}

void EnemyControlEvent::CheckBossRaidBounce() {
    if (!isSuperArmor && !shakeTask.Running()) shakeTask = StartTask(BossRaidBounce());
}
Task EnemyControlEvent::BossRaidBounce() {
    constexpr int shakeCount = 10;
    constexpr float far = .25f;
    const Vec3 rest = root->Position();
    for (int i = 0; i < shakeCount; i++) {
        const float aside = i % 2 ? -far : far;
        root->SetPosition({rest.x + aside, rest.y, rest.z});
        co_await Seconds(.02);
    }
    root->SetPosition(rest);
}

// --- Flinching

// `playerComboAttack`: the step of the striking player's combo, or his skill.
void EnemyControlEvent::EnemyHitAnim(std::string_view name, std::string_view tagOfObject, float colPosition,
                                     std::string_view colName, int randomForHit12, int randomForHit3,
                                     std::string_view playerComboAttack) {
    if (Dead() || ForestMonsterType == eMonsterType::Boss || enemy->IsPlaying("Hit3") || !node->Active()) return;
    StopAllTasks();
    const bool isSkill = tagOfObject == "skill", isCompanion = name == "Pet";
    const bool isBlow = isCompanion || tagOfObject == "sword";
    const bool isBoss = node->name.ends_with("Boss");  // no blow makes him flinch, only a skill
    const bool flinches = isSkill || (isBlow && !isBoss);
    if (!flinches) return;

    bool falls = false;
    if (isSkill) {
        const bool fallsAtEnd = playerComboAttack == "Tornado Slash" || playerComboAttack == "Blade Rain";
        falls = isCanBounce && (!fallsAtEnd || colName == lastHitBoxName);
    } else if (!isCompanion || colName.starts_with("Nerissa")) {
        falls = isCanBounce && (playerComboAttack == "FourthdAttack" || IsInAir());
        if (falls) isUpAlreadyByNormalAttack = false;
    }

    if (!isFreezeFragment) enemy->timeScale = 1;
    if (falls) {
        constexpr float speeds[] = {1.03f, 1.05f, 1.08f, 1.1f, 1};
        const float speed = speeds[Clamp(randomForHit3, 0, 4)];
        Begin(State::Hit, Flinch("Hit3", speed, speed));
    } else {
        constexpr float speed = 1, lengthDivisor = 2;  // it is free again after half the motion
        Begin(State::Hit, Flinch(randomForHit12 == 0 ? "Hit1" : "Hit2", speed, lengthDivisor));
    }
}

Task EnemyControlEvent::Flinch(std::string motion, float speed, float lengthDivisor) {
    PlayOnce(motion, speed);
    constexpr bool mayFlee = false;
    co_await WaitForMotionEnd(motion, lengthDivisor);
    End(mayFlee);
}
