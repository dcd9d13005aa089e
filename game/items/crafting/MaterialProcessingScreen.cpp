#include "game/items/crafting/MaterialProcessingScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"
#include "game/ui/widgets/ItemCountChangeButton.h"

FIELDS(MaterialProcessingScreen, BenchScreen, categoryButtons, makeItemButtons, makeItemPictures, makeItemTexts,
       makeItemGrade, recipeGrid, needSlots, makeSlot, makeText, successText, countText, comentText, chooseSign,
       chooseMark, plusButton, minusButton)
CALLS(MaterialProcessingScreen, OnClickCategoryButton, OnClickMakeItemButton, ShowSelectNeedItem, OnClickProcessButton,
      StartProcess)
FIELDS(SelectMaterialScreen, ActiveScreen, headerText, Window, materialUIList)
CALLS(SelectMaterialScreen, OnCloseButtonClick)

using GameDictionary::materialProcessingInfo;
static std::string Translated(std::string_view key) { return Localization::Localize(key); }

// --- Choosing a recipe

int MaterialProcessingScreen::Category() const { return materialProcessingInfo.GetCategory(categoryIndex); }
const List<int>& MaterialProcessingScreen::Ways() const {
    return materialProcessingInfo.GetExchangeIds(Category(), exchangeIdIndex);
}
const ItemExchangeInfo::ExchangePair& MaterialProcessingScreen::Recipe() const {
    return materialProcessingInfo.GetExchangePair(Category(), MustChooseRecipe() ? Ways()[0] : exchangeId);
}

constexpr int first = 0;

void MaterialProcessingScreen::Show() {
    BenchScreen::Show();
    for (auto& button : {plusButton, minusButton}) {
        button->targetText = countText;
        button->basicCondition = {.changeValue = button == plusButton ? 1 : -1, .interval = .15f};
        button->CountChangeAction = [this](int) { needsRedraw = true; };
    }
    plusButton->MaxCountOverAction = [] { DynamicErrorScreen::Say("Maximum quantity that can be processed."); };
    ShowTargetItem(first, first);
}

void MaterialProcessingScreen::ShowTargetItem(int category, int recipe) {
    categoryIndex = category;
    exchangeIdIndex = recipe;
    constexpr int mustBeChosen = -1;
    exchangeId = Ways().Count() == 1 ? Ways()[0] : mustBeChosen;
    countText->text = "1";
    needsRedraw = true;
}
std::pair<int, int> MaterialProcessingScreen::FindRecipe(int material) {
    auto& info = materialProcessingInfo;
    for (int i = 0; i < info.categories.Count(); i++) {
        int category = info.GetCategory(i);
        for (int recipe = 0; recipe < info.GetExchangeCount(category); recipe++)
            for (auto& made : info.GetMakeData(category, info.GetExchangeIds(category, recipe)[0]))
                if (made.equipmentId == material) return {i, recipe};
    }
    return {-1, -1};
}
void MaterialProcessingScreen::ShowRecipeFor(int material) {
    auto [category, recipe] = FindRecipe(material);
    if (category >= 0) ShowTargetItem(category, recipe);
}
void MaterialProcessingScreen::OpenFor(int material) {
    auto screens = UIScreenManager::Instance();
    screens->Show("MaterialProcessingPanel");
    if (auto workshop = screens->Open<MaterialProcessingScreen>("MaterialProcessingPanel"))
        workshop->ShowRecipeFor(material);
}
void MaterialProcessingScreen::OnClickCategoryButton(int index) {
    if (busy || index == categoryIndex) return;
    PlayButtonSFX();
    ShowTargetItem(index, first);
}
void MaterialProcessingScreen::OnClickMakeItemButton(int index) {
    if (busy || index == exchangeIdIndex) return;
    PlayButtonSFX();
    ShowTargetItem(categoryIndex, index);
}

// --- Drawing

int MaterialProcessingScreen::Times() const { return ToIntOr0(countText->text); }
int MaterialProcessingScreen::MaxCraftCount() const {  // as often as the scarcest material allows
    int most = MustChooseRecipe() ? 0 : INT_MAX;
    for (auto& need : Recipe().needDatas)
        if (need.itemCount)
            most =
                std::min(most, InventoryDataHandler::Instance().OwnedMaterialCount(need.equipmentId) / need.itemCount);
    return most == INT_MAX ? 0 : most;
}

void MaterialProcessingScreen::Redraw() {
    int categories = materialProcessingInfo.categories.Count();
    for (int i = 0; i < categoryButtons.Count(); i++) categoryButtons[i]->node->SetActive(i < categories);
    MarkChosenButton(categoryButtons, categoryIndex);
    MarkChosenButton(makeItemButtons, exchangeIdIndex);
    DrawRecipeButtons();
    DrawNeeds();
    auto& recipe = Recipe();
    auto& make = recipe.makeDatas[0];
    makeSlot->Show(MaterialForDisplay(make.equipmentName, make.itemCount));
    makeText->text = Localization::LocalizeItemName(make.equipmentName);
    comentText->text = Translated(recipe.coment);
    successText->text = Format("{0}: {1}%", Translated("Probability of success"), recipe.chance);
    for (auto& button : {plusButton, minusButton}) button->SetMaxMinCount(MaxCraftCount(), 1);
}

