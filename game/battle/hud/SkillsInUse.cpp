// Using skills: their mana cost, their cooldown, and which of the two skills on a button is shown.
#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/HitBoxTrack.h"
#include "engine/world/Shape.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/SkillMoves.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/items/equipment/TierOption.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;

constexpr int buttonCount = 4;

// --- The equipped skills, and their places on the buttons

static List<SkillsSlotData>& Slots() { return SkillsDataHandler::Instance().EquippedSkillsSlotList; }
static bool HasUsableSkill(int place) {
    return place >= 0 && place < Slots().Count() && Slots()[place].skillItemData &&
           Slots()[place].skillItemData->skillStatus == SkillsItem::SkillStatus::EQUIPPED;
}
// A button has two slots, four places apart. Returns the other one.
static int OtherSlotOfButton(int place) { return place < buttonCount ? place + buttonCount : place - buttonCount; }
static int SlotIndexOf(const std::string& skillName) {
    for (int i = 0; i < Slots().Count(); i++)
        if (HasUsableSkill(i) && Slots()[i].skillItemData->skillName == skillName) return i;
    return -1;
}
enum WornOption { ManaCost = 6, Cooldown = 8 };   // options of worn gear, by their numbers on the server
static float FactorByWornGear(WornOption type) {  // factor for mana cost or cooldown
    return TierOptionDataHandler::Instance().GetActiveOption(TierOptionType::WEAPON, type) + 1;
}

static void PrepareSkill(const std::string& skill, Ready& ready) {
    ready.Object(skill + " Skill");
    if (skill == "Sword Cannon") ready.Object("SwordCannon");
    ready.Sound(skill);
    ready.Sound(std::to_string(CharacterPlayer) + "_" + skill);
}
// Loads the effects and sounds of the equipped skills, so that their first use does not wait for them.
static const bool skillsArePrepared = Ready::Add([](Ready& ready) {
    for (int slot = 0; slot < Slots().Count(); slot++) {
        if (!HasUsableSkill(slot)) continue;
        const std::string& skill = Slots()[slot].skillItemData->skillName;
        if (SkillMove::Find(skill)) PrepareSkill(skill, ready);
    }
    for (const char* sound : {"SlashMiss", "SlashHitEffect", "UsePotion", "SkillCoolResetSFX"}) ready.Sound(sound);
    for (const char* panel : {"ComboPanel", "PausePanel", "GameOverPanel"}) ready.Panel(panel);
    constexpr int numbersAtOnce = 8;
    ready.Object("DamageText", numbersAtOnce);
    ready.Object("FreezeEffect");
});

void ControllerScreen::InitSkills() {
    for (int i = 0; i < Slots().Count(); i++) {
        if (HasUsableSkill(i)) totalSkillEquipped++;
        if (Slots()[i].skillItemData) Slots()[i].skillItemData->skillCountdownTimer = 0;
    }
    ShowSkills();
}

void ControllerScreen::ShowSkills() {
    for (int button = 0; button < buttonCount; button++) {
        int place = HasUsableSkill(button) ? button : OtherSlotOfButton(button);
        Show(button, HasUsableSkill(place) ? Slots()[place].skillItemData->skillName : "");
    }
}

void ControllerScreen::Show(int button, const std::string& skillName) {
    auto& shown = skillAnim.at(std::size_t(button));
    if (!shown) return;
    auto picture = shown->node->Get<Image>();
    picture->sprite = skillName.empty() ? Sprite() : Sprites::Find("skillsbundle", skillName);
    picture->color.a = skillName.empty() ? 0.f : 1.f;
    if (auto frame = shown->node->Parent()->Get<Image>()) frame->color.a = skillName.empty() ? .35f : 1.f;
    names.at(std::size_t(button)) = skillName;
}

std::string ControllerScreen::SkillNameOnButton(int button) const { return names.at(std::size_t(button)); }

static int Cost(const SkillsItem& skill) { return ToInt(FactorByWornGear(ManaCost) * float(skill.currentSkillMPCost)); }
bool ControllerScreen::HasManaFor(const std::string& skillName) const {
    int place = SlotIndexOf(skillName);
    return place >= 0 && CurMp >= float(Cost(*Slots()[place].skillItemData));
}

// --- Pressing a skill's button

