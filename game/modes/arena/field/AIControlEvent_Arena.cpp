#include "game/modes/arena/field/AIControlEvent_Arena.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/text/Localization.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/modes/arena/field/ArenaField.h"

FIELDS(AIControlEvent_Arena, PhotonControl, hpBarImage, nameText, HitEffect, playerTextPosition)

constexpr const char *idle = "[Battle] Idle1", *runs = "[Battle] Running", *dying = "[Battle] Dying";
constexpr float reach = 3, heightReach = .5f;
constexpr bool once = false, looped = true;  // values for `PlayAnim`

// --- Entering the field

Ref<Node> AIControlEvent_Arena::Make(int side, int aiDataIndex) {
    constexpr bool ownedByRoom = true;
    return Here::Make("AIPlayerArena_Photon", {side, aiDataIndex}, ownedByRoom);
}

void AIControlEvent_Arena::OnCreated() {
    RegisterFighter();
    player = node->Get<SkeletonAnimation>();
    for (auto& box : node->GetAllInChildren<MultiPlayerInfo>(true)) box->player = node;
    auto view = node->Parent()->Get<NetworkView>();
    if (!view || view->data.size() < 2) return;
    side = ConvertExactly<int>(view->data[0]);
    aiDataIndex = ConvertExactly<int>(view->data[1]);
    node->Parent()->SetPosition(Place());
}

Vec3 AIControlEvent_Arena::Place() const {
    constexpr float rows[] = {-6.5f, -3.5f, -9.5f};
    float y = rows[std::clamp(aiDataIndex, 0, 2)];
    return {ArenaField::StartX(side), y, y};
}

void AIControlEvent_Arena::OnFirstFrame() {
    player->SetEnabled(false);
    StartTask(InsteadStart());
}

Task AIControlEvent_Arena::InsteadStart() {
    co_await Until([this] { return ArenaField::AiDataAt(side, aiDataIndex) != nullptr; });
    aiPlayerData = ArenaField::AiDataAt(side, aiDataIndex);
    AIPlayerData& own = *aiPlayerData;
    const double healthShare = hp;  // as long as the whole was not known
    hp = healthShare * own.aiArenaData.MaxHp;
    mp = own.aiArenaData.MaxMp;
    if (nameText) nameText->text = own.name;
    player->skeleton = own.look.gender ? "CharacterSwordsmanFemale" : "CharacterSwordsmanMale";
    player->Initialize(true);
    own.look.Wear(player);
    player->flipX = ArenaField::StartX(side) < 0;
    player->SetEnabled(true);
    const bool isAlive = hp >= 1;
    PlayAnim(isAlive ? idle : dying, isAlive ? looped : once);
    SpawnCompanions();
    co_await NowStatus();
}

void AIControlEvent_Arena::SpawnCompanions() {
    auto& stage = GeneratorParent::forestGenerator;
    if (!ArenaStaticData::is1cVS1c || !stage || !Here::IsRoomMaster()) return;
    Vec3 corner = ArenaField::Inside({ArenaField::StartX(side), 0});  // the upper corner on its side
    const PetStoreData coming{.x = corner.x, .y = corner.y, .z = corner.z};
    for (auto& slot : aiPlayerData->petEquipSlotArray)
        if (slot.petEquipmentSlotStatus == PetEquipmentSlotData::SlotStatus::EQUIPPED)
            stage->PetSummon(slot.petItemData, slot.nMySlotIndex, &coming, this);
}

Numbers AIControlEvent_Arena::CombatStats() const {
    const ArenaPlayerData& data = Data();
    Numbers now;
    now.attackMin = data.AttackMin;
    now.attackMax = data.AttackMax;
    now.level = data.Level;
    now.defence = aiPlayerData ? aiPlayerData->defence : 0;
    now.critical = data.CriticalRate;
    now.criticalDamage = data.CriticalDamage;
    return now;  // hit rate and dodge stay 0
}
const ArenaPlayerData& AIControlEvent_Arena::Data() const {
    return aiPlayerData ? aiPlayerData->aiArenaData : PhotonControl::Data();
}

void AIControlEvent_Arena::OnTriggerEnter(Shape& other) {
    Pet_ControlEvent::OnCharacterEnters(*this, other);
    Hits::RivalHitsFighter(*this, other);
}

// Ends the protection that a companion gave, once its time is over.
void AIControlEvent_Arena::OnFrame() {
    if (absorbSeconds > 0) absorbSeconds -= Time::delta;
    if (absorbSeconds <= 0) {
        absorbedDamageShare = 0;
        absorbDamageCompanion = {};
    }
    isBattling = true;  // so that its companions never rest
}

static bool IsFightRunning() {  // true from the start of the fight until it is decided
    auto& stage = GeneratorParent::forestGenerator;
    return stage && stage->entranceComplete && !stage->isIncreaseExp;
}

