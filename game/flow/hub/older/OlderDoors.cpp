// Older ways to open panels, which ask the server first.
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/flow/DatabaseChecker.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/older/Connection.h"
#include "game/net/OlderRequest.h"
#include "game/ui/PanelEntrances.h"

using namespace GameInformation;

static void EnterGuild(const std::string& answer) {
    constexpr int membership = 2, name = 3, position = 4;
    if (answer == "0" || answer == "2") return NetworkChecker::ErrorOnServer();
    auto fields = Split(answer, ',');
    bool isMember = fields[membership] == "1";
    if (!isMember && !fields[membership].empty() && fields[membership] != "0") return;
    GuildNames = isMember ? fields[name] : "";
    if (isMember) GuildPoition = ParseInt(fields[position]);
    if (!isMember)
        for (const char* what : {"AttendanceButton", "First attendance"})
            Settings::SetInt(std::to_string(CharacterPlayer) + what, 0);
    PanelEntrances::Press(isMember ? "GuildPanel" : "NoGuildPanel");
}
Task LobbyHUDScreen::GuildCheck() {
    if (!DatabaseChecker::HasStoppedConnecting())
        co_await OlderRequest::Post("InsertNewData/LoadPlayerCharacterStatus", {}, EnterGuild);
}

Task LobbyHUDScreen::BossData() {
    return OlderRequest::Post("BossRaid/BossRaidBestInfo", {{"bossValue", "0"}}, [](const std::string& best) {
        if (Split(best, ',').Count() >= 3) PanelEntrances::Press("BossRaidInfoPanel");
    });
}
