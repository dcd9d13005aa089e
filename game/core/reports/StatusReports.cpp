#include "game/core/reports/StatusReports.h"

#include "game/core/state/Account.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

FIELDS(LoadingDatabase, SingletonParent, isLoadingDone)

Task PlayerUpdateData::UpdatePlayerInformation(std::string colname) {
    const char* value = colname == "PlayerGold"    ? "1"
                        : colname == "PlayerGem"   ? "2"
                        : colname == "PlayerLevel" ? "3"
                                                   : "";
    co_await WWWUtility::Post("UpdatePlayerData/renew_UpdatePlayerInformation",
                              {{"uuid", userUniqueID}, {"charinfo", std::to_string(Gender())}, {"value", value}},
                              [](const std::string& answer) {
                                  JSONNode node;
                                  if (JSON::Parse(answer, "updatePlayerInfo", node) != 0) return;
                                  if (auto database = LoadingDatabase::Instance()) database->DatabaseDoneLoading();
                              });
}

Task SavePlayerStat::UpdatePlayerStatusOffline() {
    if (userUniqueID.empty()) co_return;  // nobody has signed in
    co_await WWWUtility::Post("UpdatePlayerStatus/renew_UpdatePlayerStatusOffline",
                              {{"uuid", userUniqueID}, {"chargen", std::to_string(CharacterPlayer)}});
}
