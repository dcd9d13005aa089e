#include "game/net/InfoAndStats.h"

#include "game/core/state/Account.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

Task RequestCharacterInfoAndStats(std::function<void(const JSONNode& answer)> read) {
    int tag = CEncryption::createEncode(UserIDRandNumber + CharacterPlayer);
    co_await WWWUtility::PostQueued("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats",
                                    {{"uuid", userUniqueID},
                                     {"encodeClient", std::to_string(tag)},
                                     {"idnum", std::to_string(UserIDRandNumber)},
                                     {"chargen", std::to_string(CharacterPlayer)}},
                                    [read = std::move(read)](const std::string& answer) {
                                        read(WWWUtility::Open(answer, "Character_InfoAndStats"));
                                    });
}
