// The hell hound: at the end of its second skill it summons another hound.
#include "game/battle/bosses/Summons.h"

class HellHound : public Summoner {
    Task UseSkill(Ref<Node> target, int skill) override {
        co_await Summoner::UseSkill(target, skill);
        constexpr int attackMin = 111, attackMax = 139;
        constexpr float ahead = 0;
        if (skill == 1) Call(attackMin, attackMax, ahead);
    }
};
FIELDS(HellHound, Summoner)
