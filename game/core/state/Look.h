// What the character wears, by the names of its pictures.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

// What the account's two characters wear on the character select screen.
inline std::string swordsmanMaleShirt, swordsmanFemaleShirt;
inline std::string swordsmanMaleShirtEffect, swordsmanFemaleShirtEffect;
inline std::string swordsmanMaleShort, swordsmanFemaleShort;  // trousers
inline std::string swordsmanMaleGloves, swordsmanFemaleGloves;
inline std::string swordsmanMaleBoots, swordsmanFemaleBoots;
inline std::string swordsmanMaleBootsEffect, swordsmanFemaleBootsEffect;
inline std::string swordsmanMaleSword, swordsmanFemaleSword;
inline std::string swordsmanMaleCostumeSword, swordsmanFemaleCostumeSword;
inline std::string swordsmanMaleHead, swordsmanFemaleHead;
inline std::string swordsmanMaleBack, swordsmanFemaleBack;

// What the character in play wears.
inline std::string ShirtAtlasName;
inline std::string ShortAtlasName;  // trousers
inline std::string GlovestAtlasName;
inline std::string BootsAtlasName;
inline std::string swordAtlasName;
inline std::string CostumeSwordAtlasName;
inline std::string ShirtEffectName;  // effect shown with the shirt
inline std::string BootsEffectName;  // effect shown with the boots
inline std::string HeadAtlasName;
inline std::string BackAtlasName;
inline std::string AuraAtlasName;
inline std::string TitleCostumeAtlasName;

// Another player's atlases, while a panel shows what he wears.
inline std::string OtherShirtAtlasName, OtherShortAtlasName, OtherGlovestAtlasName, OtherBootsAtlasName,
    OtherSwordAtlasName;

std::string SwordAtlasName();  // a costume's sword hides the real one
inline void SetSwordAtlasName(const std::string& name) { swordAtlasName = name; }
inline std::string SwordAtlasNameNoCostume() { return swordAtlasName; }

}  // namespace GameInformation
