#include "game/core/reports/FirebaseAnalyticsManager.h"

#include "engine/data/JsonValue.h"
#include "engine/device/Device.h"
#include "game/core/state/Account.h"

// Events have a list of these, not a map, because two parameters may have the same name.
struct Parameter {
    const char* name;
    JsonValue value;
};

static void Send(const char* event, std::initializer_list<Parameter> parameters = {}) {
    std::string details;
    for (auto& [name, value] : parameters)
        details += (details.empty() ? "" : " ") + std::string(name) + "=" + value.Text();
    PhoneService::Analytics().Call(event, details);
}

using Manager = FirebaseAnalyticsManager;

void Manager::Login(std::string_view method) { Send("login", {{"method", method}}); }
void Manager::SignUp(std::string_view method) { Send("sign_up", {{"method", method}}); }
void Manager::TutorialBegin() { Send("tutorial_begin"); }
void Manager::TutorialComplete(bool skip) { Send("tutorial_complete", {{"is_Skip", int(skip)}}); }
void Manager::LevelUp(int level) { Send("level_up", {{"level", level}}); }
void Manager::Level10() { Send("level10"); }
void Manager::Level20() { Send("level20"); }

// Sends two events for each clear. Each holds the score twice, except the second event of a stage's first clear.
void Manager::StageClear(int level, int stage, int firstClear) {
    int player = GameInformation::UserIDRandNumber;
    auto sendWithTwoScores = [&] {
        Send("post_score", {{"level", level}, {"character", player}, {"score", stage}, {"score", stage}});
    };
    sendWithTwoScores();
    if (firstClear)
        Send("post_score", {{"level", level}, {"character", player}, {"score", stage}});
    else
        sendWithTwoScores();
}

void Manager::Achievement(int id) { Send("unlock_achievement", {{"achievement_id", id}}); }
void Manager::SelectContent(int type) { Send("select_content", {{"content_type", type}}); }
void Manager::RouletteEvent(int type) { Send("Event_3", {{"type", type}}); }
void Manager::InAppItemPurchase(std::string_view productId) { Send("purchase_inApp", {{"product_Id", productId}}); }
void Manager::SpendDia(int id, int value) {
    Send("spend_virtual_currency", {{"item_name", id}, {"virtual_currency_name", "dia"}, {"value", value}});
}
void Manager::EarnDia(int value) {
    Send("earn_virtual_currency", {{"virtual_currency_name", "dia"}, {"value", value}});
}
void Manager::PlayTime(int minutes) { Send("play_time", {{"time", minutes}}); }
void Manager::Test1() { Send("test_event", {{"character", GameInformation::FinalUsername}}); }
void Manager::Test2() {
    Send("test_event2", {{"character", GameInformation::FinalUsername}, {"testEvent", "testtest"}});
}
