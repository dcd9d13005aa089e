// A companion's numbers on the field, and its health bar.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

struct Numbers;
struct PetItem;

struct PetNumbers {  // calculated by its owner's game, and sent to the others with the companion
    double origPetHp = 0, petAtkMin = 0, petAtkMax = 0, m_PVPpetAtkMin = 0, m_PVPpetAtkMax = 0;
    double petDef = 0, Defence = 0;  // its own defence; what gear and bought buffs add
    int petLevel = 1, petStar = 1;
    float CriticalRate = 0;                              // a share
    double CriticalDamage = 0, SkillDamage = 0;          // a share on top of 1.25; percent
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

    void InitPetData(int equippedIndex);  // of the own team's companion in that slot
    Numbers CombatStats() const;
    // share of its health that is left
    float Left() const { return tempPetHp < 1 ? 0 : float(tempPetHp / std::max(origPetHp, 1.)); }

    // What its owner's game sends regularly: health and state, or all numbers as a text where no record has brought
    // them.
    Value SerializationData();
    bool MarshallingData(const Value& data);
    std::string GetStatString() const;
    void SetStatString(const std::string& text);

    void OnFrame() override;
};
