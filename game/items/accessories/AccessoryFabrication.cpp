#include "game/items/accessories/AccessoryFabrication.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/accessories/AccessorySuccess.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/buying/Need.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(HeldArrow, Control)
FIELDS(AccessoryFabrication, BenchScreen, viewGrop, materialSlots, ProductionMultiCountText, GoldText,
       CreateSuccessPopUp, MaterialDropGuideWindow, guideOpener, startButton, lessButton, moreButton, guideRecipes,
       guideMaterials, guideSlots, guideButtons, tutorialPanel)
CALLS(AccessoryFabrication, OnProductiondifficulty, OnArrowButtonClick, SoloMakingButtonClick, OnClickShowCreateGuide,
      OnClickRequireMaterial, OnClickDifficulty, OnClickGotoSomewhere, OnSellClick)

constexpr int maxCount = 10, materials = 4;
constexpr std::int64_t prices[] = {9000, 75000, 240000};  // by recipe

struct Part {
    std::string name;
    int id = 0, count = 0;
};
static Part RecipePart(int recipe, int material) {
    static const JSONNode recipes =
        JSONNode::Parse(AssetBundleLoader::Text("jsonbundle", "AccessoryFabricationData").value_or("{}"));
    JSONNode parts = recipes[recipe], part = parts[material];
    if (material >= parts.Count()) return {};
    return {std::string(parts.Key(material)), part["ID"].AsInt(), part["Count"].AsInt()};
}

void AccessoryFabrication::OnFirstFrame() {
    for (int i = 0; i < materialSlots.Count(); i++)
        materialSlots[i]->SetClickEvent([this, i] { OnClickImageRequireMaterial(i); });
    BenchScreen::OnFirstFrame();
    constexpr int lesson = 8;
    if (!GameInformation::IsItemAccFabricationDone)
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::BlackSmith().BlackSmithTutorialCheck(lesson));
}

void AccessoryFabrication::OnBack() {
    if (busy) return;
    GameInformation::IsItemAccFabricationDone = true;
    BenchScreen::OnBack();
    CloseBagIfNoPanelUsesIt();
}

static void MarkChosen(const List<Ref<Image>>& buttons, int chosen, const char* lookOfOthers = "button_SkyBlueEdge") {
    for (int i = 0; i < buttons.Count(); i++)
        buttons[i]->sprite = Sprites::Find("renewuiresource", i == chosen ? "button_Selected" : lookOfOthers);
}

void AccessoryFabrication::Redraw() {
    MarkChosen(viewGrop, recipe);
    for (int i = 0; i < materialSlots.Count(); i++) {
        Part part = RecipePart(recipe, i);
        materialSlots[i]->node->SetActive(part.id);
        if (part.id) materialSlots[i]->Need(part.id, part.name, part.count * count);
    }
    ProductionMultiCountText->text = std::to_string(count);
    lessButton->interactable = count > 1;
    moreButton->interactable = count < maxCount;
    GoldText->text = Format("{0:n0} {1}", PriceWithSmithSkill(prices[recipe] * count), Localization::Localize("Gold"));
    RedrawDropGuide();
    PointAtNextButton();
}

void AccessoryFabrication::PointAtNextButton() {
    Ref<Node> next = HasAllMaterials() ? startButton : guideOpener;
    if (CreateSuccessPopUp->node->IsActiveIgnoringParents()) next = CreateSuccessPopUp->Next();
    bool isNew = !GameInformation::IsItemAccFabricationDone;
    bool isCovered = MaterialDropGuideWindow->IsActiveIgnoringParents();
    tutorialPanel->PointAt(isNew && !isCovered ? next : Ref<Node>());
}

void AccessoryFabrication::OnProductiondifficulty(int wantedRecipe) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    recipe = wantedRecipe >= 0 && wantedRecipe < int(std::size(prices)) ? wantedRecipe : 0;
    materialInDropGuide = 0;
    UIScreenManager::Redraw();
}
void HeldArrow::OnDown(Pointer&) {
    constexpr float beforeFirstPress = .5f;
    isHeld = true;
    untilNextPress = beforeFirstPress;
}
void HeldArrow::OnFrame() {
    constexpr float betweenPresses = .12f;
    if (!isHeld) return;
    untilNextPress -= float(Time::delta);
    if (untilNextPress > 0) return;
    untilNextPress = betweenPresses;
    hasPressedWhileHeld = true;
    node->Get<Button>()->Press();
}
// If holding has pressed the button already, disables it, so that it ignores the click that follows. OnExit comes last,
// and its Redraw enables the button again.
void HeldArrow::OnUp(Pointer&) {
    isHeld = false;
    node->Get<Button>()->interactable &= !hasPressedWhileHeld;
}
void HeldArrow::OnExit(Pointer&) {
    isHeld = false;
    hasPressedWhileHeld = false;
    UIScreenManager::Redraw();
}
void AccessoryFabrication::OnArrowButtonClick(bool up) {
    if (busy) return;
    count = std::clamp(count + (up ? 1 : -1), 1, maxCount);
    UIScreenManager::Redraw();
}

bool AccessoryFabrication::HasAllMaterials() const {
    bool isRecipeKnown = RecipePart(recipe, 0).id;
    if (!isRecipeKnown) return false;
    for (int i = 0; i < materials; i++) {
        Part part = RecipePart(recipe, i);
        if (InventoryDataHandler::Instance().OwnedMaterialCount(part.id) < part.count * count) return false;
    }
    return true;
}

