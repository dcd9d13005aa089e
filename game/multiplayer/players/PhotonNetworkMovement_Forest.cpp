#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

#include <cmath>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Mover.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/multiplayer/monsters/PhotonNetworkEnemyController.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PhotonNetworkMovement_Forest, Component)
OWNER_CALLS(PhotonNetworkMovement_Forest, PlayerSetEquipment, PlayerResetPosition, PlayerInstantiateFreeze,
            PlayerLocalScale, IsJumping, PlayerRevive, PlayerInstantiateSkillEffect, PlayerInstantiateHitEffect,
            PlayerInstantiateDamageText, PlayerDyingAnimation, PlayerAnim, FindAllEnemySeenInCameraWhenAttack,
            PlayerPlaySFX, SetStun, PartyStageClearCheck, PartyCountDownTextRPC, UpdatewavePositionCount,
            PartyStageClear, TempleWallActive, EnemyInstantiateEntranceAnimation)

static Ref<ForestGenerator> Stage() { return GeneratorParent::forestGenerator; }

// --- Creation

void PhotonNetworkMovement_Forest::OnCreated() {
    Begin(*this);
    character = node->Child(0)->Get<SkeletonAnimation>();
    m_PlayerControlEvent = node->Child(0)->Get<PlayerControlEvent>();
    m_PlayerController = node->Child(0)->Get<PlayerController>();
}

void PhotonNetworkMovement_Forest::OnInstantiated(NetworkView&) {  // also when the pool reuses the object
    ownerClock = 0;
    ShowOwnerConnection(true);
    way = {};
    hasReceivedHealth = false;
    const bool isReused = isSetUp;  // then it gets no first frame any more
    isSetUp = false;
    if (isReused) OnFirstFrame();
}

void PhotonNetworkMovement_Forest::OnFirstFrame() {
    isSetUp = true;
    if (Mine()) return Announce(Dress());  // tells the others what he wears
    if (auto mover = node->Get<Mover>()) mover->SetEnabled(false);
    if (auto* owner = view->client->FindPlayer(view->owner)) playerName = owner->name;
    // His game says what he wears only a moment later.
    auto lastSeen = Outfit::Of(playerName);
    if (lastSeen && outfit.shirt.empty()) lastSeen->Wear(character);
    if (!RemoteCopies::SceneHasTiles()) return;
    AttachToTile();
    node->SetLocalPosition(way.Goal());
    if (PartyID.empty() || Mode::Now().walksOnTwoAxes) return;
    constexpr int monsters = 12;
    character->order = monsters + ForestGenerator::Layout;  // friends stand in front of monsters, one behind the other
    if (ForestGenerator::Layout > 0) ForestGenerator::Layout--;
}

void PhotonNetworkMovement_Forest::AttachToTile() {
    if (m_PlayerController) m_PlayerController->LayerName = tempLayerName;
    RemoteCopies::PutOnTile(node, tempLayerName);
}

// --- The shared state

// Where the character stands, relative to the nearest tile: the one that carries it can lie far away in the other
// games.
static RemoteCopies::TilePosition PlaceOf(const Node& character) {
    if (RemoteCopies::SceneHasTiles()) {
        auto place = RemoteCopies::TilePositionOf(character);
        if (!place.tile.empty()) return place;
    }
    return {RemoteCopies::TileNameOf(character), character.LocalPosition()};
}

// `sync(value)` sends the value in the game whose character it is, and reads it in all others.
void PhotonNetworkMovement_Forest::State(Exchange& sync) {
    if (!Stage()) return;
    RemoteCopies::TilePosition place;
    if (!sync.IsReading()) place = PlaceOf(*node);
    sync(place.at, [this](Vec3 at) {
        at.z = Mode::Now().walksOnTwoAxes ? at.y : 0;  // then a character lower on the screen is drawn in front
        way.To(at);
    });
    sync(character->flipX);
    PartyState ownersRole = PartyLink::partyState;
    sync(ownersRole);
    if (RemoteCopies::SceneHasTiles()) {
        SyncPartyStatus(sync, ownersRole);
        Move(sync, place.tile);  // his tile and motion
    }
    SyncOwner(sync);
    sync(LookAt);
    SyncStun(sync);
    SyncStage(sync, ownersRole);
}