// --- What it does in each status

Task AIControlEvent_Arena::NowStatus() {
    auto& stage = GeneratorParent::forestGenerator;
    while (stage && !stage->entranceComplete) co_await NextFrame();
    if (Here::IsRoomMaster()) co_await FirstPattern();
    while (hp >= 1) {
        if (!Here::IsRoomMaster() || !IsFightRunning()) {
            co_await NextFrame();
            continue;
        }
        const bool hasTarget = bool(KeepOrChooseTarget());
        if (!hasTarget && m_status != Status::Hit) m_status = Status::Idle;
        if (hasTarget && m_status == Status::Idle) ChaseCheck();
        co_await ActByStatus();
    }
}

Task AIControlEvent_Arena::ActByStatus() {
    switch (m_status) {
        case Status::Run:
        case Status::RunAway:
        case Status::Chase:
            return Move();
        case Status::Attack:
            return Attack();
        case Status::Skill:
        case Status::Threat:
            return Skill();
        default:
            return Wait();
    }
}

Task AIControlEvent_Arena::Wait() {
    if (m_status == Status::Idle) PlayAnim(idle, looped);
    co_await NextFrame();
}

// How it begins the fight: it runs aside, strikes with a skill first, or waits until its target moves.
Task AIControlEvent_Arena::FirstPattern() {
    enum { Run, Casts, Waits };
    int pattern = Chance::RandomInt(Run, Waits);
    secondPattern = pattern == Casts;  // its first attack is then a skill
    if (pattern == Waits) co_await WaitPattern();
    if (pattern != Run) co_return;
    float ahead = player->flipX ? 1 : -1;
    const Vec3 straight{7.845f * ahead, 0, 0}, slanting{6.276f * ahead, 2.742f, 0};
    destination = node->Parent()->Position() + (Chance::RandomInt(0, 1) ? straight : slanting);
    m_status = Status::Run;
}

Task AIControlEvent_Arena::WaitPattern() {
    constexpr float longest = 3, still = .1f;
    if (!KeepOrChooseTarget()) co_return;
    Vec3 stood = m_target->Position();
    for (float gone = 0; gone < longest && m_status == Status::Idle && m_target; gone += Time::delta) {
        if (Distance(m_target->Position(), stood) > still) break;
        co_await NextFrame();
    }
}

// Keeps its target until that one has fallen, then chooses another at random.
Ref<Node> AIControlEvent_Arena::KeepOrChooseTarget() {
    std::vector<Ref<Node>> alive;
    for (auto& foe : BattleField::OpponentsOf(side)) {
        if (foe.hp < 1) continue;
        if (m_target && foe.root == m_target) return m_target;
        alive.push_back(foe.root);
    }
    m_target = {};
    if (!alive.empty()) m_target = alive[std::size_t(Chance::RandomInt(0, int(alive.size()) - 1))];
    return m_target;
}

void AIControlEvent_Arena::Face(Vec3 at) {
    float x = node->Parent()->Position().x;
    if (x != at.x) player->flipX = x < at.x;
}

void AIControlEvent_Arena::ChaseCheck() {
    constexpr double weak = .2;
    Vec3 at = node->Parent()->Position(), foe = m_target->Position();
    if (std::abs(at.x - foe.x) < reach && std::abs(at.y - foe.y) < heightReach) {
        const bool mustCast = secondPattern;  // as it chose when the fight began
        const bool casts = mustCast || Chance::RandomInt(0, 1) || hp <= weak * Data().MaxHp;
        secondPattern = false;
        m_status = casts && aiPlayerData && !aiPlayerData->skills.empty() ? Status::Skill : Status::Attack;
        return;
    }
    Face(foe);
    destination = {foe.x + (player->flipX ? -1.f : 1.f), foe.y, 0};
    m_status = Status::Chase;
}

Task AIControlEvent_Arena::Move() {
    constexpr float speed = 17.6f, there = .1f;
    Ref<Node> root = node->Parent();
    Vec3 to = ArenaField::Inside(destination, there), at = root->Position();
    Vec3 next = MoveTowards({at.x, at.y, 0}, {to.x, to.y, 0}, speed * Time::delta);
    Face(to);
    root->SetPosition({next.x, next.y, next.y});  // a fighter higher on the screen is farther away
    PlayAnim(runs, looped);
    const bool hasArrived = Distance(next, {to.x, to.y, 0}) <= there;
    if (hasArrived && !RunsOn()) {
        m_status = Status::Idle;
        runAwayRate = 2;  // see `RunsOn`
    }
    co_await NextFrame();
    if (m_status == Status::Chase && KeepOrChooseTarget()) ChaseCheck();
}

