#include "game/multiplayer/monsters/PhotonNetworkEnemyController.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/bosses/Summons.h"
#include "game/battle/hits/EnemyDamage.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/multiplayer/RemoteCopies.h"

using namespace GameInformation;

FIELDS(PhotonNetworkEnemyController, Component, IsUseBeforeScale)
PEER_CALLS(PhotonNetworkEnemyController, EnemyTakeDamage, EnemyTakeDamageNormal, EnemyDrains, EnemyEffect, EnemyBounce,
           EnemyHitAnim, DodgeDamage, InstantiateDamageText, HitEffects1, InstantiateSkillHitEffect,
           InstantiatePetHitEffect, TempEnemyDEF, TempPetSubtractAttackToEnemy, TempPetSubtractAttackToEnemyDuration,
           TempPetSubtractDefToEnemy, TempPetSubtractDefToEnemyDuration, TempPetSubtractMovementSpeedToEnemy,
           TempPetSubtractMovementSpeedToEnemyDuration, TempPetSubtractAttackSpeedToEnemy,
           TempPetSubtractAttackSpeedToEnemyDuration)
OWNER_CALLS(PhotonNetworkEnemyController, MonsterName, UpdateMonsterDying, InstantiateBullet, SummonActiveMonster,
            MonsterRegen, EnemyPlaySFX)

static bool IsInStage() { return IsStage(SceneName) || SceneName == "ForestBoss"; }
static bool IsBossScene() { return SceneName == "BossRaid" || SceneName == "BattleTower"; }

// --- Creation

void PhotonNetworkEnemyController::OnCreated() {
    Begin(*this);
    const bool isFake = view->owner != 0;  // real monsters belong to the room: a player made this one to hurt others
    if (isFake) node->Destroy();           // only at the frame's end, so the rest is still needed
    Ref<Node> body = node->Child(0);
    enemy = body->Get<SkeletonAnimation>();
    m_enemyInfo = body->Get<EnemyInfo>();
    m_enemyControlEvent = body->Get<EnemyControlEvent>();
}

void PhotonNetworkEnemyController::OnFirstFrame() {
    SetScale();
    // False for a monster that another game has made, even if this game is the room's master by now.
    if (!view->WasCreatedLocally()) return SetUpRemoteCopy();
    // If another game becomes the master, the monster runs from where it stands here to its place there.
    way.PlaceAtOnce(*node, node->LocalPosition());
}

void PhotonNetworkEnemyController::SetScale() {
    constexpr int firstLateStage = 330;
    if (forestType == ForestType::TEMPLE) {
        const float scale = m_enemyInfo->spawnData ? .5f : 1;  // smaller in the temple's areas
        return node->SetLocalScale({scale, scale, scale});
    }
    const bool inLateStage = StageAvailable >= firstLateStage && forestType != ForestType::DAILYDUNGEON &&
                             forestType != ForestType::EQUIPMENT;
    const bool keepsTemplatesScale = !IsBossScene() && (!inLateStage || IsUseBeforeScale);
    if (!keepsTemplatesScale) node->SetLocalScale({1, 1, 1});
}

// A copy can be made before the stage exists, so it is placed in its first frame.
void PhotonNetworkEnemyController::SetUpRemoteCopy() {
    auto stage = GeneratorParent::forestGenerator;
    // After a gap in the line, the monsters of the last wave can arrive after the end of the fight.
    bool isTooLate = stage && (stage->isIncreaseExp || stage->DieMonsterViewId.Contains(view->id));
    if (isTooLate) return node->SetActive(false);
    EnterStage();
    // A monster that a boss has called appears without the entrance effect, as in the master's game.
    bool isCalled = bool(m_enemyControlEvent.As<Summoned>());
    if (stage && stage->entranceComplete && !isCalled) EnemySpawn_Base::InstantiateEntranceAnimation(node);
    const bool isNowhere = !way.HasGoal() && node->Position() == Vec3();
    if (forestType != ForestType::TEMPLE) {
        RemoteCopies::PutOnTile(node, tempLayerName);
        if (isNowhere && RemoteCopies::SceneHasTiles()) StartTask(PlaceIfLeft());
    }
    // A monster whose place was not received stays where it was made.
    const bool wasMadeSomewhere = node->Position() != Vec3();
    if (way.HasGoal() || !wasMadeSomewhere) node->SetLocalPosition(way.Goal());
    if (!isCalled) StartTask(HideIfDead());  // monsters that a boss has called are not revived
}

