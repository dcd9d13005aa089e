#include "game/ui/Invitation.h"

#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SceneView.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/runtime/StateResets.h"

Task Invitation::Fade(Ref<Node> invitation) {
    auto group = invitation->Get<CanvasGroup>();
    group->alpha = 1;
    float remains = 3.5f;
    while (remains > 0) {
        if (SceneView::IsTappable(*invitation->Find("Window"))) remains -= Time::delta;
        co_await NextFrame();
    }
    while (group->alpha > 0) {
        group->alpha -= .03f;
        co_await Seconds(.03f);
    }
}

static std::map<std::string, double> declinedAt;
static const bool declinedResetRegistered = ResetOnCharacterChange(declinedAt);

void Invitation::Decline(const std::string& from) { declinedAt[from] = Time::RealSecondsSinceStart(); }
bool Invitation::IsWelcome(const std::string& from) {
    constexpr double peace = 30;
    auto declined = declinedAt.find(from);
    return !IsBlocked(from) &&
           (declined == declinedAt.end() || Time::RealSecondsSinceStart() - declined->second > peace);
}
