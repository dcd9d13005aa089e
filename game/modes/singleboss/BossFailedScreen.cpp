// The panel after the whole team has fallen. It leads back to the village by itself.
#include "engine/ui/Graphics.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr const char* defeat = "Boss_FailBGM";

class BossFailedScreen : public ActiveScreen {
public:
    Ref<Node> PlayerInfoContainer;
    Ref<Image> face;
    Ref<Text> nameText, levelText;

    void Show() override {
        if (auto hud = UIScreenManager::Instance()->GetActiveScreen("ForestHUDPanel")) hud->node->SetActive(false);
        ActiveScreen::Show();
        StartTask(SetPlayerInfoPanel());
        SoundManager::StopBGM();
        SoundManager::PlayBGM(defeat);
    }
    bool IgnoresBackKey() const override { return true; }

private:
    Task SetPlayerInfoPanel() {
        co_await RealSeconds(2.5);
        face->sprite = Outfit::Own().Portrait();
        nameText->text = FinalUsername;
        levelText->text = std::to_string(PlayerLevel);
        PlayerInfoContainer->SetActive(true);
        co_await RealSeconds(5);
        LeaveStage::Now();
    }
};
FIELDS(BossFailedScreen, ActiveScreen, PlayerInfoContainer, face, nameText, levelText)