// The master who made the monster may have lost his line before he sent its place. The next master puts it in front of
// the players.
Task PhotonNetworkEnemyController::PlaceIfLeft() {
    co_await Until([this] { return way.HasGoal() || Mine(); });
    if (way.HasGoal()) co_return;
    constexpr int tile = 4, aheadOfPlayers = 12;
    FollowLayerManager::PlaceMonster(node, tile, tempLayerName, aheadOfPlayers);
}

// Keeps the health that was received: entering a stage would refill it.
void PhotonNetworkEnemyController::EnterStage() {
    double health = m_enemyInfo->tempEnemyHp;
    EnemySpawn_Base::Enter(node);
    m_enemyInfo->tempEnemyHp = health;
}

// Hides a monster that fell before this game joined, until it is revived.
Task PhotonNetworkEnemyController::HideIfDead() {
    co_await Seconds(.1);
    if (m_enemyInfo->Dead() && !m_enemyInfo->wasDead) node->SetActive(false);
}

// --- The shared state

// `sync(value)` sends the value in the game of the room's master, and reads it in all others.
void PhotonNetworkEnemyController::State(Exchange& sync) {
    if (!m_enemyControlEvent) return;
    const bool isSharedBoss = bool(m_enemyInfo->shared);
    SyncHealthAndPlace(sync);
    if (!IsInStage() && !isSharedBoss) return;
    SyncBehaviour(sync);
    if (IsInStage()) {
        SyncStatusEffects(sync);
        SyncHitSparks(sync);
        SyncBossBars(sync);
    }
    SyncHealthBar(sync);
    SyncAttack(sync);
    if (isSharedBoss) SyncBoss(sync);
}

void PhotonNetworkEnemyController::SyncHealthAndPlace(Exchange& sync) {
    using Bytes = std::vector<std::uint8_t>;
    sync(sync.IsReading() ? Bytes() : ConvertExactly<Bytes>(m_enemyInfo->SerializationData()),
         [this](const Bytes& health) { TakeHealth(health); });
    sync(node->LocalPosition(), [this](Vec3 at) { way.To(at); });  // the copy walks there
    sync(enemy->flipX);
}

// The room's master decides who lives, also about a monster that lies on the ground here.
void PhotonNetworkEnemyController::TakeHealth(const Value& received) {
    constexpr double longestDelay = .5;  // for so long after the death, states from before it may still arrive
    if (m_enemyInfo->wasDead && Time::now - deathTime < longestDelay) return;
    const double before = m_enemyInfo->tempEnemyHp;
    m_enemyInfo->MarshallingData(received);
    if (m_enemyInfo->Dead()) return;
    if (m_enemyInfo->fellHere)
        ReportDeath();
    else if (m_enemyInfo->wasDead) {  // revived
        node->SetActive(true);
        EnterStage();
    } else if (way.HasGoal() && m_enemyInfo->tempEnemyHp < before)
        m_enemyInfo->OnHit();
}

// The monster fell in a gap of the line, when this game was still the room's master. The new master has not heard of
// it, so the monster also loses the health that it still has there.
void PhotonNetworkEnemyController::ReportDeath() {
    constexpr int noCompanion = 0;
    const double healthThere = m_enemyInfo->tempEnemyHp;
    m_enemyInfo->tempEnemyHp = -1;
    m_enemyInfo->SendDamage(healthThere, Strike::Sword, noCompanion);
}

void PhotonNetworkEnemyController::SyncBehaviour(Exchange& sync) {
    EnemyControlEvent& monster = *m_enemyControlEvent;
    sync(monster.tempPosition);
    sync(monster.rangeDistance1);
    sync(monster.rangeDistance2);
    sync(monster.tempPos);
    sync(monster.rangeToFlee);
    sync(RemoteCopies::TileNameOf(*node), [this](const std::string& tile) { tempLayerName = tile; });
    SyncMotion(sync);
    sync(m_enemyInfo->hpBarCount);
}

void PhotonNetworkEnemyController::SyncMotion(Exchange& sync) {
    std::string motion = enemy->AnimationName();
    float speed = enemy->State() ? enemy->State()->timeScale * enemy->timeScale : 1;
    bool loop = enemy->loop;
    sync(motion);
    sync(speed);
    sync(loop);
    if (!sync.IsReading()) return;
    const bool isNewMotion = !enemy->IsPlaying(motion);
    if (isNewMotion) m_enemyInfo->SelectSkillDamage(motion);  // each attack has its own
    if (WasJustHit() || m_enemyInfo->fellHere) return;        // this game has chosen the motion itself
    const bool isPaused = speed == 0;
    RemoteCopies::Play(*enemy, motion, {.speed = isPaused ? 1 : speed, .loop = loop});
    enemy->loop = loop;
    enemy->timeScale = isPaused ? 0 : 1;
}

