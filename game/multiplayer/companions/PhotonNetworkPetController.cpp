#include "game/multiplayer/companions/PhotonNetworkPetController.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Scenes.h"
#include "game/multiplayer/RemoteCopies.h"

using namespace GameInformation;

FIELDS(PhotonView_Arena, Component)
FIELDS(PhotonNetworkPetController, PhotonNetworkPetController_Forest)
OWNER_CALLS(PhotonNetworkPetController, PetAnim, InstantiateDamageTextlong, PetMissDamage, PetCompleteAnim)
PEER_CALLS(PhotonNetworkPetController, Pet_RDamage, Player_RDamage, AI_RDamage)
FIELDS(TempPetCompleteAnimation, Component)

static bool InArena() { return SceneName == ArenaStaticData::Arena_Field_Scense; }

// --- Creation

void PhotonNetworkPetController::OnFirstFrame() {
    if (Mode::Now().isGuildWar) {
        constexpr float scale = 15;
        constexpr int overField = 2;
        node->SetLocalScale({scale, scale, scale});
        if (m_Pet_ControlEvent->pet) m_Pet_ControlEvent->pet->order = overField;
    }
    PhotonNetworkPetController_Forest::OnFirstFrame();
    arenaView = node->Get<PhotonView_Arena>();
}

void PhotonNetworkPetController::SetUpRemoteCopy() {
    PhotonNetworkPetController_Forest::SetUpRemoteCopy();
    if (Mode::Now().isGuildWar) node->SetTag("EnemyPlayer");
    // Only the owner's game decides about hits on this companion, so the copy here has no collision shape.
    if (auto body = node->Get<Shape>(); body && !InArena()) body->SetEnabled(false);
    const bool countsAsMonster = node->Tag() == "EnemyParent";
    if (!InArena() || countsAsMonster) return;
    node->SetTag("EnemyPet");
    node->GetOrAdd<TempPetCompleteAnimation>();
    node->GetOrAdd<PhotonView_Arena>();
}

// --- The shared state

// `sync(value)` sends the value in its owner's game, and reads it in all others.
void PhotonNetworkPetController::State(Exchange& sync) {
    if (!m_Pet_ControlEvent || !m_Pet_ControlEvent->pet) return;
    if (InArena() && !arenaView) return;
    SyncMovement(sync);
    const bool isInStage =
        IsStage(SceneName) || forestType == ForestType::BOSSRAID || forestType == ForestType::BATTLETOWER;
    if (isInStage) {
        SyncTile(sync);
        sync(OwnerName);
    } else if (Mode::Now().isGuildWar) {
        SyncTile(sync);
        SyncGuildWar(sync);
    } else if (InArena()) {
        SyncTile(sync);
        sync(OwnerName);
        SyncArena(sync);
    }
}

void PhotonNetworkPetController::SyncMovement(Exchange& sync) {
    Pet_ControlEvent& companion = *m_Pet_ControlEvent;
    sync(node->LocalPosition(), [this](Vec3 at) { way.To(at); });  // the copy walks there
    sync(companion.pet->timeScale);
    sync(companion.pet->flipX);
    sync(companion.petMovementSpeed);
    sync(companion.petMovementSpeedTimeScale);
    sync(companion.petAttackSpeedTimeScale);
}

void PhotonNetworkPetController::SyncTile(Exchange& sync) {
    sync(m_Pet_ControlEvent->LayerName, [this](const std::string& tile) { tempLayerName = tile; });
}

void PhotonNetworkPetController::SyncGuildWar(Exchange& sync) {
    Pet_Info& info = *m_Pet_ControlEvent->thisPetInfo;
    sync(ownTeam, [this](eTeam team) { LocalTeam = team; });
    sync(sync.IsReading() ? "" : info.GetStatString(), [&](const std::string& stats) { info.SetStatString(stats); });
}

void PhotonNetworkPetController::SyncArena(Exchange& sync) {
    using View = PhotonView_Arena;
    Pet_ControlEvent& companion = *m_Pet_ControlEvent;
    if (!sync.IsReading()) {
        arenaView->m_eTeam = View::eTeam(companion.side);
        arenaView->m_ePlayerMod = View::ePlayerMod::Pet;
        arenaView->m_eState = companion.thisPetInfo->tempPetHp < 1 ? View::eState::Die : View::eState::Alive;
    }
    sync(arenaView->m_eTeam);
    sync(arenaView->m_eState);
    sync(arenaView->m_ePlayerMod);
    companion.side = int(arenaView->m_eTeam);
}

// --- Calls from other games

void PhotonNetworkPetController::PetAnim(bool loop, std::string anim, int) {
    RemoteCopies::Play(*m_Pet_ControlEvent->pet, anim, {.loop = loop, .restartIfOver = true});
}
void PhotonNetworkPetController::ChangeForegroundHp(float fillAmount, bool active, int) {
    m_Pet_ControlEvent->ChangeForegroundHp(Clamp01(fillAmount), active);
    Pet_Info& info = *m_Pet_ControlEvent->thisPetInfo;  // fighters that look for the weakest target read its health
    if (active) info.tempPetHp = double(Clamp01(fillAmount)) * info.origPetHp;
}
void PhotonNetworkPetController::PetPlaySFX(std::string audioName) {
    if (RemoteCopies::IsOnScreen(*node)) MemoryPool_Sound::Instance()->NewItem(audioName);
}
void PhotonNetworkPetController::InstantiateDamageTextlong(double totalEnemyDamage, int) {
    if (InArena()) m_Pet_ControlEvent->InstantiateDamageText(totalEnemyDamage);
}
void PhotonNetworkPetController::PetMissDamage(int) {
    if (auto& place = m_Pet_ControlEvent->spawnPointMonsterText)
        DamageTexts::Show(place->DrawnPosition(), "Miss", White, 30);
}
void PhotonNetworkPetController::PetCompleteAnim(std::string, int) {
    if (!Mine()) node->GetOrAdd<TempPetCompleteAnimation>();
}

void PhotonNetworkPetController::Pet_RDamage(double returnDamage, int Id) { Hits::Returned(Id, returnDamage); }

// --- Removal

void TempPetCompleteAnimation::OnFixedStep() {
    auto companion = node->Get<Pet_ControlEvent>();
    if (isLeaving || !companion || !companion->pet) return;
    auto& healthBar = companion->thisPetInfo->foregroundHp;
    const bool wasSentAway = companion->pet->IsPlaying("Exit");
    const bool hasFallen = healthBar && healthBar->FillAmount() <= 0;
    isLeaving = wasSentAway || hasFallen;
    if (isLeaving) StartTask(CompleteAnim(wasSentAway ? "Exit" : "Dying"));
}

// Waits until the motion has ended, not counting the time in which the figure is paused. Then removes the companion.
Task TempPetCompleteAnimation::CompleteAnim(std::string motion) {
    auto figure = node->Get<Pet_ControlEvent>()->pet;
    const float length = figure->Duration(motion);
    for (float played = 0; played <= length;) {
        co_await NextFrame();
        if (figure->timeScale != 0) played += Time::delta;
    }
    isLeaving = false;  // the companion may be revived and fall again
    if (motion == "Exit")
        node->Destroy();
    else
        node->SetActive(false);
}
