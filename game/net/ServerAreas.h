// What can be asked of the game server, by area. Each area's feature implements it, and registers its class with
// `ServerFunction::RegisterArea`. An operation posts nothing until its task runs, and ends once the answer was handled.
#pragma once
#include <map>

#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct ServerRequestArea {
    virtual ~ServerRequestArea() = default;
};

// Areas that have headers of their own, in their features' folders:
struct Achievement_Instance;
struct BlackSmith_Instance;
struct Friend_Instance;
struct GemStone_Instance;
struct Guild_Instance;
struct IAP_Instance;
struct Inventory_Instance;
struct Login_Instance;
struct Mail_Instance;
struct Market_Instance;
struct OptionSystem_Instance;
struct Renew_Guild_Instance;
struct Save_Instance;
struct Shop_Instance;
struct Skill_Instance;
struct Story_Instance;

struct Arena_Instance : ServerRequestArea {
    virtual Task ArenaStart() { return {}; }  // a player who leaves after this has lost
    virtual Task ArenaClear(int judg) = 0;
    virtual Task ArenaMyRanking() = 0;
    virtual Task ArenaPlayerInfo() = 0;
    virtual Task ArenaRandomAI(List<int> Properties) = 0;
    virtual Task ArenaRanking(int min, int max, int isfriend) = 0;
};

struct ChaosGate_Instance : ServerRequestArea {
    virtual Task ChaosGateClear() = 0;
    virtual Task ChaosMyRanking() = 0;
    virtual Task ChaosRanking() = 0;
    virtual Task ChaosLoadData() = 0;
    virtual Task StartCheck() = 0;
    virtual Task ChaosMonster(int stage, std::function<void(const JSONNode& answer)> action) = 0;
};
