#include "game/battle/older/CompanionExperience.h"

#include "engine/data/Format.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/net/OlderRequest.h"
#include "game/ui/DynamicErrorScreen.h"

constexpr const char* requestFolder = "SavePlayerData_V2/SavePlayer_V2.1/Player_LevelUp/Companion_LevelUp/";

static List<PetEquipmentSlotData>& Team() { return PetPVEEquipmentDataHandler::Instance().petEquipSlotArray; }
static void AppendWithComma(std::string& list, const std::string& more) { list += (list.empty() ? "" : ",") + more; }

// Returns true if the server's answer is one of these error codes, and shows the player what the code means.
static bool Failed(const std::string& answer, std::initializer_list<std::pair<const char*, const char*>> meanings) {
    for (auto& [code, meaning] : meanings)
        if (answer == code) {
            DynamicErrorScreen::Say(meaning);
            return true;
        }
    return false;
}

Task CompanionExperience::hasCompanionEquip() {
    for (auto& slot : Team())
        if (slot.petItemData->petEquipStatusPVE == ItemStatus::EQUIPPED) {
            AppendWithComma(CompanionInventoryIDs, std::to_string(slot.petItemData->itemID));
            AppendWithComma(CompanionInventoryCurExps, ToText(slot.petItemData->pveCurrentEXP));
        }
    if (CompanionInventoryIDs.empty()) co_return void(CompanionInventoryIDs = "non");
    CompanionDataExps += CompanionInventoryIDs + "+" + CompanionInventoryCurExps + "+";
    co_await doesCompanionLevelup();
}

Task CompanionExperience::doesCompanionLevelup() {
    std::string risen;
    for (int i = 0; i < Team().Count(); i++) {
        int levels = std::exchange(totalPetLevelUp[std::size_t(i)], 0);
        const PetItem& pet = *Team()[i].petItemData;
        if (levels)
            AppendWithComma(risen,
                            Format("{0}:{1}:{2}:{3}:{4}:{5}:{6}", pet.itemID, pet.petLevel - levels, pet.petLevel,
                                   pet.petAttackMin, pet.petMaxHP, pet.petDefense, pet.petCritRate));
    }
    CompanionDataExps += risen;
    co_await Report(CompanionDataExps);
}

Task CompanionExperience::Report(std::string CompanionData) {
    co_await OlderRequest::Post(
        "UpdatePlayerData_SP/Companion/Pet_Levelup", {{"data", CompanionData}}, [](const std::string& answer) {
            if (answer == "xps" || Failed(answer, {{"1", "Input Error"}, {"3", "Data Error"}})) return;
            List<List<std::string>> parts;  // ids, lowest attacks, highest attacks, health, defence, critical rates
            for (auto& part : Split(answer, '+')) parts.Add(Split(part, ','));
            for (int i = 0; i < parts[0].Count(); i++)
                for (auto& slot : Team()) {
                    PetItem& pet = *slot.petItemData;
                    if (pet.itemID != ParseInt(parts[0][i])) continue;
                    pet.petAttackMin = ParseDouble(parts[1][i]);
                    pet.petAttackMax = ParseDouble(parts[2][i]);
                    pet.petMaxHP = ParseDouble(parts[3][i]);
                    pet.petDefense = ParseDouble(parts[4][i]);
                    pet.petCritRate = float(ParseDouble(parts[5][i]));
                }
        });
}

Task CompanionExperience::isCompanionLevelUP() {
    for (int i = 0; i < Team().Count(); i++)
        if (int levels = std::exchange(totalPetLevelUp[std::size_t(i)], 0))
            co_await LEVELUP_COMPANION_EQUIPPED(i, levels);
}

Task CompanionExperience::LEVELUP_COMPANION_EQUIPPED(int place, int levels) {
    constexpr const char* grades[] = {"EMPTY",    "ONESTAR",  "TWOSTAR", "THREESTAR",
                                      "FOURSTAR", "FIVESTAR", "SIXSTAR", "SEVENSTAR"};
    const PetEquipmentSlotData& slot = Team()[place];
    const PetItem& pet = *slot.petItemData;
    FormFields form{{"petname", pet.petName},
                    {"petminatk", ToText(pet.petAttackMin)},
                    {"petmaxatk", ToText(pet.petAttackMax)},
                    {"pethp", ToText(pet.petMaxHP)},
                    {"petdef", ToText(pet.petDefense)},
                    {"petcritrate", ToText(pet.petCritRate)},
                    {"petslot", std::to_string(slot.slotIndex + 1)},
                    {"petlevel", std::to_string(pet.petLevel - levels)},
                    {"petgrade", grades[int(pet.petGrade)]},
                    {"petlevelup", std::to_string(pet.petLevel)},
                    {"levelup_requiredEXP", std::to_string(int(pet.pveRequiredEXP))}};
    co_await OlderRequest::Post(
        std::string(requestFolder) + "Calculate_Companion_Levelup", std::move(form),
        [place](const std::string& answer) {
            if (Failed(answer, {{"nopet", "No Data"}, {"3", "Database Query Problem"}})) return;
            auto fields = Split(answer, ',');
            if (fields[0] != "0") return;
            PetItem& pet = *Team()[place].petItemData;
            pet.petAttackMin = ParseDouble(fields[1]);
            pet.petAttackMax = ParseDouble(fields[2]);
            pet.petMaxHP = ParseDouble(fields[3]);
            pet.petDefense = ParseDouble(fields[4]);
            pet.petCritRate = float(ParseDouble(fields[5]));
            PetInventoryDataHandler::Instance().petInventorySlotArray[Team()[place].slotIndex]->petLevel = pet.petLevel;
        });
}

Task CompanionExperience::UPDATE_EXP_COMPANION(std::array<bool, 4> isSlotEquip) {
    FormFields form;
    for (int i = 0; i < int(isSlotEquip.size()); i++) {
        bool there = isSlotEquip[std::size_t(i)];
        std::string number = std::to_string(i + 1);
        form.push_back({"slot" + number, std::to_string(there ? Team()[i].slotIndex + 1 : -1)});
        form.push_back({"expslot" + number, std::to_string(there ? int(Team()[i].petItemData->pveCurrentEXP) : 0)});
    }
    co_await OlderRequest::Post(std::string(requestFolder) + "Update_CompanionExp", std::move(form),
                                [](const std::string& answer) {
                                    Failed(answer, {{"errno", "Invalid Code"}, {"3", "Database Query Problem"}});
                                });
}
