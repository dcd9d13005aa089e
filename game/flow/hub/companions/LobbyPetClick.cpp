#include "game/flow/hub/companions/LobbyPetClick.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_Collection.h"
#include "game/core/sound/SoundManager.h"
#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"

FIELDS(LobbyPetClick, Control, useSpineEventSound, skillDifferent, totalNumberSkill, frameForSkill, totalSkillAnimCount,
       animList, isFollower)

// The name for the companion's sounds: "HearthFox" for the object "GdHearth FoxLobby(Clone)".
static std::string BaseName(const Node& companion) {
    std::string name = companion.name.substr(0, companion.name.find("Lobby"));
    return PetRecord::RemoveDigitsAndSpaces(name.substr(std::min<std::size_t>(name.size(), 2)));
}

void LobbyPetClick::OnFirstFrame() {
    auto view = node->Get<NetworkView>();
    if (!useSpineEventSound || (view && view->client && !view->IsMine())) return;
    node->GetInChildren<SkeletonAnimation>(true)->onEvent.Add([this](const SkeletonEvent& event) {
        if (event.name == "playSound") PlaySFX(event.text);
    });
}

void LobbyPetClick::OnPointerClick() {
    auto view = node->Get<NetworkView>();
    const bool isOtherPlayers = view && view->client && view->client->IsConnected() && !view->IsMine();
    if (isClick || isOtherPlayers) return;
    if (isFollower)
        ShowFollowerMotion();
    else
        ShowSkill();
}

static bool HasMotion(SkeletonAnimation& figure, const std::string& motion) {
    return figure.State() && figure.State()->data->FindAnimation(motion);
}

void LobbyPetClick::ShowFollowerMotion() {
    if (animList.empty()) return;
    const std::string motion = animList[Random(0, animList.Count() - 1)];
    SkeletonAnimation& figure = *node->Get<Pet_LobbyControlEvent>()->pet;
    if (HasMotion(figure, motion)) Begin(motion, figure.Duration(motion));
}

void LobbyPetClick::ShowSkill() {
    auto walker = node->Get<Pet_LobbyControlEvent>();
    const int number = Random(1, totalSkillAnimCount);
    std::string motion = number == 1 ? "Skill" : "Skill" + std::to_string(number);
    if (!HasMotion(*walker->pet, motion)) motion = "Skill";
    constexpr bool isSkill = true;
    Begin(motion, walker->GetAnimDuration(number - 1, isSkill));
    // `totalNumberSkill` is both: how many of the skills have shots, and how many shots each of these has.
    const bool hasShots = float(number) <= totalNumberSkill;
    if (!hasShots) return;
    Show(motion, totalNumberSkill, frameForSkill);
    auto view = node->Get<NetworkView>();
    if (view && view->client)
        view->client->Call(view, "PetShowBullet", RoomTarget::Others,
                           {"Skill", totalNumberSkill, std::vector<float>(frameForSkill), view->id});
}

void LobbyPetClick::Begin(const std::string& motion, float seconds) {
    isClick = node->Get<Pet_LobbyControlEvent>()->isSkill = true;
    StopAllTasks();
    StartTask(CompleteAnimation(seconds));
    PlayMotion(motion);
}

void LobbyPetClick::PlayMotion(const std::string& motion) {
    auto& figure = *node->Get<Pet_LobbyControlEvent>()->pet;
    figure.loop = false;
    figure.timeScale = 1;
    figure.SetAnimationName(motion);
    if (!useSpineEventSound) PlaySFX(BaseName(*node) + motion);
}

void LobbyPetClick::PlaySFX(const std::string& sound) {
    SoundManager::PlaySFX(sound);
    if (auto view = node->Get<NetworkView>(); view && view->client)
        view->client->Call(view, "PetPlaySFX", RoomTarget::Others, {sound});
}

Task LobbyPetClick::CompleteAnimation(float seconds) {
    co_await Seconds(seconds);
    auto walker = node->Get<Pet_LobbyControlEvent>();
    isClick = walker->isSkill = false;
    walker->pet->loop = true;
    walker->pet->SetAnimationName("Idle");
    walker->petLobbyBehaviourEvent = PetLobbyBehaviourEvent::Idle;
}

Task LobbyPetClick::SetAttack(std::string attackAnim, float totNumAttack, List<float> frameAtk) {
    auto figure = node->GetInChildren<SkeletonAnimation>(true);
    for (int shot = 1; float(shot) <= totNumAttack && shot <= frameAtk.Count(); shot++) {
        co_await Seconds(frameAtk[shot - 1]);
        std::string motion = shot > 1 && skillDifferent ? attackAnim + std::to_string(shot) : attackAnim;
        Pet_CollectionBullet::Fire(*node, BaseName(*node), motion, figure->flipX);
    }
}
