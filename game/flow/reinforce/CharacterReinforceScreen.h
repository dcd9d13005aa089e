// Raises the character's stats permanently, level by level, in three grades: one tab each. The second grade must be
// unlocked with diamonds, costs diamonds, and can fail.
#pragma once
#include "game/flow/reinforce/CharacterReinforceSlot.h"
#include "game/ui/ActiveScreen.h"

class LobbyHUDScreen;

class CharacterReinforceScreen : public ActiveScreen {
public:
    Ref<Node> unlockUpgradeButton, unlockInfoPanel, successPanel;
    Ref<ClipPlayer> successAnim;
    Ref<Text> beforeValueText, afterValueText;
    List<Ref<Node>> SlotObjs;  // the content of each tab
    List<Ref<Image>> slots_Image;
    List<Ref<CharacterReinforceSlot>> slots, slots_2, slots_3;
    Ref<Node> blockImage;  // takes every touch while an attempt of the second grade runs
    Ref<Text> upgradeBtnText1, upgradeBtnText2, upgradeBtnText3, upgrade2BuyBtnText;
    Ref<Image> limitedProductGauge;
    Ref<Text> remainLimitedProductText;
    Ref<ClipPlayer> fullGaugeEffect;
    Ref<LobbyHUDScreen> lobbyHUDScreen;
    Sprite seletButton, defaultButton;
    int buttonIndex = 0;

    void Show() override;
    void OnBack() override {  // stays open while an attempt runs, so that the player sees its result
        if (!blockImage->IsActiveIgnoringParents()) ActiveScreen::OnBack();
    }
    void OnSlotButtonClick(int index);
    void OnStatUpButtonClick(int statNum, int gradeType);
    void OnStatUpDiaButtonClick(int statNum, int gradeType);
    void OnStatUpWithMaterialButtonClick(int statNum, int gradeType);
    void OnUnlockUpgradeSlotButtonClick(int gradeType);
    void OnUnlockInfoPanel(bool isActive);
    void OnCloseSuccessPanel();
    void OnBackButtonClick();
    void UpdateLimitedProductGauge();
    void ButtonInteractable(int statNumber, int gradeType, bool interactable);
    void BlcokImageOnOff(bool isBlocked) { blockImage->SetActive(isBlocked); }
    Ref<CharacterReinforceSlot> GetSlot(int index) const;

private:
    enum Currency { Material, Gold, Diamonds };
    void FirstInit(int gradeType);
    void UnlockUpgrade();
    List<Ref<CharacterReinforceSlot>>& SlotsOfGrade(int gradeType);
    Ref<CharacterReinforceSlot> FindSlot(int slotId, int gradeType);
    void Buy(int statNum, int gradeType, Currency currency);
    void AskToRiskDiamonds(int statNum, int gradeType);  // for a grade in which strengthening can fail
    static Task UpgradeStat(Ref<CharacterReinforceScreen> screen, int statId, int gradeType, Currency currency);
    static void ApplyUpgradeAnswer(const JSONNode& data, Ref<CharacterReinforceScreen> screen, int statId,
                                   int gradeType);
    Task UpgradeCharacterStat(Ref<CharacterReinforceSlot> slot, CharacterReinforceData before,
                              CharacterReinforceData now);
    Task UpgradeFailSlot(Ref<CharacterReinforceSlot> slot);
    Task UnlockSlotByGrade(int grade);
};
