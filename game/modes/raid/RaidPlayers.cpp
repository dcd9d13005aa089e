#include "game/modes/raid/RaidPlayers.h"

#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Account.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/modes/raid/RaidControls.h"
#include "game/multiplayer/RemoteCopies.h"

using namespace GameInformation;

FIELDS(PhotonNetworkMovement_BossRaid, PhotonNetworkMovement_Forest, serverAndGuildText, rankAndNameText, hpBarImage)
PEER_CALLS(PhotonNetworkMovement_BossRaid, PlayerTakeDamage)
FIELDS(PhotonNetworkMovement_BattleTower, PhotonNetworkMovement_Forest)

int PvpSide(int actor, int guildId) {
    if (bossRaidPVPType == pvpType::Impossible) return 0;
    const bool standsWithGuild = bossRaidPVPType == pvpType::ExcludeGuild && guildId != 0;
    return standsWithGuild ? guildId + 1 : -actor;  // never the same for a guild and a single player
}

void RaidPlayer::State(Exchange& sync) {
    sync(node->LocalPosition(), [this](Vec3 at) {
        at.z = at.y;  // a character lower on the screen is drawn in front
        way.To(at);
    });
    sync(character->flipX);
    int id = UserIDRandNumber;
    double hp = CurHp;
    float mp = CurMp;
    sync(id);
    sync(hp);
    sync(mp);
    if (sync.IsReading()) Health(hp);
    Move(sync, RemoteCopies::TileNameOf(*node));
    SyncOwner(sync);
}

// --- The raid

void PhotonNetworkMovement_BossRaid::Health(double hp) {
    RaidPlayer::Health(hp);
    if (hpBarImage && maxhp > 0) hpBarImage->fillAmount = float(Clamp(hp / maxhp, 0., 1.));
}

void PhotonNetworkMovement_BossRaid::OnFirstFrame() {
    if (serverAndGuildText) serverAndGuildText->node->Parent()->SetActive(!Mine());
    PhotonNetworkMovement_Forest::OnFirstFrame();
    if (Mine()) return;
    PlayerLocalScale(node->LocalScale(), view->id);  // a reused figure may still be mirrored
    if (auto* owner = view->client->FindPlayer(view->owner); owner && m_PlayerController)
        m_PlayerController->side = PvpSide(owner->actor, GetPropAs<int>(owner->props, "GuildID"));
    SetStatus();
    for (auto& outfit : bossRaidOtherPlayerEquipmentData)
        if (outfit.viewID == view->id) return PlayerSetEquipment(outfit.equipmentStr, outfit.gender, outfit.viewID);
}

void PhotonNetworkMovement_BossRaid::SetStatus() {
    auto* owner = view->client->FindPlayer(view->owner);
    if (!owner || !serverAndGuildText) return;
    maxhp = GetPropAs<double>(owner->props, "MaxHP");
    int rank = GetPropAs<int>(owner->props, "Rank");
    auto textProperty = [owner](const char* key) {
        return EscapeTags(ToCleanSingleLine(GetPropAs<std::string>(owner->props, key)));
    };
    std::string guild = textProperty("GuildName");
    static constexpr const char* colours[] = {"white", "#FF0000", "#FF9100", "#FFF100"};
    const bool isAmongBestThree = rank >= 1 && rank <= 3;
    serverAndGuildText->text = Format("<color=#FF04CF>{0}</color>", textProperty("ServerName"));
    if (!guild.empty()) serverAndGuildText->text += Format(" <color=#2ABF12>{0}</color>", guild);
    rankAndNameText->text =
        Format("<color={0}>{1}</color> <color=white>{2}</color>", colours[isAmongBestThree ? rank : 0],
               RemoteCopies::RankText(rank), EscapeTags(owner->name));
}

// A falling figure may be mirrored, but its plate must stay readable.
void PhotonNetworkMovement_BossRaid::PlayerLocalScale(Vec3 localScale, int Id) {
    PhotonNetworkMovement_Forest::PlayerLocalScale(localScale, Id);
    if (!serverAndGuildText) return;
    Ref<Node> plate = serverAndGuildText->node->Parent();
    Vec3 scale = plate->LocalScale();
    plate->SetLocalScale({std::copysign(scale.x, node->LocalScale().x), scale.y, scale.z});
}

void PhotonNetworkMovement_BossRaid::PlayerTakeDamage(double totalDamage, bool isHitFront, std::string enemy,
                                                      bool fallDown, bool isCrit) {
    if (m_PlayerControlEvent) m_PlayerControlEvent->TakeRivalDamage(totalDamage, isHitFront, enemy, fallDown, isCrit);
}

// Sends the outfit to the players in the same room, and through the event server to all others in the raid.
void PhotonNetworkMovement_BossRaid::Announce(const std::string& dress) {
    PhotonNetworkMovement_Forest::Announce(dress);
    JsonValue message;
    message["equipment"] = dress;
    message["gender"] = CharacterPlayer;
    message["viewID"] = view ? view->id : 0;
    EventClient::Game().Emit("BOSSRAID_PlayerSetEquipment", message.Text());
}
static const bool applyEquipmentRegistered = [] {
    ControllerScreen_BossRaid::applyEquipment = [](const BossRaidPlayerEquipmentData& outfit) {
        auto found = RoomClient::Game().FindView(outfit.viewID);
        auto player =
            found ? found->node->Get<PhotonNetworkMovement_BossRaid>() : Ref<PhotonNetworkMovement_BossRaid>();
        if (player) player->PlayerSetEquipment(outfit.equipmentStr, outfit.gender, outfit.viewID);
    };
    return true;
}();

// --- The tower

void PhotonNetworkMovement_BattleTower::State(Exchange& sync) {
    RaidPlayer::State(sync);
    auto stage = GeneratorParent::forestGenerator;
    auto buttons = stage && stage->panelController ? stage->panelController->Get<ControllerScreen_BossRaid>()
                                                   : Ref<ControllerScreen_BossRaid>();
    int skill = buttons ? buttons->curUsedSkillIndex : -1;
    sync(skill);
    if (sync.IsReading() && m_PlayerController) m_PlayerController->curUsedSkillIndex = skill;
}