void PhotonNetworkMovement_Forest::SyncStun(Exchange& sync) {
    const bool isStunned = m_PlayerControlEvent && m_PlayerControlEvent->stunObj &&
                           m_PlayerControlEvent->stunObj->IsActiveIgnoringParents();
    sync(isStunned, [this](bool isOn) {
        if (m_PlayerControlEvent) m_PlayerControlEvent->ActiveStunObj(isOn);
    });
}

// Only the room's master sends the stage's progress, and only the party's leader the fight's clocks.
void PhotonNetworkMovement_Forest::SyncStage(Exchange& sync, PartyState ownersRole) {
    const bool hasProgress = sync.IsReading() ? sync.HasNext<int>() : Here::IsRoomMaster();
    if (hasProgress) SyncProgress(sync);
    const bool hasClocks = ownersRole == PartyState::MASTER && (!sync.IsReading() || BelongsToLeader());
    auto& core = Stage()->m_pCore;
    if (core && hasClocks) core->SyncClocks(sync);
}

bool PhotonNetworkMovement_Forest::BelongsToLeader() const {
    auto* owner = view->client->FindPlayer(view->owner);
    return owner && owner->name == partyMasterName;
}

bool PhotonNetworkMovement_Forest::BelongsToPartyMember() const {
    auto* owner = view->client->FindPlayer(view->owner);
    return owner && std::ranges::count(partyMembers, owner->name, &Member::name);
}

// The leader chooses for all how fast the game runs, and whether a stage begins again by itself.
static void TakeLeadersSettings(float speed, bool repeatsStage) {
    constexpr float slowest = .1f, fastest = 4;
    if (speed < slowest || speed > fastest) return;
    isAutoRepeat = repeatsStage;
    SetTimeScaleRate(speed);
}

void PhotonNetworkMovement_Forest::SyncPartyStatus(Exchange& sync, PartyState ownersRole) {
    int id = UserIDRandNumber;
    double hp = CurHp;
    float mp = CurMp, ping = float(RoomClient::Game().RoundTripSeconds()), speed = StageTime::Chosen();
    bool repeatsStage = isAutoRepeat;
    sync(id);
    sync(hp);
    sync(mp);
    sync(ping);
    sync(speed);
    sync(repeatsStage);
    if (!sync.IsReading()) return;
    if (onMemberStatusReceived) onMemberStatusReceived(id, hp, mp);
    Health(hp);  // the copy then has it, too
    const bool isLeader = ownersRole == PartyState::MASTER && BelongsToLeader();
    if (isLeader) TakeLeadersSettings(speed, repeatsStage);
}

// Whose character it is, and how long his game has run.
void PhotonNetworkMovement_Forest::SyncOwner(Exchange& sync) {
    sync(FinalUsername, [this](const std::string& name) { playerName = name; });
    sync(ownerClock);
}

// Takes over the health that the owner's game has sent.
void PhotonNetworkMovement_Forest::Health(double hp) {
    if (m_PlayerController) m_PlayerController->playerHp = hp;
    const bool hadFallenBefore = !hasReceivedHealth && hp < 1;  // the call that told it came before this copy was made
    if (hadFallenBefore) RemoteCopies::Play(*character, "[Battle] Dying");
    hasReceivedHealth = true;
}

