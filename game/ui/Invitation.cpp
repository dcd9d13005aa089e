#include "game/ui/Invitation.h"

#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SceneView.h"

Task Invitation::Fade(Ref<Node> invitation) {
    auto group = invitation->Get<CanvasGroup>();
    group->alpha = 1;
    for (float remains = 3.5f; remains > 0; co_await NextFrame())
        if (SceneView::IsTappable(*invitation->Find("Window"))) remains -= Time::delta;
    for (; group->alpha > 0; co_await Seconds(.03f)) group->alpha -= .03f;
}
