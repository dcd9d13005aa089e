// A column of chat lines, each as high as its text. It shows the newest line unless the player has scrolled up. Each
// line is drawn only once.
#pragma once
#include <deque>
#include <map>

#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class TalkLines : public Component {
public:
    Ref<Text> pattern;  // hidden; copied for each line

    template <class T, class Draw>
    void Show(const std::deque<T>& all, Draw draw) {
        bool atEnd = IsScrolledToEnd(), isNew = false;
        std::map<int, Ref<Text>> old = std::exchange(lines, {});
        for (auto& one : all) {
            auto line = old.extract(one.number);
            Ref<Text> text = line ? line.mapped() : Copy();
            if (!line) {
                draw(*text, one);
                isNew = true;
            }
            lines[one.number] = text;
        }
        for (auto& [number, text] : old) {
            text->node->Destroy();
            isNew = true;
        }
        if (isNew) LayOutLines(atEnd);
    }

private:
    Ref<Text> Copy();
    bool IsScrolledToEnd();
    void LayOutLines(bool toEnd);
    std::map<int, Ref<Text>> lines;
};
