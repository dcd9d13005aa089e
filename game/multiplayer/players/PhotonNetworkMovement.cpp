#include "game/multiplayer/players/PhotonNetworkMovement.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Mover.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/multiplayer/RemoteCopies.h"

using namespace GameInformation;

FIELDS(PhotonNetworkMovement, Component, anim, playerNameTextMeshWhite, guildNameText)
OWNER_CALLS(PhotonNetworkMovement, ChangeEquipmentRPC_, RemoveMyPlayer)

// The height of the ground, and the depth of this player's own character, which stands in front of all others.
constexpr float ground = -2.7f, front = -1;

void PhotonNetworkMovement::OnInstantiated(NetworkView& newView) {
    view = &newView;
    viewID = newView.id;
    owner = newView.owner;
    if (newView.IsMine())
        SetUpOwn();
    else
        SetUpCopy();
    for (auto& onSpawned : onCharacterSpawned) onSpawned(*this, newView);
    // Whoever was here before has walked on since. His character is hidden until his game has told where it stands now.
    const bool wasHereBefore = owner < newView.client->Local().actor;
    if (!newView.IsMine() && wasHereBefore) node->SetActive(false);
}

void PhotonNetworkMovement::SetUpOwn() {
    node->SetPosition({node->Position().x, ground, front});
    playerViewID = viewID;
    myPhotonView = view;
    // The last fight may have been on another stage.
    StageAvailable = ChangeStageAvail;
    SetMaxStageAvailable(ChangeStageAvail);
    playerNameTextMeshWhite->text = view->client->Local().name;
    AnnounceEquipment();
}

void PhotonNetworkMovement::SetUpCopy() {
    node->SetPosition({node->Position().x, ground, f_zAxis});
    f_zAxis -= .1f;  // each has a depth of its own
    constexpr bool alsoInactive = true;
    node->GetInChildren<PlayerControllerLobby>(alsoInactive)->SetEnabled(false);
    node->GetInChildren<Mover>(alsoInactive)->SetEnabled(false);
    PlayerGameObjectList[owner] = node;
    if (auto* player = view->client->FindPlayer(owner)) ShowOwnerInfo(*player);
}

void PhotonNetworkMovement::ShowOwnerInfo(const RoomPlayer& player) {
    playerName = playerNameTextMeshWhite->text = player.name;
    playerID = GetPropAs<int>(player.props, "PlayerID");
    playerGender = GetPropAs<int>(player.props, "Gender");
    playerLevel = GetPropAs<int>(player.props, "PlayerLevel");
    guildNameText->text = ToCleanSingleLine(GetPropAs<std::string>(player.props, "GuildName"));
}

void PhotonNetworkMovement::AnnounceEquipment() {
    Outfit outfit = Outfit::Own();
    outfit.viewID = viewID;
    std::string text = outfit.Text();
    if (announcedOutfit == text) return;
    announcedOutfit = text;
    outfit.Wear(anim);
    // Players who join later need only the last outfit.
    view->client->RemoveBufferedCalls(viewID, "ChangeEquipmentRPC_");
    view->client->Call(view, "ChangeEquipmentRPC_", RoomTarget::OthersBuffered, {announcedOutfit});
}
void PhotonNetworkMovement::ChangeEquipmentRPC_(std::string Params) {
    Outfit worn = Outfit::Parse(Params);
    worn.Wear(anim);
    Outfit::Remember(playerName, worn);
}

void PhotonNetworkMovement::RemoveMyPlayer(int blocker, int blocked) {
    blockedPlayersList.Add(std::to_string(blocked));
    if (SceneName != "Lobby") return;
    auto found = view->client->FindView(blocker);
    if (found && found->owner == view->owner) found->node->Destroy();
}

static int Channel() { return std::max(1, ChannelNumber); }  // 1 if none was chosen

void PhotonNetworkMovement::WriteStream(Values& values) {
    iChannelNumber = Channel();
    values = {iChannelNumber, node->Position(), anim->AnimationName(), anim->flipX};
}

void PhotonNetworkMovement::ReadStream(StreamReader& reader) {
    iChannelNumber = reader.Next<int>();
    realPosition = {reader.Next<Vec3>().x, ground};
    if (isFirstLoad) node->SetPosition({realPosition.x, ground, 0});  // from then on it walks
    isFirstLoad = false;
    std::string animation = reader.Next<std::string>();
    anim->flipX = reader.Next<bool>();
    if (!animation.empty() && animation != anim->AnimationName()) anim->SetAnimationName(animation);
    const bool isInSameChannel = toCooperativeLobby || iChannelNumber == Channel();  // the temple's hall has only one
    node->SetActive(isInSameChannel);
}

void PhotonNetworkMovement::OnFixedStep() {
    if (!view || view->IsMine()) return;
    if (auto* player = view->client->FindPlayer(owner))
        ShowOwnerInfo(*player);  // the owner may have joined a guild meanwhile
    if (isFirstLoad) return;
    constexpr float walkingStep = .1f;
    // After an interrupted line he can be far behind. At walking pace he would stay behind until he rests, so he runs.
    constexpr float runningShare = .05f;  // of the distance, in each step
    const float x = node->Position().x, distance = std::abs(realPosition.x - x);
    const float step = std::max(walkingStep, runningShare * distance);
    node->SetPosition({MoveTowards(x, realPosition.x, step), ground, 0});
    RemoteCopies::ShowIfConnected(*anim, !view->IsSilent());
    // His game tells ten times a second how he stands. Without news he has arrived, and would walk on the spot.
    constexpr double longestPause = .7;
    const bool isWalking = anim->AnimationName().ends_with("Walking");
    if (isWalking && view->Silence() > longestPause) anim->SetAnimationName("[Normal] Idle1");
}

void PhotonNetworkMovement::OnDestroyed() {
    auto listed = PlayerGameObjectList.find(owner);
    if (listed != PlayerGameObjectList.end() && listed->second == node) PlayerGameObjectList.erase(listed);
}