// Sends or reads the character's tile and motion.
void PhotonNetworkMovement_Forest::Move(Exchange& sync, const std::string& ownTile) {
    sync(ownTile, [this](const std::string& tile) { tempLayerName = tile; });
    auto combo = m_PlayerController ? m_PlayerController->playerAttackCombo : PhotonControl::PlayerAttackCombo::Clear;
    sync(combo, [this](auto received) {
        if (m_PlayerController) m_PlayerController->playerAttackCombo = received;
    });
    SyncMotion(sync);
    if (m_PlayerControlEvent && m_PlayerController) sync(m_PlayerControlEvent->isFreeze);
}

// Staggering, falling and getting up play once. The owner's game keeps their last picture until he moves on.
static bool PlaysOnce(const std::string& motion) {
    return motion.starts_with("[Battle] Hit") || motion.find("[Battle] Dying") != motion.npos ||
           motion == "[Battle] Revive";
}

void PhotonNetworkMovement_Forest::SyncMotion(Exchange& sync) {
    auto* figure = character->State();
    auto* track = figure ? figure->Current(0) : nullptr;
    std::string motion = character->AnimationName();
    bool loop = track && track->loop;
    float speed = figure ? figure->timeScale : 1;
    sync(motion);
    sync(loop);
    sync(speed);
    if (!sync.IsReading()) return;
    const bool playsOnce = PlaysOnce(motion);
    RemoteCopies::Play(*character, motion, {.speed = speed, .loop = loop && !playsOnce, .restartIfOver = !playsOnce});
}

// What the room's master tells about the stage. Where it is made, it has this game's own values.
struct StageProgress {
    int monstersLeft = monsterNeedTokill;
    List<int> fallenMonsters = Stage()->DieMonsterViewId;  // the ids of their views
    int spawnedMonsters = Stage()->totalMonsterSpawn;
    int playersAtEnd = PartyTotalPlayerAfterFinishStage;  // so many were still there when the stage was finished
    int wave = Stage()->m_wavePositionCount;
    bool hasBegun = Stage()->entranceComplete;  // the characters have walked in

    void Sync(Exchange& sync);
    void SyncFallenMonsters(Exchange& sync);
};

void StageProgress::Sync(Exchange& sync) {
    sync(monstersLeft);
    SyncFallenMonsters(sync);
    if (RemoteCopies::SceneHasTiles()) {
        sync(spawnedMonsters);
        sync(playersAtEnd);
    }
    sync(hasBegun);
    if (RemoteCopies::SceneHasTiles()) {
        sync(wave);
        sync(wave);  // other games expect it twice
    }
    // Other games send where their mini map marks monsters. Here each game marks its own copies.
    int marks = 0;
    sync(marks);
    Vec3 place;
    Quat turn;
    for (int i = 0; i < marks; i++) {
        sync(place);
        sync(turn);
    }
}

// All of them are sent, so that a player who joined late or missed a call knows them, too.
void StageProgress::SyncFallenMonsters(Exchange& sync) {
    constexpr int maxCount = 5000;
    int count = fallenMonsters.Count();
    sync(count);
    if (count < 0 || count > maxCount) Fail("a stage with so many dead cannot be");
    fallenMonsters.resize(std::size_t(count));
    for (int& view : fallenMonsters) sync(view);
}

void PhotonNetworkMovement_Forest::SyncProgress(Exchange& sync) {
    StageProgress progress;
    progress.Sync(sync);
    if (!sync.IsReading() || !progress.hasBegun) return;
    auto* master = view->client->Master();
    const bool isFromMaster = master && master->actor == view->owner && !Here::IsRoomMaster();
    if (!isFromMaster) return;
    MarkDeadMonsters(progress.fallenMonsters);
    monsterNeedTokill = progress.monstersLeft;
    Stage()->totalMonsterSpawn = progress.spawnedMonsters;
    Stage()->m_wavePositionCount = progress.wave;
    PartyTotalPlayerAfterFinishStage = progress.playersAtEnd;
}

