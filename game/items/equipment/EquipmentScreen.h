// What a character wears, around its figure: gear or costumes, the own ones or another player's.
#pragma once
#include "game/items/BenchScreen.h"

class EquipmentSlot;

class EquipmentScreen : public BenchScreen {
public:
    List<Ref<EquipmentSlot>> equipmentSlotList;  // the `place` of each is the `view` of a row in `equipmentPlaces`
    Ref<SkeletonAnimation> swordsmanMale, swordsmanFemale;
    // `equipmentDetailHold` shows details of another player's thing while a finger holds it.
    Ref<Node> backButton, equipmentDetailHold;
    Ref<Text> playerNameLevelLabel;
    Ref<Button> DetailsButton, EquipmentButton, CostumeButton;
    bool isCostumeView = false;

    static bool ShowsOtherPlayer();  // true: the panel shows another player's things

    void OnCreated() override;
    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnDestroyed() override;
    bool StaysOpenForNextPanel() const override { return true; }
    void OnEquipmentButtonClick() { SetCostumeView(false); }
    void OnCostumeButtonClick() { SetCostumeView(true); }
    void OnDetailsButtonClick();

private:
    void SetCostumeView(bool showCostumes);
    void DrawPlace(const struct EquipmentPlace& place);
    void DrawFigure();
    Task LoadOtherPlayer();
    std::string shownOutfit;
};
