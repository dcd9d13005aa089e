// Requests to both smiths and to the potion maker; the caller shows the outcome. The server decides prices, chances and
// results. After each request the bags that changed are loaded again, and with them the things that the character
// wears.
#pragma once
#include "game/core/records/ItemRecords.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct BlackSmith_Instance : ServerRequestArea {
    // `inventoryType`: 1 weapon, 2 armour, 3 companion. Up to five ids of materials; 0 stands for no material.
    TaskOf<Answer> ProcessStrengthen(int inventoryType, int main_upgrade_id, List<int> Material_IDs);
    TaskOf<Answer> AdvanceEquipemnt(int inventoryType, int mainID, int recipeID);
    static constexpr int limitBreakFailedCode = -108;
    TaskOf<Answer> LimitBreakEquipmeint(int mainID, int recipeID, bool isShield, int inventoryType, int materialType);

    // Fusion and ascension use up a stone. If a try with a shield fails, the shield is used up and the stone is kept.
    // `stats`: the values that the preview showed.
    static constexpr int fusionFailedCode = 0;
    TaskOf<Answer> StartFusionAction(int inventoryType, int mainID, int stoneKind, bool isShield, std::string stats);
    TaskOf<Answer> Ascension(int inventoryType, int mainID, int stoneKind, bool isShield, std::string stats);

    // `materialInfo`: the kind and count of each material, such as "511:3,512:1".
    TaskOf<Answer> Reforge(int inventoryType, int inventoryId, std::string materialInfo);
    static constexpr int transcendenceFailedCode = -195;
    TaskOf<Answer> Transcendence(int inventoryType, int inventoryId, int materialType);  // 0 breakthrough, 1 sage stone
    TaskOf<Answer> Duplicate(int inventoryType, int inventoryId);  // the answer's "replicationId" is the copy's id
    TaskOf<Answer> OneTouchMaxUpgrade(int inventoryType, int inventoryId);

    static constexpr int potionFailedCode = -53;
    TaskOf<Answer> ManuFacturingPotion();  // the answer's "Potion": 14 HP, 15 MP, 16 gold, 17 experience

    // Previews ask the server what a piece would be like after the work. They change nothing on the server.
    TaskOf<Answer> PreviewAdvanceEquipmentId(int equipmentType, int equipmentId, ItemGrade itemGrade);
    TaskOf<Answer> GenerateEndProductV2(int Item_ID, int intRankToken, int intLevelToken, int Inventory_Type);
    TaskOf<Answer> PreviewRoforge(int inventoryType, int inventoryId);
    TaskOf<Answer> PreviewTranscendence(int inventoryType, int inventoryId);
    TaskOf<Answer> LoadDuplicationPrice(int inventoryType, int inventoryId);  // the answer's "needDia" is the price
    // The answer's "needDia" is the price, and "result" has the values that the thing would get.
    TaskOf<Answer> OneTouchMaxPrice(int inventoryType, int inventoryId);
    TaskOf<Answer> GetMaterialCount();  // asks how many herbs and potions the player owns

    // Tells the server that the player has reached this step of the tutorial.
    Task BlackSmithTutorialCheck(int tutorialId);

    static std::string GetCategory(int starvalue);  // the grade's name: "NORMAL" for 1 to "MYTH" for 7, otherwise ""
};
