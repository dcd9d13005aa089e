#include "game/economy/draws/ItemLotteryScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/runtime/Endings.h"
#include "game/core/runtime/ServerTime.h"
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
#include "game/ui/Doors.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemLotteryScreen, ListScreen, ticketText, leftText)
CALLS(ItemLotteryScreen, OninformationButtonClick)
FIELDS(GachaPercentageScreen, ListScreen)

using namespace GameInformation;
constexpr int gold = 309, diamonds = 731, ticket = 854;

static int Held(int potionKind) { return InventoryDataHandler::Instance().Held(potionKind); }
static bool PaysWithTickets(const LotteryPriceData& option) {
    return option.ticketCount && Held(ticket) >= option.ticketCount;
}
static bool CanPay(const LotteryPriceData& option) {
    std::int64_t held = option.needItem == gold       ? PlayerGold()
                        : option.needItem == diamonds ? PlayerGem()
                                                      : Held(option.needItem);
    return PaysWithTickets(option) || held >= option.price;
}

// --- Drawing

static const char* Look(int grade) {  // 0 is the highest
    return grade == 0 || (grade >= 7 && grade <= 14) ? "window_GoldenEdge"
           : grade >= 4 && grade <= 6                ? "window_SilverEdge"
                                                     : "window_BronzeEdge";
}

static constexpr const char *tooYoung = "Available from level 10 or higher.",
                            *noneLeft = "Not enough draws are left today.";
constexpr int piecesFrom = 10;  // whose draws cost gold
static bool IsClosed(const LotteryPriceData& option) { return option.needItem == gold && PlayerLevel < piecesFrom; }

struct Coin {
    const char *name, *bundle, *picture;
};
static const std::map<int, Coin> coins{{gold, {"Gold", "iconbundle", "Gold"}},
                                       {diamonds, {"Diamond", "currencybundle", "Gem"}},
                                       {ticket, {"Draw Ticket", "materialbundle", "Draw Ticket"}},
                                       {574, {"Argos Horn", "materialbundle", "Argos Horn"}},
                                       {846, {"Demons Horn", "materialbundle", "Demons Horn"}},
                                       {847, {"Golem Fragment", "materialbundle", "Golem Fragment"}}};

// --- Some draws share so many a day

struct Share {
    List<int> entries;
    int left = 0;
    std::string day;  // of the server: the next one begins anew
};
static Share share;
static const bool shareEnds = EndsWithCharacter(share);

static void TakeLeft(const JSONNode& from) {
    if (from.HasKey("leftToday")) share.left = from["leftToday"].AsInt(), share.day = from["today"].AsText();
}
static bool IsLeftKnown() { return share.day == ServerNow().ToString("yyyy-MM-dd"); }
static bool HasLeft(int entry, int count) {
    return !share.entries.Contains(entry) || !IsLeftKnown() || share.left >= count;
}

static void DrawPrice(ListRow& row, const std::string& place, int entry, const LotteryPriceData& option) {
    bool tickets = PaysWithTickets(option);
    auto coin = coins.find(tickets ? ticket : option.needItem);
    row.Say("Count" + place, Format(Localization::Localize("{0} times"), option.count));
    bool isClosed = IsClosed(option);
    row.Say("Price" + place,
            isClosed ? Localization::Level(piecesFrom) : Format("{0:n0}", tickets ? option.ticketCount : option.price));
    row.Show("Coin" + place, !isClosed);
    if (coin != coins.end()) row.Picture("Coin" + place, Sprites::Find(coin->second.bundle, coin->second.picture));
    bool canBeHad = !isClosed && HasLeft(entry, option.count) && CanPay(option);
    row.Picture("Draw" + place, Sprites::Find("renewuiresource", canBeHad ? "button_orange" : "button_grey"));
}

void ItemLotteryScreen::Redraw() {
    ticketText->text = std::to_string(Held(ticket));
    std::string limited;
    for (int entry : share.entries)
        limited += (limited.empty() ? "" : " + ") + Localization::Localize(ItemLotteryDatas[entry].title);
    bool counts = !limited.empty() && IsLeftKnown() && PlayerLevel >= piecesFrom;
    leftText->text = counts ? limited + "\n" + Format(Localization::Localize("{0} left today"), share.left) : "";
    List<int> entries;
    for (int i = 0; i < ItemLotteryDatas.Count(); i++) entries.Add(i);
    rows->Show(entries, [this](ListRow& row, int entry) {
        auto& draw = ItemLotteryDatas[entry];
        row.Picture("", Sprites::Find("renewuiresource", Look(draw.level)));
        row.Picture("Icon", Sprites::Find("renewuiresource", draw.iconName));
        row.Say("Title", Localization::Localize(draw.title));
        row.Say("Grade", Localization::Localize("Grade") + " " + (draw.level ? std::to_string(draw.level) : "MAX"));
        row.Fill("Progress", draw.curr_Grade, draw.max_Grade);
        for (int i = 0; i < 2; i++) {
            std::string place = std::to_string(i);
            row.Show("Draw" + place, i < draw.lotteryData.Count());
            if (i >= draw.lotteryData.Count()) continue;
            auto option = draw.lotteryData[i];
            DrawPrice(row, place, entry, option);
            row.OnTap("Draw" + place, [this, entry, option] { OnPurchaseLotteryButton(entry, option); });
        }
    });
}

