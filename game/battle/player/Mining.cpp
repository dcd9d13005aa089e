// In the mine and the jungle the own character gathers whenever it stands still.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Speed.h"

using namespace GameInformation;

static bool Jungle() { return Character_Location == "Jungle"; }

static void MineMove(PlayerControllerLobby& who) {
    constexpr const char* idle = "[Jungle] Idle";
    auto stick = UGUIjoystick::Get();
    if (!stick) return;
    if (who.Walk(Jungle() ? "[Jungle] Walking" : "[Cave] Walking")) return;
    bool isStickFree = stick->Look(UGUIjoystick::EDirection::None);
    if (isStickFree && isMining && !PlayerControllerLobby::g_bStopProceeding) {
        if (!who.mining.Running()) who.mining = who.StartTask(who.MiningAnim(Jungle()));
    } else if (!who.mining.Running())
        who.PlayerAnim(idle);
}
static const bool here = [] {
    PlayerControllerLobby::moveInMine = MineMove;
    return true;
}();

// One stroke; its sound and effect come when the tool hits the ground.
Task PlayerControllerLobby::MiningAnim(bool Jungle) {
    std::string motion = Jungle ? "[Jungle] farming" : "[Cave] mining";
    float speed = Mine2xSpeedOn() ? 2.f : 1.f;
    float secondsToGround = Jungle ? .25f : .4f;
    PlayerAnim(motion, speed);
    co_await Seconds(secondsToGround / speed);
    if (g_bStopProceeding || !player->IsPlaying(motion)) co_return;
    ShowMiningStroke(Jungle, speed);
    co_await Seconds(std::max(player->Duration(motion) - secondsToGround, .1f) / speed);
}

void PlayerControllerLobby::ShowMiningStroke(bool Jungle, float speed) {
    SoundManager::PlaySFX(Jungle ? "ForestMining" : "Mining");
    constexpr float ahead = 2.5f, ground = -2.701486f;
    Vec3 at = node->Parent()->Position();
    if (onMined) onMined(*this, {at.x + (player->flipX ? ahead : -ahead), ground, at.z}, speed);
}
