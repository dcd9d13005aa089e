#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"

#include <cmath>

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/player/PlayerControllerLobby.h"

FIELDS(Pet_LobbyControlEvent, Component, pet, InitialName, idleDontMove, totalIdleAnimCount, idlePlayTime,
       addIdleSkillAnimCount, skillPlayTime)

using Event_ = PetLobbyBehaviourEvent;
// Of the row in which companions stand: from the player to the first, and from one to the next. They stand farther away
// than `farthest` only if nothing nearer is free.
constexpr float nearest = 2.3f, apart = 2.3f, farthest = 7;

// The first motion is called "Idle", the second "Idle2": the digit 1 is left out.
static std::string MotionName(bool isSkill, int number) {
    std::string digits = std::to_string(number);
    std::erase(digits, '1');
    return (isSkill ? "Skill" : "Idle") + digits;
}

void Pet_LobbyControlEvent::OnFirstFrame() {
    if (!player) StandBesidePlayer();
}

void Pet_LobbyControlEvent::StandBesidePlayer() {
    if (!pet) pet = node->GetInChildren<SkeletonAnimation>(true);
    player = Node::FindTagged("Player");
    if (!player) return;
    tempPosPlayer = player->Position().x;
    if (!IsOwn()) return;
    ChooseSpotToWalkTo();  // it arrives there at once, as the player has just arrived, too
    Vec3 at = node->Position();
    node->SetPosition({tempPosPlayer + addPos, at.y, at.z});
    if (auto view = node->Get<NetworkView>(); view && view->client)
        view->client->Call(view, "PetMovementspeed", RoomTarget::OthersBuffered, {movementSpeed});
}

void Pet_LobbyControlEvent::OnFixedStep() {
    if (!player) player = Node::FindTagged("Player");
    if (!player || !pet || !IsOwn()) return;
    if (isSkill) {
        afterSkillAnim = true;
        return;
    }
    const bool stands = petLobbyBehaviourEvent != Event_::WalkToPlayer && !isReadyToChasePlayer;
    const bool hasPlayerMoved = std::fabs(player->Position().x - tempPosPlayer) >= 1;
    const bool isResting = timeForFlee != 0;
    if (stands && hasPlayerMoved)
        PrepareToFollow();
    else if (stands && isResting)
        CountRest();
    if (petLobbyBehaviourEvent == Event_::Idle)
        ChooseIdleMotion();
    else if (petLobbyBehaviourEvent == Event_::WalkToPlayer)
        Walk();
}

void Pet_LobbyControlEvent::PrepareToFollow() {
    isReadyToChasePlayer = true;
    tempPosPlayer = player->Position().x;
    petLobbyBehaviourEvent = Event_::Channeling;
    idleMotionTask.Stop();
    followTask.Stop();
    timeForFlee = 0;
    followTask = StartTask(WalkToPlayerDelay());
}

void Pet_LobbyControlEvent::BeginRest(float seconds) {
    timeForFlee = seconds;
    tempTimeForFlee = 0;
}

// Counts the seconds of the rest. After them it walks to another spot, or shows the next idle motion.
void Pet_LobbyControlEvent::CountRest() {
    if (tempTimeForFlee < timeForFlee) {
        tempTimeForFlee += Time::fixedStepSeconds;
        return;
    }
    timeForFlee = 0;
    petLobbyBehaviourEvent = idleDontMove ? Event_::Idle : Event_::WalkToPlayer;
}

bool Pet_LobbyControlEvent::IsInVillage(float spot) const {
    const float x = player->Position().x + spot;
    return x >= PlayerControllerLobby::Char_Min_X && x <= PlayerControllerLobby::Char_Max_X;
}

static bool IsClearOf(const List<float>& others, float spot) {
    return std::ranges::none_of(others, [spot](float other) { return std::fabs(other - spot) < apart * .8f; });
}

// The distances from the player to the places of his other companions.
List<float> Pet_LobbyControlEvent::SpotsOfOthers() const {
    List<float> spots;
    for (auto& other : Node::FindComponents<Pet_LobbyControlEvent>())
        if (other.Get() != this && other->IsOwn()) spots.Add(other->Spot() - player->Position().x);
    return spots;
}

static List<float> SpotsOfVillagers(const Node& player) {
    List<float> spots;
    if (Ref<Node> people = Node::FindActive("LobbyNpcs"))
        for (Node* villager : people->Children()) spots.Add(villager->Position().x - player.Position().x);
    return spots;
}

