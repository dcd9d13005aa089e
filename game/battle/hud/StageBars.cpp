// The player's bars, potions and skills during a stage, and the back key.
#include "game/battle/stage/ForestGenerator.h"

void ForestGenerator::HpSliderChange() {}
void ForestGenerator::MpSliderChange() {}
void ForestGenerator::UpdateHPMP() {}
void ForestGenerator::UpdatePotionSlot() {}
void ForestGenerator::UpdateAutoPotion() {}
void ForestGenerator::HpPotionChecker(int PotEquipSlot, PotionSlotData& slot, double hp) {}
void ForestGenerator::MpPotionChecker(int PotEquipSlot, PotionSlotData& slot, float mp) {}
void ForestGenerator::InitSkillSlot() {}
void ForestGenerator::UpdatePetUseSkill() {}
void ForestGenerator::InputExitForest() {}
void ForestGenerator::ShowBattleHud(bool on) {}
