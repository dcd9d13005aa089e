// The daily dungeon: what is open today, the way in, alone or as a party, and the panels before and after it.
#pragma once
#include "game/core/tables/Dungeons.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/results/FightResult.h"

struct DailyDungeon {
    static Task Load();             // today's dungeon, its prices and its monsters' levels
    static Task LoadEntryCounts();  // free entries and tickets that are left
    static Task Enter();            // begins a fight, also a repeated one; asks the player before it uses a ticket
    static void StartFight(const std::string& room = {});  // begins the fight that is chosen in `DailyDungeonData`
    static Task EnterWithStamina();                        // begins a fight that costs stamina in place of a ticket
    static Task CheckStaminaParty();                       // the same for a whole party
    // What a party's member reads at the start of the fight, as the leader has paid for him. It is cleared when he goes
    // elsewhere, so set it after `StartFight`.
    static inline std::string paidWords;
};

class DailyDungeonScreen : public BenchScreen {
public:
    List<Ref<Image>> dayButtonImages, difficultyButtons;  // in order, from the first day and the easiest difficulty
    List<Ref<ItemSlot>> rewards;
    List<Ref<Text>> rewardCountTexts, rewardNames;
    Ref<Text> dungeonNameText, startButtonText, leftFreeStartCountText, ticketCountText;
    Ref<Image> dungeonMainMosterImage, innerBackgroundImage;

    void OnClickDayButton(int day);
    void OnClickDifficultyButton(int difficulty);
    void OnClickGradeButton(int grade);
    void OnClickStartButton();
    void OnClickTicketBuyButton();
    void OnClickMaterialProcessing();
    void SetLeftStartText();

    Task Reload() override;
    void Show() override;
    void Redraw() override;

private:
    void ShowTabs();
    void ShowReward(int cell, const DailyDungeonInfo::RewardInfo& reward);
};

class DailyDungeonClearScreen : public FightResult {
public:
    void PartyReplay();

protected:
    Task Again() override { return DailyDungeon::Enter(); }
};
