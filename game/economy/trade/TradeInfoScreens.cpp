#include "game/economy/trade/TradeInfoScreens.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/economy/trade/Offer.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/gems/AddGemstoneSelectScreen.h"
#include "game/items/slots/ItemSlot.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/CustomColor.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TradeItemInfoScreen, BenchScreen, itemSlot, itemName, levelText, strengthText, betterText, linesText, tradeText,
       tradeButton, Window, Sockets, m_fragementSlots)
CALLS(TradeItemInfoScreen, OnTradeButtonClick)
FIELDS(TradeCompanionInfoScreen, BenchScreen, petSpawner, petNameLabel, strengthenLevelValueLabel, numbersText,
       valuesText, skillNameLabel, skillDescriptionLabel, skillIconSprite, petGradeIconList)
FIELDS(TradeQuantityScreen, BenchScreen, Window, titleText, itemQuantity, maxText, tradeText, itemSlot, addQuantity,
       minusQuantity, maxQuantity, tradeButton, keypad)
CALLS(TradeQuantityScreen, onAddClick, onMinusClick, OnMaxClick, onImageClick, onTradeClick)

template <class Screen>
static Ref<Screen> OpenCard(const char* panel) {
    SoundManager::PlayButtonTapSFX();
    return ShowPanel<Screen>(panel);
}

// --- A thing

void TradeItemInfoScreen::Open(const Thing& thing, const char* buttonText, std::function<void()> onChosen) {
    auto card = OpenCard<TradeItemInfoScreen>("TradeItemInfoPanel");
    if (!card) return;
    card->thing = Offer::Whole(thing);
    card->action = buttonText;
    card->chosen = std::move(onChosen);
    card->Redraw();
}

std::string TradeItemInfoScreen::DescribeStrength(const Thing& thing) {
    if (thing.accessoryData) return UpgradeSlot::Strength(thing);
    if (!thing.Piece()) return "";
    return Localization::Localize(thing.weaponItemData ? "ATK" : "DEF") + "  " + UpgradeSlot::Strength(thing);
}

void TradeItemInfoScreen::Redraw() {
    itemSlot->Show(thing);
    itemName->text = NameWithUpgrades(thing);
    int level = RequiredLevelOf(thing);
    levelText->text = level ? Format(Localization::Localize("From level {0} on"), level) : "";
    levelText->color = level > GameInformation::PlayerLevel ? CustomColor::red : White;
    strengthText->text = DescribeStrength(thing);
    std::string better = StrengthGainText(thing);
    betterText->text = better.empty() ? "" : Format(Localization::Localize("({0} against yours)"), better);
    bool hasSockets = thing.Piece() && !thing.Piece()->isCostume;
    for (auto& socket : m_fragementSlots) socket->Show(hasSockets ? thing.Piece() : Shared<EquipmentItem>());
    std::string words = thing ? DescriptionOf(thing) : "";
    for (auto& line : DetailLines(thing)) words += (words.empty() ? "" : "\n") + line.name + "  " + line.value;
    linesText->text = words;
    tradeButton->node->SetActive(!action.empty());
    tradeText->text = Localization::Localize(action);
    FitWindow(hasSockets);
}
void TradeItemInfoScreen::FitWindow(bool hasSockets) {  // the window is only as high as its contents
    constexpr float head = 192;
    constexpr float maxLinesHeight = 208;
    constexpr float picture = 256;
    constexpr float button = 72;
    constexpr float gap = 26;
    constexpr float edge = 30;
    float lines = linesText->text.empty() ? 0 : std::min(maxLinesHeight, linesText->PreferredHeight());
    float below = action.empty() ? edge : edge + button + gap;
    float sockets = hasSockets ? Sockets->Size().y + gap : 0;
    Sockets->SetActive(hasSockets);
    Sockets->SetAnchoredPosition({Sockets->AnchoredPosition().x, below});
    Window->SetSize({Window->Size().x, std::max(head + lines + sockets, picture) + below});
}
void TradeItemInfoScreen::OnTradeButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (chosen) chosen();
}

// --- A companion

void TradeCompanionInfoScreen::Open(Shared<PetItem> pet) {
    if (auto card = OpenCard<TradeCompanionInfoScreen>("TradeCompanionInfoPanel")) {
        card->pet = pet;
        card->Redraw();
    }
}

void TradeCompanionInfoScreen::Redraw() {
    if (!pet) return;
    CompanionFigure::Show(*petSpawner, pet->petName);
    CompanionFigure::ShowStars(petGradeIconList, int(pet->petGrade));
    petNameLabel->text = Localization::Localize(pet->petName);
    strengthenLevelValueLabel->text = CompanionFigure::StrengthenLevelText(*pet);
    std::string names, values;
    for (auto& line : CompanionFigure::Numbers(*pet)) {
        names += line.name + "\n";
        values += line.value + "\n";
    }
    numbersText->text = names;
    valuesText->text = values;
    skillNameLabel->text = Localization::Localize(pet->petSkillName);
    skillDescriptionLabel->text = CompanionFigure::SkillText(pet->petName);
    skillIconSprite->sprite = Sprites::Find("petskill1bundle", pet->petSkillName);
}

// --- A part of a stack

void TradeQuantityScreen::Open(const Thing& thing, int maxCount, const char* buttonText,
                               std::function<void(int)> onChosen) {
    auto card = OpenCard<TradeQuantityScreen>("TradeQuantityPanel");
    if (!card) return;
    card->thing = thing;
    card->most = std::max(maxCount, 1);
    bool onlyShows = !*buttonText;
    card->quantityValue = onlyShows ? card->most : 1;
    card->action = buttonText;
    card->chosen = std::move(onChosen);
    card->Redraw();
}

void TradeQuantityScreen::Redraw() {
    titleText->text = thing ? LocalizedName(thing) : "";
    itemSlot->Show(thing);
    itemQuantity->text = Format("{0:n0}", quantityValue);
    maxText->text = Format("({0:n0})", most);
    bool canChoose = !action.empty();
    for (auto& button : {addQuantity, minusQuantity, maxQuantity}) button->node->SetActive(canChoose);
    maxText->node->SetActive(canChoose);
    itemQuantity->node->Parent()->SetActive(canChoose);
    if (canChoose) itemSlot->SetItemCount(0);  // hidden, as the chosen number stands beside it
    constexpr Vec2 full{640, 500}, toLook{520, 356};
    Window->SetSize(canChoose ? full : toLook);
    minusQuantity->interactable = quantityValue > 1;
    addQuantity->interactable = quantityValue < most;
    tradeText->text = Localization::Localize(canChoose ? action : "OK");
}
void TradeQuantityScreen::Set(int quantity) {
    SoundManager::PlayButtonTapSFX();
    quantityValue = std::clamp(quantity, 1, most);
    Redraw();
}
void TradeQuantityScreen::onImageClick() {
    if (!action.empty()) keypad->Ask(most, [this](std::int64_t count) { Set(int(count)); });
}
void TradeQuantityScreen::onTradeClick() {
    if (action.empty()) return OnBackButtonClick();
    SoundManager::PlayButtonTapSFX();
    if (chosen) chosen(quantityValue);
}
