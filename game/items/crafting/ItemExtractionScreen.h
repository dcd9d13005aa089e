// Takes spare weapons or armour apart: each fills a gauge, and a full gauge gives a stone. The other tab exchanges
// stones for better ones. The panel stands beside the bag, where the pieces are picked.
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;
class MaterialItemSlot;

class ItemExtractionScreen : public BenchScreen {
public:
    List<Ref<Button>> tabButtonImage;
    List<Ref<Node>> bodyObjects;
    Ref<Node> changeButtonGroupObject;  // the arrows that turn to the next or previous exchange
    Ref<Text> headerText, percentText, actionButtonText, productNameText;
    Ref<Image> progressCurImage, progressPreImage;
    Ref<Button> actionButton;
    Ref<ItemSlot> resultItemSlot, productionItemSlot;
    Ref<MaterialItemSlot> materialItemSlot;

    enum View { Extraction, Exchange };
    // `itemGrade`: if given, the exchange tab shows the exchange for pieces of this grade.
    void ShowBody(int index, int itemGrade = 0);
    void SetEquipmentType(int type);  // 1 weapons, 2 armour; a change clears the picked pieces
    static bool Makes(std::string_view stone);
    static void OpenFor(std::string_view stone);  // opens the tab that makes this stone, and the bag

    void OnTabButtonClick(int buttonIndex);
    void OnLeftButtonClick() { BrowseExchanges(-1); }
    void OnRightButtonClick() { BrowseExchanges(1); }
    void OnActionButtonClick();

    bool Take(const Thing& thing) override;
    // Only switches to weapons or armour, as the thing is. The pieces to take apart must be picked in this panel.
    void StartWithThing(const Thing& thing) override;
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    bool IsUnusable(const Thing& thing) const override { return thing.IsWorn(); }
    int Tabs() const override;
    void Show() override;
    void Redraw() override;
    void OnBack() override;  // also closes the bag that opened with the panel

private:
    Task Load();
    Task ExtractItems(List<Thing> things);
    Task MakeStone();
    Task ExchangeStone();
    void ReadStoneProgress(const JSONNode& data);
    void BrowseExchanges(int step);
    float CurrentProgressPercent() const { return percents[equipmentType - 1]; }
    float AddedProgressPercent() const;
    void DrawExtraction();
    void DrawExchange();

    int onBodyNumber = Extraction, equipmentType = 1, curExchangeNumber = 0;
    float percents[2] = {};
    List<int> waitExtractionItems;  // ids, in the order of picking
};
