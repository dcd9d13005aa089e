// The hell hound: at the end of its second skill it summons another hound.
#include "game/battle/bosses/Summons.h"

class HellHound : public Summoner {
    Task UseSkill(Ref<Node> target, int skill) override {
        co_await Summoner::UseSkill(target, skill);
        if (skill == 1) Call(111, 139, 0);
    }
};
FIELDS(HellHound, Summoner)
