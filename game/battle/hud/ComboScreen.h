// How many blows have met in a row.
#pragma once
#include "game/ui/ActiveScreen.h"

class ComboScreen : public ActiveScreen {
public:
    Ref<Image> comboBackground;
    Ref<Text> combo;
    static inline bool isOn = false;
};
