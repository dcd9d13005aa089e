// Makes the team's companions and the follower, who stand beside the character in the village.
#include "engine/draw/ArtRules.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/state/Scenes.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/companions/LobbyPetClick.h"
#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/EquipmentAnswers.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

void LobbyGenerator::ShowCompanion(Node& object, const std::string& petName) {
    auto figure = object.GetInChildren<SkeletonAnimation>(true);
    figure->skeleton = petName + "Lobby";
    figure->SetData({});
    figure->Initialize(true);
    auto walker = object.Get<Pet_LobbyControlEvent>();
    if (ArtRules::FindCreatureLook(petName).build == "flyer") walker->InitialName = "Md";
    object.name = walker->InitialName + petName + "Lobby(Clone)";
}

// All players in the room see a companion with `index` 0; only this player sees the others.
void LobbyGenerator::PetSummon(const std::string& PetName, float movementSpeed, float movementSpeedTimescale,
                               int nPetItemID, int index, bool isFollower) {
    constexpr Vec3 aside{500, 500, 0};
    constexpr int highGrade = 4;
    RoomClient& room = RoomClient::Game();
    Ref<Node> pet;
    if (index == 0 && room.IsConnected()) {
        pet = room.Instantiate(PetName + "Lobby", aside);
    } else if (Ref<Node> pattern = Templates::Find("CompanionAlone")) {
        pet = pattern->Copy();
        pet->SetPosition(aside);
        ShowCompanion(*pet, PetName);
    }
    if (!pet) return LogError("The companion " + PetName + " could not be made.");
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray)
        if (!isFollower && slot.petItemData->petName == PetName && int(slot.petItemData->petGrade) > highGrade)
            pet->SetTag("Pet");
    auto walker = pet->Get<Pet_LobbyControlEvent>();
    walker->movementSpeed = movementSpeed;
    walker->movementSpeedTimescale = movementSpeedTimescale;
    walker->petItemID = nPetItemID;
    pet->Get<LobbyPetClick>()->isFollower = isFollower;
    if (isFollower)
        followerEquipped = pet;
    else
        petLobbyEquipped.insert(petLobbyEquipped.begin() + std::min(index, int(petLobbyEquipped.size())), pet);

    Ref<Node> avatar = Node::FindTagged("Player");
    if (!avatar) return;
    auto controller = avatar->GetInChildren<PlayerControllerLobby>(true);
    Ref<Node> point = walker->InitialName == "Md" ? controller->petFollowMidAir : controller->petFollowGround;
    if (point) pet->SetPosition(point->Position());
    Vec3 at = pet->LocalPosition();
    pet->SetLocalPosition({at.x, at.y, 0});
    walker->StandBesidePlayer();
}

// Whether `pet` is the figure of the companion with this name: it is called such as "GdHearthFoxLobby(Clone)".
static bool IsFigureOf(const std::string& companion, const Node& pet) {
    constexpr std::size_t behindGait = 2;
    const std::string lobbyName = PetRecord::RemoveDigitsAndSpaces(companion) + "Lobby";
    return PetRecord::RemoveDigitsAndSpaces(pet.name).find(lobbyName) == behindGait;
}

static void TakeSpeed(const JSONNode& companion) {
    for (auto& pet : LobbyGenerator::instance->petLobbyEquipped) {
        if (!pet || !IsFigureOf(companion["Companion_Name"].AsText(), *pet)) continue;
        auto walker = pet->Get<Pet_LobbyControlEvent>();
        walker->movementSpeed = companion["Companion_Movespeed"].AsFloat();
        walker->movementSpeedTimescale = companion["MS_Timescale"].AsFloat();
    }
}

Task LobbyGenerator::Equipped_Items() {
    constexpr int ownId = -1, ownGender = -1;  // asks for the player's own things
    co_await OtherPlayerEquipment::EquipmentItemRest(
        [](const std::string& answer) {
            const JSONNode team = JSONNode::Parse(answer)["Equipped_Items"]["EquippedCompanions"];
            for (int i = 0; instance && i < team.Count(); i++) TakeSpeed(team[i]);
        },
        ownId, ownGender);
}

static void RemoveTeam(LobbyGenerator& hub) {
    for (auto& pet : std::exchange(hub.petLobbyEquipped, {})) {
        if (!pet) continue;
        if (auto view = pet->Get<NetworkView>(); view && view->client)
            view->client->Destroy(pet);
        else
            pet->Destroy();
    }
}

static void SummonTeam() {
    Ref<LobbyGenerator> hub = LobbyGenerator::instance;
    if (!hub || GameInformation::SceneName != "Lobby" || !Node::FindTagged("Player")) return;
    RemoveTeam(*hub);
    int index = 0;
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray) {
        if (slot.petEquipmentSlotStatus != PetEquipmentSlotData::SlotStatus::EQUIPPED) continue;
        const PetItem& pet = *slot.petItemData;
        constexpr bool isFollower = false;
        hub->PetSummon(pet.petName, pet.PetMovementSpeedLobby, pet.PetMovementSpeedTimescaleLobby, pet.itemID, index,
                       isFollower);
        index++;
    }
}

static const bool summoningRegistered = [] {
    PlayerSpawner_Photon::onCharacterSpawned.push_back([](Ref<Node>) {
        Ref<LobbyGenerator> hub = LobbyGenerator::instance;
        if (!hub || GameInformation::SceneName != "Lobby") return;
        SummonTeam();
        auto& follower = *EquipmentDataHandlerVer2::Instance().followerSlot.followerItemData;
        if (follower.itemName.empty()) return;
        constexpr float speed = .07f, motionSpeed = 1;
        constexpr int seenByAll = 0;
        constexpr bool isFollower = true;
        hub->PetSummon(follower.itemName, speed, motionSpeed, follower.itemID, seenByAll, isFollower);
    });
    CompanionTeam::onTeamChanged = SummonTeam;
    return true;
}();
