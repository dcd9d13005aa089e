// What a won stage has left, thing by thing; then the ways on.
#pragma once
#include "game/battle/stage/DropItem.h"
#include "game/ui/ActiveScreen.h"

class DropSystemScreen : public ActiveScreen {
public:
    enum Lack { WeaponLack = 1, ArmorLack = 2, CompanionLack = 4, MaterialLack = 8, ItemLack = 16 };

    List<Ref<Node>> droppableItemList;  // a cell for each thing
    Ref<Node> treasure, buttonContainer, newItem, newSkill, newCompanion, cardLottery;
    Ref<Text> staminaValue, countdownLabel, PartyText, PartyNextTimeText;
    int weaponInventorySlotLeft = 0, armorInventorySlotLeft = 0, companionInventorySlotLeft = 0,
        itemInventorySlotLeft = 0, materialInventorySlotLeft = 0;  // free places, after the drops
    List<DropItem> droppableItems;
    bool isItemNew = false, isCompanionNew = false;

    void AddDropItems(const List<DropItem>& items) { droppableItems.insert(droppableItems.end(), items.begin(), items.end()); }
    void InitializeDrop() { StartTask(Drop()); }
    void ShowButton();

    // --- The party's lottery and countdowns
    void ActiveButtons(bool active);
    void ActiveCountdown(float second, std::function<void()> action, bool isStop);
    void SetSubTitle(const std::string& text, Color color);
    void PartyCountDownNumber(int nCount);

    // --- Where next
    void OnReplayButtonClick();
    void OnClickReturnVillageButton();
    void OnClickReturnWorldMapButton();
    void OnClickNextStageButton();
    void OnClickReturnToLobby();
    void ReturnToLobby();
    void OnClickItemInventoryButton() { Look("InventorySystemPanel", newItem); }
    void OnClickSkillInventoryButton() { Look("SkillsPanel", newSkill); }
    void OnClickCompanionInventory() { Look("CompanionInventoryPanel", newCompanion); }

    void Show() override;
    void OnBack() override {}  // the stage is over: only forwards
    void OnFrame() override;

private:
    Task Drop();
    void ShowDrop(int index);
    int Lacks() const;
    int FullBag() const;  // 0: none; else why a run ends
    void Warn(int lacks);
    Task GoOn();
    void AdvanceStage();
    bool MayLeave();
    void Look(const char* panel, Ref<Node> mark);

    std::function<void()> countDownAction;
    float countdownTimer = 0;
    bool isTimerActiveInCooperation = false;
};
