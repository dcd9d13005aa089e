#include "game/ui/Invitation.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/runtime/StateResets.h"

Task Invitation::Fade(Ref<Node> invitation) {
    auto group = invitation->Get<CanvasGroup>();
    group->alpha = 1;
    constexpr float seconds = 3.5f;
    float remains = seconds;
    while (remains > 0) {
        ShowTimeLeft(*invitation, remains / seconds);
        if (CanAnswer(*invitation->Find("Window"))) remains -= Time::delta;
        co_await NextFrame();
    }
    constexpr float fadeStep = .03f, secondsPerStep = .03f;
    while (group->alpha > 0) {
        group->alpha -= fadeStep;
        co_await Seconds(secondsPerStep);
    }
}

bool Invitation::CanAnswer(Node& button) { return !RoomClient::Game().IsSilent() && SceneView::IsTappable(button); }

void Invitation::ShowTimeLeft(Node& invitation, float part) {
    invitation.FindInTree("TimeLeft")->Get<Image>()->SetFillAmount(part);
}

struct LastTwoTimes {
    double earlier = -1e9, later = -1e9;
};
static std::map<std::string, LastTwoTimes> declinedAt;
static const bool declinedResetRegistered = ResetOnCharacterChange(declinedAt);

void Invitation::Decline(const std::string& from) {
    LastTwoTimes& times = declinedAt[from];
    times = {.earlier = times.later, .later = Time::RealSecondsSinceStart()};
}
bool Invitation::IsWelcome(const std::string& from) {
    constexpr double secondsOfPeace = 30;
    return !IsBlocked(from) && Time::RealSecondsSinceStart() - declinedAt[from].earlier > secondsOfPeace;
}