// A freeze, a poison or a stun: refers to the monster's own fields for it.
struct SharedEffect {
    Ref<Node>& marker;  // is seen on the monster while the effect lasts
    bool& isOn;
    float& secondsLeft;
    bool sendsMotion;  // that of the marker
};

static void SyncMarkersMotion(Exchange& sync, const Ref<Node>& marker) {
    auto figure = marker ? marker->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    sync(figure ? figure->AnimationName() : std::string(), [figure](const std::string& motion) {
        if (figure && !figure->IsPlaying(motion)) figure->SetAnimationName(motion);
    });
}

// `keepsOwn`: whether the effect lasts is read, but does not change it here.
static void SyncEffect(Exchange& sync, const SharedEffect& effect, bool keepsOwn) {
    sync(effect.marker && effect.marker->IsActiveIgnoringParents(), [&effect, keepsOwn](bool isShown) {
        if (effect.marker && !keepsOwn) effect.marker->SetActive(isShown);
    });
    if (effect.sendsMotion) SyncMarkersMotion(sync, effect.marker);
    sync(effect.isOn, [&effect, keepsOwn](bool isOn) {
        if (!keepsOwn) effect.isOn = isOn;
    });
    sync(effect.secondsLeft, [&effect, keepsOwn](float seconds) {
        if (!keepsOwn) effect.secondsLeft = seconds;
    });
}

void PhotonNetworkEnemyController::SyncStatusEffects(Exchange& sync) {
    EnemyControlEvent& monster = *m_enemyControlEvent;
    const SharedEffect effects[] = {{.marker = monster.freezeEffect,
                                     .isOn = monster.isFreezeFragment,
                                     .secondsLeft = monster.freezeDuration,
                                     .sendsMotion = true},
                                    {.marker = monster.poisonEffect,
                                     .isOn = monster.isPoisonFragment,
                                     .secondsLeft = monster.poisonDuration,
                                     .sendsMotion = false},
                                    {.marker = monster.stunEffect,
                                     .isOn = monster.isStunFragment,
                                     .secondsLeft = monster.stunDuration,
                                     .sendsMotion = true}};
    const bool keepsOwn = sync.IsReading() && WasJustHit();  // the room's master may not know of that hit yet
    for (auto& effect : effects) SyncEffect(sync, effect, keepsOwn);
}

// Sent, but not read: each game shows its own hit effects.
void PhotonNetworkEnemyController::SyncHitSparks(Exchange& sync) {
    auto sparks = m_enemyControlEvent->hitEffect;
    sync(sparks ? sparks->AnimationName() : std::string(), [](const std::string&) {});
    sync(sparks && sparks->loop, [](bool) {});
}

void PhotonNetworkEnemyController::SyncBossBars(Exchange& sync) {
    for (auto& bar : m_enemyInfo->BossHPList) {
        sync(bar->FillAmount(), [&](float part) { bar->SetFillAmount(part); });
        sync(bar->fillOrigin);
        sync(bar->node->IsActiveIgnoringParents(), [&](bool isShown) { bar->node->SetActive(isShown); });
    }
}

void PhotonNetworkEnemyController::SyncHealthBar(Exchange& sync) {
    auto& bar = m_enemyInfo->foregroundHp;
    if (!bar) return;
    sync(bar->FillAmount(), [this](float part) {
        const bool isShown = m_enemyInfo->hpBarCount > 0;
        m_enemyInfo->ChangeForegroundHp(part, isShown);
    });
    sync(bar->fillOrigin);
}

void PhotonNetworkEnemyController::SyncAttack(Exchange& sync) {
    EnemyControlEvent& monster = *m_enemyControlEvent;
    auto hitBox = monster.Damage ? monster.Damage->Get<Shape>() : Ref<Shape>();
    // Not read, because the copy's own motion switches its hit box on and off.
    if (monster.Damage) sync(hitBox && hitBox->IsEnabled(), [](bool) {});
    sync(EnemyDamage::timer);
    sync(monster.m_SummonCurrentState);
    const bool isSummonedAnt = monster.node->name.find("AntSummon") != std::string::npos;
    if (isSummonedAnt)
        sync(monster.node->IsActiveIgnoringParents(), [&](bool isShown) { monster.node->SetActive(isShown); });
    if (forestType == ForestType::TEMPLE) {
        sync(m_enemyInfo->curSkillDamagePerPlayerHp);
        sync(m_enemyInfo->curSkillUseStun);
    }
}

