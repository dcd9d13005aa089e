// Who comes along with the own character in a party's stage, and what one keeps of it while the line is lost.
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hud/MiniMap.h"
#include "game/battle/player/PlayerController.h"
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
    auto saved = std::exchange(stage->Dic_PetStoreData, {});
    if (isForestDisconnect)
        for (auto& [view, companion] : saved) Return(*stage, companion);
    else
        stage->InitPetSkillSlot();
    if (Mode::Now().remembers && PartyLink::partyState != PartyState::NONE) EnemyStoreData::RestoreAll();
}

void PlayerSpawner_Photon::Return(ForestGenerator& stage, const PetStoreData& companion) {
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    for (int slot = 0; slot < std::min(stage.m_pCore->Companions(), team.Count()); slot++)
        if (team[slot].petItemData->itemID == companion.itemid && companion.tempPetHp > 0) {
            stage.PetSummon(team[slot].petItemData, slot, &companion);
            stage.isPetNoTakenDamage = true;
            return;
        }
}

void PlayerSpawner_Photon::OnDisconnected() {
    auto stage = GeneratorParent::forestGenerator;
    auto player = PlayerController::playerController();
    if (Here::Alone() || !stage || !player) return;
    isForestDisconnect = true;
    stage->Dic_PlayerPosition = player->parent->Position();  // its tile may go
    for (auto* companion : Pet_ControlEvent::AllHere()) {
        if (!companion->InMyTeam()) continue;
        Vec3 at = companion->node->LocalPosition();
        stage->Dic_PetStoreData[companion->ViewId()] = {
            companion->thisPetInfo->id_, at.x, at.y, at.z, companion->LayerName, companion->thisPetInfo->tempPetHp};
    }
    EnemyStoreData::SaveAll();
    stage->AllEnemyPool.clear();  // they go with the room
}
