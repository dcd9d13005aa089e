// The armoury: for some keys the player fights one strong monster, and wins a piece of equipment.
#pragma once
#include "game/modes/results/FightResult.h"

class ItemMallItemCard;
struct EquipmentDungeonData;

struct EquipmentDungeon {
    static const EquipmentDungeonData* Chosen();  // the dungeon with the id `equipmentDungeonId`
    static int Keys();                            // how many keys for the chosen fight the player has
    static Task Enter();                          // pays with keys and begins the fight; also called to fight again
    static void StartFight();
};

class EquipmentDungeonStartScreen : public BenchScreen {
public:
    List<Ref<Image>> mainTabs, difficultTabs;
    Ref<Text> curTicketText, useTicketText, startButtonText, nameText, rewardText;
    Ref<Image> mainPicture;
    Ref<Node> infoWindow, rewardWindow, rewardItems;

    void ChooseDungeonTapMenu(int tab);
    void ChooseDungeonTapMap(int tab);
    void OnRewardButtonClick();
    void OnInfoButtonClick(bool open);
    void OnStartButtonClick();
    void Show() override;
    void Redraw() override;
    void OnBack() override;

private:
    void ShowDungeon(const EquipmentDungeonData& dungeon);
    int dungeonType = 1, difficulty = 0;
};

class EquipmentDungeonClearScreen : public FightResult {
public:
    List<Ref<ItemMallItemCard>> cards;  // an ordinary one, and a rare one
    Ref<Node> buttonContainer, Hint;
    Ref<Text> useTicketText;  // how many keys the next fight costs

    void SetReward(int equipId, int count, int gradeLv);  // `gradeLv`: 1 ordinary, 2 rare
    void OnClickCard(int card);
    void Show() override;

protected:
    Task Again() override { return EquipmentDungeon::Enter(); }

private:
    bool cardClick = false;
};
