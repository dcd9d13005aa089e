// The team: who goes along, and where each one stands in a fight. It stands to the left of the list; a tap there takes
// somebody in or out. The server hears of it when the panel goes, however that comes. It also shows another player's
// team.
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
    Ref<Button> slot1PositionButton;  // the first of them
    List<Ref<Image>> marks;           // where each one stands
    Ref<Node> guildButtons;           // what an officer may do with a member whose team is shown

    void OnPositionButtonClick(int place);
    void OnTopButtonClick();  // to the details
    void OnGuildTopButtonClick(int index);

    bool Take(const Thing& thing) override;
    void OnCreated() override;
    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnDestroyed() override;  // saves the team

private:
    void Leave(int itemID);
    void ShowSelected(const PetItem& pet);
    int shown = 0;   // the id of who is shown below
    int tapped = 0;  // the last one in the list
    double lastTapTime = 0;
};
