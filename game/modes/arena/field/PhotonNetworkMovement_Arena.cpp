#include "game/modes/arena/field/PhotonNetworkMovement_Arena.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/core/figure/SkeletonNames.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/multiplayer/RemoteCopies.h"

using namespace GameInformation;

FIELDS(PhotonNetworkMovement_Arena, PhotonNetworkMovement_Forest, hpBarImage, nameText)
OWNER_CALLS(PhotonNetworkMovement_Arena, HpFillAmount, Player_RDamage, AI_RDamage, Pet_RDamage, WaitForPlayerDone)

void PhotonNetworkMovement_Arena::OnFirstFrame() {
    if (nameText) nameText->node->Parent()->SetActive(!Mine());
    PhotonNetworkMovement_Forest::OnFirstFrame();
    if (nameText) nameText->text = playerName;
}

void PhotonNetworkMovement_Arena::OnDestroyed() {
    if (!outfit.shirt.empty()) Outfit::Remember(playerName, outfit);  // the results also show who has left
}

// --- What is sent with each update

void PhotonNetworkMovement_Arena::State(Exchange& sync) {
    // `sync(value)` sends the value in the game whose character it is, and reads it in all others.
    if (!m_PlayerController) return;
    PlayerController& fighter = *m_PlayerController;
    enum { Alive = 1, Fallen };
    constexpr int player = 1;
    sync(character->flipX);
    sync(CurHp, [this](double hp) { Health(hp); });
    std::string upper = SkinMerge::CostumPart1, lower = SkinMerge::CostumPart2;
    sync(upper);
    sync(lower);
    sync(fighter.LayerName);
    SyncOwner(sync);
    sync(fighter.skill);
    // `hasFallen`, `state` and `kind` belong to the message, but games that read it do nothing with them.
    bool hasFallen = fighter.Hp() < 1;
    int state = hasFallen ? Fallen : Alive, kind = player;
    sync(hasFallen);
    sync(fighter.side);
    sync(state);
    sync(kind);
    if (sync.IsReading())
        TakeCostume(upper, lower);
    else
        SendHealthBar();
}

// Other games show this in the bar over the character. This one takes the health that comes with the state.
void PhotonNetworkMovement_Arena::SendHealthBar() {
    const float fill = float(CurHp / std::max(MaxHp, 1.));
    if (fill == std::exchange(sentHealthBar, fill)) return;
    view->client->RemoveBufferedCalls(view->id, "HpFillAmount");  // who comes back needs only the last one
    Here::SendCall(*this, "HpFillAmount", {view->id, fill}, RoomTarget::OthersBuffered);
}

void PhotonNetworkMovement_Arena::TakeCostume(const std::string& upper, const std::string& lower) {
    if (upper == upperCostume && lower == lowerCostume) return;
    upperCostume = upper;
    lowerCostume = lower;
    if (!equipment.empty()) PlayerSetEquipment(equipment, gender, 0);
}

void PhotonNetworkMovement_Arena::Health(double hp) {
    PhotonNetworkMovement_Forest::Health(hp);
    double most = m_PlayerController->Data().MaxHp;
    if (most > 0) HpFillAmount(0, float(hp / most));
}
void PhotonNetworkMovement_Arena::HpFillAmount(int, float hpFillAmount) {
    if (hpBarImage && !Mine()) hpBarImage->SetFillAmount(Clamp01(hpFillAmount));
}

void PhotonNetworkMovement_Arena::OnFrame() {
    PhotonNetworkMovement_Forest::OnFrame();
    if (Mine()) return SendMotion();
    if (!nameText) return;
    Ref<Node> plate = nameText->node->Parent();
    Vec3 scale = plate->LocalScale();
    plate->SetLocalScale(
        // A falling figure may be mirrored, but its plate must stay readable.
        {std::copysign(scale.x, node->LocalScale().x), scale.y, scale.z});
}

// Sends each new motion, also if it has the name of the last one, as two equal blows do.
void PhotonNetworkMovement_Arena::SendMotion() {
    auto* figure = character->State();
    auto* track = figure ? figure->Current(0) : nullptr;
    if (!track) return;
    std::string motion = character->AnimationName();
    const bool hasRestarted = !track->loop && track->time < lastPlaybackTime;
    lastPlaybackTime = track->time;
    if (sentMotion == motion && !hasRestarted) return;
    sentMotion = motion;
    // These motions are kept for players who come later.
    const bool stays = track->loop || motion.find("Dying") != motion.npos || motion.find("Revive") != motion.npos;
    Here::SendCall(*this, "PlayerAnim",
                   {track->loop, motion, figure->timeScale, SkeletonNames::GetSkeletonString(SkeletonNames::All),
                    CharacterPlayer, view->id},
                   stays ? RoomTarget::OthersBuffered : RoomTarget::Others);
}

// --- The outfit: the names of eight parts are announced, those of the costume are sent with `State`

void PhotonNetworkMovement_Arena::Announce(const std::string& dress) {
    constexpr int sentNames = 8;  // the wings and what follows them are not sent
    std::string text;
    auto names = Split(dress, ',');
    for (int i = 0; i < std::min(sentNames, names.Count()); i++) text += (i ? "," : "") + names[i];
    PhotonNetworkMovement_Forest::Announce(text);
}
void PhotonNetworkMovement_Arena::PlayerSetEquipment(std::string Params, int itsGender, int Id) {
    equipment = Params;
    gender = itsGender;
    // The wings and the light around them are not sent. They are known if the players have met in the village.
    Outfit met = Outfit::Of(playerName).value_or(Outfit());
    std::string costume;
    const std::string noTitle;  // the names have a fixed order
    if (!upperCostume.empty())
        costume = "," + met.back + "," + met.aura + "," + noTitle + "," + upperCostume + "," + lowerCostume;
    PhotonNetworkMovement_Forest::PlayerSetEquipment(Params + costume, itsGender, Id);
}

// --- Calls from the player's game

void PhotonNetworkMovement_Arena::Player_RDamage(double returnDamage, int Id) { Hits::Returned(Id, returnDamage); }
void PhotonNetworkMovement_Arena::WaitForPlayerDone() {
    auto* master = view->client->Master();
    if (onAllPlayersReady && (!master || master->actor == view->owner)) onAllPlayersReady();
}
