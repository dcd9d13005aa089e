#include "game/items/growth/CompanionBench.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionBench, BenchScreen, petSpawner, petNameLabel, strengthenLevelValueLabel, goldLabel, petGradeList,
       tutorialPanel)

Shared<PetItem> CompanionBench::Main() const { return id ? PetInventoryDataHandler::Instance().Find(id) : nullptr; }

void CompanionBench::StartWithThing(const Thing& thing) {
    id = thing.Id();
    if (auto list = UIScreenManager::Instance()->Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
        list->ShowPageWithCompanion(id);
    UIScreenManager::Redraw();
}

bool CompanionBench::Take(const Thing& thing) {
    if (!thing.petItemData) return false;
    SoundManager::PlayButtonTapSFX();
    if (thing.Id() == id)
        OnBack();  // to the companion's details
    else
        ToggleMaterial(*thing.petItemData);
    UIScreenManager::Redraw();
    return true;
}

BagItemMark CompanionBench::BagItemMarkFor(const Thing& thing) const {
    return thing.petItemData && IsMaterial(thing.Id()) ? BagItemMark::Selected : BagItemMark::None;
}

bool CompanionBench::RefuseTeamMember(const PetItem& pet) {
    if (!IsInTeam(pet)) return false;
    DynamicErrorScreen::Say(pet.petEquipStatusPVE == ItemStatus::EQUIPPED
                                ? "Summoned Companions cannot be used as materials."
                                : "Companions that are part of your PVP Team cannot be used as materials.");
    return true;
}

bool CompanionBench::IsInTeam(const PetItem& pet) {
    return pet.petEquipStatusPVE == ItemStatus::EQUIPPED || pet.petEquipStatusPVP == ItemStatus::EQUIPPED;
}

void CompanionBench::ShowAsUsable(Node& button, bool isUsable) {
    button.Get<Image>()->sprite = Sprites::Find("renewuiresource", isUsable ? "button_orange" : "button_grey");
}

void CompanionBench::Redraw() {
    auto pet = Main();
    if (!pet) return;
    ShowInPicture(*petSpawner, pet->petName);
    petNameLabel->text = Localization::Localize(pet->petName);
    if (strengthenLevelValueLabel) strengthenLevelValueLabel->text = CompanionFigure::StrengthenLevelText(*pet);
    CompanionFigure::ShowStars(petGradeList, int(pet->petGrade));
    Draw(*pet);
    if (!goldLabel) return;
    goldLabel->text = Format("{0:n0}", price);
    goldLabel->color = price > GameInformation::PlayerGold() ? CustomColor::red : White;
}
