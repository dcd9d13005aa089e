#include "game/modes/mine/Gathering.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"

using namespace GameInformation;

FIELDS(Gathering, Component, ore)
OWNER_CALLS(Gathering, GainKeyPackage, MineLevelUpAnimation)

void Gathering::OnCreated() {
    Begin(*this);
    body = node->GetInChildren<PlayerControllerLobby>(true);
}

void Gathering::State(Exchange& sync) {
    if (SceneName != "Mine") return;
    auto unused = [](auto&&) {};  // reads what only older games need
    sync(isPlaying);
    sync(fAmount);
    sync(item);
    sync(m_bPhotonView);
    sync(Character_Location == "Jungle", unused);
    sync(FinalUsername, unused);
    sync(body->mining.Running(), unused);
    sync(PlayerControllerLobby::g_bStopProceeding, unused);
    constexpr float ground = -2.701486f;
    sync(Vec3{0, ground, 0}, unused);
    sync(Mine2xSpeedOn() ? 2 : 1, [this](int itsSpeed) { speed = std::clamp(itsSpeed, 1, 2); });
}

void Gathering::ShowOre() {
    constexpr Vec2 ahead{1.75f, .4f};
    const bool isDigging = body->player && body->player->IsPlaying("[Cave] mining");
    ore->SetActive(isDigging);
    if (!isDigging) return;
    const bool looksToTheRight = body->player->flipX;
    ore->SetLocalPosition({looksToTheRight ? ahead.x : -ahead.x, ahead.y, 0});
}

// Shows the work of another player's character: at each stroke of the tool there is a sound and an effect.
void Gathering::OnFrame() {
    ShowOre();
    if (Mine() || SceneName != "Mine" || !body->player) return;
    SkeletonAnimation& figure = *body->player;
    const bool jungle = figure.IsPlaying("[Jungle] farming"), isWorking = jungle || figure.IsPlaying("[Cave] mining");
    figure.timeScale = isWorking ? float(speed) : 1;
    if (!isWorking) {
        secondsUntilToolStroke = -1;
        return;
    }
    const bool isFirstStroke = secondsUntilToolStroke < 0;  // it comes in the middle of the motion
    if (isFirstStroke) secondsUntilToolStroke = jungle ? .25f : .4f;
    secondsUntilToolStroke -= Time::delta * float(speed);
    if (secondsUntilToolStroke > 0) return;
    secondsUntilToolStroke = figure.Duration(figure.AnimationName());
    body->ShowMiningStroke(jungle, float(speed));
}

void Gathering::GainKeyPackage(int) {
    Vec3 at = node->Position();
    HitEffectsTimer::Show("KeyDrop", "animation3", {at.x, 4.5f, at.z});
}
void Gathering::MineLevelUpAnimation(int) {
    HitEffectsTimer::Show("MiningLevelup", "animation", node->Position() + Vec3{0, 7.38f, 0});
}
