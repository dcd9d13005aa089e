#include "game/economy/draws/ItemLotteryScreen.h"

#include "engine/data/Format.h"
#include "engine/draw/ArtRules.h"
#include "engine/ui/Controls.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/economy/draws/DrawScreen.h"
#include "game/items/buying/Need.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"
#include "game/net/CharacterData.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemLotteryScreen, ListScreen, ticketText, leftText)
CALLS(ItemLotteryScreen, OninformationButtonClick)
FIELDS(GachaPercentageScreen, ListScreen, heads, signs, picture, pictureView)

using namespace GameInformation;
constexpr int gold = 309, diamonds = 731, ticket = 854;

static int OwnedCount(int potionKind) { return InventoryDataHandler::Instance().OwnedMaterialCount(potionKind); }
static bool PaysWithTickets(const LotteryPriceData& option) {
    return option.ticketCount && OwnedCount(ticket) >= option.ticketCount;
}
static bool CanPay(const LotteryPriceData& option) {
    std::int64_t held = option.needItem == gold       ? PlayerGold()
                        : option.needItem == diamonds ? PlayerGem()
                                                      : OwnedCount(option.needItem);
    return PaysWithTickets(option) || held >= option.price;
}

// --- Drawing

static const char* FrameOf(int grade) {
    constexpr int highest = 0;  // the grade after the last one
    if (grade == highest || (grade >= 7 && grade <= 14)) return "window_GoldenEdge";
    return grade >= 4 && grade <= 6 ? "window_SilverEdge" : "window_BronzeEdge";
}

static constexpr const char *levelTooLowText = "Available from level 10 or higher.",
                            *noDrawsLeftText = "Not enough draws left today.";
constexpr int minLevelForPieces = 10;  // the level for drawing weapons and armour, if the server limits that

struct Coin {
    const char *name, *bundle, *picture;
};
static const std::map<int, Coin> coins{{gold, {"Gold", "iconbundle", "Gold"}},
                                       {diamonds, {"Diamond", "currencybundle", "Gem"}},
                                       {ticket, {"Draw Ticket", "materialbundle", "Draw Ticket"}},
                                       {574, {"Argos Horn", "materialbundle", "Argos Horn"}},
                                       {846, {"Demons Horn", "materialbundle", "Demons Horn"}},
                                       {847, {"Golem Fragment", "materialbundle", "Golem Fragment"}}};

// --- Some servers limit draws of weapons and armour: these share so many a day, and need a level

struct Share {
    List<int> entries;
    int left = 0;
    std::string day;  // the server's date that `left` belongs to: it is void on the next day
};
static Share share;
static const bool shareResetRegistered = ResetOnCharacterChange(share);

static void ReadDrawsLeft(const JSONNode& from) {
    if (from.HasKey("leftToday")) {
        share.left = from["leftToday"].AsInt();
        share.day = from["today"].AsText();
    }
}
static bool HasLoadedDrawsLeft() { return share.day == ServerNow().ToString("yyyy-MM-dd"); }
static bool IsLevelTooLow(int entry) { return share.entries.Contains(entry) && PlayerLevel < minLevelForPieces; }
static bool HasDrawsLeft(int entry, int count) {
    bool isLimited = share.entries.Contains(entry);
    if (!isLimited || !HasLoadedDrawsLeft()) return true;  // if the number isn't known, the server decides
    return share.left >= count;
}

static void ShowCoin(ListRow& row, const std::string& widget, int currency) {
    constexpr float plain = 34, withMargin = 52;  // pictures of materials have a margin
    float side = plain;
    if (auto coin = coins.find(currency); coin != coins.end()) {
        row.Picture(widget, Sprites::Find(coin->second.bundle, coin->second.picture));
        if (coin->second.bundle == std::string_view("materialbundle")) side = withMargin;
    }
    row.Widget(widget)->SetSize({side, side});
}

