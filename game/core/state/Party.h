// The party and trade.
#pragma once
#include <array>
#include <cstdint>

#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/core/runtime/Endings.h"

namespace GameInformation {

enum class E_PARTYMASTER { E_NONE, E_MASTER, E_NORMAL };

inline std::string partyID;  // the party's id
inline std::string& PartyID = partyID;
inline std::string partyMasterName;           // the leader's character name
inline List<std::string> partyMembersName;    // the members' character names, in party slot order
inline List<std::string> partyMembersGender;  // the members' genders as text ("0" male, "1" female), same order
inline List<std::string> partyMembersHP;      // the members' hit points as decimal text, same order
inline List<std::string> partyMembersMP;      // the members' mana points as decimal text, same order
inline List<std::string> partyMembersLevel;   // the members' levels as decimal text, same order
inline List<int> partyMembersID;              // the members' player ids, same order
inline List<int> partyViewID;                 // the members' room view ids, same order
inline List<int> partyMembersActID;           // the members' room actor numbers
inline List<std::string> partyMyNumberCheck;  // party markers carried into the world map
void ClearPartyMembers();                     // those lists
inline bool partyTransData = false;           // set when the party returns to the hub
inline List<std::string>
    partyWorldMapMembersCurrentStage;  // the stage each party member is in on the world map, one entry per slot
inline int PartyTotalPlayerAfterFinishStage = 0;  // the number of party players still present when a stage was finished
inline List<float> PartyBonusExperience;          // experience bonus factor by party size (the number above)

inline int playerViewID =
    0;  // the room view id of the local player's character, set when that character starts in a room
inline std::string currentRoom;      // the name of the room the player is in or is joining
inline std::string currentBossRoom;  // the boss-raid or battle-tower room the player is in or is to rejoin; a single
                                     // boss has who is in it: "Marigold:...+Hazelnut:..."
inline List<std::string>
    otherPlayerListing;  // the open trade stalls (listings) of other players in the current channel
inline List<std::string> otherPlayerListingName;  // the owners' names of those stalls, same order
inline List<std::string> blockedPlayersList;      // names of blocked players
inline List<std::string> friendPlayersList;       // names of friends

inline bool Trading = false;          // a trade with another player is open
inline int TradeIDNord = 0;           // the trade's id ("tradeId" of the event server's trade-room message)
inline std::string TraderTargetName;  // the name of the player who is asked to trade ("target")
inline std::string TradeInviteName;   // the name of the player who asked for the trade ("invite")
inline int InviteGender = 0;          // the inviting player's gender ("inviteGender")
inline int otherTraderGender = 0;     // the asked player's gender
inline bool OnClickTrade = false;     // the local player has asked another player to trade and waits for the answer
inline int TradeMarketCount =
    0;  // how many items the player has listed on the market ("AddCount" of the market answers)

constexpr int PARTY_MEMBER_MAX = 4;
inline E_PARTYMASTER ePartyMaster = E_PARTYMASTER::E_NONE;
inline List<int> partyStageAvail;
inline Ref<NetworkView> myPhotonView;                  // of the own character in a room
inline std::map<int, Ref<Node>> PlayerGameObjectList;  // characters in the room, by their owner

inline int MyPartyIndex = 0;

inline const bool partyEnds =
    EndsWithCharacter(partyID, partyMasterName, partyMembersName, partyMembersGender, partyMembersHP, partyMembersMP,
                      partyMembersLevel, partyMembersID, partyViewID, partyMembersActID, partyMyNumberCheck,
                      ePartyMaster, MyPartyIndex, blockedPlayersList, friendPlayersList);
inline const bool tradeEnds =
    EndsWithCharacter(Trading, TradeIDNord, TraderTargetName, TradeInviteName, OnClickTrade, TradeMarketCount);

}  // namespace GameInformation
