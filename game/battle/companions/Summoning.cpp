// How companions come into a stage: with their player, or summoned by another companion's skill.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"

constexpr float ground = -2.7f;

static std::string CompanionTemplateName(const std::string& name) {
    std::string ending = Mode::Now().companion;
    bool isParty = ending == "Forest" && !Here::IsSolo();
    return name + ending + (isParty ? "Party" : "");
}

void ForestGenerator::InitPetSkillSlot() {
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    int limit = m_pCore->Companions();
    for (int slot = 0, summoned = 0; slot < team.Count() && summoned < limit; slot++) {
        if (team[slot].petEquipmentSlotStatus != PetEquipmentSlotData::SlotStatus::EQUIPPED) continue;
        PetSummon(team[slot].petItemData, slot);
        isPetNoTakenDamage = true;
        summoned++;
    }
}

void ForestGenerator::PetSummon(Shared<PetItem> petItem, int index, const PetStoreData* stored,
                                Ref<PhotonControl> fighter) {
    if (!fighter) fighter = PlayerControllerParent::GetController();
    bool isMine = fighter == PlayerControllerParent::GetController();
    Vec3 at = fighter ? fighter->node->Parent()->Position() : Vec3();
    Vec3 justBehind{at.x, Mode::Now().walksOnTwoAxes ? at.y : ground, at.z + .005f};
    Ref<Node> root =
        Here::Make(CompanionTemplateName(petItem->petName), PetRecord::Of(*petItem, index, justBehind, stored, isMine));
    if (!root) return LogError("The companion " + petItem->petName + " could not be made.");
    auto companion = root->Get<Pet_ControlEvent>();
    if (fighter) companion->Follow(*fighter);
    ShowType(petItem->petType, root);
    Here::SendCall(*companion, "ShowType", {petItem->petType, companion->ViewId()}, RoomTarget::OthersBuffered);
}

// Shows the companion's class beside its health bar.
void ForestGenerator::ShowType(const std::string& petItemType, Ref<Node> go) {
    static const Dict<std::string, std::string> badges = {
        {"Archer", "ArcherType"},        {"Assassin", "AssassinType"}, {"Fighter", "FighterType"},
        {"Tanker", "TankerType"},        {"Mage", "MageType"},         {"SupportBuff", "SupportType"},
        {"SupportDeBuff", "SupportType"}};
    auto companion = go ? go->Get<Pet_ControlEvent>() : Ref<Pet_ControlEvent>();
    if (!companion || !companion->petType || !badges.Contains(petItemType)) return;
    companion->petType->Get<Image>()->sprite = Sprites::Find(badges[petItemType]);
    companion->petType->SetActive(true);
    ScaleSetting(go, companion->petType);
}

// Some companions are larger or smaller than others, and so are their bars.
void ForestGenerator::ScaleSetting(Ref<Node> go, Ref<Node> badge) {
    static const Dict<std::string, float> sizes = {{"Nerissa", .8f}, {"LadyMarian", .8f}, {"Kitsune", 1.3f}};
    float size = sizes.Get(go->Get<Pet_ControlEvent>()->OriginalName, 1);
    Ref<Node> bar = badge->Parent();
    bar->SetLocalScale(bar->LocalScale() * size);
}

// --- Summoned by a skill: where its shot has come down

static void SummonCompanion(EnemyBullet& shot, const std::string& name) {
    auto damage = shot.node->Get<PetDamage>();
    auto summoner = damage ? damage->Companion() : Ref<Pet_ControlEvent>();
    if (!summoner || !Here::IsMine(*summoner)) return;  // the owner's game summons it for all players
    float ahead = shot.distance > 0 ? 3 : -3;
    Vec3 at{shot.baseOnDistanceValue + ahead, summoner->node->Position().y, shot.node->Position().z + .01f};
    constexpr bool ownedByRoom = false;
    Ref<Node> root =
        Here::Make(CompanionTemplateName(name), PetRecord::SummonedCompanionValues(name, *summoner), ownedByRoom, at);
    if (!root) return LogError("The companion " + name + " could not be summoned.");
    if (summoner->player) root->Get<Pet_ControlEvent>()->Follow(*summoner->player);
    if (auto& stage = GeneratorParent::forestGenerator) stage->ShowType(summoner->petTypeName, root);
}
static const bool summonRegistered = [] {
    EnemyBullet::summon = SummonCompanion;
    return true;
}();

// --- The cut scene before a skill: the companion's picture, then its background for a moment

Task ForestGenerator::DestroyObj(Ref<SkeletonAnimation> anim, std::string animName, float cutsceneDelay) {
    co_await Seconds(anim->Duration(animName));
    if (!anim) co_return;
    Ref<Node> scene = anim->node->Parent();
    anim->node->SetActive(false);
    if (scene->ChildCount() > 1) scene->Child(1)->SetActive(true);
    co_await Seconds(cutsceneDelay);
    if (scene) scene->Destroy();
}
// Does nothing, because nothing is shown after a hit's spark.
Task ForestGenerator::CompleteHitAnimation(Ref<Node> hitter, Ref<Node> enemy, std::string animName,
                                           Ref<Node> hitEffect) {
    co_return;
}
