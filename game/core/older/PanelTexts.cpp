#include "game/core/older/PanelTexts.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(CustomFontBestFit, Component, bestFit, minSize, maxSize)
FIELDS(TranslationString, Component, m_textArray)

void CustomFontBestFit::OnFirstFrame() {
    if (!bestFit) return;
    auto text = node->Get<Text>();
    text->minSize = float(minSize);
    text->maxSize = float(maxSize);
}

void TranslationString::OnFirstFrame() {
    for (auto& text : m_textArray) {
        if (!text || text->text.empty()) continue;
        text->text = Localization::Localize(text->text);
        m_changeCount++;
    }
    Log(Format("변경된 텍스트 : {0}개", m_changeCount));
}
