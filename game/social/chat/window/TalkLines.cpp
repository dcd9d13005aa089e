#include "game/social/chat/window/TalkLines.h"

#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

FIELDS(TalkLines, Component, pattern)

Ref<Text> TalkLines::Copy() {
    Ref<Node> line = pattern->node->Copy(node);
    line->SetActive(true);
    return line->Get<Text>();
}
bool TalkLines::IsScrolledToEnd() {
    constexpr float nearly = .05f;
    auto view = node->GetInParents<ScrollView>();
    if (!view || lines.empty()) return true;
    bool fits = node->Size().y <= view->Viewport()->Size().y;
    return fits || view->NormalizedPosition().y < nearly;
}
void TalkLines::ScrollToEnd() {
    if (auto column = node->Get<Column>()) column->Rebuild();
    if (auto view = node->GetInParents<ScrollView>()) view->SetNormalizedPosition({0, 0});
}
