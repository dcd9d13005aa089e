// Notices of older smith panels. They hide by themselves.
#pragma once
#include "engine/core/ClassInfo.h"
#include "game/core/Game.h"

class UiGenerator : public Component {  // hides the notice if `craftButtonOn` is hidden
public:
    Ref<Node> craftButtonOn, craftNoticeWindow;
    void OnFrame() override;
};

class BlakSmith_Notice3 : public Component {  // hides when `fadetimer` has run out
public:
    Ref<Node> notice3;
    static inline float fadetimer = 0;  // seconds left
    void OnFrame() override;
};
