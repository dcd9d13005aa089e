#include "game/items/growth/CompanionEvolveScreen.h"

#include "engine/ui/Controls.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Companions.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/buying/Need.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/SmithSlots.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionEvolveScreen, CompanionBench, MaterialSpawner, MaterialPlusObj, EvolveButton, stones, risk,
       materialPetGrade, otherLevelLabel, evolutionStoneRequirement)
CALLS(CompanionEvolveScreen, OnMaterialPetButtonClick, OnBuyEvolutionStoneButtonClick, OnEvolveButtonClick)
FIELDS(CompanionEvolveConfirmScreen, ActiveScreen, light, outcome, petSpawner, closeButton, goButton, succeeded, failed,
       petNameLabel, roleLabel, companionEvolveStarGrade)
CALLS(CompanionEvolveConfirmScreen, Skip, OnGoStrengthButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static PetInventoryDataHandler& All() { return PetInventoryDataHandler::Instance(); }

void CompanionEvolveScreen::OnCreated() {
    evolutionStoneRequirement->SetClickEvent([this] { OnBuyEvolutionStoneButtonClick(); });
}

// --- The companion that is used up

bool CompanionEvolveScreen::CanBeMaterial(const PetItem& pet) const {
    auto main = Main();
    return main && pet.itemID != id && pet.petName == main->petName && pet.petGrade == main->petGrade &&
           pet.petStrengthenLevel >= pet.petMaxStrengthenLevel;
}

bool CompanionEvolveScreen::IsUnusable(const Thing& thing) const {
    if (!thing.petItemData || thing.Id() == id) return false;
    return IsInTeam(*thing.petItemData) || !CanBeMaterial(*thing.petItemData);
}

void CompanionEvolveScreen::ToggleMaterial(const PetItem& pet) {
    if (pet.itemID == material)
        material = 0;
    else if (!CanBeMaterial(pet))
        DynamicErrorScreen::Say("Choose a fully strengthened one with the same name and grade.");
    else if (RefuseTeamMember(pet))
        return;
    else if (pet.HasRaisedStats())
        DynamicYesNoConfirmationScreen::Ask(Selling::ImprovementLossWarning({Thing::Of(All().Find(pet.itemID))}),
                                            [screen = Ref(this), other = pet.itemID] {
                                                if (screen && !screen->busy) screen->material = other;
                                                UIScreenManager::Redraw();
                                            });
    else
        material = pet.itemID;
}

void CompanionEvolveScreen::OnMaterialPetButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (material) {
        material = 0;
        UIScreenManager::Redraw();
    } else
        OpenWith("BlacksmithDuplicateMaterialPanel", Thing::Of(Main()));
}

// --- The stones

static DictionaryCompanionEvolveInfo EvolutionStepOf(const PetItem& pet) {
    constexpr int firstGradeWithStones = 4;
    auto* step = int(pet.petGrade) < firstGradeWithStones ? nullptr : GameDictionary::FindEvolution(pet.petName);
    return step ? *step : DictionaryCompanionEvolveInfo();
}

static int MaterialKind(const std::string& name) {
    for (auto& info : GameDictionary::equipmentInfoList)
        if (info.Inventory_Type_ID == ItemSlot::Material && info.Equipment_Name == name) return info.Equipment_ID;
    return 0;
}

void CompanionEvolveScreen::OnBuyEvolutionStoneButtonClick() {
    auto main = Main();
    if (busy || !main || evolutionStoneRequirement->HasEnough()) return;
    SoundManager::PlayButtonTapSFX();
    auto step = EvolutionStepOf(*main);
    int owned = evolutionStoneRequirement->UseCount(), missing = step.Pet_Evolve_ReqItem_Count - owned;
    const char* elsewhere = "You can smelting 'Evolution Stone' to create an intermediate Evolution Stone.";
    OfferMissingMaterials({{evolutionStoneRequirement->EquipmentId(), missing, elsewhere}},
                          [] { UIScreenManager::Redraw(); });
}

void CompanionEvolveScreen::Draw(const PetItem& pet) {
    auto other = material ? All().Find(material) : nullptr;
    if (!other || !CanBeMaterial(*other)) {  // it is gone, or another companion was chosen to evolve
        material = 0;
        other = nullptr;
    }
    DrawMaterial(other);
    constexpr int highestSafeGrade = 2;
    int grade = int(pet.petGrade);
    risk->SetActive(grade > highestSafeGrade);
    auto& prices = GameDictionary::companionEvolveGoldPrice;
    price = grade >= 1 && grade <= prices.Count() ? prices[grade - 1] : 0;
    bool hasStones = DrawStones(EvolutionStepOf(pet));
    ShowAsUsable(*EvolveButton, other && hasStones);
    Ref<Node> next = !other ? MaterialPlusObj : hasStones ? EvolveButton : evolutionStoneRequirement->node;
    tutorialPanel->PointAt(GameInformation::TutorialDone() ? next : Ref<Node>());
}

void CompanionEvolveScreen::DrawMaterial(const Shared<PetItem>& other) {
    ShowInPicture(*MaterialSpawner, other ? other->petName : "");
    MaterialPlusObj->SetActive(!other);
    CompanionFigure::ShowStars(materialPetGrade, other ? int(other->petGrade) : 0);
    otherLevelLabel->text = other ? CompanionFigure::StrengthenLevelText(*other) : "";
}

