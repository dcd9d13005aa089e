// The character's skills: all that can be learnt, and the eight battle slots.
#pragma once
#include "engine/data/Json.h"
#include "game/battle/skills/SkillsItem.h"

class SkillsDataHandler {
public:
    static constexpr int battleSkillCount = 16, productionSkillCount = 8, equippedSlotCount = 8;
    static SkillsDataHandler& Instance();

    List<SkillsSlotData> AllSkillsSlotList;  // battle skills, with the values from the game's data; `Clear` keeps them
    List<SkillsSlotData> ProductionSkillsSlotList;  // skills for potions, shop prices, mining...
    List<SkillsSlotData> EquippedSkillsSlotList;
    int playerAvailableSP = 0;
    bool isFirstLoadSkillsInventory = false;  // true once the skills have been loaded
    bool AreSkillsLoaded() const { return isFirstLoadSkillsInventory; }

    // Each fills its list up with blank skills.
    void InitializeEquippedSkillsSlotList();
    void InitializeProductionSkillsSlotList();
    void InitializeAllSkillsSlotList();
    void Clear();  // before another character's skills are loaded

    Shared<SkillsItem> Find(int skillID) const;  // a battle or production skill; null if there is no such skill
    Shared<SkillsItem> Find(std::string_view skillName) const;
    // The chosen battle skills in a server's answer about a character.
    struct Chosen {
        int slot;
        JSONNode answer;
    };
    static List<Chosen> ReadChosen(const JSONNode& character);
    // Returns the name of the tool that the character holds while mining. Better tools come with the mining skill.
    std::string MiningToolName() const;
};