void ControllerScreen::Press(int button) {
    auto stage = GeneratorParent::forestGenerator;
    auto player = PlayerController::playerController();
    std::string skill = SkillNameOnButton(button);
    const SkillMove* move = SkillMove::Find(skill);
    if (!stage || !player || !move || !CanAct(*stage)) return;
    const bool isInAir = !player->IsGrounded() || player->isPressJump;
    if (isInAir && !move->worksInAir) return;
    const bool isReady = skillSlotTimer.at(std::size_t(button)) <= 0;
    if (isReady && !IsHeldBySkill()) DoSkill(skill, button);
}

static void RefuseWithoutMana() {
    if (auto camera = Camera::Main()) camera->node->GetOrAdd<CameraShake>()->Shake(.08f, .2f);
    TopNotificationManager::ShowText(Localization::Localize("Not enough Mana."));
}

void ControllerScreen::DoSkill(const std::string& skillName, int button) {
    auto stage = GeneratorParent::forestGenerator;
    auto player = PlayerController::playerController();
    const SkillMove* move = SkillMove::Find(skillName);
    const int slot = SlotIndexOf(skillName);
    if (!stage || !player || !move || slot < 0) return;
    if (!HasManaFor(skillName)) return RefuseWithoutMana();
    const SkillsItem& skill = *Slots()[slot].skillItemData;
    EndInterruptedAction(*player);
    CurMp -= float(Cost(skill));
    stage->MpSliderChange();  // redraws the bar
    MarkSkillAsUsed(skill, slot);
    player->skill = skill.skillID;
    player->isPressJump = false;
    const bool stopsMonsters = Here::IsSolo() || Mode::Now().skillsFreezeOthers;
    if (stopsMonsters) player->FindAllEnemySeenInCameraForSkill();  // all in view stand still
    const bool isGrounded = player->IsGrounded();
    ShowSkillInUse(*player, skillName, isGrounded);
    StartSkillTasks(*move, isGrounded);
    StartCooldown(button, slot);
}

// The skill ends the attack or skill that went on.
void ControllerScreen::EndInterruptedAction(PlayerController& player) {
    player.StopAllTasks();
    EndSkill();
    ResetActions();
}

void ControllerScreen::MarkSkillAsUsed(const SkillsItem& skill, int slot) {
    isUseSkill = true;
    isSkillCanAttack = isCanNormalAttackDuringSkill = false;
    skillNameUsed = skill.skillName;
    skillMultiplierUsed = skill.currentSkillDamageMultiplier;
    skillAttackMethod = skill.skillAttackMethod;
    curUsedSkillIndex = slot;
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Attack;
    auto stage = GeneratorParent::forestGenerator;
    stage->isDoSkillorNot = true;
    stage->currentSkill = skill.skillName;
}

void ControllerScreen::ShowSkillInUse(PlayerController& player, const std::string& skillName, bool isGrounded) {
    constexpr bool repeats = false;
    constexpr float speed = 1;
    player.SkeletonChange("[Skill] " + skillName + (isGrounded ? "" : " Air"), repeats, speed);
    instantiateSkillEffect(skillName, isGrounded, player.parent);
    Here::SendCall(player, "PlayerInstantiateSkillEffect", {skillName, isGrounded, player.parentPhotonView->id});
    auto sounds = MemoryPool_Sound::Instance();
    auto cry = Mode::Now().cry;
    sounds->NewItem(std::to_string(CharacterPlayer) + "_" + (cry ? cry(skillName, CharacterPlayer) : skillName));
    sounds->NewItem(skillName);
}

void ControllerScreen::StartSkillTasks(const SkillMove& move, bool isGrounded) {
    skillTimerTask = StartTask(SkillTimer(move, isGrounded));
    StartTask(ResumeMonstersAfter(move.monsterStopSeconds));
    if (move.dashEndSeconds > 0) StartTask(DashForward(move));
    if (move.dashToEnemyEndSeconds > 0) StartTask(DashToEnemy(move));
    if (move.slowMotionStartSeconds > 0) StartTask(PlaySlowMotion(move));
    if (move.showsCutIn) StartTask(CutIn(move));
}

// --- Tasks that run during a skill. If it is interrupted, `EndSkill` resets its flags.

Task ControllerScreen::SkillTimer(const SkillMove& move, bool ground) {
    PlayerAction holds;           // until this task ends
    co_await Seconds(move.free);  // from now on a blow or another skill may interrupt it
    isCanAttack = isSkillCanAttack = true;
    isCanNormalAttackDuringSkill = move.name != "Madness";
    if (skillEffectsSpawned) skillEffectsSpawned->SetParent({});
    cameraMove = true;
    co_await Seconds(ground ? move.rest : 0);  // until the character stands again
    EndSkill();
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Idle;
}