void AccessoryFabrication::SoloMakingButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    std::string question = Localization::Localize("Do you want to create 0 times?");  // 0 stands for the count
    if (auto place = question.find('0'); place != std::string::npos) question.replace(place, 1, std::to_string(count));
    DynamicYesNoConfirmationScreen::Ask(question, [bench = Ref(this)] {
        if (!bench || bench->busy) return;
        if (!bench->HasAllMaterials()) return void(DynamicErrorScreen::Say("Insufficient material."));
        bench->StartTask(bench->Work(bench->Make()));
    });
}

// The bag may still have room for fewer. The popup offers to enlarge the bag that its message names.
static void SayThatRoomIsLacking() {
    DynamicYesPopUpScreen::Open(
        DynamicYesPopUpScreen::Other,
        Localization::Localize("Accessory") + ": " + Localization::Localize("Insufficient inventory space."));
}

Task AccessoryFabrication::Make() {
    constexpr int noRoom = -43;
    Answer answer = co_await Ask({.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetMakingAccessories",
                                  .root = "MakingAccessory",
                                  .form = {{"count", std::to_string(count)}, {"rank", std::to_string(recipe)}},
                                  .bags = renewInventory::Accessories | renewInventory::Materials,
                                  .words = {{-22, "Insufficient material."}, {-20, "Insufficient material."}},
                                  .failedAttemptCodes = {noRoom}});
    if (answer.code == noRoom) SayThatRoomIsLacking();
    if (!answer) co_return;
    List<AccessorySuccess::MadeAccessory> made;
    for (int i = 0; i < std::min(answer.data["ItemName"].Count(), maxCount); i++)
        made.Add({answer.data["ItemName"][i].AsText(), std::clamp(answer.data["ItemRank"][i].AsInt(), 0, 3)});
    UIScreenManager::Redraw();
    CreateSuccessPopUp->Deal(made);
}

void AccessoryFabrication::OnSellClick() {
    if (busy) return;
    auto screens = UIScreenManager::Instance();
    screens->Show("InventorySystemPanel");
    if (auto bag = screens->Open<InventorySystemScreen>("InventorySystemPanel")) {
        constexpr bool isSale = true;
        bag->OpenTab(ItemSlot::Accessory);
        bag->ShowBundleSellScreen(isSale, ScreenName());
    }
}

// --- The window that shows where materials are found

void AccessoryFabrication::ShowDropGuide(int material) {
    SoundManager::PlayButtonTapSFX();
    materialInDropGuide = material;
    MaterialDropGuideWindow->SetActive(true);
    UIScreenManager::Redraw();
}
void AccessoryFabrication::OnClickShowCreateGuide() {
    if (!MaterialDropGuideWindow->IsActiveIgnoringParents()) return ShowDropGuide(0);
    SoundManager::PlayButtonTapSFX();
    MaterialDropGuideWindow->SetActive(false);
    UIScreenManager::Redraw();
}
void AccessoryFabrication::OnClickRequireMaterial(int material) { ShowDropGuide(material); }
void AccessoryFabrication::OnClickImageRequireMaterial(int material) {
    if (!materialSlots[material]->HasEnough()) ShowDropGuide(material);
}

enum Place { Mine, Processing, Shop, Merchant };  // where `guideButtons` lead

void AccessoryFabrication::RedrawDropGuide() {
    MarkChosen(guideRecipes, recipe);
    MarkChosen(guideMaterials, materialInDropGuide, "card");
    for (int i = 0; i < guideMaterials.Count(); i++) {
        Part part = RecipePart(recipe, i);
        guideMaterials[i]->node->GetInChildren<Text>(true)->text = Localization::Localize(part.name);
        guideSlots[i]->Need(part.id, part.name, part.count * count);
    }
    constexpr int easy = 0, middle = 1;  // recipes
    bool isLastMaterial = materialInDropGuide == materials - 1;
    bool isInMine = recipe == easy || (recipe == middle && isLastMaterial);
    guideButtons[Mine]->SetActive(isInMine);
    guideButtons[Processing]->SetActive(!isInMine);
    guideButtons[Shop]->SetActive(Need{RecipePart(recipe, materialInDropGuide).id}.ShopProductId() != 0);
    guideButtons[Merchant]->SetActive(recipe == easy && !isLastMaterial);
}

void AccessoryFabrication::OnClickGotoSomewhere(int place) {
    static constexpr const char* panels[] = {"PortalPanel", "MaterialProcessingPanel", "ItemMallPanel",
                                             "MerchantPanel"};
    OnClickShowCreateGuide();  // closes the window
    if (busy || place < 0 || place >= int(std::size(panels))) return;
    if (place == Merchant && GameManager::IsTutorial()) return;
    if (!DynamicErrorScreen::RequirePanel(panels[place])) return;
    if (place == Processing) return MaterialProcessingScreen::OpenFor(RecipePart(recipe, materialInDropGuide).id);
    PanelEntrances::Press(panels[place], [place] {
        auto screens = UIScreenManager::Instance();
        for (const char* inTheWay : {"InventorySystemPanel", "BlacksmithPanel", "BlacksmithAccessoryFabricationPanel"})
            screens->ForceHide(inTheWay);
        if (place == Mine) screens->CallScreen("PortalPanel", "OnMiningButtonClick");
        if (place == Shop) screens->CallScreen("ItemMallPanel", "OnMaterialButtonClick");
        if (place == Merchant) screens->CallScreen("MerchantPanel", "OnMaterialsClick");
    });
}