void PhotonNetworkEnemyController::SyncBoss(Exchange& sync) {
    EnemyControlEvent& monster = *m_enemyControlEvent;
    sync(m_enemyInfo->tempBaseEnemyAttack);
    sync(m_enemyInfo->tempMaxEnemyAttack);
    sync(std::uint8_t(m_enemyInfo->buffCount), [this](std::uint8_t count) { m_enemyInfo->buffCount = count; });
    m_enemyInfo->shared->State(sync);
    sync(monster.isSuperArmor);
    sync(monster.isInvincibility);
    if (auto body = monster.node->Get<Shape>(); sync.IsReading() && body) body->SetEnabled(!monster.isInvincibility);
}

// --- Movement of the copies

bool PhotonNetworkEnemyController::WasJustHit() const {
    constexpr double secondsAfterHit = .3;
    if (m_enemyControlEvent->ForestMonsterType == eMonsterType::Boss) return false;  // a boss is not moved by hits
    return Time::now - m_enemyControlEvent->lastHitTime < secondsAfterHit;
}

void PhotonNetworkEnemyController::OnFixedStep() {
    if (Here::IsSolo() || Mine()) return;
    if (!tempLayerName.empty() && tempLayerName != m_enemyControlEvent->LayerName) {
        m_enemyControlEvent->LayerName = tempLayerName;
        if (forestType != ForestType::TEMPLE) RemoteCopies::PutOnTile(node, tempLayerName);
        way.GoOnAfterNewTile(*node);
    }
    m_enemyControlEvent->Land();  // each game moves a thrown monster itself
    if (m_enemyControlEvent->IsBouncing()) return;
    node->SetLocalPosition(way.Next(node->LocalPosition()));
}

// --- Calls to the room's master

void PhotonNetworkEnemyController::EnemyTakeDamage(double PlayerDamage, int DamageType, int PetSlot, int) {
    constexpr int lastSlot = 3;
    const bool isValid =
        DamageType >= Strike::Sword && DamageType <= Strike::CompanionSkill && PetSlot >= 0 && PetSlot <= lastSlot;
    if (!Here::IsRoomMaster() || !isValid) return;
    m_enemyInfo->EnemyTakeDamage(PlayerDamage, DamageType, PetSlot, view->client->ActorOfRunningCall());
}
void PhotonNetworkEnemyController::EnemyDrains(double health, int) {
    if (Here::IsRoomMaster()) m_enemyInfo->AddDrainedHealth(health);
}

void PhotonNetworkEnemyController::EnemyTakeDamageNormal(double PlayerDamage, int DamageType, int PetSlot, int id,
                                                         std::string) {
    EnemyTakeDamage(PlayerDamage, DamageType, PetSlot, id);
}
void PhotonNetworkEnemyController::EnemyEffect(int effect, int) {
    EnemyControlEvent& monster = *m_enemyControlEvent;
    const bool hasEffect = monster.isFreezeFragment || monster.isPoisonFragment || monster.isStunFragment;
    if (Here::IsRoomMaster() && !hasEffect) monster.ApplyStatusEffect(effect);
}

void PhotonNetworkEnemyController::Weaken(std::size_t weakness, const Slots& seconds) {
    constexpr float maxSeconds = 60;
    const Slots shares = std::exchange(weaknessShares[weakness], {});  // each share counts for one such call
    constexpr std::size_t companions = 4;
    if (shares.size() != companions || seconds.size() != companions) return;
    for (std::size_t i = 0; i < companions; i++)
        if (shares[i] > 0 && seconds[i] > 0 && seconds[i] <= maxSeconds)
            m_enemyControlEvent->Weaken(EnemyControlEvent::Weakness(weakness), int(i), shares[i], seconds[i]);
}

// --- Calls that show something

