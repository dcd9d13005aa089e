#include "game/flow/loading/LoadingScreen_MonsterAni.h"

#include "engine/template/Templates.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"

Ref<Node> LoadingScreen_MonsterAni::Init(int index) {
    using enum GameInformation::ForestType;
    static const List<GameInformation::ForestType> withMonster{FOREST,    DESPAIRTOWER, OCCUPATION,
                                                               CHAOSGATE, DAILYDUNGEON, EQUIPMENT};
    static const List<std::string> ownLook{"LULU", "LULU Gold"};  // in the chaos gate
    if (!withMonster.Contains(GameInformation::forestType)) return {};
    std::string name = GameInformation::MonsterName[index];
    if (GameInformation::forestType == CHAOSGATE && ownLook.Contains(name)) name += "_Test";
    Ref<Node> monster = Templates::Find(name);
    return monster ? monster->Copy({}) : monster;
}
