#include "game/multiplayer/companions/PhotonNetworkPetController_Forest.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/modes/raid/RaidPlayers.h"
#include "game/multiplayer/RemoteCopies.h"

using namespace GameInformation;

FIELDS(PhotonNetworkPetController_Forest, Component, m_CompanionDivision)
OWNER_CALLS(PhotonNetworkPetController_Forest, ShowType, PetAnim, PetStun, InstantiateBullet, ChangeForegroundHp,
            HitEffectsDelay, InstantiateFreeze, InstantiateDamageText, PetPlaySFX, DisablePet, InstantiatePetData)

// --- Creation

void PhotonNetworkPetController_Forest::OnCreated() {
    Begin(*this);
    m_Pet_ControlEvent = node->Get<Pet_ControlEvent>();
}

void PhotonNetworkPetController_Forest::OnFirstFrame() {
    if (Mine())
        OwnerName = FinalUsername;
    else
        SetUpRemoteCopy();
    UpdateOwnerRing();
}

void PhotonNetworkPetController_Forest::SetUpRemoteCopy() {
    isSetUp = true;
    // Where players fight each other, the companion is on its owner's side.
    if (auto* owner = view->client->FindPlayer(view->owner); owner && Mode::Now().rivals)
        m_Pet_ControlEvent->side = PvpSide(owner->actor, GetPropAs<int>(owner->props, "GuildID"));
    if (!m_Pet_ControlEvent->isSummon) return;
    if (auto stage = GeneratorParent::forestGenerator) stage->ShowType(m_Pet_ControlEvent->petTypeName, node);
    StartTask(SummonLiveTime(m_Pet_ControlEvent->summonTime));
}

// Hides a summoned companion once its time is over, in case its owner's game is late to remove it.
Task PhotonNetworkPetController_Forest::SummonLiveTime(float summonTime) {
    constexpr float delay = .5f;
    co_await Seconds(summonTime + delay);
    node->SetActive(false);
}

// --- The shared state

// `sync(value)` sends the value in its owner's game, and reads it in all others.
void PhotonNetworkPetController_Forest::State(Exchange& sync) {
    if (!m_Pet_ControlEvent || !m_Pet_ControlEvent->pet) return;
    SkeletonAnimation& pet = *m_Pet_ControlEvent->pet;
    RemoteCopies::TilePosition place;
    if (!sync.IsReading()) place = RemoteCopies::TilePositionOf(*node);
    sync(place.at, [this](Vec3 at) { way.To(at); });  // the copy walks there
    SyncHealth(sync);
    std::string motion = pet.AnimationName();
    float speed = pet.timeScale;
    bool loop = pet.loop;
    sync(motion);
    sync(speed);
    sync(pet.flipX);
    sync(loop);
    sync(place.tile, [this](const std::string& tile) { tempLayerName = tile; });
    sync(OwnerName);
    if (!sync.IsReading()) return;
    ShowMotion(motion, speed, loop);
    ShowIceIfFrozen();
}

// Its health, and whether it is frozen.
void PhotonNetworkPetController_Forest::SyncHealth(Exchange& sync) {
    using Bytes = std::vector<std::uint8_t>;
    Bytes numbers;
    if (!sync.IsReading()) numbers = ConvertExactly<Bytes>(m_Pet_ControlEvent->thisPetInfo->SerializationData());
    sync(numbers, [this](const Bytes& received) { m_Pet_ControlEvent->thisPetInfo->MarshallingData(received); });
}

void PhotonNetworkPetController_Forest::ShowMotion(const std::string& motion, float speed, bool loop) {
    constexpr float fastest = 10;
    const bool isLooping = loop && motion.find("Dying") == motion.npos;  // nobody falls twice
    if (motion != lastReceivedMotion || isLooping)
        RemoteCopies::Play(*m_Pet_ControlEvent->pet, motion, {.speed = Clamp(speed, 0.f, fastest), .loop = isLooping});
    lastReceivedMotion = motion;
}

void PhotonNetworkPetController_Forest::ShowIceIfFrozen() {
    auto& ice = m_Pet_ControlEvent->freezeEffect;
    const bool isFrozen = m_Pet_ControlEvent->isFreeze;
    if (ice && ice->IsActiveIgnoringParents() != isFrozen) m_Pet_ControlEvent->ShowFreeze(isFrozen);
}

// --- Movement of the copies, and the ring under each companion

