#include "game/items/older/OlderCompanions.h"

#include "engine/data/Format.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/net/OlderRequest.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

static void CloseDetails() {
    UIScreenManager::Instance()->ForceHide("CompanionDetailPanel");
    UIScreenManager::Redraw();
}
static Shared<PetItem> Chosen() {
    bool teamIsOpen = UIScreenManager::Instance()->IsVisible("CompanionPVEEquipPanel");
    return teamIsOpen ? CompanionDetailScreen::Selected() : Shared<PetItem>();
}

void OlderCompanions::SummonPet() {
    auto pet = Chosen();
    if (!pet || pet->petEquipStatusPVE == ItemStatus::EQUIPPED) return;
    bool hasRoom = CompanionTeam::Join(pet->itemID);
    CloseDetails();
    if (!hasRoom) DynamicErrorScreen::Say("Pet Equipment Slot is full.");
}

void OlderCompanions::UnSummonPet() {
    auto pet = Chosen();
    if (!pet) return;
    CompanionTeam::Leave(pet->itemID);
    CloseDetails();
}

Task OlderCompanions::CompanionLobbySummonUnsummon(Change change) {
    auto place = [](int from0) { return std::to_string(from0 + 1); };
    return OlderRequest::Post("SavePlayerData_V2/SavePlayer_V2.1/Player_Companion/SavePlayer_Companion_Equip_PVM",
                              {{"eqslot", place(change.eqslot)},
                               {"uneqslot", place(change.uneqslot)},
                               {"inventoryslotequip", place(change.inventoryslotequip)},
                               {"inventoryslotUNEQUIP", place(change.inventoryslotUNEQUIP)},
                               {"petname", change.petname},
                               {"equipstatus", change.equipstatus},
                               {"unequipstatus", change.unequipstatus},
                               {"function", change.function}},
                              [](const std::string& answer) {
                                  if (answer != "1" && answer != "2" && answer != "3") CloseDetails();
                              });
}

void OlderCompanions::SetAccessoryStat(PetItem& pet) {
    using enum AccessoryItem::ItemOptions;
    struct Gift {
        AccessoryItem::ItemOptions kind;
        float PetItem::*to;
        bool isWholeNumber = false;
    };
    constexpr Gift gifts[] = {{HP, &PetItem::PetAdditionalHpToPlayer, true},
                              {ATK, &PetItem::PetAdditionalAttackDamageToPlayer, true},
                              {DEF, &PetItem::PetAdditionalDefToPlayer, true},
                              {Critical, &PetItem::PetAdditionalCritRateToPlayer},
                              {CriticalATK, &PetItem::PetAdditionalCritDamageToPlayer},
                              {HitRate, &PetItem::PetAdditionalHitRateToPlayer},
                              {SkillATK, &PetItem::PetAdditionalSkillBonusDamageToPlayer},
                              {Dodge, &PetItem::PetAdditionalDodgeRateToPlayer},
                              {DamageReflex, &PetItem::PetAdditionalReturnDamageToPlayer}};
    PetItem wears;  // a fresh record, so that only accessories count
    wears.AmuletData = pet.AmuletData;
    wears.Ring1Data = pet.Ring1Data;
    wears.Ring2Data = pet.Ring2Data;
    for (auto& gift : gifts) {
        auto sum = float(wears.GetOptionValue(gift.kind));
        pet.*gift.to += gift.isWholeNumber ? std::nearbyint(sum) : sum;
    }
}

Task OlderCompanions::Calculate_Strengthen_Companion(Shared<PetItem> pet, float experience) {
    auto enough = [&] {
        float needed = pet->strengthenRequiredEXP;
        return pet->petStrengthenLevel < pet->petMaxStrengthenLevel && needed > 0 && experience >= needed;
    };
    while (enough()) {
        FormFields form{{"curdef", Format("{0}", pet->petDefense)},
                        {"curatkmin", Format("{0}", pet->petAttackMin)},
                        {"curatkmax", Format("{0}", pet->petAttackMax)},
                        {"curhp", Format("{0}", pet->petMaxHP)},
                        {"reqXP", std::to_string(int(pet->strengthenRequiredEXP))},
                        {"itemlevel", std::to_string(pet->petStrengthenLevel)},
                        {"grade", std::string(EnumName(pet->petGrade))}};
        auto told = std::make_shared<List<double>>();
        co_await WWWUtility::Run(WWWUtility::Url("SavePlayerData_V2/SavePlayer_V2.1/Player_Upgrades/CompanionUpgrades/"
                                                 "Calculate_Strenghten_Companion"),
                                 std::move(form), [told](const std::string& answer) {
                                     for (auto& number : Split(answer, ',')) told->Add(ParseDouble(number));
                                 });
        if (told->Count() != 10) co_return;
        auto& values = *told;
        experience -= pet->strengthenRequiredEXP;
        pet->strengthenCurrentEXP = 0;
        pet->petStrengthenLevel = int(values[0]);
        pet->strengthenRequiredEXP = float(values[4]);
        pet->petAttackMin = values[1];
        pet->petAttackMax = values[2];
        pet->petDefense = values[3];
        pet->petMaxHP = pet->petCurHP = values[5];
        pet->petNextAttackMin = values[6];
        pet->petNextAttackMax = values[7];
        pet->petNextDefense = values[8];
        pet->petNextMaxHP = values[9];
    }
}
