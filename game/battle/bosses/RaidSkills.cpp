// What the skills of the raids' bosses do to the player whom they hit: some throw him down, some take a share of his
// health instead of the usual damage, one kills.
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/bosses/EnemyControlEvent_BossRaid.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

namespace {
struct SkillEffect {
    std::string_view boss, motion;  // no motion: all motions of this boss
    bool knocksDown = false;
    // `share`: the part of the player's full health that a hit takes. `healthShareAfterBurst`: replaces `share` once
    // the skill's shot has burst.
    float share = 0, healthShareAfterBurst = 0;
    bool kills = false;
};
constexpr SkillEffect effects[] = {{"Dark knight", "AOE", false, .05f},
                                   {"Dark knight", "Skill", true, .3f},
                                   {"Demon", "AOE", true},
                                   {"Demon", "Skill", true},
                                   {"Dragon", "AOE", true, .3f},
                                   {"Dragon", "Skill", false, .3f},
                                   {"Dragon", "Skill2", true, .3f},
                                   {"Dragon", "Roar", false, .3f},
                                   {"Golem", "AOE", true},
                                   {"Golem", "Skill", true},
                                   {"Golem", "Skill2", false, 0, 0, true},
                                   {"Lich", "AOE", false, .05f},
                                   {"Lich", "Skill", false, .01f, .03f},
                                   {"Valkyrie", "", false, .03f}};
}  // namespace

// Works only in raids without fights between players: elsewhere other players could strike him while he lies there.
static void KnockDown(PlayerControlEvent& who) {
    if (bossRaidPVPType != pvpType::Impossible) return;
    constexpr bool repeats = false;
    constexpr float speed = 1, lies = 3;
    who.controller->SkeletonChange("[Battle] Hit 4 Down", repeats, speed);
    who.controller->isDown = true;
    who.StartTask(who.StandUp(lies));
    MemoryPool_Sound::Instance()->NewItem(std::to_string(CharacterPlayer) + "_Damage");
}

static void TakeHealthShare(PlayerControlEvent& who, double share) {
    constexpr bool isCritical = false;
    who.showDamage = false;  // the hit takes and shows nothing else
    double damage = MaxHp * share;
    CurHp -= damage;
    who.InstantiateDamageText(damage, isCritical);
    Here::SendCall(who, "PlayerInstantiateDamageText", {who.m_photonview->id, "TakeDamage", damage});
}

static void ApplySkillEffects(PlayerControlEvent& who, EnemyControlEvent& monster, const std::string& motion) {
    auto* boss = dynamic_cast<EnemyControlEvent_BossRaid*>(&monster);
    if (!boss) return;
    for (auto& effect : effects) {
        if (effect.boss != monster.node->name || (!effect.motion.empty() && effect.motion != motion)) continue;
        if (effect.knocksDown) KnockDown(who);
        if (effect.share > 0) {
            bool isByBurst = boss->lastShotHasBurst && effect.healthShareAfterBurst > 0;
            TakeHealthShare(who, isByBurst ? effect.healthShareAfterBurst : effect.share);
        }
        if (effect.kills) {
            CurHp -= MaxHp;
            who.overDamage = true;  // this is shown instead of a number
        }
        return;
    }
}
static const bool here = [] {
    PlayerControlEvent::onBossHit = ApplySkillEffects;
    return true;
}();
