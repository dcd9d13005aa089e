#include "game/battle/player/PlayerSpawner_Photon.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/items/equipment/WornLook.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PlayerSpawner_Photon, Component)

// Returns an x in the village away from `people`, if possible the usual one. If there is none, returns the x with the
// most room.
static float WhereThereIsRoom(const List<float>& people) {
    constexpr float usual = 4.5f;
    constexpr float first = 1.47f;
    constexpr float last = 22;
    constexpr float step = .5f;
    constexpr float enough = 6.4f;  // so that the team's companions hide nobody
    auto room = [&](float x) {
        float nearest = 1e9f;
        for (float other : people) nearest = std::min(nearest, std::fabs(other - x));
        return nearest;
    };
    float best = usual;
    for (float x = first; x <= last && room(best) < enough; x += step)
        if (room(x) > room(best)) best = x;
    return best;
}

// Several players can arrive together, as after a party's stage. Those who have joined the room before this player, but
// have no character yet, will stand where this function places them, as their games choose in the same way.
static float ChoosePlaceInVillage() {
    List<float> people;
    if (Ref<Node> villagers = Node::FindActive("LobbyNpcs"))
        for (Node* villager : villagers->Children()) people.Add(villager->Position().x);
    for (auto& [actor, character] : PlayerGameObjectList)
        if (character) people.Add(character->Position().x);
    RoomClient& room = RoomClient::Game();
    for (auto& player : room.Players())
        if (player.actor < room.Local().actor && !PlayerGameObjectList.contains(player.actor))
            people.Add(WhereThereIsRoom(people));
    return WhereThereIsRoom(people);
}

float PlayerSpawner_Photon::StartX() const {
    constexpr float besideTheSmith = 8.2f;
    if (placeBeforeDisconnect) return placeBeforeDisconnect->x;
    if (SceneName == "Mine") return Random(-10.f, 63.f);
    return TutorialDone() ? ChoosePlaceInVillage() : besideTheSmith;
}

// Removes what the last scene has left in the room, and says who comes now.
static void PrepareRoom(RoomClient& client) {
    client.RemoveMyBufferedCalls();
    client.DestroyOwnObjects();
    client.HoldMessages(false);
    client.SetLocalName(FinalUsername, userUniqueID);
}

// Makes the character for the village or the mine. During the tutorial nobody else sees it.
static Ref<Node> MakeCharacterOutsideFight(Vec3 at) {
    const std::string templateName = (CharacterPlayer == 0 ? "PlayerMale" : "PlayerFemale") + SceneName;
    const bool meetsNobody = !TutorialDone();
    Ref<Node> character = meetsNobody ? Here::Make(templateName) : RoomClient::Game().Instantiate(templateName, at);
    if (!character) {
        LogError("The character " + templateName + " could not be made.");
        return {};
    }
    character->SetTag("Player");
    if (meetsNobody) character->SetPosition(at);
    return character;
}

static void PointCameraAt(float x) {
    Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    PlayerControllerLobby::SettingCameraMinMaxValue();
    const Vec3 eye = camera->node->Position();
    const float inside = std::clamp(x, PlayerControllerLobby::Min_X, PlayerControllerLobby::Max_X);
    camera->node->SetPosition({inside, eye.y, eye.z});
}

void PlayerSpawner_Photon::SpawnMultiplayer() {
    if (SceneName != "Lobby" && SceneName != "Mine") return;
    PrepareRoom(RoomClient::Game());
    const Vec3 spawner = node->Position(), at{StartX(), spawner.y, spawner.z};
    UpdateCharacterLook();                // it may have held another weapon or tool in the last scene
    GameInfoProperties::SetProperties();  // others read these as soon as they see the character
    Ref<Node> character = MakeCharacterOutsideFight(at);
    if (!character) return;
    if (placeBeforeDisconnect)
        character->GetInChildren<PlayerControllerLobby>(true)->player->flipX = placeBeforeDisconnect->flipX;
    placeBeforeDisconnect.reset();
    PointCameraAt(at.x);
    GameInfoProperties::SetProperties();  // sent again, now with the id of the character's network view
    UIScreenManager::Instance()->ForceHide("LoadingWindowPanel");
    for (auto& spawned : onCharacterSpawned) spawned(character);
}

// --- In a fight

static bool IsInFight() { return GeneratorParent::forestGenerator && *Mode::Now().character; }

void PlayerSpawner_Photon::OnFirstFrame() {
    if (IsInFight()) StartTask(SpawnInStage());
    // after the tutorial, the character comes as soon as the village's room is joined
    if (SceneName == "Lobby" && !TutorialDone()) StartTask(SpawnOutsideStage());
}

Task PlayerSpawner_Photon::SpawnOutsideStage() {
    co_await NextFrame();  // events about characters that are already in the room arrive only after it has been joined
    if (RoomClient::Game().GetRoom() || !TutorialDone()) SpawnMultiplayer();
}

// After a lost connection the character is made again.
void PlayerSpawner_Photon::OnJoinedRoom() {
    if (!IsInFight()) return void(StartTask(SpawnOutsideStage()));
    if (!hasSpawnedInStage || monsterNeedTokill < 1) return;
    RoomClient::Game().RemoveMyBufferedCalls();
    RoomClient::Game().DestroyOwnObjects();
    StartTask(SpawnInStage());
}

// Makes the own character that the mode names, for all players in the room.
static Ref<Node> MakeFighter(const Mode& mode, Vec3 start) {
    const std::string templateName = std::string(CharacterPlayer == 0 ? "PlayerMale" : "PlayerFemale") + mode.character;
    RoomClient& client = RoomClient::Game();
    const auto pool = client.Pool();
    client.SetPool({});  // the pool is only for other players' characters
    constexpr bool ownedByRoom = false;
    Ref<Node> character = Here::Make(templateName, {}, ownedByRoom, start);  // others see it there at once
    client.SetPool(pool);
    return character;
}

// Without a side in the mode, all players fight on the same one.
static void JoinSide(const Node& character, const Mode& mode) {
    auto fighter = character.GetInChildren<PhotonControl>(true);
    if (fighter && mode.side) fighter->side = mode.side();
}

// Returns the place with this x on the ground of the tile that the character belongs to.
static Vec3 PlaceOnTile(const Node& character, float x) {
    const Vec3 at = character.Position();
    Ref<Node> tile = character.Parent();
    return {x, tile ? tile->Position().y : at.y, at.z};
}

// Makes the character that the mode names, then its companions.
Task PlayerSpawner_Photon::SpawnInStage() {
    while (Here::Waiting()) co_await NextFrame();  // until the fight's room is joined
    UpdateCharacterLook();                         // it may have held another weapon or tool in the last scene
    const Mode& mode = Mode::Now();
    const bool startsAtSpawner = !mode.start;  // else the mode has a place for it
    const Vec3 start = startsAtSpawner ? Vec3{node->Position().x, 0, 0} : mode.start();
    Ref<Node> character = MakeFighter(mode, start);
    if (!character) co_return LogError("The character could not be made.");
    JoinSide(*character, mode);
    constexpr int firstTile = 0;
    FollowLayerManager::SetPlayerLayer(character, firstTile);
    character->SetPosition(startsAtSpawner ? PlaceOnTile(*character, start.x) : start);
    templeSpawnPosition = character->Position();  // where it is revived in the temple
    myPhotonView = character->Get<NetworkView>();
    hasSpawnedInStage = true;
    SpawnPet();
}