Task ControllerScreen::DashForward(const SkillMove& move) {
    co_await Seconds(move.dashStartSeconds);
    auto player = PlayerController::playerController();
    if (!player) co_return;
    isChargeUse = isUseSkill && move.name == "Charge";
    isChargeGoingRight = player->player->flipX;
    player->origPosX = player->parent->LocalPosition().x;
    const float speed = move.name == "Charge" ? Mode::Now().charge : move.dashSpeed;
    const float start = move.dashStartSeconds, end = move.dashEndSeconds;  // seconds since the skill began
    for (float now = start; player && now < end && isUseSkill; now += Time::delta) {
        const bool isWon = monsterNeedTokill <= 0;
        if (!isWon) MoveForward(*player, speed * Time::delta);
        co_await NextFrame();
    }
}

Task ControllerScreen::DashToEnemy(const SkillMove& move) {
    co_await Seconds(move.dashToEnemyStartSeconds);
    isShockwaveUse = isUseSkill;
    co_await Seconds(move.dashToEnemyEndSeconds - move.dashToEnemyStartSeconds);
    isShockwaveUse = false;
}

Task ControllerScreen::PlaySlowMotion(const SkillMove& move) {
    constexpr float slow = .36f, usual = 1;
    co_await Seconds(move.slowMotionStartSeconds);
    StageTime::Slow(StageTime::UnlimitedBlades, slow);
    co_await Seconds(.1);
    StageTime::Slow(StageTime::UnlimitedBlades, usual);
}

// For some skills a large picture of the character slides across the screen.
Task ControllerScreen::CutIn(const SkillMove& move) {
    if (!dimSkillCanvas) co_return;
    dimSkillCanvas->SetActive(true);
    auto player = PlayerController::playerController();
    if (auto hero = skillSlideAnim ? skillSlideAnim->node->GetInChildren<SkeletonAnimation>() : nullptr) {
        hero->skeleton = CharacterPlayer == 0 ? "CharacterSwordsmanMale" : "CharacterSwordsmanFemale";
        hero->flipX = !player || player->player->flipX;
        hero->Initialize();
        Outfit::Own().Wear(hero);
        hero->SetAnimationName("[Skill] Raging Force");
        skillSlideAnim->Play("SkillSlideAnim1");
    }
    co_await Seconds(1.016);
    dimSkillCanvas->SetActive(false);
}

Task ControllerScreen::ResumeMonstersAfter(float delaySeconds) {
    co_await Seconds(delaySeconds);
    if (auto player = PlayerController::playerController()) player->ResumeStoppedMonsters();
}

// --- The skill's effect, and its hit boxes

// The effect looks to the same side as its character. Its hit boxes strike at fixed times of the character's motion.
static Ref<Node> ShowSkillEffect(const std::string& name, const std::string& skill, Ref<SkeletonAnimation> body,
                                 const std::string& motion) {
    auto known = SkillsDataHandler::Instance().Find(skill);
    Ref<Node> effect = Pool::Take(name);
    effect->FindInTree("Parts")->SetLocalScale({body->flipX ? 1.f : -1.f, 1, 1});
    for (auto& box : effect->GetAllInChildren<MultiPlayerInfo>(true)) {
        box->player = body->node;
        box->skill = known ? known->skillID : 0;
    }
    for (auto& track : effect->GetAllInChildren<HitBoxTrack>(true)) {
        track->figure = body;
        // the boxes do not strike during the motion of another skill that interrupts this one
        for (auto& window : track->windows) window.animation = motion;
    }
    effect->SetActive(true);
    effect->Get<HitEffectsTimer>()->ScheduleHiding(body->Duration(motion));
    return effect;
}

