// The team: which companions go along into stages, and where each one stands in a fight. The panel stands to the left
// of the list; a tap on a companion there takes it into the team or out of it. The team is saved when the panel closes,
// however that happens. The panel can also show another player's team.
#pragma once
#include "game/items/BenchScreen.h"

class PetEquipmentSlot;

class CompanionPVEEquipScreen : public BenchScreen {
public:
    Ref<Node> petSpawner, topButtons, backButton, noPetEquippedWindow, who, field;
    Ref<Text> PlayerName, petNameLevelLabel, skillName, skillDescriptionLabel;
    Ref<Text> damageValueLabel, hpValueLabel, defValuveLabel, critRateValueLabel, critDamageMultiplierValueLabel;
    Ref<Image> skillIconSprite;
    List<Ref<Node>> petGradeList;
    List<Ref<PetEquipmentSlot>> petEquipmentSlotList;
    List<Ref<Button>> positionButtons;
    Ref<Button> slot1PositionButton;      // the first of `positionButtons`
    Ref<SkeletonAnimation> Male, Female;  // the player's own figure among them
    List<Ref<Image>> marks;               // the companions' pictures on the meadow, in their positions
    Ref<Node> guildButtons;               // what a guild's officer can do with the member whose team is shown

    void OnPositionButtonClick(int place);
    void OnTopButtonClick();  // opens the details of the shown companion
    void OnGuildTopButtonClick(int index);

    bool Take(const Thing& thing) override;
    void OnCreated() override;
    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnDestroyed() override;  // saves the team

private:
    void DrawOwnFigure();
    // Returns the companion whose values are shown: the one that was tapped last, or the first if that is not there.
    Shared<PetItem> DrawTeam();
    void DrawGuildButtons();
    void DrawPlace(int place, const Shared<PetItem>& pet);  // null: nobody is there
    void PlaceMarks();
    bool IsDoubleTap(int companion);
    void Join(int companion);
    void Leave(int itemID);
    void ShowSelectedCompanion(const PetItem& pet);
    int shown = 0;   // the id of the companion whose values are shown
    int tapped = 0;  // the id that was tapped last in the list
    double lastTapTime = 0;
    std::string shownOutfit;
};
