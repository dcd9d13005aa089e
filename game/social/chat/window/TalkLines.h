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
        const bool isAtEnd = IsScrolledToEnd();
        std::map<int, Ref<Text>> old = std::exchange(lines, {});
        bool hasChanged = false;
        int place = 1;  // place 0 belongs to the hidden `pattern`
        for (auto& one : all) {
            auto known = old.extract(one.number);
            Ref<Text> line = known ? known.mapped() : Copy();
            if (!known) {
                draw(*line, one);
                hasChanged = true;
            }
            line->node->SetSiblingIndex(place);
            place++;
            lines[one.number] = line;
        }
        for (auto& [number, line] : old) {
            line->node->Destroy();
            hasChanged = true;
        }
        if (hasChanged && isAtEnd) ScrollToEnd();
    }
    void ScrollToEnd();

private:
    Ref<Text> Copy();
    bool IsScrolledToEnd();
    std::map<int, Ref<Text>> lines;
};
