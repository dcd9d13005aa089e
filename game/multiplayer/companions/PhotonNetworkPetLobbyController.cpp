#include "game/multiplayer/companions/PhotonNetworkPetLobbyController.h"

#include <cmath>

#include "engine/core/Time.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/companions/LobbyPetClick.h"
#include "game/multiplayer/RemoteCopies.h"

FIELDS(PhotonNetworkPetLobbyController, Component)
OWNER_CALLS(PhotonNetworkPetLobbyController, PetMovementspeed, PetPlaySFX, PetShowBullet)

void PhotonNetworkPetLobbyController::OnCreated() {
    m_skeleton = node->GetInChildren<SkeletonAnimation>(true);
    node->Get<NetworkView>()->observed = {this};
}

void PhotonNetworkPetLobbyController::OnInstantiated(NetworkView& newView) {
    view = &newView;
    if (GameInformation::SceneName == "Mine") return node->SetActive(false);  // companions stay outside
    // The object was made as "Hearth FoxLobby". Older versions of this game send the companion's name as data instead.
    const bool isNameInData = !newView.data.empty();
    LobbyGenerator::ShowCompanion(*node, isNameInData ? ConvertExactly<std::string>(newView.data[0])
                                                      : node->name.substr(0, node->name.rfind("Lobby")));
}

void PhotonNetworkPetLobbyController::PetPlaySFX(std::string audioName) {
    if (RemoteCopies::IsOnScreen(*node)) SoundManager::PlaySFX(audioName);
}

void PhotonNetworkPetLobbyController::PetShowBullet(std::string, float totNumAttack, std::vector<float> frameAtk, int) {
    constexpr float maxShots = 20;
    if (auto tap = node->Get<LobbyPetClick>())
        tap->Show("Skill", std::min(totNumAttack, maxShots), {frameAtk.begin(), frameAtk.end()});
}

void PhotonNetworkPetLobbyController::WriteStream(Values& values) {
    values = {node->LocalPosition(), m_skeleton->flipX, m_skeleton->AnimationName(), m_skeleton->loop};
}

void PhotonNetworkPetLobbyController::ReadStream(StreamReader& reader) {
    realPosition = reader.Next<Vec3>();
    m_skeleton->flipX = reader.Next<bool>();
    std::string animation = reader.Next<std::string>();
    m_skeleton->loop = reader.Next<bool>();
    if (animation.empty() || animation == m_skeleton->AnimationName()) return;
    m_skeleton->SetAnimationName(animation);
    m_skeleton->timeScale = 1;
}

bool PhotonNetworkPetLobbyController::FollowsOwner() const {
    if (!view || !view->client || !view->client->IsConnected() || view->IsMine()) return false;
    auto* owner = view->client->FindPlayer(view->owner);
    return owner && !owner->isInactive;
}

void PhotonNetworkPetLobbyController::OnFixedStep() {
    if (!FollowsOwner()) return;
    const bool isOwnerHere = GameInformation::PlayerGameObjectList.contains(view->owner);
    secondsWithoutOwner = isOwnerHere ? 0 : secondsWithoutOwner + Time::delta;
    constexpr float secondsUntilGone = 3;  // by then it is sure that one of the two players has blocked the other
    if (secondsWithoutOwner > secondsUntilGone) return node->Destroy();
    const bool hasPlace = realPosition.x != 0;
    if (!hasPlace) return;
    if (!isRealPositionPassed) {  // the first place is reached at once
        isRealPositionPassed = true;
        return node->SetLocalPosition(realPosition);
    }
    constexpr float standing = .1f, close = .4f, longestLastStep = .1f;
    const Vec3 at = node->LocalPosition();
    const float distance = std::fabs(at.x - realPosition.x);
    if (distance < standing) return;
    const float step =
        distance < close ? std::min(longestLastStep, movementspeed / 2) : movementspeed;  // slows down at the end
    node->SetLocalPosition({MoveTowards(at.x, realPosition.x, step), realPosition.y, realPosition.z});
}
