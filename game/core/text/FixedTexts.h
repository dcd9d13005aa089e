// The font of a panel's texts, and a component for help texts.
#pragma once
#include "game/core/Game.h"

struct FontChanger {
    static constexpr const char* NOTO_SAN_CJKKR_Black = "NotoSansCJKkr-Black";
    // Sets the font of texts. Damage numbers keep the font that they have.
    static void ChangeFont(const Ref<Text>& text, const std::string& font = NOTO_SAN_CJKKR_Black);
    static void ChangeFont(const List<Ref<Text>>& texts, const std::string& font = NOTO_SAN_CJKKR_Black);
};

class LocalizationGameHelp : public Component {  // shows a help text in the label beside it
public:
    enum class LocalGameHelpType {
        FAIL,
        COMP_STRENG_TITLE,
        COMP_STRENG_CONTENT,
        CRAFT_STONE_TITLE,
        CRAFT_STONE_CONTENT
    };
    LocalGameHelpType mType = LocalGameHelpType::COMP_STRENG_TITLE;
    void Localize();
    void OnFirstFrame() override { Localize(); }
};