// Returns the free spots in the row to the left and right of the player. A villager's place counts as if it were
// farther away.
List<Pet_LobbyControlEvent::FreeSpot> Pet_LobbyControlEvent::FindFreeSpots() const {
    constexpr int spots = 48;
    constexpr float step = apart / 4;  // small enough to find the gaps between villagers
    constexpr float shortestWalk = 1.2f;
    const List<float> taken = SpotsOfOthers(), villagers = SpotsOfVillagers(*player);
    List<FreeSpot> free;
    for (int i = 0; i < spots; i++) {
        const float side = i % 2 ? 1.f : -1.f;
        const float spot = (nearest + step * float(i / 2)) * side;
        const bool isWorthWalk = std::fabs(player->Position().x + spot - Spot()) > shortestWalk;
        if (!isWorthWalk || !IsInVillage(spot) || !IsClearOf(taken, spot)) continue;
        const float detour = IsClearOf(villagers, spot) ? 0 : 2 * farthest;
        free.Add({.distance = std::fabs(spot) + detour, .spot = spot});
    }
    std::ranges::sort(free);
    return free;
}

// Chooses one of the two nearest free spots, so that the companions hide neither each other nor the player, and a
// villager only if nothing else in the picture is free.
void Pet_LobbyControlEvent::ChooseSpotToWalkTo() {
    const bool isOnItsWay = addPos != 0 && IsInVillage(addPos);
    if (isOnItsWay) return;
    const auto free = FindFreeSpots();
    const bool hasChoice = free.Count() > 1 && free[1].distance < farthest;
    const int chosen = hasChoice ? Random(0, 1) : 0;
    addPos = free.empty() ? -nearest : free[chosen].spot;
}
bool Pet_LobbyControlEvent::IsOwn() const {
    auto view = node->Get<NetworkView>();
    return !view || !view->client || view->IsMine();
}
// Where it stands, or will stand once it has arrived.
float Pet_LobbyControlEvent::Spot() const {
    return player && addPos != 0 ? player->Position().x + addPos : node->Position().x;
}

void Pet_LobbyControlEvent::Walk() {
    constexpr float arrived = .15f;
    ChooseSpotToWalkTo();
    Vec3 at = node->Position();
    float spot = player->Position().x + addPos;
    FaceToPlayer(spot);
    if (std::fabs(at.x - spot) <= arrived) {
        addPos = 0;  // the next walk leads to a new spot
        petLobbyBehaviourEvent = Event_::Idle;
        tempPosPlayer = player->Position().x;
        return FaceToPlayer(tempPosPlayer);
    }
    Play("Walking", true, movementSpeedTimescale);
    node->SetPosition({MoveTowards(at.x, spot, movementSpeed), at.y, at.z});
}

// After three idle motions it shows a skill, if it has some. After a skill it first plays the plain idle motion.
void Pet_LobbyControlEvent::ChooseIdleMotion() {
    constexpr int idlesBetweenSkills = 3;
    petLobbyBehaviourEvent = Event_::Channeling;
    bool showsSkill = addIdleSkillAnimCount > 0 && leftIdleCount == 0 && !afterSkillAnim;
    int count = showsSkill ? addIdleSkillAnimCount : totalIdleAnimCount;
    int number = afterSkillAnim ? 1 : Random(1, count);
    afterSkillAnim = false;
    leftIdleCount = showsSkill ? idlesBetweenSkills : std::max(leftIdleCount - 1, 0);
    std::string motion = MotionName(showsSkill, number);
    if (!pet->State() || !pet->State()->data->FindAnimation(motion)) {
        LogError("The companion " + pet->skeleton + " has no motion " + motion + ".");
        Play("Idle", true);
        return BeginRest(Random(5.f, 8.f));
    }
    const bool loops = motion == "Idle";
    Play(motion, loops);
    timeForFlee = tempTimeForFlee = 0;  // it rests after the motion
    idleMotionTask = StartTask(ConvertToIdleAnim(GetAnimDuration(number - 1, showsSkill)));
}

void Pet_LobbyControlEvent::Play(const std::string& motion, bool loop, float timeScale) {
    if (pet->AnimationName() != motion) {
        pet->loop = loop;
        pet->SetAnimationName(motion);
    }
    pet->timeScale = timeScale;
}

void Pet_LobbyControlEvent::FaceToPlayer(float x) {
    if (float own = node->Position().x; x != own) pet->flipX = x > own;
}

float Pet_LobbyControlEvent::GetAnimDuration(int index, bool isSkill) {
    const List<float>& times = isSkill ? skillPlayTime : idlePlayTime;
    if (index >= 0 && index < int(times.size()) && times[index] != 0) return times[index];
    return index < 0 ? 0 : pet->Duration(MotionName(isSkill, index + 1));
}

Task Pet_LobbyControlEvent::WalkToPlayerDelay() {
    co_await NextFrame();
    petLobbyBehaviourEvent = Event_::WalkToPlayer;
    isReadyToChasePlayer = false;
}

Task Pet_LobbyControlEvent::ConvertToIdleAnim(float afterDuration) {
    co_await Seconds(afterDuration);
    if (isSkill) co_return;
    Play("Idle", true);
    BeginRest(Random(2.3f, 4.f));
}
