// Gives the logo another figure in some countries, and removes itself once the logo moves.
#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/records/BuildData.h"
#include "game/core/state/Account.h"

class QNVIntro : public Component {
public:
    Ref<SkeletonAnimation> Intro;
    std::string cn_logo, th_logo, vt_logo;  // figures for Taiwan, Thailand and Vietnam

    void OnCreated() override {
        using enum BuildData::LocateType;
        auto build = GameInformation::buildType();
        const std::string& own = build == Taiwan     ? cn_logo
                                 : build == Thailand ? th_logo
                                 : build == Vietnam  ? vt_logo
                                                     : "";
        if (own.empty()) return;
        Intro->skeleton = own;
        Intro->Initialize();
    }
    void OnFrame() override {
        constexpr float firstPart = .1f;
        if (Intro->timeScale != 0) passed += Time::delta;
        if (passed > Intro->Duration("animation") * firstPart) Destroy();
    }

private:
    float passed = 0;
};
FIELDS(QNVIntro, Component, Intro, cn_logo, th_logo, vt_logo)
