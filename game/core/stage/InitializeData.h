// Who waits in the stage that is about to open: asked of the server, then laid out in the game state by kind of monster
// and by wave.
#pragma once
#include "game/core/Game.h"

class InitializeData {
public:
    static InitializeData& Instance();

    // Fails if no monsters came, or some that cannot be read: then the stage must not be entered.
    Task LoadSpawnMonsterDetails(int stage);

    List<std::string> m_arrMonsterSpawnInfo;  // the record as it came, by `MonsterRequests::SpawnSlot`

    // The chaos gate sends its monsters in groups: kind and number of each.
    using Group = List<std::pair<int, int>>;
    List<Group> m_listListTest;

private:
    using Waves = List<List<int>>;  // how many come, by wave and kind

    void InitMonsterInfo() const;
    Waves ReadWaves() const;
    void InitTotalPoint(const Waves& waves) const;
    void InitMonsterPos(int waves) const;
    void InitSpawnWave(const Waves& waves);
    void GroupForChaosGate(const Waves& waves);
};