// A fleeing fighter may choose another place and run on: with a chance of 1 in 2, then of 1 in 3, and so on.
bool AIControlEvent_Arena::RunsOn() {
    if (m_status != Status::RunAway) return false;
    const bool runsOn = Chance::RandomInt(0, runAwayRate - 1) == 0;
    runAwayRate++;
    if (runsOn) RunAway();
    return runsOn;
}

// Flees past its target, to a place left of it, below it, or both. One time in four it only runs to where the target
// stands.
void AIControlEvent_Arena::RunAway() {
    if (!KeepOrChooseTarget()) return;
    auto offset = [](float fieldSize) {  // 0, or 15 to 29 % of the field's size
        return Chance::RandomInt(0, 1) ? -fieldSize * float(Chance::RandomInt(15, 29)) * .01f : 0;
    };
    Vec2 field = ArenaField::Size();
    Vec3 from = m_target->Position();
    destination = {from.x + offset(field.x), from.y + offset(field.y), 0};
}

// --- Blows and skills

float AIControlEvent_Arena::PlayAnim(const std::string& motion, bool loop) {
    if (!player->IsPlaying(motion) || (!loop && player->Ended())) {
        player->loop = loop;
        player->SetAnimationName("");  // so that the same motion begins again
        player->SetAnimationName(motion);
    }
    return player->Duration(motion);
}
void AIControlEvent_Arena::PlayVoice(const std::string& sound) {
    int voice = aiPlayerData ? aiPlayerData->look.gender : 0;
    MemoryPool_Sound::Instance()->NewItem(std::to_string(voice) + sound);
}

static void StopCries(int gender) {
    constexpr int voices = 9;
    for (int voice = 1; voice <= voices; voice++)
        MemoryPool_Sound::Instance()->StopItem(std::to_string(gender) + "_Attack_" + std::to_string(voice));
}

// Strikes one to four times.
Task AIControlEvent_Arena::Attack() {
    constexpr struct {
        int minRandomNumber;  // this blow follows if `drive`, a random number from 0 to 10, is at least this
        float waits;          // time until the next blow, as a share of the motion's length
        int firstVoice, lastVoice;
    } blows[] = {{0, .5f, 1, 6}, {2, 1, 1, 6}, {4, .5f, 7, 9}, {6, .5f, 10, 12}};
    int drive = Chance::RandomInt(0, 10);
    Face(m_target->Position());
    for (int i = 0; i < int(std::size(blows)); i++) {
        const bool isOver = drive < blows[i].minRandomNumber || m_status != Status::Attack || !IsFightRunning();
        if (isOver) break;
        const bool isLastBlow = i == int(std::size(blows)) - 1;  // its cry may overlap the one before
        if (!isLastBlow) StopCries(aiPlayerData->look.gender);
        PlayVoice("_Attack_" + std::to_string(Random(blows[i].firstVoice, blows[i].lastVoice)));
        MemoryPool_Sound::Instance()->NewItem("SlashMiss");
        co_await Seconds(PlayAnim("[Attack] Basic Combo " + std::to_string(i + 1), once) * blows[i].waits);
    }
    if (m_status == Status::Attack) m_status = Status::Idle;
}

Task AIControlEvent_Arena::Skill() {
    const auto& skills = aiPlayerData->skills;
    bool threatens = m_status == Status::Threat;
    m_status = Status::Skill;
    float seconds = 0;
    std::string cast;
    if (!skills.empty()) {
        cast = threatens ? "Sword Cannon" : skills[Chance::RandomInt(0, skills.Count() - 1)].name;
        if (readyFrom[cast] <= Time::RealSecondsSinceStart()) seconds = DoSkill(cast);
    }
    const bool hasCast = seconds > 0;
    if (!hasCast) {
        m_status = Status::Attack;
        co_return;
    }
    co_await Seconds(seconds);
    for (auto& skill : skills)
        if (skill.name == cast) readyFrom[cast] = Time::RealSecondsSinceStart() + skill.cooldown;
    m_status = Status::Idle;
}

float AIControlEvent_Arena::DoSkill(const std::string& skillName) {
    if (!aiPlayerData) return 0;
    auto& skills = aiPlayerData->skills;
    auto cast =
        std::find_if(skills.begin(), skills.end(), [&](auto& candidate) { return candidate.name == skillName; });
    if (cast == skills.end() || mp < float(cast->cost)) return 0;
    mp -= float(cast->cost);
    skill = cast->id;
    if (m_target) Face(m_target->Position());
    float seconds = PlayAnim("[Skill] " + skillName, once);
    InstantiateSkillEffect(skillName);
    Here::SendCall(*this, "AiInstantiateSkillEffect", {skillName, node->Parent()->Get<NetworkView>()->id});
    PlayVoice("_" + ArenaField::SkillVoiceSound(skillName, aiPlayerData->look.gender));
    MemoryPool_Sound::Instance()->NewItem(skillName);
    return seconds;
}