// --- One draw

void ItemLotteryScreen::OnPurchaseLotteryButton(int entry, const LotteryPriceData& option) {
    if (busy || Tutorialing) return;                                                // a guide shows it
    if (option.needItem == gold && !Doors::HasLevel(piecesFrom, tooYoung)) return;  // before more gold is offered
    if (!HasLeft(entry, option.count)) return void(DynamicErrorScreen::Say(noneLeft));
    bool tickets = PaysWithTickets(option);
    if (!CanPay(option))
        return option.needItem == gold       ? ServerFunction::Error::GoldErrorPopup()
               : option.needItem == diamonds ? ServerFunction::Error::DiamondErrorPopup()
                                             : void(DynamicErrorScreen::Say("Not enough material"));
    auto coin = coins.find(tickets ? ticket : option.needItem);
    AskToPay(Format("{0} x{1}", Localization::Localize(ItemLotteryDatas[entry].title), option.count),
             tickets ? option.ticketCount : option.price, coin == coins.end() ? "" : coin->second.name,
             [self = Ref(this), entry, option, tickets] {
                 if (self && !self->busy) self->StartTask(self->Work(self->PurchasingLottery(entry, option, tickets)));
             });
}

static void TakeGrade(int entry, const JSONNode& answer) {
    if (entry >= ItemLotteryDatas.Count()) return;
    auto& draw = ItemLotteryDatas[entry];
    draw.level = answer["gachaLevel"].AsInt();
    draw.curr_Grade = answer["curCnt"].AsInt(), draw.max_Grade = answer["maxCnt"].AsInt();
}

static List<Reward> Drawn(const JSONNode& answer) {
    List<Reward> results;
    for (int i = 0; i < answer["itemName"].Count(); i++) {
        results.Add(Reward::Of(Reward::OfBags, answer["itemType"][i].AsInt(), answer["itemName"][i].AsText(),
                               answer["itemCount"][i].AsLong(), answer["itemGrade"][i].AsInt()));
        results.back().upgrade = answer["itemUpgrade"][i].AsInt();
        results.back().mostUpgrades = answer["itemMaxUpgrade"][i].AsInt();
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
                      .words = {{-37, tooYoung}, {-410, noneLeft}},
                      .take = [entry](const JSONNode& data) {
                          TakeGrade(entry, data), TakeLeft(data);
                          ShowDraw(Drawn(data));
                      }});
    if (answer) co_await Until([] { return !UIScreenManager::Instance()->IsVisible("DrawPanel"); });
}

void ItemLotteryScreen::OninformationButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->Show("GachaPercentagePanel");
}

// --- What is how likely

struct Rates {
    List<std::string> names;
    List<List<double>> grades;  // percent, each by name
};
static List<Rates> rates;
static const bool ratesEnd = EndsWithCharacter(rates);

CHARACTER_SECTION(gachaLevel) {
    rates.clear(), share.entries.clear();
    for (int i = 0; i < section.Count(); i++) {
        if (section[i].HasKey("leftToday")) share.entries.Add(i), TakeLeft(section[i]);
        auto& of = rates.emplace_back();
        const JSONNode names = section[i]["rateNames"], grades = section[i]["rates"];
        for (int k = 0; k < names.Count(); k++) of.names.Add(names[k].AsText());
        for (int grade = 0; grade < grades.Count(); grade++) {
            auto& chances = of.grades.emplace_back();
            for (int k = 0; k < grades[grade].Count(); k++) chances.Add(grades[grade][k].AsDouble());
        }
    }
}

void GachaPercentageScreen::Redraw() {
    int draws = std::min(rates.Count(), ItemLotteryDatas.Count());
    for (int i = 0; i < tabs.Count(); i++) {
        tabs[i]->node->SetActive(i < draws);
        if (i < draws)
            tabs[i]->node->GetInChildren<Text>(true)->text = Localization::Localize(ItemLotteryDatas[i].title);
    }
    if (tab >= draws) return;
    auto& of = rates[tab];
    int last = of.grades.Count() - 1, level = ItemLotteryDatas[tab].level, own = level ? level - 1 : last;
    List<int> grades;
    for (int grade = 0; grade <= last; grade++) grades.Add(grade);
    rows->Show(grades, [=](ListRow& row, int grade) {
        std::string words;
        for (int i = 0; i < of.names.Count(); i++)
            words +=
                Format("{0}{1} {2:0.#}%", i ? "   " : "", Localization::Localize(of.names[i]), of.grades[grade][i]);
        row.Say("Grade", Localization::Localize("Grade") + " " + (grade == last ? "MAX" : std::to_string(grade + 1)));
        row.Say("Rates", words), row.Show("GradeCheckImage", grade == own);
    });
    if (std::exchange(shown, tab) != tab) rows->Reveal(own);
}