void PhotonNetworkMovement_Forest::MarkDeadMonsters(const List<int>& monsterViewIds) {
    auto stage = Stage();
    for (int id : monsterViewIds) {
        if (stage->DieMonsterViewId.Contains(id)) continue;
        auto object = view->client->FindView(id);
        auto monster = object ? object->node->Get<PhotonNetworkEnemyController>() : Ref<PhotonNetworkEnemyController>();
        // The call that tells of this death is still on its way, or was missed.
        if (monster) monster->UpdateMonsterDying(id, 1);
    }
    stage->DieMonsterViewId = monsterViewIds;
}

// --- Movement of the copies, and whether the owner's game still runs

void PhotonNetworkMovement_Forest::OnFrame() {
    if (Mine()) {
        ownerClock += Time::unscaledDelta;
        if (m_PlayerController) LookAt = m_PlayerController->player->flipX ? Right : Left;
        return;
    }
    const bool isShownConnected = character->node->Tag() == "Player";  // see `ShowOwnerConnection`
    if (isShownConnected != IsOwnerConnected()) ShowOwnerConnection(IsOwnerConnected());
}

bool PhotonNetworkMovement_Forest::AreOthersPlaced() {
    if (monsterNeedTokill < 1) return true;  // the others have won already
    auto all = Node::FindComponents<PhotonNetworkMovement_Forest>();
    auto isPlaced = [](auto& character) { return character->Mine() || character->ownerClock != 0; };
    if (!std::ranges::all_of(all, isPlaced)) return false;
    if (!Here::IsPartyFight()) return true;
    auto isHere = [&](const Member& member) {
        return std::ranges::any_of(all, [&](auto& character) { return character->playerName == member.name; });
    };
    // The room's master makes the monsters once his own loading screen has gone.
    bool hasMonsters = Here::IsRoomMaster() || !Node::FindComponents<PhotonNetworkEnemyController>().empty();
    return hasMonsters && std::ranges::all_of(partyMembers, isHere);
}
static const bool placedHookRegistered = [] {
    ForestGenerator::areOthersPlaced = PhotonNetworkMovement_Forest::AreOthersPlaced;
    return true;
}();

// While the owner's game is silent, monsters do not attack his character.
void PhotonNetworkMovement_Forest::ShowOwnerConnection(bool isConnected) {
    character->node->SetTag(isConnected ? "Player" : "Untagged");
    RemoteCopies::ShowIfConnected(*character, isConnected);
}

void PhotonNetworkMovement_Forest::OnFixedStep() {
    if (Mine() || !isSetUp) return;
    if (m_PlayerController && RemoteCopies::SceneHasTiles()) {
        const bool looksRight = LookAt == Right;
        if (auto& icon = m_PlayerController->playerIcon) icon->SetLocalRotation({0, looksRight ? 0.f : 180.f, 0});
        if (tempLayerName != m_PlayerController->LayerName) {
            AttachToTile();
            way.GoOnAfterNewTile(*node);
        }
    }
    node->SetLocalPosition(way.Next(node->LocalPosition()));
}

// --- Equipment. It is sent as fifteen names in a fixed order.

static constexpr std::string Outfit::*outfitFields[] = {&Outfit::shorts,
                                                        &Outfit::shirt,
                                                        &Outfit::gloves,
                                                        &Outfit::boots,
                                                        &Outfit::weapon,
                                                        nullptr,
                                                        nullptr,
                                                        &Outfit::head,
                                                        &Outfit::back,
                                                        &Outfit::aura,
                                                        &Outfit::title,
                                                        &Outfit::upperCostume,
                                                        &Outfit::lowerCostume,
                                                        &Outfit::shirtEffect,
                                                        &Outfit::bootsEffect};
constexpr int hairIndex = 5, faceIndex = 6;

