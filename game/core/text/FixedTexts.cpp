#include "game/core/text/FixedTexts.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(CustomFontBestFit, Component, bestFit, minSize, maxSize)
FIELDS(LocalizationGameHelp, Component, mType)
FIELDS(TranslationString, Component, m_textArray)

static bool IsDamageNumber(const Text& text) {
    for (Ref<Node> at = text.node; at; at = at->Parent())
        for (auto& component : at->Components())
            if (component->info->name == "EnemyShowText") return true;
    return false;
}
void FontChanger::ChangeFont(const Ref<Text>& text, const std::string& font) {
    if (!IsDamageNumber(*text.Get())) text->font = font;
}
void FontChanger::ChangeFont(const List<Ref<Text>>& texts, const std::string& font) {
    for (auto& text : texts) ChangeFont(text, font);
}

void CustomFontBestFit::OnFirstFrame() {
    if (!bestFit) return;
    auto text = node->Get<Text>();
    text->minSize = float(minSize), text->maxSize = float(maxSize);
}

void LocalizationGameHelp::Localize() {
    std::string key = "LocalGameHelpType." + std::string(EnumName(mType));
    node->Get<Text>()->text = Localization::Localize(key);
}

void TranslationString::OnFirstFrame() {
    for (auto& text : m_textArray) {
        if (!text || text->text.empty()) continue;
        text->text = Localization::Localize(text->text);
        m_changeCount++;
    }
    Log(Format("변경된 텍스트 : {0}개", m_changeCount));
}
