// Texts that players in a village send each other.
#include <gtest/gtest.h>

#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/multiplayer/older/RoomParty.h"

using namespace GameInformation;

TEST(RoomParty, AMemberKnowsAllOthersAndItsOwnPlace) {
    std::string before = std::exchange(FinalUsername, "Bramble");
    RoomParty::Read("Marigold,7,1,3,126,37,99,0@Bramble,8,0,1,90,20,98,1@Fern,9,0,2,80,30,97,2");
    EXPECT_EQ(partyMasterName, "Marigold");
    EXPECT_EQ(MyPartyIndex, 1);
    std::string told = RoomParty::Text();
    EXPECT_EQ(told.substr(told.find('@')), "@Marigold,7,1,3,126,37,99,1@Fern,9,0,2,80,30,97,2");
    EXPECT_EQ(RoomParty::NextLeaderName(), "") << "a member hands nothing over";
    ePartyMaster = E_PARTYMASTER::E_MASTER;
    EXPECT_EQ(RoomParty::NextLeaderName(), "Marigold");
    RoomParty::ReleaseParty("Nobody");
    RoomParty::ReleaseParty("Marigold");
    EXPECT_EQ(partyMembers[0].name, "Fern");
    RoomParty::ReleaseParty("Fern");
    EXPECT_EQ(ePartyMaster, E_PARTYMASTER::E_NONE);
    FinalUsername = before;
}
