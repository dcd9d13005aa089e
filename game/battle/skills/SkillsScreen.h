// All skills: what is learnt, what can be, and the eight that are at hand in a fight.
#pragma once
#include "engine/ui/ScrollView.h"
#include "game/battle/skills/SkillDetails.h"
#include "game/battle/skills/SkillsSlot.h"
#include "game/ui/ActiveScreen.h"

class SkillsScreen : public ActiveScreen {
public:
    List<Ref<SkillsSlot>> allSkillsSlotList, productionSkillsSlotList, equippedSkillsSlot;
    Ref<SkillsSlot> TutorialSkillSlot;  // the guide points at it: the one that is learnt with its help
    Ref<ScrollView> BattleSkillScrollView, ProductionSkillScrollView;
    Ref<Image> BattleSkillTabImage, EtcSkillTabImage;
    Ref<SkillDetails> SkillInfo;
    Ref<Node> SkillEquipped;  // the view of what is at hand, in place of the details
    Ref<Text> availableSPValueLabel, pageLabel;
    Ref<Button> leftArrow, rightArrow;
    Ref<Node> purse;  // where there is none of the village's
    Ref<Text> goldValueLabel, gemValueLabel, staminaValueLabel;
    bool m_BattleSkill = true;  // the tab
    int nSelectSlotIndex = -1;  // where the next skill goes; -1: to the first free place

    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnDestroyed() override;
    Shared<SkillsItem> Selected() const { return selected; }
    Task Keep();  // tells the server what was put at hand or away; closing does so by itself

    void OnSkillChange(bool battle);
    void OnLeftArrowButtonClick() { ShowPage(1); }
    void OnRightArrowButtonClick() { ShowPage(2); }
    void OnInfo();
    void OnBackButton();  // from the details
    void OnConfirmButtonClick();
    void OnEquipButtonClick();
    void OnUnequipButtonClick();
    void OnResetButtonClick();
    void OnSettingReset();
    void OnPlusButtonClick(int shelf);  // of the shop: 0 stamina, 1 gold, 2 gems
    void OnSettingsButtonClick();
    void OnBackButtonClick();
    void InitializePlayerCurrencies();

private:
    Task Load();
    void ShowPage(int page);
    void OnSkillTap(Ref<SkillsSlot> slot);
    void OnEquippedTap(int index);
    void Free(int index);
    Shared<SkillsItem> selected;
    Ref<SkillsSlot> tapped;
    double lastTapTime = -1;  // a finger that trembles taps twice
    bool isStatusChanged = false;
    Ref<Node> controller;  // of the stage below, out of sight meanwhile
};