std::string PhotonNetworkMovement_Forest::Dress() const {
    Outfit outfit = Outfit::Own();
    std::string text;
    for (int i = 0; i < int(std::size(outfitFields)); i++) {
        if (i) text += ",";
        if (i == hairIndex)
            text += outfit.Hair();
        else if (i == faceIndex)
            text += outfit.Face();
        else
            text += outfit.*outfitFields[i];
    }
    return text;
}
static int StyleNumber(const std::string& atlas) { return ParseInt(atlas.substr(atlas.rfind(' ') + 1)); }

void PhotonNetworkMovement_Forest::Announce(const std::string& text) {
    Here::SendCall(*this, "PlayerSetEquipment", {text, CharacterPlayer, view ? view->id : 0},
                   RoomTarget::OthersBuffered);
}

void PhotonNetworkMovement_Forest::PlayerSetEquipment(std::string Params, int gender, int) {
    auto names = Split(Params, ',');
    constexpr int minNames = 8;  // up to the head
    if (names.Count() < minNames || names[hairIndex].empty() || names[faceIndex].empty()) return;
    outfit = {.gender = gender ? 1 : 0, .hair = StyleNumber(names[hairIndex]), .face = StyleNumber(names[faceIndex])};
    for (int i = 0; i < std::min(names.Count(), int(std::size(outfitFields))); i++)
        if (outfitFields[i]) outfit.*outfitFields[i] = names[i];
    outfit.Wear(character);
}

// --- Calls from its owner

// Ignores the place in the call, as the character's place also comes with its state.
void PhotonNetworkMovement_Forest::PlayerResetPosition(Vec3, int) {
    if (RemoteCopies::SceneHasTiles()) node->Child(0)->SetLocalPosition({});
}
void PhotonNetworkMovement_Forest::PlayerInstantiateFreeze(int) { PlayerControlEvent::ShowFreezeEffect(*node); }
void PhotonNetworkMovement_Forest::PlayerLocalScale(Vec3 localScale, int) {
    constexpr float largest = 10;
    if (std::abs(localScale.x) <= largest && std::abs(localScale.y) <= largest) node->SetLocalScale(localScale);
}
void PhotonNetworkMovement_Forest::IsJumping(bool isPressJump, int totalJump, bool isJump, int, int) {
    if (!m_PlayerController) return;
    m_PlayerController->isPressJump = isPressJump;
    m_PlayerController->isJump = isJump;
    m_PlayerController->totalJump = float(totalJump);
}
void PhotonNetworkMovement_Forest::PlayerRevive(std::string reviveName, int) {
    auto light = m_PlayerControlEvent ? m_PlayerControlEvent->Revive : Ref<SkeletonAnimation>();
    if (!light) return;
    const bool isOver = reviveName == "empty";
    light->node->SetActive(!isOver);
    light->SetAnimationName(reviveName);
}
void PhotonNetworkMovement_Forest::PlayerInstantiateSkillEffect(std::string skillName, bool isgrounded, int) {
    auto stage = Stage();
    auto buttons =
        stage && stage->panelController ? stage->panelController->Get<ControllerScreen>() : Ref<ControllerScreen>();
    if (buttons) buttons->instantiateSkillEffect(skillName, isgrounded, node);
}
void PhotonNetworkMovement_Forest::PlayerInstantiateHitEffect(std::string skillName, int) {
    if (m_PlayerControlEvent) m_PlayerControlEvent->instantiateHitEffect(skillName);
}

void PhotonNetworkMovement_Forest::PlayerInstantiateDamageText(int, std::string DamageTypeName, double takeDamage) {
    if (!m_PlayerControlEvent) return;
    PlayerControlEvent& body = *m_PlayerControlEvent;
    if (DamageTypeName == "TakeDamage" || DamageTypeName == "CritDamage")
        body.InstantiateDamageText(takeDamage, DamageTypeName == "CritDamage");
    else if (DamageTypeName == "OverDamage")
        body.InstantiateOverDamageText();
    else if (DamageTypeName == "AbsorbDamage")
        body.PlayerAbsorbDamage();
    else if (DamageTypeName == "DodgeDamage")
        body.PlayerDodgeDamage();
}

