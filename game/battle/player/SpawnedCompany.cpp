// The companions of the own character in a stage; and what is kept while the connection is lost: the character's place,
// its companions and the monsters.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hud/MiniMap.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;

void PlayerSpawner_Photon::SpawnPet() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return;
    if (!stage->kept) return stage->InitPetSkillSlot();
    for (auto& companion : stage->kept->companions) Return(*stage, companion);
    if (Mode::Now().restoresMonstersOnReconnect && PartyLink::partyState != PartyState::NONE)
        EnemyStoreData::RestoreAll(stage->kept->monsters);
}

void PlayerSpawner_Photon::Return(ForestGenerator& stage, const PetStoreData& companion) {
    if (companion.tempPetHp <= 0) return;
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    for (int slot = 0; slot < team.Count(); slot++)
        if (team[slot].petItemData->itemID == companion.itemid) {
            stage.PetSummon(team[slot].petItemData, slot, &companion);
            stage.isPetNoTakenDamage = true;
            return;
        }
}

void PlayerSpawner_Photon::OnDisconnected() {
    // The character comes back where it stands now.
    const bool isInVillageOrMine = SceneName == "Lobby" || SceneName == "Mine";
    if (Ref<Node> character = Node::FindTagged("Player"); character && isInVillageOrMine)
        placeBeforeDisconnect = {character->Position().x,
                                 character->GetInChildren<PlayerControllerLobby>(true)->player->flipX};
    auto stage = GeneratorParent::forestGenerator;
    auto player = PlayerController::playerController();
    if (Here::IsSolo() || !stage || !player) return;
    // a position in the world, not on the tile: that tile may be gone when the character comes back
    ForestGenerator::ReconnectState kept{.place = player->parent->Position()};
    for (auto* companion : Pet_ControlEvent::AllOnField()) {
        if (!companion->IsInMyTeam()) continue;
        Vec3 at = companion->node->LocalPosition();  // in the world, too: companions have no parent node
        kept.companions.Add(
            {companion->thisPetInfo->id_, at.x, at.y, at.z, companion->LayerName, companion->thisPetInfo->tempPetHp});
    }
    for (auto& root : stage->AllEnemyPool)
        if (root) kept.monsters.Add(EnemyStoreData::Of(root));
    stage->kept = std::move(kept);
    stage->AllEnemyPool.clear();  // the monsters vanish with the room
}