void ControllerScreen::instantiateSkillEffect(const std::string& skillName, bool isgrounded, Ref<Node> player) {
    if (!SkillMove::Find(skillName)) return;
    auto body = player->Child(0)->Get<SkeletonAnimation>();
    std::string motion = "[Skill] " + skillName + (isgrounded ? "" : " Air");
    Ref<Node> effect = ShowSkillEffect(skillName + " Skill", skillName, body, motion);
    effect->SetParent(player, false);
    effect->SetLocalPosition({0, 0, -1});
    Ref<Node> shot;  // only one skill has it
    if (skillName == "Sword Cannon") {
        shot = ShowSkillEffect("SwordCannon", skillName, body, motion);  // does not move with the player
        shot->SetPosition(player->Position());
        shot->drawnAside = player->drawnAside;
    }
    auto ownCharacter = PlayerController::playerController();
    if (ownCharacter && ownCharacter->parent == player) {
        skillEffectsSpawned = effect;
        swordCannon = shot;
    }
}

// --- Cooldown. If two skills share a button, the button then shows the other one.

void ControllerScreen::StartCooldown(int button, int slot) {
    SkillsItem& skill = *Slots()[slot].skillItemData;
    skill.skillCountdownTimer = skill.currentSkillCooldown * FactorByWornGear(Cooldown);
    auto& left = skillSlotTimer.at(std::size_t(button));
    auto& whole = skillOrigSlotTimer.at(std::size_t(button));
    int other = OtherSlotOfButton(slot);
    if (!HasUsableSkill(other)) {
        left = whole = skill.skillCountdownTimer;
        return;
    }
    // two skills share this button: it turns to the other one
    SkillsItem& next = *Slots()[other].skillItemData;
    left = next.skillCountdownTimer;
    whole = std::max(next.currentSkillCooldown * FactorByWornGear(Cooldown), .01f);
    StartTask(ChangeSkillImage(button, next.skillName));
}

Task ControllerScreen::ChangeSkillImage(int button, std::string skillName) {
    auto& turns = skillAnim.at(std::size_t(button));
    if (!turns) co_return;
    auto control = turns->node->Get<Button>();
    control->interactable = false;
    turns->Play("Skill1");
    co_await Seconds(turns->Length("Skill1"));
    Show(button, skillName);
    turns->Play("Skill2");
    co_await Seconds(turns->Length("Skill2"));
    control->interactable = true;
}

void ControllerScreen::CoolDownSkills() {
    for (int i = 0; i < Slots().Count(); i++) {
        if (!HasUsableSkill(i)) continue;
        float& left = Slots()[i].skillItemData->skillCountdownTimer;
        if (left <= 0) continue;
        left -= Time::delta;
        if (left > 0) continue;
        left = 0;
        if (!UIScreenManager::Instance()->IsVisible("StageClearPanel"))
            MemoryPool_Sound::Instance()->NewItem("SkillCoolResetSFX");
        if (auto& light = SkillCoolReset.at(std::size_t(i))) StartTask(FlashCooldownReset(light));
    }
}

// A button that two skills share works again as soon as one of them is ready, and then shows that one.
void ControllerScreen::CoolDownButtons() {
    for (int button = 0; button < buttonCount; button++) {
        float& left = skillSlotTimer.at(std::size_t(button));
        if (left == 0) continue;
        left = std::max(left - Time::delta, 0.f);
        const int other = OtherSlotOfButton(SlotIndexOf(SkillNameOnButton(button)));
        const bool isOtherReady = HasUsableSkill(other) && Slots()[other].skillItemData->skillCountdownTimer <= 0;
        if (left > 0 && isOtherReady) {
            Show(button, Slots()[other].skillItemData->skillName);
            left = 0;
        }
        ShowCooldown(button);
    }
}

void ControllerScreen::ShowCooldown(int button) {
    float left = skillSlotTimer.at(std::size_t(button));
    auto& cover = skillCooldown.at(std::size_t(button));
    auto& seconds = skillCooldownText.at(std::size_t(button));
    if (!cover || !seconds) return;
    cover->node->SetActive(left > 0);
    seconds->node->SetActive(left > 0);
    if (left <= 0) return;
    cover->SetFillAmount(left / skillOrigSlotTimer.at(std::size_t(button)));
    const int wholeSeconds = ToInt(std::ceil(left));
    int& shown = shownCooldownSeconds.at(std::size_t(button));
    if (shown == wholeSeconds) return;
    shown = wholeSeconds;
    seconds->text = std::to_string(wholeSeconds);
}

Task ControllerScreen::FlashCooldownReset(Ref<Node> light) {
    light->SetActive(true);
    if (auto figure = light->Get<SkeletonAnimation>()) {
        figure->SetAnimationName("");
        figure->SetAnimationName("animation");
    }
    co_await Seconds(.4);
    light->SetActive(false);
}
