// Every companion there is: what the collection book shows, what evolution asks for, where each is found.
#pragma once
#include "game/core/Game.h"

struct DictionaryCollectioninfo {
    int Equipment_ID = 0, StarGrade_ID = 0;
};

struct DictionaryCompanionInfo {  // a companion, in the strongest of its grades that the collection book shows
    int Companion_ID = 0, Companion_Grade_ID = 0;
    double Attack_Min_Min = 0, Attack_Min_Max = 0, HP_Min = 0, HP_Max = 0, DEF_Min = 0, DEF_Max = 0;
    float CRIT_Rate_Min = 0, CRIT_Rate_Max = 0;
    int MaxStrengthen_UpgradeLevel = 0;
    std::string Companion_Name;
    int Skill_ID = 0;
    std::string Skill_Name, Skill_Desc;
    int Navigation_ID = 0, Companion_Type_ID = 0, Companion_KindID = 0;
};

struct DictionaryCompanionSkillInfo {
    int Skill_ID = 0;
    std::string Skill_Name, Skill_Desc;
};

struct DictionaryCompanionEvolveInfo {
    int Pet_Evolve_ID = 0, Pet_Evolve_Grade = 0;               // the companion that evolution makes
    int Pet_Evolve_ReqPetID = 0, Pet_Evolve_ReqPet_Grade = 0;  // the companion that is needed for it
    std::string Pet_Evolve_ReqItem_Name;
    int Pet_Evolve_ReqItem_Count = 0;
    int Pet_Evolve_ProdID = 0;  // the product under which that item is sold
};

struct DictionaryStageDropComp {
    int Equipment_ID = 0, Stage_Number = 0, StarGrade_ID = 0;
};

namespace GameDictionary {

inline List<DictionaryCollectioninfo> collectionInfoList;
inline List<DictionaryCompanionInfo> companionInfoList;  // one for each companion
inline List<DictionaryCompanionSkillInfo> companionSkillInfoList;
inline List<DictionaryCompanionEvolveInfo> companionEvolveInfoList;
inline List<int> companionEvolveGoldPrice;  // by the companion's grade, from 1 on
inline List<DictionaryStageDropComp> stageDropCompInfoList;

const DictionaryCompanionInfo* FindCompanion(const std::string& name);  // nullptr if there is none
// Returns what the companion can evolve into; null if nothing.
const DictionaryCompanionEvolveInfo* FindEvolution(const std::string& companionName);

std::string GetEvolutionStoneNameFromType(int companionType, int grade);

}  // namespace GameDictionary
