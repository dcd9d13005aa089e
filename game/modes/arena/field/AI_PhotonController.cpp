#include "game/modes/arena/field/AI_PhotonController.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/hits/Hits.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/multiplayer/RemoteCopies.h"

FIELDS(AI_PhotonController, Base_PhotonMovement)
OWNER_CALLS(AI_PhotonController, AiInstantiateSkillEffect, AiInstantiateHitEffect, AiInstantiateDamageText, UpdateHpBar,
            Player_RDamage, AI_RDamage, Pet_RDamage)

void AI_PhotonController::OnCreated() {
    fighter = node->GetInChildren<AIControlEvent_Arena>(true);
    view = node->Get<NetworkView>();
    if (view && !view->observed.Contains(this)) view->observed.Add(this);
}

// Only changes are sent. So if the same motion begins again, an empty name is sent first.
std::string AI_PhotonController::NextMotionToSend() {
    std::string motion = fighter->player->AnimationName();
    auto* figure = fighter->player->State();
    auto* track = figure ? figure->Current(0) : nullptr;
    const bool hasRestarted = track && !track->loop && track->time < lastPlaybackTime && motion == sentMotion;
    lastPlaybackTime = track ? track->time : 0;
    sentMotion = motion;
    return hasRestarted ? "" : motion;
}

void AI_PhotonController::WriteStream(Values& values) {
    enum { Alive = 1, Fallen };
    constexpr int computerPlayer = 2;
    SkeletonAnimation& figure = *fighter->player;
    streamDatas = {{StreamType::AnimationName, NextMotionToSend()},
                   {StreamType::FlipX, figure.flipX},
                   {StreamType::State, int(fighter->Hp() < 1 ? Fallen : Alive)},
                   {StreamType::PlayerMod, computerPlayer},
                   {StreamType::Team, fighter->side}};
    Base_PhotonMovement::WriteStream(values);
}

void AI_PhotonController::CustomTick(const StreamData& item) {
    SkeletonAnimation& figure = *fighter->player;
    if (item.m_type == StreamType::AnimationName) {
        std::string motion = ConvertExactly<std::string>(item.m_data);
        const bool loops = motion.find("Idle") != motion.npos || motion.find("Running") != motion.npos;
        if (mustRestartNextMotion) figure.SetAnimationName("");
        mustRestartNextMotion = motion.empty();  // see `NextMotionToSend`
        if (!figure.IsPlaying(motion)) RemoteCopies::Play(figure, motion, {.loop = loops, .restartIfOver = true});
    }
    if (item.m_type == StreamType::FlipX) figure.flipX = ConvertExactly<bool>(item.m_data);
}

void AI_PhotonController::AiInstantiateSkillEffect(std::string skillName, int) {
    fighter->InstantiateSkillEffect(skillName);
}
void AI_PhotonController::AiInstantiateHitEffect(std::string skillName, int) {
    fighter->InstantiateHitEffect(skillName);
}
void AI_PhotonController::AiInstantiateDamageText(int, std::string DamageTypeName, double takeDamage) {
    fighter->ShowDamageText(DamageTypeName, takeDamage);
}
void AI_PhotonController::UpdateHpBar(int, float fillamount) { fighter->HpSliderChange(fillamount); }
void AI_PhotonController::Player_RDamage(double returnDamage, int Id) { Hits::Returned(Id, returnDamage); }
