// The start panel of the chosen stage: what it costs, what can be found there, the companions and potions for it, and
// the way in. Replays, next stages and automatic runs start in the same way, without the panel.
#pragma once
#include "game/ui/ActiveScreen.h"

class ItemSlot;

class WorldMapStartScreen : public ActiveScreen {
public:
    Ref<Text> stageTitle, Description, staminaValue, repeatValue;
    Ref<Node> lootContainer, leftArrow, rightArrow;  // what can be found: four at a time
    Ref<Button> LeftBigArrow, RightBigArrow;         // lead to the stage before and after this one
    Ref<Node> companionContainer, potionContainer;
    Ref<Node> MonsterInfoPanel;
    Ref<Toggle> AutoRepeatObject;
    Ref<Button> startObject;
    Ref<Text> PartyText;  // what a party's member waits for, or the seconds until the party starts

    // --- The way into `GameInformation::StageAvailable`, whose cost is `PlayerRequiredStamina`
    static void WorldMapStartFunction();  // begins with the stamina: asks for more, or says what is missing
    static void StartChecking();          // pays and enters, once the stamina is settled
    static void OfferAutoAdvance();       // asks whether to go on stage after stage, until something ends it
    static inline int stamina = 0;        // 1 if the player pays missing stamina with stardust, otherwise 0
    static void CancelStart();            // makes the panel usable again after a start that failed
    // Tells the story that comes before a stage. Returns true if there is one: the stage then begins after the story.
    static inline std::function<bool()> tellStory;

    void Show() override;
    void OnShowWhileOpen() override { Fill(); }
    void Redraw() override;  // draws the companions and potions again
    void OnFrame() override;
    void OnBack() override;
    void OnDestroyed() override;  // saves the team
    void OnStartButtonClick();
    void OnBackButtonClick();
    void Close();  // also called for a party's member when his leader closes the panel
    void OnLeftArrowButtonClick() { ScrollLoot(-1); }
    void OnRightArrowButtonClick() { ScrollLoot(1); }
    void onClickArrowButton(bool previous);
    void ChangeStageInfo(bool previous);
    void OnAutoRepeatButtonClick(bool on);
    void OnPositionButtonClick(int place);
    void OnShowCompanion();
    void OnShowPotion();
    void OnMonsterInfo();
    void CountDownText(int nCount);
    static std::string MonsterDataLoad(int stage);  // the names of the stage's monsters, between commas

private:
    void Fill();
    void UnequipManaPotion();
    void FillLoot();
    void FillAutoRepeat();
    Task WarnOfFullBags();
    void CheckForCompanionSlot();
    void CheckForPotionSlot();
    void ScrollLoot(int offset);
    int lootCountToDisplay = 0;
    std::string waitText;  // last written to `PartyText`, which may show a countdown since
};
