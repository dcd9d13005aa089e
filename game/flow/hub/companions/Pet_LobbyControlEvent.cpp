#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"

#include <cmath>

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/player/PlayerControllerLobby.h"

FIELDS(Pet_LobbyControlEvent, Component, pet, InitialName, idleDontMove, totalIdleAnimCount, idlePlayTime,
       addIdleSkillAnimCount, skillPlayTime)

using Event_ = PetLobbyBehaviourEvent;
constexpr float nearest = 2.1f, farthest = 4.5f;

// The first motion is called "Idle", the second "Idle2": the digit 1 is left out.
static std::string MotionName(bool isSkill, int number) {
    std::string digits = std::to_string(number);
    std::erase(digits, '1');
    return (isSkill ? "Skill" : "Idle") + digits;
}

void Pet_LobbyControlEvent::OnFirstFrame() {
    if (!pet) pet = node->GetInChildren<SkeletonAnimation>(true);
    player = Node::FindTagged("Player");
    if (!player) return;
    tempPosPlayer = player->Position().x;
    if (auto view = node->Get<NetworkView>(); view && view->client && view->IsMine())
        view->client->Call(view, "PetMovementspeed", RoomTarget::OthersBuffered, {movementSpeed});
}

void Pet_LobbyControlEvent::OnFixedStep() {
    if (!player) player = Node::FindTagged("Player");
    if (auto view = node->Get<NetworkView>(); !player || !pet || (view && view->client && !view->IsMine())) return;
    if (isSkill) {
        afterSkillAnim = true;
        return;
    }
    auto& state = petLobbyBehaviourEvent;
    bool hasMoved = std::fabs(player->Position().x - tempPosPlayer) >= 1;
    if (hasMoved && state != Event_::WalkToPlayer) {
        if (!isReadyToChasePlayer) {
            isReadyToChasePlayer = true;
            tempPosPlayer = player->Position().x;
            state = Event_::Channeling;
            rest.Stop(), followTask.Stop();
            timeForFlee = 0;
            followTask = StartTask(WalkToPlayerDelay());
        }
    } else if (!isReadyToChasePlayer && state != Event_::WalkToPlayer && timeForFlee != 0) {
        if (timeForFlee > tempTimeForFlee) {
            tempTimeForFlee += Time::fixedStepSeconds;
        } else {
            timeForFlee = 0;
            state = idleDontMove ? Event_::Idle : Event_::WalkToPlayer;
        }
    }
    if (state == Event_::Idle)
        ChooseIdleMotion();
    else if (state == Event_::WalkToPlayer)
        Walk();
}

// Chooses a spot to the left or right of the player. At an end of the village it is on the side where there is room.
void Pet_LobbyControlEvent::ChooseSpotToWalkTo() {
    float at = player->LocalPosition().x;
    bool isLeft = at <= PlayerControllerLobby::Min_X, isRight = at >= PlayerControllerLobby::Max_X;
    bool mustTurn = (isLeft && !addPosLeft) || (isRight && !addPosRight);
    if (isLeft || isRight) addPosLeft = isLeft, addPosRight = isRight;
    if (addPos != 0 && !mustTurn) return;
    auto others = Node::FindComponents<Pet_LobbyControlEvent>();
    float widest = -1;
    for (int tries = 8; tries > 0; tries--) {  // takes the one with most room, so that companions don't hide each other
        float spot = Random(nearest, farthest), room = farthest;
        if (isRight || (!isLeft && Random(0, 1) == 0)) spot = -spot;
        for (auto& other : others)
            if (other.Get() != this) room = std::min(room, std::fabs(other->Spot() - player->Position().x - spot));
        if (room > widest) widest = room, addPos = spot;
    }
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
        addPosLeft = addPosRight = false, addPos = 0;
        petLobbyBehaviourEvent = Event_::Idle;
        tempPosPlayer = player->Position().x;
        return FaceToPlayer(tempPosPlayer);
    }
    Play("Walking", true, movementSpeedTimescale);
    node->SetPosition({MoveTowards(at.x, spot, movementSpeed), at.y, at.z});
}

void Pet_LobbyControlEvent::ChooseIdleMotion() {
    constexpr int idlesBetweenSkills = 3;
    petLobbyBehaviourEvent = Event_::Channeling;
    bool showsSkill = addIdleSkillAnimCount > 0 && leftIdleCount == 0 && !afterSkillAnim;
    int number = afterSkillAnim ? 1 : Random(1, showsSkill ? addIdleSkillAnimCount : totalIdleAnimCount);
    afterSkillAnim = false;
    leftIdleCount = showsSkill ? idlesBetweenSkills : std::max(leftIdleCount - 1, 0);
    std::string motion = MotionName(showsSkill, number);
    if (!pet->State() || !pet->State()->data->FindAnimation(motion)) {
        LogError("The companion " + pet->skeleton + " has no motion " + motion + ".");
        Play("Idle", true);
        tempTimeForFlee = 0, timeForFlee = Random(5.f, 8.f);
        return;
    }
    Play(motion, motion == "Idle");
    timeForFlee = tempTimeForFlee = 0;
    rest = StartTask(ConvertToIdleAnim(GetAnimDuration(number - 1, showsSkill)));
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
    tempTimeForFlee = 0, timeForFlee = Random(2.3f, 4.f);
}
