// What the smiths do, and the potion maker. Nothing here opens a panel: who asks shows the outcome. Prices, chances and
// results are the server's; the bags are fresh afterwards, and with them what is worn.
#pragma once
#include "game/core/records/ItemRecords.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct BlackSmith_Instance : ServerArea {
    // `inventoryType`: 1 weapon, 2 armour, 3 companion. Up to five materials, 0 where there is none.
    TaskOf<Answer> ProcessStrengthen(int inventoryType, int main_upgrade_id, List<int> Material_IDs);
    TaskOf<Answer> AdvanceEquipemnt(int inventoryType, int mainID, int recipeID);
    static constexpr int limitBreakFailedCode = -108;
    TaskOf<Answer> LimitBreakEquipmeint(int mainID, int recipeID, bool isShield, int inventoryType, int materialType);

    // Fusion and ascension: the piece with a stone, maybe under a shield. `stats` tells what the preview promised.
    static constexpr int fusionFailedCode = 0;
    TaskOf<Answer> StartFusionAction(int inventoryType, int mainID, int stoneKind, bool isShield, std::string stats);
    TaskOf<Answer> Ascension(int inventoryType, int mainID, int stoneKind, bool isShield, std::string stats);

    // `materialInfo`: "511:3,512:1", kinds and counts.
    TaskOf<Answer> Reforge(int inventoryType, int inventoryId, std::string materialInfo);
    static constexpr int transcendenceFailedCode = -195;
    TaskOf<Answer> Transcendence(int inventoryType, int inventoryId, int materialType);  // 0 breakthrough, 1 sage stone
    TaskOf<Answer> Duplicate(int inventoryType, int inventoryId);  // "replicationId" is the copy's
    TaskOf<Answer> OneTouchMaxUpgrade(int inventoryType, int inventoryId);

    static constexpr int potionFailedCode = -53;
    TaskOf<Answer> ManuFacturingPotion();  // "Potion": 14 to 17

    // What would become of it; nothing changes.
    TaskOf<Answer> PreviewAdvanceEquipmentId(int equipmentType, int equipmentId, ItemGrade itemGrade);
    TaskOf<Answer> GenerateEndProductV2(int Item_ID, int intRankToken, int intLevelToken, int Inventory_Type);
    TaskOf<Answer> PreviewRoforge(int inventoryType, int inventoryId);
    TaskOf<Answer> PreviewTranscendence(int inventoryType, int inventoryId);
    TaskOf<Answer> DuplicatePrice(int inventoryType, int inventoryId);    // "needDia"
    TaskOf<Answer> OneTouchMaxPrice(int inventoryType, int inventoryId);  // "needDia", and "result" as after it
    TaskOf<Answer> GetMaterialCount();                                    // of the potion maker's four

    Task BlackSmithTutorialCheck(int tutorialId);  // tells that the player has come so far

    static std::string GetCategory(int starvalue);  // "NORMAL" for 1 and so on; empty for what is no grade
};