static const char* ButtonPicture(int entry, const LotteryPriceData& option) {
    const bool canDraw = !IsLevelTooLow(entry) && HasDrawsLeft(entry, option.count) && CanPay(option);
    if (!canDraw) return "button_grey";
    return option.count > 1 ? "button_orange" : "button_Blue";
}

// Shows one of a row's two buttons. `number`: "0" or "1", with which the names of its widgets end.
static void ShowPrice(ListRow& row, const std::string& number, int entry, const LotteryPriceData& option) {
    const bool needsTickets = PaysWithTickets(option), isClosed = IsLevelTooLow(entry);
    const std::string price = Format("{0:n0}", needsTickets ? option.ticketCount : option.price);
    row.Say("Count" + number, Format(Localization::Localize("{0} times"), option.count));
    row.Say("Price" + number, isClosed ? Localization::Level(minLevelForPieces) : price);
    row.Show("Coin" + number, !isClosed);
    ShowCoin(row, "Coin" + number, needsTickets ? ticket : option.needItem);
    row.Picture("Draw" + number, Sprites::Find("renewuiresource", ButtonPicture(entry, option)));
}

static std::string DrawsLeftText() {  // "": there is no limit, or it isn't known yet
    std::string titles;
    for (int entry : share.entries)
        titles += (titles.empty() ? "" : " + ") + Localization::Localize(ItemLotteryDatas[entry].title);
    const bool isLimited = !titles.empty();
    if (!isLimited || !HasLoadedDrawsLeft() || PlayerLevel < minLevelForPieces) return "";
    return titles + ": " + Format(Localization::Localize("{0} left today"), share.left);
}

void ItemLotteryScreen::Redraw() {
    ticketText->text = std::to_string(OwnedCount(ticket));
    leftText->text = DrawsLeftText();
    List<int> entries;
    for (int i = 0; i < ItemLotteryDatas.Count(); i++) entries.Add(i);
    rows->Show(entries, [this](ListRow& row, int entry) { ShowDraw(row, entry); });
}

void ItemLotteryScreen::ShowDraw(ListRow& row, int entry) {
    auto& draw = ItemLotteryDatas[entry];
    row.Picture("", Sprites::Find("renewuiresource", FrameOf(draw.level)));
    row.Picture("Icon", Sprites::Find("renewuiresource", draw.iconName));
    row.Say("Title", Localization::Localize(draw.title));
    const bool isHighestGrade = draw.level == 0;
    const std::string grade = isHighestGrade ? "MAX" : std::to_string(draw.level);
    row.Say("Grade", Localization::Localize("Grade") + " " + grade);
    row.Fill("Progress", draw.curr_Grade, draw.max_Grade);
    constexpr int buttons = 2;
    for (int button = 0; button < buttons; button++) {
        const std::string number = std::to_string(button);  // the names of the button's widgets end with it
        const bool hasOption = button < draw.lotteryData.Count();
        row.Show("Draw" + number, hasOption);
        if (!hasOption) continue;
        const LotteryPriceData option = draw.lotteryData[button];
        ShowPrice(row, number, entry, option);
        row.OnTap("Draw" + number, [this, entry, option] { OnPurchaseLotteryButton(entry, option); });
    }
}

// --- One draw

static void SayWhatIsLacking(const LotteryPriceData& option) {
    if (option.needItem == gold)
        ServerFunction::Error::GoldErrorPopup();
    else if (option.needItem == diamonds)
        ServerFunction::Error::DiamondErrorPopup();
    else
        DynamicErrorScreen::Say("Not enough material");
}