void AIControlEvent_Arena::InstantiateSkillEffect(const std::string& skillName) {
    auto& stage = GeneratorParent::forestGenerator;
    auto buttons = stage && stage->panelController ? stage->panelController->Get<ControllerScreen>() : nullptr;
    constexpr bool isGrounded = true;
    if (buttons) buttons->instantiateSkillEffect(skillName, isGrounded, node->Parent());
}

// --- Being hit

void AIControlEvent_Arena::TakeDamage(double damage, bool isHitFront, bool) {
    int id = node->Parent()->Get<NetworkView>()->id;
    auto tell = [&](const std::string& kind, double points) {
        ShowDamageText(kind, points);
        Here::SendCall(*this, "AiInstantiateDamageText", {id, kind, points});
    };
    if (hp < 1) return;
    if (damage <= 0) return tell("DodgeDamage", 0);
    damage = std::max(damage, 1.);
    InstantiateHitEffect("Attack Splash");
    Here::SendCall(*this, "AiInstantiateHitEffect", {std::string("Attack Splash"), id});
    tell("TakeDamage", damage);
    float fill = float(std::max(hp - damage, 0.) / std::max(Data().MaxHp, 1.));
    HpSliderChange(fill);
    Here::SendCall(*this, "UpdateHpBar", {id, fill}, RoomTarget::OthersBuffered);
    if (hp < 1) return Die(isHitFront);
    if (m_status == Status::Skill) return;  // no blow interrupts a skill
    m_status = Status::Hit;
    StartTask(Hit(isHitFront, damage));
}
void AIControlEvent_Arena::ShowShieldHit() {
    ShowDamageText("AbsorbDamage", 0);
    Here::SendCall(*this, "AiInstantiateDamageText",
                   {node->Parent()->Get<NetworkView>()->id, std::string("AbsorbDamage"), 0.});
}

// The damage decides what it does next: it strikes back with a skill, flees, or goes on.
Task AIControlEvent_Arena::Hit(bool isHitFront, double damage) {
    constexpr double hurts = .1, frightens = .2;
    MemoryPool_Sound::Instance()->NewItem("SlashHitEffect");
    PlayVoice("_Damage");
    player->timeScale = isHitFront ? 2 : 1.5f;
    // Ends the hit motion that may still be playing, so that the next one starts from its beginning.
    PlayAnim(idle, once);
    co_await Seconds(PlayAnim(isHitFront ? "[Battle] Hit 1 BACKUP" : "[Battle] Hit 2 BACKUP", once) / 2);
    player->timeScale = 1;
    double share = damage / std::max(Data().MaxHp, 1.);
    if (share >= frightens) {
        RunAway();
        m_status = Status::RunAway;
    } else
        m_status = share > hurts && !aiPlayerData->skills.empty() ? Status::Skill : Status::Idle;
}

void AIControlEvent_Arena::Die(bool isHitFront) {
    m_status = Status::Die;
    StopAllTasks();
    PlayVoice("_Die");
    if (auto body = node->Get<Shape>()) body->SetEnabled(false);
    if (hpBarImage) hpBarImage->node->Parent()->SetActive(false);
    player->timeScale = 1;
    PlayAnim(dying, once);
    constexpr float knockedBack = .2f;
    const bool looksToTheRight = player->flipX, isStruckFromRight = isHitFront == looksToTheRight;
    if (!isStruckFromRight) return;  // a blow from the left does not move it
    Ref<Node> root = node->Parent();
    Vec3 at = root->Position();
    root->SetPosition(ArenaField::Inside({at.x + (isHitFront ? -knockedBack : knockedBack), at.y}));
}

// --- Health bar, effects and damage numbers

void AIControlEvent_Arena::HpSliderChange(float fillamount) {
    hp = double(Clamp01(fillamount)) * (aiPlayerData ? Data().MaxHp : 1);
    if (hp < 1 && aiPlayerData) hp = 0;
    if (hpBarImage) hpBarImage->SetFillAmount(Clamp01(fillamount));
}
void AIControlEvent_Arena::InstantiateHitEffect(const std::string& effect) {
    if (!HitEffect) return;
    HitEffect->node->SetActive(true);
    HitEffect->SetAnimationName("");  // so that the same effect begins again
    HitEffect->SetAnimationName(effect);
}
void AIControlEvent_Arena::ShowDamageText(const std::string& kind, double damage) {
    Vec3 at = playerTextPosition ? playerTextPosition->DrawnPosition() : node->Position();
    if (kind == "TakeDamage") DamageTexts::Show(at, damage, "NormalColor");
    if (kind == "DodgeDamage") DamageTexts::Show(at, "Miss", White, 45);
    if (kind == "AbsorbDamage") DamageTexts::Show(at, Localization::Localize("Absorbs"), White, 45);
}
