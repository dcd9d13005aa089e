// The strip that shows where monsters are: a mark for each, at its place from left to right.
#pragma once
#include "game/core/Game.h"

class EnemyInfo;

class MiniMap : public Component {
public:
    Ref<Node> player;  // the player's mark

    static Ref<MiniMap> Get() { return instance; }
    Ref<Node> AddMonster(Ref<Node> monster);  // `monster`: its root node; when that is destroyed, the mark disappears
    float Place(float x) const;               // x on the strip for an x in the world
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    static inline Ref<MiniMap> instance;
};

class Forest_MiniMap : public Component {  // the mark of a monster
public:
    int Axisint = 0;  // 1: the player is to its right, 2: to its left
    Ref<Node> enemy;  // the monster's body; if it is named "GdIndicator", the mark stays when it is dead
    void OnFrame() override;

private:
    float PlaceOn(const MiniMap& map) const;
    void LookAtPlayer();
    Ref<EnemyInfo> info;
};
