#include "game/items/growth/FirstCompanions.h"

#include "engine/template/Templates.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/guide/TutorialData.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/results/Result.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static constexpr const char* hand = "HandTutorialPanel";
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static PetInventoryDataHandler& All() { return PetInventoryDataHandler::Instance(); }

void FirstCompanions::Point(bool isTaught, const char* step) {
    if (isTaught || !Templates::Find(hand)) return;
    Manager().Show(hand);
    Manager().Tell(hand, step);
}

void FirstCompanions::PointAtChosen() {
    Point(IsCompanionStrengthenTutorialDone, "CompanionStrengthenThirdPosition");
    if (IsCompanionStrengthenTutorialDone) Point(isCompanionEvolveTutorialDone, "CompanionEvolveSecondPosition");
}

bool FirstCompanions::Holds() { return !IsCompanionStrengthenTutorialDone && Manager().IsVisible(hand); }

void FirstCompanions::Learn(bool& lesson, const char* next) {
    if (std::exchange(lesson, true)) return;
    Manager().ForceHide(hand);
    Point(TutorialDone(), next);
}

static void Remove(int itemID) {
    for (auto& pet : All().petInventorySlotArray)
        if (itemID && pet->itemID == itemID) pet = Shared<PetItem>::New();
}

Task FirstCompanions::Strengthen(Shared<PetItem> pet, int material) {
    Thing before = Thing::Of(pet).Copy();
    pet->petStrengthenLevel++;
    pet->petMaxHP = 548, pet->petDefense = 7, pet->petAttackMin = 102, pet->petAttackMax = 127;
    pet->petPVPAttackMin = pet->petPVPAttackMax = 0, pet->petCritRate = 9.08f;
    Remove(material);
    All().SortPetDataHandler();
    co_await ShowResult(
        "CompanionStrengthenResultPanel",
        {.before = before, .after = Thing::Of(pet).Copy(), .beforeText = "78~98", .afterText = "102~127"});
}

Shared<PetItem> FirstCompanions::Evolve(int main, int other) {
    auto made = All().Find(main).Clone();
    Remove(main), Remove(other);
    auto& one = TutorialData::companions[Random(0, int(std::size(TutorialData::companions)) - 1)];
    made->AmuletData = made->Ring1Data = made->Ring2Data = {};
    made->petName = one.name, made->petGrade = PetItem::PetGrade::TWOSTAR, made->petStrengthenLevel = 0;
    made->petMaxHP = one.hp, made->petAttackMin = one.attackMin, made->petAttackMax = one.attackMax;
    made->petDefense = one.defense, made->petCritRate = one.criticalRate;
    for (auto& place : All().petInventorySlotArray)
        if (!place->itemID) {
            place = made;
            break;
        }
    All().SortPetDataHandler();
    TutorialData::UpdateTutorialData += "3," + std::to_string(one.id) + ",2,1+";
    return made;
}