void ItemLotteryScreen::OnPurchaseLotteryButton(int entry, const LotteryPriceData& option) {
    if (busy || Tutorialing) return;  // in the tutorial this panel is only shown
    // Comes before the question of the price: a player whose level is too low is not offered gold.
    if (IsLevelTooLow(entry)) return void(DynamicErrorScreen::Say(levelTooLowText));
    if (!HasDrawsLeft(entry, option.count)) return void(DynamicErrorScreen::Say(noDrawsLeftText));
    if (!CanPay(option)) return SayWhatIsLacking(option);
    const bool useTickets = PaysWithTickets(option);
    auto coin = coins.find(useTickets ? ticket : option.needItem);
    std::string purchase = Format("{0} x{1}", Localization::Localize(ItemLotteryDatas[entry].title), option.count);
    std::int64_t price = useTickets ? option.ticketCount : option.price;
    const char* currency = coin == coins.end() ? "" : coin->second.name;
    AskToPay(purchase, price, currency, [self = Ref(this), entry, option, useTickets] {
        if (self && !self->busy) self->StartTask(self->Work(self->PurchasingLottery(entry, option, useTickets)));
    });
}

static void ReadDrawGrade(int entry, const JSONNode& answer) {
    if (entry >= ItemLotteryDatas.Count()) return;
    auto& draw = ItemLotteryDatas[entry];
    draw.level = answer["gachaLevel"].AsInt();
    draw.curr_Grade = answer["curCnt"].AsInt();
    draw.max_Grade = answer["maxCnt"].AsInt();
}

static List<Reward> ReadDrawnItems(const JSONNode& answer) {
    List<Reward> results;
    for (int i = 0; i < answer["itemName"].Count(); i++) {
        results.Add(Reward::Of(Reward::InventoryNumbers, answer["itemType"][i].AsInt(), answer["itemName"][i].AsText(),
                               answer["itemCount"][i].AsLong(), answer["itemGrade"][i].AsInt()));
        results.back().upgrade = answer["itemUpgrade"][i].AsInt();
        results.back().maxUpgrades = answer["itemMaxUpgrade"][i].AsInt();
    }
    return results;
}

Task ItemLotteryScreen::PurchasingLottery(int entry, LotteryPriceData option, bool useTicket) {
    constexpr int everything = InventoryDataHandler::everything | InventoryDataHandler::companions;
    Answer answer =
        co_await Ask({.script = "ItemMall_SP/Shop/gachaProcess",
                      .root = nullptr,
                      .form = {{"item_id", std::to_string(option.id)}, {"useTicket", useTicket ? "1" : "0"}},
                      .bags = everything,
                      .words = {{-37, levelTooLowText}, {-410, noDrawsLeftText}},
                      .take = [entry](const JSONNode& data) {
                          ReadDrawGrade(entry, data);
                          ReadDrawsLeft(data);
                          ShowDrawResults(ReadDrawnItems(data));
                      }});
    // This panel stays at work until the player has seen what he got.
    if (answer) co_await Until([] { return !UIScreenManager::Instance()->IsVisible("DrawPanel"); });
}

void ItemLotteryScreen::OninformationButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->Show("GachaPercentagePanel");
}

// --- Chances

struct Rates {
    List<std::string> names;
    List<List<double>> grades;  // in percent: for each grade, a chance for each name
};
static List<Rates> rates;
static const bool ratesResetRegistered = ResetOnCharacterChange(rates);

CHARACTER_SECTION(gachaLevel) {
    rates.clear();
    share.entries.clear();
    for (int i = 0; i < section.Count(); i++) {
        if (section[i].HasKey("leftToday")) {
            share.entries.Add(i);
            ReadDrawsLeft(section[i]);
        }
        Rates& table = rates.emplace_back();
        const JSONNode names = section[i]["rateNames"], grades = section[i]["rates"];
        for (int k = 0; k < names.Count(); k++) table.names.Add(names[k].AsText());
        for (int grade = 0; grade < grades.Count(); grade++) {
            auto& chances = table.grades.emplace_back();
            for (int k = 0; k < grades[grade].Count(); k++) chances.Add(grades[grade][k].AsDouble());
        }
    }
}

