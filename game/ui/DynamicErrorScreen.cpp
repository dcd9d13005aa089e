#include "game/ui/DynamicErrorScreen.h"

#include "engine/core/Loop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DynamicErrorScreen, ActiveScreen, messageLabel, Game_Out)
CALLS(DynamicErrorScreen, OnOkayButtonClick)

Ref<DynamicErrorScreen> DynamicErrorScreen::ShowDynamicErrorScreen() {
    auto manager = UIScreenManager::Instance();
    auto shown = manager->Show("DynamicErrorPanel").As<DynamicErrorScreen>();
    return shown ? shown : manager->Open<DynamicErrorScreen>("DynamicErrorPanel");
}

Ref<DynamicErrorScreen> DynamicErrorScreen::Say(std::string_view message, std::function<void()> onOkay) {
    auto popup = ShowDynamicErrorScreen();
    if (!popup) {
        LogError("A message could not be shown: " + std::string(message));
        return {};
    }
    popup->InitializeMessage(message);
    if (onOkay) popup->onOkayButtonClick.push_back(std::move(onOkay));
    return popup;
}

void DynamicErrorScreen::Show() {
    CHANNEL_ALL_FULL = false;
    auto canvas = node->GetOrAdd<Canvas>();
    canvas->overrideSorting = true, canvas->order = 10;
    node->GetOrAdd<CanvasGroup>()->interactable = true;
    ActiveScreen::Show();
    for (auto& follow : onShown) follow(*this);
}

Ref<DynamicErrorScreen> DynamicErrorScreen::InitializeMessage(std::string_view message) {
    messageLabel->text = Localization::Localize(message);
    return this;
}
void DynamicErrorScreen::InitializeRichMessage(std::string_view message) {
    messageLabel->rich = true;
    InitializeMessage(message);
}
void DynamicErrorScreen::InitializeTradeMessage(std::string_view playerName, std::string_view message) {
    messageLabel->text = message.empty() ? "" : std::string(playerName) + " " + Localization::Localize(message);
}

Task DynamicErrorScreen::GameOutTime(float seconds) {
    co_await Seconds(seconds);
    OnOkayButtonClick();
}

void DynamicErrorScreen::OnOkayButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (Game_Out || GameInformation::isDuplicateAccount) return Loop::Quit();
    for (auto& follow : onOkay) Guard("message", [&] { follow(*this); });
    for (auto& action : std::vector(onOkayButtonClick)) Guard("message", action);
    OnBack();
}

void DynamicErrorScreen::OnBack() { UIScreenManager::Instance()->ForceHide(ScreenName()); }
