// Draws for gold, diamonds, tickets or bosses' materials. Each kind has a row, with a button for one draw and one for
// many.
#pragma once
#include "game/core/records/ItemLotteryData.h"
#include "game/items/ListScreen.h"

class ItemLotteryScreen : public ListScreen {
public:
    Ref<Text> ticketText, leftText;  // leftText: how many of the limited draws are left today

    void OninformationButtonClick();  // shows how likely each result is
    void Redraw() override;

private:
    void ShowDraw(ListRow& row, int entry);
    void OnPurchaseLotteryButton(int entry, const LotteryPriceData& option);
    Task PurchasingLottery(int entry, LotteryPriceData option, bool useTicket);
};

class GachaPercentageScreen : public ListScreen {  // the chances: a tab for each kind of draw, a row for each grade
public:
    List<Ref<Text>> heads;   // above the columns: what is drawn
    List<Ref<Image>> signs;  // on the tabs
    Ref<Image> picture;      // shows all chances of a draw, if the server doesn't tell them
    Ref<Node> pictureView;

    void Redraw() override;

private:
    void ShowTabs(int draws);
    void ShowHeads(const List<std::string>& names);
    void ShowPicture(engine::Sprite chances);  // shows the list if there is no picture
    int shownTab = -1;
};