void PhotonNetworkEnemyController::EnemyBounce(std::string Name, bool isLowerPosition, int, int type,
                                               std::string colName, int playerViewID, bool isLeft) {
    m_enemyControlEvent->EnemyBounceAnimation(Name, isLowerPosition, type, colName, playerViewID, isLeft);
}
void PhotonNetworkEnemyController::EnemyHitAnim(std::string monsterName, std::string colTagOfObject, float colPosition,
                                                std::string colName, int rand1, int rand2,
                                                std::string playerComboAttack, int) {
    m_enemyControlEvent->lastHitTime = Time::now;
    m_enemyControlEvent->EnemyHitAnim(monsterName, colTagOfObject, colPosition, colName, rand1, rand2,
                                      playerComboAttack);
}
void PhotonNetworkEnemyController::DodgeDamage(int) {
    if (IsPlaced()) m_enemyControlEvent->EnemyDodgeDamage();
}
void PhotonNetworkEnemyController::InstantiateDamageText(double totDamage, std::string colorForText, int) {
    if (IsPlaced()) m_enemyInfo->InstantiateDamageText(totDamage, colorForText);
}
void PhotonNetworkEnemyController::HitEffects1(float randHitEffect, int) {
    m_enemyControlEvent->HitEffects1(randHitEffect);
}
void PhotonNetworkEnemyController::InstantiateSkillHitEffect(std::string skillNameUsed, bool isFlipX, int playerId,
                                                             int) {
    if (!IsInStage()) return;
    auto player = view->client->FindView(playerId);
    const bool hasBody = player && player->node->ChildCount();
    m_enemyControlEvent->InstantiateSkillHitEffect(skillNameUsed, isFlipX,
                                                   hasBody ? player->node->Child(0) : Ref<Node>());
}
void PhotonNetworkEnemyController::InstantiatePetHitEffect(std::string colName, float colPosition, int) {
    if (IsPlaced()) m_enemyControlEvent->InstantiatePetHitEffect(colName, colPosition);
}

// --- Calls from the room's master

void PhotonNetworkEnemyController::UpdateMonsterDying(int, float) {
    if (forestType != ForestType::DAILYDUNGEON) ShowDeath();
}
void PhotonNetworkEnemyController::ShowDeath() {
    if (Mine() || m_enemyInfo->wasDead) return;
    m_enemyInfo->wasDead = true;
    deathTime = Time::now;
    m_enemyInfo->tempEnemyHp = -1;  // it stays dead even if the master leaves now
    m_enemyInfo->PlayVoice("Dying");
    RemoteCopies::Play(*enemy, "Dying");
    m_enemyControlEvent->UpdateMonsterDying(view->id);
}

// Attacks are called "Attack1"; monsters that shoot from several places add the place's number, as in "Attack1:3".
static bool IsKnownAttack(const EnemyControlEvent& monster, const std::string& attackAnim) {
    static const List<std::string> ordinaryAttacks{"Attack1", "Attack2", "Skill"};
    static const List<std::string> bossAttacks{"Attack3", "Skill2", "Skill3", "Skill4", "Skill5", "AOE", "Roar"};
    const auto parts = Split(attackAnim, ':');
    const bool isBoss = monster.m_eMonsterType != EnemyControlEvent::EMonsterType::NORMAL;
    const bool isAttack = ordinaryAttacks.Contains(parts[0]) || (isBoss && bossAttacks.Contains(parts[0]));
    const int place = parts.Count() > 1 ? ParseInt(parts[1]) : 1, lastPlace = 1 + monster.AddChargingPos.Count();
    return isAttack && parts.Count() <= 2 && place >= 1 && place <= lastPlace;
}

void PhotonNetworkEnemyController::InstantiateBullet(std::string attackAnim, int destinationId, int, int counter1) {
    if (!IsKnownAttack(*m_enemyControlEvent, attackAnim)) return;
    auto target = view->client->FindView(destinationId);
    m_enemyControlEvent->InstantiateBullet(attackAnim, counter1, target ? target->node : Ref<Node>());
}

void PhotonNetworkEnemyController::SummonActiveMonster(int Count, int Id, bool active) {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return;
    if (!active) {  // hides the one with this id
        auto summoned = view->client->FindView(Id);
        if (summoned && stage->Summon.Contains(summoned->node)) summoned->node->SetActive(false);
        return;
    }
    // Shows those of the first `Count` that are hidden, side by side.
    for (int i = 0; i < std::min(Count, stage->Summon.Count()); i++) {
        Ref<Node> summoned = stage->Summon[i];
        if (!summoned || summoned->IsActiveIgnoringParents()) continue;
        summoned->SetActive(true);
        summoned->SetPosition(node->Child(0)->Position() + Vec3{float(i), 0, 0});
    }
}

void PhotonNetworkEnemyController::MonsterRegen(int, Vec3 spawnPos) {
    way.PlaceAtOnce(*node, spawnPos);
    CooperativeDungeonSpawnPoint::Respawn(*node, spawnPos);
}

void PhotonNetworkEnemyController::EnemyPlaySFX(std::string audioName, int type, bool loop, float delay) {
    constexpr float longestDelay = 10;
    MemoryPool_Sound::Instance()->NewItem(audioName, type != 0, loop, Clamp(delay, 0.f, longestDelay));
}
