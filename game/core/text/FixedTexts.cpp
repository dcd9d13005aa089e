#include "game/core/text/FixedTexts.h"

#include "engine/core/ClassInfo.h"
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(LocalizationGameHelp, Component, mType)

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

void LocalizationGameHelp::Localize() {
    std::string key = "LocalGameHelpType." + std::string(EnumName(mType));
    node->Get<Text>()->text = Localization::Localize(key);
}