void PhotonNetworkPetController_Forest::OnFrame() { UpdateOwnerRing(); }
void PhotonNetworkPetController_Forest::OnFixedStep() {
    if (Here::IsSolo() || Mine() || !isSetUp) return;
    if (RemoteCopies::SceneHasTiles() && forestType != ForestType::TEMPLE && currentTile != tempLayerName) {
        currentTile = tempLayerName;
        RemoteCopies::PutOnTile(node, currentTile);
        way.GoOnAfterNewTile(*node);
    }
    node->SetLocalPosition(way.Next(node->LocalPosition()));
}

// The own companions have one colour, and those of each other member of the party another.
static Color RingColor(const std::string& owner) {
    static const Color own = Color::Hex(0x3F83C6);
    static const Color ofOthers[] = {Color::Hex(0xF2BC3D), Color::Hex(0xEE8A35), Color::Hex(0x5DA35A)};
    if (PartyID.empty()) return own;
    const auto member = std::ranges::find(partyMembers, owner, &Member::name) - partyMembers.begin();
    const bool isOthers = member < std::min(partyMembers.Count(), int(std::size(ofOthers)));
    return isOthers ? ofOthers[member] : own;
}
void PhotonNetworkPetController_Forest::UpdateOwnerRing() {
    if (!m_CompanionDivision) return;
    auto stage = GeneratorParent::forestGenerator;
    const bool isHiddenBySkill = PartyID.empty() && stage && stage->isPetDoingSkill;
    const bool isShown = monsterNeedTokill > 0 && !isHiddenBySkill;
    if (m_CompanionDivision->node->IsActiveIgnoringParents() != isShown) m_CompanionDivision->node->SetActive(isShown);
    m_CompanionDivision->color = RingColor(OwnerName);
}

// --- Calls from its owner's game

void PhotonNetworkPetController_Forest::ShowType(std::string petItemType, int) {
    if (auto stage = TestGeneratorParent::GetClass()) stage->ShowType(petItemType, node);
}
void PhotonNetworkPetController_Forest::PetAnim(bool loop, std::string anim, int) {
    if (RemoteCopies::SceneHasTiles())
        RemoteCopies::Play(*m_Pet_ControlEvent->pet, anim, {.loop = loop, .restartIfOver = true});
}
void PhotonNetworkPetController_Forest::PetStun(bool isStun, int) {
    if (Scenes::Active() == "BossRaid" || Scenes::Active() == "CooperativeForest") m_Pet_ControlEvent->ShowStun(isStun);
}
void PhotonNetworkPetController_Forest::InstantiateBullet(std::string attackAnim, int destinationId, int counter,
                                                          bool isParent, float baseOnDistance, int) {
    static const List<std::string> knownAttacks = {"Attack1", "Attack2", "Atttack11", "Skill"};
    auto target = view->client->FindView(destinationId);
    if (!target || counter < 0 || !knownAttacks.Contains(attackAnim)) return;
    // Shots are numbered from 1; a 0 from another game also means the first one.
    m_Pet_ControlEvent->InstantiateBullet(attackAnim, isParent ? target->node : target->node->Child(0),
                                          std::max(counter, 1), baseOnDistance);
}
void PhotonNetworkPetController_Forest::ChangeForegroundHp(float fillAmount, bool active, int) {
    if (RemoteCopies::SceneHasTiles() || Scenes::Active() == "BossRaid")
        m_Pet_ControlEvent->ChangeForegroundHp(Clamp01(fillAmount), active);
}
void PhotonNetworkPetController_Forest::HitEffectsDelay(int randHitEffect, int) {
    if (randHitEffect == 1 || randHitEffect == 2) m_Pet_ControlEvent->HitEffectsDelay(randHitEffect);
}
void PhotonNetworkPetController_Forest::InstantiateFreeze(int) { m_Pet_ControlEvent->ShowFreeze(true); }
void PhotonNetworkPetController_Forest::InstantiateDamageText(double totalEnemyDamage, int) {
    m_Pet_ControlEvent->InstantiateDamageText(totalEnemyDamage);
}
void PhotonNetworkPetController_Forest::PetPlaySFX(std::string audioName) {
    if (RemoteCopies::SceneHasTiles() || (Scenes::Active() == "BossRaid" && RemoteCopies::IsOnScreen(*node)))
        MemoryPool_Sound::Instance()->NewItem(audioName);
}
void PhotonNetworkPetController_Forest::DisablePet(int) { node->SetActive(false); }
void PhotonNetworkPetController_Forest::InstantiatePetData(float distance, float returnOffset, float movementDistance,
                                                           float minusMovementDistance, float attack1Distance,
                                                           float attack2Distance, float skillDistance,
                                                           float absorbSeconds, int) {
    m_Pet_ControlEvent->InstantiatePetData(distance, returnOffset, movementDistance, minusMovementDistance,
                                           attack1Distance, attack2Distance, skillDistance, absorbSeconds);
}