// Only the local servers tell the chances. Others have pictures of tables for the first draws.
static engine::Sprite PictureOfChances(int draw) {
    constexpr const char* bundle = "renewuiresource";
    constexpr const char* names[] = {"WeaponPercentage", "ArmorPercentage", "AccessoryPercentage",
                                     "CompanionPercentage"};
    const bool isThere = draw < int(std::size(names)) && ArtRules::HasBundledSprite(bundle, names[draw]);
    return isThere ? Sprites::Find(bundle, names[draw]) : engine::Sprite();
}

void GachaPercentageScreen::ShowPicture(engine::Sprite chances) {
    pictureView->SetActive(bool(chances));
    rows->node->SetActive(!chances);
    if (!chances) return;
    const bool isOther = picture->sprite != chances;
    if (isOther) picture->node->SetAnchoredPosition({});  // scrolls to its top
    picture->sprite = chances;
    const float width = pictureView->Size().x;
    picture->node->SetSize({width, width * chances->size.y / chances->size.x});
}

void GachaPercentageScreen::ShowTabs(int draws) {
    for (int i = 0; i < tabs.Count(); i++) {
        const bool isUsed = i < draws && (!rates[i].names.empty() || PictureOfChances(i));
        tabs[i]->node->SetActive(isUsed);
        if (!isUsed) continue;
        std::string title = ItemLotteryDatas[i].title;
        constexpr std::string_view ending = " draw";  // the panel is about nothing else
        if (title.ends_with(ending)) title.resize(title.size() - ending.size());
        tabs[i]->node->GetInChildren<Text>(true)->text = Localization::Localize(title);
        signs[i]->sprite = Sprites::Find("renewuiresource", ItemLotteryDatas[i].iconName);
    }
}

// The columns in use share the table's width.
static void FitColumn(Node& cell, int column, int usedColumns) {
    constexpr float tableWidth = 976;
    const bool isUsed = column < usedColumns;
    cell.SetActive(isUsed);
    if (isUsed) cell.SetSize({tableWidth / float(usedColumns), cell.Size().y});
}

void GachaPercentageScreen::ShowHeads(const List<std::string>& names) {
    for (int column = 0; column < heads.Count(); column++) {
        FitColumn(*heads[column]->node, column, std::min(names.Count(), heads.Count()));
        heads[column]->text = column < names.Count() ? Localization::Localize(names[column]) : "";
    }
}

static void ShowGrade(ListRow& row, const Rates& table, int grade, int columns) {
    const int usedColumns = std::min(table.names.Count(), columns);
    for (int column = 0; column < columns; column++) {
        const std::string cell = "Rate" + std::to_string(column);
        FitColumn(*row.Widget(cell), column, usedColumns);
        if (column < usedColumns) row.Say(cell, Format("{0:0.#}%", table.grades[grade][column]));
    }
    const bool isHighest = grade == table.grades.Count() - 1;
    row.Say("Grade", Localization::Localize("Grade") + " " + (isHighest ? "MAX" : std::to_string(grade + 1)));
}

void GachaPercentageScreen::Redraw() {
    const int draws = std::min(rates.Count(), ItemLotteryDatas.Count());
    ShowTabs(draws);
    if (tab >= draws) return;
    const Rates& table = rates[tab];
    ShowPicture(table.names.empty() ? PictureOfChances(tab) : engine::Sprite());
    ShowHeads(table.names);
    List<int> rowNumbers;  // one row for each grade
    for (int grade = 0; grade < table.grades.Count(); grade++) rowNumbers.Add(grade);
    const int level = ItemLotteryDatas[tab].level;  // 0 is the highest
    const int playersGrade = level ? level - 1 : table.grades.Count() - 1;
    rows->Show(rowNumbers, [table, playersGrade, columns = heads.Count()](ListRow& row, int grade) {
        ShowGrade(row, table, grade, columns);
        row.Show("GradeCheckImage", grade == playersGrade);
    });
    const int tabBefore = std::exchange(shownTab, tab);
    if (tab != tabBefore) rows->Reveal(playersGrade);
}