void MaterialProcessingScreen::DrawRecipeButtons() {
    auto& info = materialProcessingInfo;
    constexpr float least = 64, most = 102;
    int rows = std::max(1, (info.GetExchangeCount(Category()) + 1) / 2);  // few recipes have higher buttons
    float room = recipeGrid->node->Size().y + recipeGrid->gap;
    recipeGrid->cell.y = std::clamp(room / float(rows) - recipeGrid->gap, least, most);
    for (int i = 0; i < makeItemButtons.Count(); i++) {
        bool exists = i < info.GetExchangeCount(Category());
        makeItemButtons[i]->node->SetActive(exists);
        if (!exists) continue;
        auto& pair = info.GetExchangePair(Category(), info.GetExchangeIds(Category(), i)[0]);
        makeItemTexts[i]->text = Localization::LocalizeItemName(pair.makeDatas[0].equipmentName);
        makeItemPictures[i]->sprite = Sprites::Find("materialbundle", pair.makeDatas[0].equipmentName);
        makeItemGrade[i]->node->SetActive(pair.grade != 0);
        makeItemGrade[i]->text = std::to_string(pair.grade);
    }
}

void MaterialProcessingScreen::DrawNeeds() {
    auto& needs = Recipe().needDatas;
    int shown = MustChooseRecipe() ? 1 : needs.Count();  // first a single empty slot, to tap and choose
    for (int i = 0; i < needSlots.Count(); i++) {
        needSlots[i]->SetActive(i < shown);
        if (MustChooseRecipe())
            needSlots[i]->Reset();
        else if (i < shown)
            needSlots[i]->Need(needs[i].equipmentId, needs[i].equipmentName, needs[i].itemCount * std::max(1, Times()));
    }
    bool hasSeveralWays = Ways().Count() > 1;
    std::function<void()> choose;
    if (hasSeveralWays) choose = [this] { ShowSelectNeedItem(); };
    needSlots[0]->SetClickEvent(choose);
    chooseSign->SetActive(MustChooseRecipe());
    chooseMark->SetActive(hasSeveralWays);
}

void MaterialProcessingScreen::ShowSelectNeedItem() {
    if (busy) return;
    PlayButtonSFX();
    List<SelectMaterialScreen::Way> ways;
    for (int id : Ways()) ways.Add({materialProcessingInfo.GetNeedData(Category(), id)[0], id});
    auto popup = UIScreenManager::Instance()->Show("SelectMaterialPanel").As<SelectMaterialScreen>();
    if (popup)
        popup->Open(ways, [screen = Ref<MaterialProcessingScreen>(this)](int id) {
            if (screen) {
                screen->exchangeId = id;
                screen->countText->text = "1";
                screen->needsRedraw = true;
            }
        });
}

void SelectMaterialScreen::Open(const List<Way>& ways, std::function<void(int)> choose) {
    headerText->text = Translated("Select crystal piece");
    constexpr float cell = 160, rim = 80, title = 560;
    Window->SetSize({std::max(title, rim + cell * float(ways.Count())), Window->Size().y});
    for (int i = 0; i < materialUIList.Count(); i++) {
        materialUIList[i]->SetActive(i < ways.Count());
        if (i >= ways.Count()) continue;
        auto& [need, id] = ways[i];
        materialUIList[i]->Need(need.equipmentId, need.equipmentName, need.itemCount);
        materialUIList[i]->SetClickEvent([screen = Ref<SelectMaterialScreen>(this), choose, id = id] {
            choose(id);
            screen->OnCloseButtonClick();
        });
    }
}
void SelectMaterialScreen::OnCloseButtonClick() {
    PlayButtonSFX();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}

// --- Making it

// Then the guide starts the process herself, and nothing is really made.
static bool IsGuided() { return GameInformation::Tutorialing && !GameInformation::IsZuvevFragmentTutorialAll; }

void MaterialProcessingScreen::OnClickProcessButton() {
    if (busy || IsGuided()) return;
    if (MustChooseRecipe()) return ShowSelectNeedItem();
    SoundManager::PlayButtonTapSFX();
    auto& bags = InventoryDataHandler::Instance();
    auto& make = Recipe().makeDatas[0];
    if (!bags.OwnedMaterialCount(make.equipmentId) &&
        bags.InventoryFullCheck(InventoryDataHandler::InventoryType::MATERIAL))
        return;
    if (MaxCraftCount() < Times()) return void(DynamicErrorScreen::Say("Insufficient material."));
    DynamicYesNoConfirmationScreen::Ask("[" + Localization::LocalizeItemName(make.equipmentName) + "]\n" +
                                            Format(Translated("Do you want to create {0} times?"), Times()),
                                        [screen = Ref<MaterialProcessingScreen>(this)] {
                                            if (screen) screen->StartProcess();
                                        });
}

void MaterialProcessingScreen::StartProcess() {
    StartTask(Work(IsGuided() ? ShowCraftResults({{"Zuvev Fragment"}}) : Process()));
}

Task MaterialProcessingScreen::Process() {
    int tries = Times();
    auto product = Recipe().makeDatas[0];
    Answer answer = co_await MakeByRecipe(exchangeId, tries);
    if (!answer && answer.code != exchangeFailedCode) co_return;
    countText->text = "1";
    int successes = answer.data["ExchangeCount"].AsInt(), count = successes * std::max(1, product.itemCount);
    constexpr int withoutCount = 0;  // the text has it
    std::string text = NameWithCount(product.equipmentName, count);
    if (tries > 1)
        text += "\n<color=#CFE0DCFF>" +
                Format(Translated("{0} tries: {1} succeeded, {2} failed"), tries, successes, tries - successes) +
                "</color>";
    co_await ShowResult("ProcessingResultPanel", {.success = successes > 0,
                                                  .after = MaterialForDisplay(product.equipmentName, withoutCount),
                                                  .afterText = text});
}
