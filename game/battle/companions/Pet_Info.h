// A companion's stats in a fight, and its health bar.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

struct Numbers;
struct PetItem;

struct PetNumbers {  // calculated by its owner's game, which sends them to the other players' games
    double origPetHp = 0, petAtkMin = 0, petAtkMax = 0, m_PVPpetAtkMin = 0, m_PVPpetAtkMax = 0;
    // `petDef`: its own defence. `Defence`: what gear and bought buffs add to it.
    double petDef = 0, Defence = 0;
    int petLevel = 1, petStar = 1;
    float CriticalRate = 0;  // chance of a critical hit, from 0 to 1
    // `CriticalDamage`: share that critical hits add to the damage, besides 0.25 that they always add. `SkillDamage`:
    // percent.
    double CriticalDamage = 0, SkillDamage = 0;
    float HitRate = 0, Dodge = 0, DamageReflection = 0;  // in percent

    // `withOwnBuffs`: with the buffs that this player has bought
    static PetNumbers Of(const PetItem& companion, bool withOwnBuffs = true);
};

class Pet_Info : public Component, public PetNumbers {
public:
    int id_ = 0;  // the companion's number in its owner's list
    double tempPetHp = 0;
    int ownerLevel = 1;
    bool isSummon = false;
    Ref<Image> foregroundHp;

    void InitPetData(int equippedIndex);  // reads the stats of this player's companion in that slot of the team
    Numbers CombatStats() const;
    // Returns the share of its health that is left, from 0 to 1.
    float Left() const { return tempPetHp < 1 ? 0 : float(tempPetHp / std::max(origPetHp, 1.)); }

    // What its owner's game regularly sends to the other players' games: `SerializationData` has health and state,
    // `GetStatString` has all stats as a text, for companions that were made without a record.
    Value SerializationData();
    bool MarshallingData(const Value& data);
    std::string GetStatString() const;
    void SetStatString(const std::string& text);

    void OnFrame() override;
};
