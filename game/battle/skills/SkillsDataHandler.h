// The character's skills: all that can be learnt, and what sits in the eight battle slots.
#pragma once
#include "game/battle/skills/SkillsItem.h"

class SkillsDataHandler {
public:
    static constexpr int battleSkillCount = 16, productionSkillCount = 8, equippedSlotCount = 8;
    static SkillsDataHandler& Instance();

    List<SkillsSlotData> AllSkillsSlotList;         // battle skills; they keep what the game's data say of them
    List<SkillsSlotData> ProductionSkillsSlotList;  // potions, prices, mining...
    List<SkillsSlotData> EquippedSkillsSlotList;
    int playerAvailableSP = 0;
    bool isFirstLoadSkillsInventory = false;

    // Blank entries, where there are none yet.
    void InitializeEquippedSkillsSlotList();
    void InitializeProductionSkillsSlotList();
    void InitializeAllSkillsSlotList();
    void Clear();  // before another character's skills come

    Shared<SkillsItem> Find(int skillID) const;  // of either kind; none if there is none
    Shared<SkillsItem> Find(std::string_view skillName) const;
    std::string MiningToolName() const;  // held in the place of the sword while mining; better with the skill
};