bool CompanionEvolveScreen::DrawStones(const DictionaryCompanionEvolveInfo& step) {
    int needed = step.Pet_Evolve_ReqItem_Count;
    stones->SetActive(needed > 0);
    constexpr float besideTheStones = 62;
    Ref<Node> gold = goldLabel->node->Parent();
    gold->SetAnchoredPosition({needed > 0 ? besideTheStones : 0, gold->AnchoredPosition().y});
    if (!needed) return true;
    evolutionStoneRequirement->Need(MaterialKind(step.Pet_Evolve_ReqItem_Name), step.Pet_Evolve_ReqItem_Name, needed);
    return evolutionStoneRequirement->HasEnough();
}

// --- Evolving

void CompanionEvolveScreen::OnEvolveButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (busy || !Main()) return;
    if (!material) return void(DynamicErrorScreen::Say("Choose a second one of the same kind."));
    if (stones->IsActiveIgnoringParents() && !evolutionStoneRequirement->HasEnough())
        return void(DynamicErrorScreen::Say("Insufficient Evolution Stones."));
    if (price > GameInformation::PlayerGold()) return ServerFunction::Error::GoldErrorPopup();
    StartTask(Work(Evolve()));
}

constexpr int failedByChance = -69;  // the server's code

Request CompanionEvolveScreen::EvolutionRequest() const {
    return {.script = "Generate_Items/CompanionEvolve/renew_Evolving_Companion2",
            .root = "evolving_companion",
            .form = {{"main_inventID", std::to_string(id)},
                     {"recipe_inventID", std::to_string(material)},
                     {"isShield", "0"},
                     {"encodeClient", std::to_string(CEncryption::createEncode(material + id))}},
            // the consumables come with the gold that is left
            .bags = renewInventory::Consumables | renewInventory::Materials | renewInventory::Accessories |
                    InventoryDataHandler::companions,
            .failedAttemptCodes = {failedByChance}};
}

static void LeaveTeam(const PetItem& pet) {
    if (pet.petEquipStatusPVE != ItemStatus::EQUIPPED) return;
    CompanionTeam::Leave(pet.itemID);
    CompanionTeam::Save();
}

static void ChooseInList(int companion) {
    CompanionDetailScreen::selected = companion;
    if (auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
        list->ShowPageWithCompanion(companion);
}

Task CompanionEvolveScreen::Evolve() {
    PetItem old = *Main();
    Answer answer = co_await Ask(EvolutionRequest());
    bool isSuccess = bool(answer);
    if (!isSuccess && answer.code != failedByChance) co_return;
    BuffManager::CallPower();  // the combat power can have changed
    if (isSuccess) {
        GameInformation::IsCompanionEvolutionDone = true;
        LeaveTeam(old);
        id = answer.data["ID"].AsInt();
    }
    PetItem outcome = Main() ? *Main() : old;
    if (auto screen = Manager().Show("CompanionEvolveConfirmPanel").As<CompanionEvolveConfirmScreen>())
        co_await screen->Play(outcome, isSuccess);
    if (!isSuccess) co_return;
    ChooseInList(outcome.itemID);
    Manager().ForceHide(ScreenName());
}

// --- The result

Task CompanionEvolveConfirmScreen::Run(Node& part, const char* clip) {
    part.SetActive(true);
    auto player = part.Get<ClipPlayer>();
    if (!player->HasClip(clip)) player->AddClip(clip, Clips::Find(clip));
    player->Play(clip);
    Ref<CompanionEvolveConfirmScreen> screen(this);
    co_await Until([screen, player] { return !screen || screen->skipped || !player->IsPlaying(); });
    if (screen) player->SetTime(player->Length(clip));  // a skipped clip jumps to its end
}

void CompanionEvolveConfirmScreen::ShowCompanion(const PetItem& pet) {
    nResultID = pet.itemID;
    CompanionFigure::Show(*petSpawner, pet.petName);
    petNameLabel->text = Localization::Localize(pet.petName);
    roleLabel->text = CompanionFigure::ClassName(pet.petType);
    CompanionFigure::ShowStars(companionEvolveStarGrade, int(pet.petGrade));
}

Task CompanionEvolveConfirmScreen::PlayLight() {
    SoundManager::PlaySFX("CompanionEvolution");
    return Run(*light, "ResultLight");
}

Task CompanionEvolveConfirmScreen::PlayOutcome(bool isSuccess) {
    skipped = false;  // the tap that skipped the light does not skip this, too
    SoundManager::PlaySFX(isSuccess ? AudioNames::UPGRADE_SUCCESS_SFX : AudioNames::UPGRADE_FAIL_SFX);
    return Run(*outcome, isSuccess ? "ResultSuccess" : "ResultFailure");
}

Task CompanionEvolveConfirmScreen::Play(PetItem pet, bool isSuccess) {
    Ref<CompanionEvolveConfirmScreen> panel(this);  // becomes empty if the panel closes during an animation
    ShowCompanion(pet);
    succeeded->SetActive(isSuccess);
    failed->SetActive(!isSuccess);

    co_await PlayLight();
    if (!panel) co_return;
    light->SetActive(false);

    co_await PlayOutcome(isSuccess);
    if (!panel) co_return;
    ended = true;  // from now on a tap on "Back" closes the panel; before, it skipped an animation
    closeButton->SetActive(true);
    goButton->SetActive(isSuccess);
}

void CompanionEvolveConfirmScreen::OnBack() {
    if (!ended) return Skip();
    SoundManager::PlayButtonTapSFX();
    Manager().ForceHide(ScreenName());
    UIScreenManager::Redraw();
}

void CompanionEvolveConfirmScreen::OnGoStrengthButtonClick() {
    int evolvedCompanion = nResultID;
    OnBack();
    BenchScreen::OpenWith("CompanionStrengthenPanel", Thing::Find(ItemSlot::Companion, evolvedCompanion));
}
