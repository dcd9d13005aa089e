#include "game/core/state/Properties.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

static Props OwnProperties() {
    const bool isAloneInParty = PartyLink::memberCount && PartyLink::memberCount() == 1;
    Props props = {
        {"Gender", Gender()},
        {"PlayerID", UserIDRandNumber},
        {"PlayerLevel", PlayerLevel},
        {"PlayerName", FinalUsername},
        {"GuildName", GuildNames},
        {"IsNewbie", AmINewbie},
        {"GuildID", GuildID},
        {"ServerName", currentServerName},
        {"Rank", powerRank},
        {"PartyID", isAloneInParty ? "" : partyID},  // without an id, others can invite him
        {"PartyNoApply", PlayerSaveData::playerSaveData.PartyNoApply},
        {"ViewID", myPhotonView ? myPhotonView->id : 0},
        {"TeamState", int(BossteamState)},  // these two tell others about the player's raid team
        {"BossTeamString", BossTeamString},
        {"MaxMP", MaxMp},
        {"MaxHP", MaxHp},
        {"Def", Defense + Defense * double(PetAdditionalDefToPlayer)},
    };
    // In the mine, this is the tool in the character's hand.
    if (SceneName == "Mine") props.push_back({"PlayerSword", SwordAtlasName()});
    return props;
}

void GameInfoProperties::SetProperties(const std::function<void()>& function, bool) {
    playerProps = OwnProperties();
    // In the arena, "ArenaData" marks the players who fight, so it is kept.
    const bool isInArena = SceneName == ArenaStaticData::Arena_Field_Scense;
    if (auto* fighter = FindProp(RoomClient::Game().Local().props, "ArenaData"); fighter && isInArena)
        playerProps.push_back({"ArenaData", *fighter});
    if (function) function();
    RoomClient::Game().Local().props = {};  // otherwise those that aren't in the list would stay
    RoomClient::Game().SetLocalProps(playerProps);
}
