// What a won stage has left, thing by thing; then the ways on.
#pragma once
#include "game/battle/results/DropItem.h"
#include "game/ui/ActiveScreen.h"

class ItemMallItemCard;

class DropSystemScreen : public ActiveScreen {
public:
    List<Ref<Node>> droppableItemList;  // a cell for each thing
    Ref<Node> treasure, buttonContainer, newItem, newSkill, newCompanion, cardLottery;
    List<Ref<Button>> stageButtons;  // those that lead to another stage, or to this one again
    List<Ref<ItemMallItemCard>> cards;
    Ref<Text> staminaValue, countdownLabel, PartyText, PartyNextTimeText;
    int weaponInventorySlotLeft = 0, armorInventorySlotLeft = 0, companionInventorySlotLeft = 0,
        itemInventorySlotLeft = 0, materialInventorySlotLeft = 0;  // free places, after the drops
    List<DropItem> droppableItems;
    bool isItemNew = false, isCompanionNew = false;

    void AddDropItems(const List<DropItem>& items) {
        droppableItems.insert(droppableItems.end(), items.begin(), items.end());
    }
    void InitializeDrop() { StartTask(Drop()); }
    void ShowButton();
    void OnSparkle() { Sparkle(true); }
    void OffSparkle() { Sparkle(false); }
    void OpenNewAnimation();  // marks what holds something new
    void CloseNewAnimation();

    // --- A party's: what the temple leaves is picked from cards
    Task ShowCards();
    void OnCardClick(int card);
    void AllOpenCard();
    bool checkOpen = false;  // this player has picked
    void ActiveButtons(bool active);
    void ActiveCountdown(float second, std::function<void()> action, bool isStop);
    void SetSubTitle(const std::string& text, Color color);
    Task PartyCountDown();
    void PartyCountDownNumber(int nCount);

    // --- Where next
    void OnReplayButtonClick();
    void OnClickReturnVillageButton();
    void OnClickReturnWorldMapButton();
    void OnClickNextStageButton();
    void OnClickReturnToLobby();
    void ReturnToLobby();
    void OnClickItemInventoryButton() { Look("InventorySystemPanel", &isItemNew); }
    void OnClickSkillInventoryButton();
    void OnClickCompanionInventory() { Look("CompanionInventoryPanel", &isCompanionNew); }
    void OnClickItemMall() { Look("ShopWelcomePanel"); }

    // Of free places for weapons, armour, companions, materials and potions. False: there are enough.
    static bool WarnOfFullBags(const std::array<int, 5>& freePlaces, std::string_view consequence);

    void Show() override;
    bool HasNoWayBack() const override { return true; }
    void OnFrame() override;

private:
    Task Drop();
    void ShowDrop(int index);
    void Sparkle(bool on);
    int FullBagReason() const;  // 0: none; else why a run ends
    Task ContinueAfterDrops();
    void AdvanceStage();
    bool ConfirmLeaving();
    bool MayGoToMap();
    void GoToMap();
    void Look(const char* panel, bool* isNewFlag = nullptr);
    void CountDownToVillage();
    void CountDownToPartyStart();
    void StopCountDown();

    std::function<void()> countDownAction;
    float countdownTimer = returnDelaySeconds;
    static constexpr float returnDelaySeconds = 10;
    bool isTimerActive = false;  // some stages lead back by themselves, unless one looks into a bag
    bool isTimerActiveInCooperation = false;
    double PartyNextTime = 3;  // until a party goes on by itself
    bool PartyNextTimeStart = false;
    bool isLeaving = false;
};
