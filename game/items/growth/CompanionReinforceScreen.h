// Raises four stats of a companion for good, level by level. The server says what each level costs and gives.
#pragma once
#include "game/items/growth/CompanionBench.h"

class CharacterReinforceSlot;

class CompanionReinforceScreen : public CompanionBench {
public:
    enum { AttackStat, DefenseStat, CritDamageStat, CritRateStat, stats };
    List<Ref<Text>> values;
    List<Ref<CharacterReinforceSlot>> statUpSlots;

    void OnStatUpButtonClick(int statNum);  // from 1 on

    bool Take(const Thing& thing) override;  // shows the tapped companion instead
    void StartWithThing(const Thing& thing) override;
    void OnFirstFrame() override;
    void Redraw() override;
    void OnBack() override;

protected:
    void ToggleMaterial(const PetItem&) override {}
    bool IsMaterial(int itemID) const override { return itemID == id; }
    void Draw(const PetItem& pet) override;

private:
    struct Stat {
        int level = 0, needed = 0, owned = 0;  // `level` below 0: the stat cannot rise further
        std::string material;
        double now = 0, next = 0;
    };
    void DrawSlot(int index);
    bool IsLoaded() const { return id && loadedCompanionId == id; }  // the shown companion's stats are known
    Task Load();
    Task Upgrade(int statNum);
    std::array<Stat, stats> known;
    int loadedCompanionId = 0;
};

// Asks how a companion shall grow: by runes or by stats.
class SelectCompanionGrowthPanel : public ActiveScreen {
public:
    void OnRuneScreenButtonClick();
    void OnCompanionReinforceButtonClick();
    void OnBackButtonClick();
};