void PhotonNetworkMovement_Forest::PlayerDyingAnimation(bool isGrounded, int) {
    if (m_PlayerControlEvent) m_PlayerControlEvent->PlayerDyingAnimation(isGrounded);
}
void PhotonNetworkMovement_Forest::PlayerAnim(bool loop, std::string anim, float timeScale, std::string, int, int) {
    constexpr float fastest = 10;
    RemoteCopies::Play(*character, anim,
                       {.speed = Clamp(timeScale, 0.f, fastest), .loop = loop, .restartIfOver = true});
}
void PhotonNetworkMovement_Forest::FindAllEnemySeenInCameraWhenAttack() {
    if (auto own = PlayerController::playerController()) own->FindAllEnemySeenInCameraWhenAttack();
}
void PhotonNetworkMovement_Forest::PlayerPlaySFX(std::string audioName) { SoundManager::PlaySFX(audioName); }
void PhotonNetworkMovement_Forest::SetStun(float duration, int) {
    if (m_PlayerControlEvent) m_PlayerControlEvent->SetStun(Clamp(duration, 0.f, 60.f));
}

// --- Progress of the stage

bool PhotonNetworkMovement_Forest::IsCallFromMaster() const {  // true also if the caller has left since
    auto* caller = view->client->FindPlayer(view->client->ActorOfRunningCall());
    return !caller || caller == view->client->Master();
}

void PhotonNetworkMovement_Forest::UpdatewavePositionCount() {
    auto stage = Stage();
    if (!stage || !IsCallFromMaster()) return;
    stage->UpdatewavePositionCount();
    if (stage->entranceComplete && !Here::IsRoomMaster())
        stage->MonsterSpawnWave();  // in a party's daily dungeon each wave brings this player's companions
}

void PhotonNetworkMovement_Forest::TempleWallActive(int index, bool active) {
    auto stage = Stage();
    if (stage && IsCallFromMaster() && index >= 0 && index < stage->spawnPoints.Count())
        stage->spawnPoints[index]->ActiveLimitedArea(active);
}

void PhotonNetworkMovement_Forest::PartyStageClear(int stageAvailable, int clearTime) {
    const bool isStage = stageAvailable >= 0 && stageAvailable < ClearTime.Count();
    if (!RemoteCopies::SceneHasTiles() || !IsCallFromMaster() || !isStage) return;
    auto stage = Stage();
    if (!stage || stage->isIncreaseExp) return;
    monsterNeedTokill = 0;
    node->SetActive(false);                            // the master's character leaves the field
    stage->clearTime = float(std::max(clearTime, 0));  // stars and gold depend on it, also for a player who joined late
    // This game is still loading or joining again: it asks for the reward now, as the leader may have gone on before
    // the stage ends here.
    if (!stage->entranceComplete) return stage->Reward();
    if (!PlayerController::playerController()) return;
    stage->StopMonsters();
    constexpr bool isWon = true;
    stage->End(isWon);
}

// The call also counts if it comes from a member who isn't the room's master: he was it until a gap of his line, and
// has killed the last monsters in that gap.
void PhotonNetworkMovement_Forest::PartyStageClearCheck(int needMonsterKill) {
    const bool isOver = needMonsterKill < 1;
    if (PartyLink::partyState == PartyState::NONE || !RemoteCopies::SceneHasTiles() || !isOver) return;
    if (!IsCallFromMaster() && !BelongsToPartyMember()) return;
    const bool isWonHere = UIScreenManager::Instance()->IsVisible("StageClearPanel");
    if (!isWonHere) monsterNeedTokill = needMonsterKill;
}

void PhotonNetworkMovement_Forest::PartyCountDownTextRPC(int nCount) {
    if (!BelongsToLeader()) return;
    if (auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel"))
        results->PartyCountDownNumber(nCount);
}
