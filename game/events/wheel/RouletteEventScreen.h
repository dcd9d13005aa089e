// The wheel of summer: a turn costs coins. Points that it gives, and items found in stages, are exchanged here.
#pragma once
#include "game/items/BenchScreen.h"

class RouletteEventScreen : public BenchScreen {
public:
    static constexpr int things = 7, stageClearsForCompanion = 30, LimitCount1 = 20;
    Ref<Node> m_Roulette;  // the wheel with all its pictures
    Ref<Toggle> multiTimesToggle;
    Ref<Text> m_CurrentCoinText, m_FirstCostumeCount, dungeonCountText;
    List<Ref<Text>> itemTexts;
    Ref<Button> petExButton, petEvolButton;
    List<Ref<Button>> tabs;
    List<Ref<Node>> pages;  // beside the wheel, one for each tab: exchanges and companions

    void Show() override;
    void OnFrame() override;
    void Redraw() override;
    void Choose(int page);
    void RouletteButtonAction();
    void CostumeExchangeAction(int costumeIndex);
    void OnExchangeButtonClick(int id);

private:
    Task RouletteCheck();
    TaskOf<bool> LoadCounts();  // asks the server for `counts` and `clears`
    int OwnedCount(int kind) const;
    bool HasAllEventItems() const;
    Task Spin(int spinCount);
    Task TurnWheelTo(float angle);
    Task ExchangeCostume(int costumeIndex);
    Task Exchange(int id);
    std::map<int, int> counts;  // owned event items by kind, as the server counted them
    int clears = 0;
    bool hasCompanion = false, hasEvolvedCompanion = false;

    bool isTurning = false;
    float elapsed = 0, destAngle = 0;  // seconds since it began to turn; degrees at which it stops
};
