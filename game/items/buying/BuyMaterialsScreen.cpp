#include "game/items/buying/BuyMaterialsScreen.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BuyMaterialsScreen, BenchScreen, titleText, commentText, countText, buyText, oneTouchText, lessButton,
       oneTouchButton, pageButtons, chosenMarks, materialSlots, lackTexts, tenAtOnce)
CALLS(BuyMaterialsScreen, ShowPage, ChangeCount, OnBuyButtonClick, OnOneTouchButtonClick)

constexpr int mostOfOne = 99999;

void BuyMaterialsScreen::Offer(List<MaterialOfferPage> offered, int firstPage, std::function<void(int page)> onBought) {
    pages = std::move(offered);
    bought = std::move(onBought);
    for (int i = 0; i < materialSlots.Count(); i++) materialSlots[i]->SetClickEvent([this, i] { ChooseMaterial(i); });
    page = std::clamp(firstPage, 0, pages.Count() - 1);
    ShowPage(page);
}

void BuyMaterialsScreen::ShowPage(int number) {
    SoundManager::PlayButtonTapSFX();
    page = number;
    chosen = 0;
    counts = List<int>(std::size_t(pages[page].needs.Count()), 0);
    counts[0] = MinCount();
    needsRedraw = true;
}
void BuyMaterialsScreen::ChooseMaterial(int number) {
    SoundManager::PlayButtonTapSFX();
    chosen = number;
    needsRedraw = true;
}
void BuyMaterialsScreen::ChangeCount(bool up) {
    SoundManager::PlayButtonTapSFX();
    int step = tenAtOnce->isOn ? 10 : 1;
    counts[chosen] = std::clamp(counts[chosen] + (up ? step : -step), MinCount(), mostOfOne);
    needsRedraw = true;
}

// --- Drawing

static std::string PriceText(const char* pattern, const List<Need>& needs) {
    std::string text = Format(Localization::Localize(pattern), TotalCountOf(needs), PriceOf(needs));
    if (float less = DiscountOf(needs))
        text += "\n" + Format(Localization::Localize("{0}% a cash discount"), std::lround(100 * less));
    return text;
}

void BuyMaterialsScreen::Redraw() {
    if (pages.empty()) return;
    const MaterialOfferPage& shown = pages[page];
    titleText->text = Localization::Localize(shown.title);
    commentText->text = shown.comment;
    DrawPageButtons();
    DrawMaterials();
    countText->text = std::to_string(counts[chosen]);
    lessButton->interactable = counts[chosen] > MinCount();
    List<Need> wanted = ChosenNeeds();
    const char* bought = HasOneMaterial() ? "{0} purchases ({1} diamonds)" : "Buy a total of {0} ({1} Dia)";
    buyText->text = TotalCountOf(wanted) ? PriceText(bought, wanted) : Localization::Localize("Buy");
    buyText->node->Parent()->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", TotalCountOf(wanted) ? "button_Blue" : "button_grey");
    oneTouchButton->SetActive(TotalCountOf(shown.needs) > 0);
    oneTouchText->text = PriceText("Buy all {0} ({1} diamonds)", shown.needs);
}

void BuyMaterialsScreen::DrawPageButtons() {
    pageButtons[0]->Parent()->SetActive(pages.Count() > 1);
    for (int i = 0; i < pageButtons.Count(); i++) {
        pageButtons[i]->SetActive(pages.Count() > 1 && i < pages.Count());
        if (i >= pages.Count()) continue;
        pageButtons[i]->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", i == page ? "button_Selected" : "button_SkyBlueEdge");
        pageButtons[i]->GetInChildren<Text>(true)->text = Localization::Localize(pages[i].title);
    }
}

void BuyMaterialsScreen::DrawMaterials() {
    auto& needs = pages[page].needs;
    for (int i = 0; i < materialSlots.Count(); i++) {
        materialSlots[i]->node->Parent()->SetActive(i < needs.Count());
        if (i >= needs.Count()) continue;
        const Need& need = needs[i];
        constexpr int anyGender = 0, lowestGrade = 1, withoutCount = 0;
        materialSlots[i]->Need(need.material, need.Name(), withoutCount);
        materialSlots[i]->SetItemImage(ItemSlot::Material, need.Name(), anyGender, lowestGrade);  // all on parchment
        materialSlots[i]->itemCountText->text = counts[i] ? "+" + std::to_string(counts[i]) : "";
        // Without a number below it, the picture stands in the middle.
        constexpr float aboveNumber = 13;
        materialSlots[i]->itemImage->node->SetAnchoredPosition({0, counts[i] ? aboveNumber : 0});
        lackTexts[i]->text = need.count > 0 ? WithUnit(need.count, "Shortages") : "";
        chosenMarks[i]->SetActive(i == chosen && !HasOneMaterial());
    }
}

// --- Buying

List<Need> BuyMaterialsScreen::ChosenNeeds() const {
    List<Need> needs = pages[page].needs;
    for (int i = 0; i < needs.Count(); i++) needs[i].count = counts[i];
    return needs;
}

void BuyMaterialsScreen::OnBuyButtonClick() { Buy(ChosenNeeds()); }
void BuyMaterialsScreen::OnOneTouchButtonClick() { Buy(pages[page].needs); }

void BuyMaterialsScreen::Buy(List<Need> needs) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!TotalCountOf(needs)) return void(DynamicErrorScreen::Say("You can purchase more than one."));
    StartTask(Work(BuyAll(std::move(needs))));
}
Task BuyMaterialsScreen::BuyAll(List<Need> needs) {
    if (!co_await BuyMissingMaterials(std::move(needs))) co_return;
    auto then = bought;  // this and the page's number are kept, as the panel is about to close
    int from = page;
    ActiveScreen::OnBack();
    if (then) then(from);
}
