// Notices of benches as they once were laid out: they hide by themselves.
#pragma once
#include "engine/core/ClassInfo.h"
#include "game/core/Game.h"

class UiGenerator : public Component {  // with the button that it belongs to
public:
    Ref<Node> craftButtonOn, craftNoticeWindow;
    void OnFrame() override;
};

class BlakSmith_Notice3 : public Component {  // when its time is over
public:
    Ref<Node> notice3;
    static inline float fadetimer = 0;  // seconds
    void OnFrame() override;
};
