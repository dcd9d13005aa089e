// The party and trade.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

enum class E_PARTYMASTER { E_NONE, E_MASTER, E_NORMAL };

inline std::string partyID;  // "": the player is in no party
inline std::string& PartyID = partyID;
inline std::string partyMasterName;  // the leader's character name
inline bool IsPartyLeaderHere() {    // in the player's room
    return std::ranges::count(RoomClient::Game().Players(), partyMasterName, &RoomPlayer::name) > 0;
}

struct Member {
    std::string name;
    int id = 0, gender = 0, level = 0;  // id: the number of the player's account; gender: 0 male, 1 female
    bool isNewbie = false;
    double health = 0;  // the values from here to `actor` are known only while the member is in the player's room
    float mana = 0;
    int view = 0, actor = 0;
    int stage = -1;  // the member's stage, as an older server reports it; -1: unknown
};
inline List<Member> partyMembers;             // the party's other members
inline List<std::string> partyMyNumberCheck;  // all members' names; on an older server the first one leads
inline bool partyTransData = false;  // the party is back in the village, and its leader needs the player's data again
inline int PartyTotalPlayerAfterFinishStage = 0;  // the number of party players still present when a stage was finished
inline List<float> PartyBonusExperience;          // in percent, by PartyTotalPlayerAfterFinishStage

// the id of the NetworkView of the player's own character, set when that character appears in a room
inline int playerViewID = 0;
inline std::string currentRoom;  // the name of the room the player is in or is joining
// The room of the raid or tower that the player is in or returns to. In the fight against the boss Spirit Reaver it is
// named after the players: "Marigold+Hazelnut".
inline std::string currentBossRoom;
// the texts of the trade offers that other players in the current channel show
inline List<std::string> otherPlayerListing;
inline List<std::string> otherPlayerListingName;  // who made these offers, in the same order
inline List<std::string> blockedPlayersList;      // ids of blocked players; no code reads them, see IsBlocked
inline List<std::string> friendPlayersList;       // names of friends

inline bool Trading = false;          // a trade with another player is open
inline int TradeIDNord = 0;           // the trade's id ("tradeId" of the event server's trade-room message)
inline std::string TraderTargetName;  // the name of the player who is asked to trade ("target")
inline std::string TradeInviteName;   // the name of the player who asked for the trade ("invite")
inline int InviteGender = 0;          // the inviting player's gender ("inviteGender")
inline int otherTraderGender = 0;     // the asked player's gender
inline bool OnClickTrade = false;     // the local player has asked another player to trade and waits for the answer
// how many items the player has listed on the market ("AddCount" of the market answers)
inline int TradeMarketCount = 0;

inline E_PARTYMASTER ePartyMaster = E_PARTYMASTER::E_NONE;
inline Ref<NetworkView> myPhotonView;                  // network view of the player's character in the room
inline std::map<int, Ref<Node>> PlayerGameObjectList;  // the other players' characters in the room, by actor number

inline int MyPartyIndex = 0;

inline const bool partyResetRegistered =
    ResetOnCharacterChange(partyID, partyMasterName, partyMembers, partyMyNumberCheck, ePartyMaster, MyPartyIndex,
                           blockedPlayersList, friendPlayersList);
inline const bool tradeResetRegistered =
    ResetOnCharacterChange(Trading, TradeIDNord, TraderTargetName, TradeInviteName, OnClickTrade, TradeMarketCount);

}  // namespace GameInformation
