// Makes monsters for tests, as the game of the room's master does:
//   Ref<Node> root = MakeMonster("Lupin", {.health = 1000, .attackMin = 5, .attackMax = 10});
#pragma once
#include "game/battle/rules/Here.h"
#include "game/core/records/MonsterKind.h"

inline Ref<Node> MakeMonster(const std::string& name, MonsterKind stats) {
    constexpr bool ownedByRoom = true;
    stats.level = 1;
    stats.speed = .05f;
    stats.walkTimescale = .5f;
    stats.attackTimescale = .9f;
    return Here::Make(name, stats.Data(), ownedByRoom);
}
