#include "engine/device/Device.h"
#include "engine/ui/Graphics.h"
#include "game/core/Settings.h"
#include "game/ui/ActiveScreen.h"

struct LeaderboardDetailsScreen : ActiveScreen {
    Ref<Text> phpText, pointsText;
    void InitializeData(std::string php, std::string points) {
        phpText->text = php;
        pointsText->text = points;
    }
    void OnInfoButtonClick() { Device::OpenUrl(GameSettings::Get("ranking.page")); }
};
FIELDS(LeaderboardDetailsScreen, ActiveScreen, phpText, pointsText)
CALLS(LeaderboardDetailsScreen, InitializeData, OnInfoButtonClick)
