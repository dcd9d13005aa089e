// The screen with all skills: which are learnt, which can be learnt, and the eight that are equipped for fights.
#pragma once
#include "engine/ui/ScrollView.h"
#include "game/battle/skills/SkillDetails.h"
#include "game/battle/skills/SkillsSlot.h"
#include "game/ui/ActiveScreen.h"

class SkillsScreen : public ActiveScreen {
public:
    List<Ref<SkillsSlot>> allSkillsSlotList, productionSkillsSlotList, equippedSkillsSlot;
    Ref<SkillsSlot> TutorialSkillSlot;  // the skill that the tutorial teaches; its guide points at this
    Ref<ScrollView> BattleSkillScrollView, ProductionSkillScrollView;
    Ref<Image> BattleSkillTabImage, EtcSkillTabImage;
    Ref<SkillDetails> SkillInfo;
    Ref<Node> SkillEquipped;  // shows the equipped skills while the details are closed
    Ref<Text> availableSPValueLabel, pageLabel;
    Ref<Button> leftArrow, rightArrow;
    Ref<Node> purse;  // the player's money; hidden in the village, which shows its own
    Ref<Text> goldValueLabel, gemValueLabel, staminaValueLabel;
    bool m_BattleSkill = true;  // which tab is open
    int nSelectSlotIndex = -1;  // the slot for the next skill; -1: the first free one

    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnDestroyed() override;
    Shared<SkillsItem> Selected() const { return selected; }
    Task Keep();  // tells the server which skills are equipped; closing the screen does so, too

    void OnSkillChange(bool battle);
    void OnLeftArrowButtonClick() { ShowPage(1); }
    void OnRightArrowButtonClick() { ShowPage(2); }
    void OnInfo();
    void OnBackButton();  // closes the details
    void OnConfirmButtonClick();
    void OnEquipButtonClick();
    void OnUnequipButtonClick();
    void OnResetButtonClick();
    void OnSettingReset();
    void OnPlusButtonClick(int shelf);  // opens the shop: 0 stamina, 1 gold, 2 gems
    void OnSettingsButtonClick();
    void OnBackButtonClick();
    void InitializePlayerCurrencies();

private:
    Task Load();
    void ShowPage(int page);
    void OnSkillTap(Ref<SkillsSlot> slot);
    void OnEquippedSkillTap(int index);
    void EmptySlot(int index);
    Shared<SkillsItem> selected;
    Ref<SkillsSlot> tapped;
    double lastTapTime = -1;  // a second tap right after the first one is ignored
    bool isStatusChanged = false;
    Ref<Node> controller;  // the battle buttons of a stage, hidden while this screen is open
};
