// What the character wears, by the names of its pictures.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

inline std::string swordsmanMaleShirt, swordsmanFemaleShirt;                // shirt item name
inline std::string swordsmanMaleShirtEffect, swordsmanFemaleShirtEffect;    // shirt effect name
inline std::string swordsmanMaleShort, swordsmanFemaleShort;                // trousers item name
inline std::string swordsmanMaleGloves, swordsmanFemaleGloves;              // gloves item name
inline std::string swordsmanMaleBoots, swordsmanFemaleBoots;                // boots item name
inline std::string swordsmanMaleBootsEffect, swordsmanFemaleBootsEffect;    // boots effect name
inline std::string swordsmanMaleSword, swordsmanFemaleSword;                // sword item name
inline std::string swordsmanMaleCostumeSword, swordsmanFemaleCostumeSword;  // costume sword name
inline std::string swordsmanMaleHead, swordsmanFemaleHead;                  // head costume name
inline std::string swordsmanMaleBack, swordsmanFemaleBack;                  // back costume name

inline std::string ShirtAtlasName;         // atlas of the shirt
inline std::string ShortAtlasName;         // atlas of the trousers
inline std::string GlovestAtlasName;       // atlas of the gloves
inline std::string BootsAtlasName;         // atlas of the boots
inline std::string swordAtlasName;         // atlas of the equipped sword
inline std::string CostumeSwordAtlasName;  // atlas of the costume sword
inline std::string ShirtEffectName;        // effect shown with the shirt
inline std::string BootsEffectName;        // effect shown with the boots
inline std::string HeadAtlasName;          // head costume
inline std::string BackAtlasName;          // back costume
inline std::string AuraAtlasName;          // aura skeleton name
inline std::string TitleCostumeAtlasName;  // title costume skeleton name

// Another player's atlases, while a panel shows what he wears.
inline std::string OtherShirtAtlasName, OtherShortAtlasName, OtherGlovestAtlasName, OtherBootsAtlasName,
    OtherSwordAtlasName;

std::string SwordAtlasName();  // a costume's sword hides the real one
inline void SetSwordAtlasName(const std::string& name) { swordAtlasName = name; }
inline std::string SwordAtlasNameNoCostume() { return swordAtlasName; }

}  // namespace GameInformation
