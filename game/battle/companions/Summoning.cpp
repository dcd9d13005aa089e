// How companions come into a stage.
#include "game/battle/stage/ForestGenerator.h"

void ForestGenerator::InitPetSkillSlot() {}
void ForestGenerator::PetSummon(Shared<PetItem> petItem, int index, const PetStoreData* stored) {}
void ForestGenerator::ShowType(const std::string& petItemType, Ref<Node> go) {}
void ForestGenerator::ScaleSetting(Ref<Node> go, Ref<Node> badge) {}
Task ForestGenerator::DestroyObj(Ref<SkeletonAnimation> anim, std::string animName, float cutsceneDelay) { co_return; }
Task ForestGenerator::CompleteHitAnimation(Ref<Node> hitter, Ref<Node> enemy, std::string animName,
                                           Ref<Node> hitEffect) {
    co_return;
}
