// The strip that shows where monsters are: a mark for each, at its place from left to right.
#pragma once
#include "game/core/Game.h"

class EnemyInfo;

class MiniMap : public Component {
public:
    Ref<Node> player;  // its own mark

    static Ref<MiniMap> Get() { return instance; }
    Ref<Node> AddMonster(Ref<Node> monster);  // its root; the mark goes with it
    float Place(float x) const;               // of a place in the world, on the strip
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    static inline Ref<MiniMap> instance;
};

class Forest_MiniMap : public Component {  // a mark
public:
    int Axisint = 0;  // 1: the player is to its right, 2: to its left
    Ref<Node> enemy;  // its body; "GdIndicator" for the next wave's
    void OnFrame() override;

private:
    Ref<EnemyInfo> info;
};
