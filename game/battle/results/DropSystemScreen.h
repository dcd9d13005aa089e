// Shows the drops of a won stage one after another, then the buttons to go on.
#pragma once
#include "game/battle/results/DropItem.h"
#include "game/ui/ActiveScreen.h"

class ItemMallItemCard;

class DropSystemScreen : public ActiveScreen {
public:
    List<Ref<Node>> droppableItemList;  // one cell for each drop
    Ref<Node> treasure, buttonContainer, newItem, newSkill, newCompanion, cardLottery;
    List<Ref<Button>> stageButtons;  // the buttons that lead to another stage or repeat this one
    List<Ref<ItemMallItemCard>> cards;
    Ref<Text> staminaValue, countdownLabel, PartyText, PartyNextTimeText;
    int weaponInventorySlotLeft = 0, armorInventorySlotLeft = 0, companionInventorySlotLeft = 0,
        itemInventorySlotLeft = 0, materialInventorySlotLeft = 0;  // free slots in the bags, after the drops
    List<DropItem> droppableItems;
    bool isItemNew = false, isCompanionNew = false;

    void AddDropItems(const List<DropItem>& items) {
        droppableItems.insert(droppableItems.end(), items.begin(), items.end());
    }
    void InitializeDrop() { StartTask(Drop()); }
    void ShowButton();
    void OnSparkle() { ShowSparkles(true); }
    void OffSparkle() { ShowSparkles(false); }
    void OpenNewAnimation();  // marks the buttons of bags that hold something new
    void CloseNewAnimation();

    // --- In a party. In the temple each player picks a reward from cards.
    Task ShowCards();
    void OnCardClick(int card);
    void AllOpenCard();
    bool checkOpen = false;  // this player has picked a card
    void ActiveButtons(bool active);
    void ActiveCountdown(float second, std::function<void()> action, bool isStop);
    void SetSubTitle(const std::string& text, Color color);
    Task PartyCountDown();
    // The leader's game calls this each second before it takes all home; 0: not yet.
    void PartyCountDownNumber(int nCount);
    void FollowLeaderHome();  // at once, or some seconds later if this player hasn't seen yet what he has won

    // --- The buttons to go on
    void OnReplayButtonClick();
    void OnClickReturnVillageButton();
    void OnClickReturnWorldMapButton();
    void OnClickNextStageButton();
    void GoToStage(int stage);  // counted from 0
    void OnClickReturnToLobby();
    void ReturnToLobby();
    bool IsOnTop();  // no other panel covers this one
    void OnClickItemInventoryButton();
    void OnClickSkillInventoryButton();
    void OnClickCompanionInventory();
    void OnClickItemMall();

    // Warns if a bag is nearly full, and returns whether it has shown the warning. `freePlaces`: free slots for
    // weapons, armour, companions, materials and potions. `consequence`: the warning's last sentence.
    static bool WarnOfFullBags(const std::array<int, 5>& freePlaces, std::string_view consequence);

    void Show() override;
    bool IgnoresBackKey() const override { return true; }
    void OnFrame() override;

private:
    Task Drop();
    void EnlargeFewDrops();
    void ShowDrop(int index);
    void EndRepeatIfBagsAreFull();
    void ShowSparkles(bool on);
    int FullBagReason() const;  // 0: no bag is full; else the value for `ChargingEnd`
    Task ContinueAfterDrops();
    void EndAdvance(bool lacksStamina);
    Task CountDownHomeIfNoStageFollows(bool waitsForLeader);
    void ShowRequiredStamina();
    bool AcceptTap();
    bool AcceptTapToMap();
    void GoToMap(int stage);
    bool MayLookElsewhere();  // if not, it may tell the player why
    void Look(const char* panel);
    Task CountDownToVillage(int seconds);
    void RunCountdown();
    void CountDownToPartyStart();
    void StopCountDown();
    void GoHomeIn(int seconds);
    Task CountDownHome(int seconds);

    TaskHandle homeTask;        // runs while the player reads how soon he goes home
    bool isLeaderGone = false;  // the leader has gone home, so that what his game has told before no longer counts
    std::function<void()> countDownAction;
    float countdownTimer = 0;  // seconds until `countDownAction`
    bool isTimerActiveInCooperation = false;
    double PartyNextTime = 3;  // seconds until the party's next fight begins by itself
    bool PartyNextTimeStart = false;
    bool isLeaving = false;
};
