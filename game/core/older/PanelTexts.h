// Components for the fixed texts of a panel.
#pragma once
#include "game/core/Game.h"

class CustomFontBestFit : public Component {  // shrinks the text on the same node until it fits its box
public:
    bool bestFit = false;
    int minSize = 10, maxSize = 18;
    void OnFirstFrame() override;
};

class TranslationString : public Component {  // translates the texts in `m_textArray` when it starts
public:
    List<Ref<Text>> m_textArray;
    int m_changeCount = 0;
    void OnFirstFrame() override;
};
