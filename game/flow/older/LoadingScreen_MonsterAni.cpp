#include "game/flow/older/LoadingScreen_MonsterAni.h"

#include "engine/template/Templates.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"

Ref<Node> LoadingScreen_MonsterAni::Init(int index) {
    using enum GameInformation::ForestType;
    static const List<GameInformation::ForestType> withMonster{FOREST,    DESPAIRTOWER, OCCUPATION,
                                                               CHAOSGATE, DAILYDUNGEON, EQUIPMENT};
    if (!withMonster.Contains(GameInformation::forestType)) return {};
    std::string name = GameInformation::monsterKinds[index].name;
    constexpr std::string_view silver = "LULU", golden = "LULU Gold";  // the chaos gate has its own templates for them
    if (GameInformation::forestType == CHAOSGATE && (name == silver || name == golden)) name += "_Test";
    Ref<Node> monster = Templates::Find(name);
    return monster ? monster->Copy({}) : monster;
}
