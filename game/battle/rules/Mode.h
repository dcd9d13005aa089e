// A way to fight: what an ordinary stage, the temple, the tower... do differently. Each is one line in its own file:
//   static const bool here = Mode::Add({.type = ForestType::TEMPLE, .core = Mode::New<ForestGenerator_Temple>, ...});
#pragma once
#include <deque>
#include <memory>

#include "game/core/Game.h"
#include "game/core/state/Scenes.h"

class ForestGenerator;
class ForestGenerator_Base;
class PlayerController_Camera;
class AutoPlay;
class EnemyControlEvent;
struct Combatant;

struct Mode {
    GameInformation::ForestType type = GameInformation::ForestType::NONE;
    const char* scene = "";  // of a mode without a `ForestType`
    std::unique_ptr<ForestGenerator_Base> (*core)(ForestGenerator& driver) = nullptr;
    const char* spawnerClass = "";                                   // the class that `EnemySpawn` adds
    const char *character = "Forest", *companion = "Forest";         // templates end so; character "": does not come
    int players = 5;                                                 // that the room holds
    int (*side)() = nullptr;                                         // the own character's; none: 0
    Vec3 (*start)() = nullptr;                                       // where it comes in
    std::unique_ptr<PlayerController_Camera> (*camera)() = nullptr;  // PlayerController_Camera::New<BoundedCamera, ...>
    std::unique_ptr<AutoPlay> (*autoPlay)() = nullptr;               // none: as on a stage
    bool twoAxes = false;                                            // up and down too; depth follows height
    float horizontalSpeedFactor = .2f;                               // to the side there, times the character's speed
    float charge = 11.25f;                                           // of the skill of that name, in units a second
    float heightTolerance = .2f;                                     // so far above or below a target one still strikes
    bool walks = true;                   // else there is no stick: the fight must come to the character
    bool sameAttackSpeedForAll = false;  // women strike as fast as men
    bool throws = true, allowsStatusEffects = true,
         monstersFlee = true;         // its monsters are thrown, fall ill, run off now and then
    bool skillsFreezeOthers = false;  // companions wait while their player casts, in company, too
    std::string (*cry)(const std::string& skill, int gender) = nullptr;  // whose one cries; none: the skill's own
    bool allowsSpeedChoice = true;          // else the speed chosen for stages does not count
    bool potions = true, repeats = false;   // has their buttons
    bool autoUsesPlainPotionsOnly = false;  // by themselves only plain ones are drunk
    bool allowsPause = true;                // "Pause" stops the fight of who is alone in it
    bool startsWithCountdown = false;       // "StartAnimationPanel" first, then `EntranceComplete`
    float rangedMonsterDistance = 0;        // of shooting monsters; 0: by their reach
    const Combatant* (*target)(EnemyControlEvent& monster) =
        nullptr;               // whom one of its monsters chases; none: the nearest
    void (*left)() = nullptr;  // on every way out: tells who must know

    // --- Its field
    std::string (*land)() = nullptr;     // begins the names of its tiles' pictures, "8_"; none: of the chosen map
    void (*build)(Node& row) = nullptr;  // puts what only it has onto the first row of tiles
    bool hasEndlessField = false;        // what lies behind comes in front
    bool hasSingleTile = false;          // one sees all of it, and needs no map
    bool staysOnTile = false;            // who is alone there never changes to the next one
    Vec2 field{-1e9f, 1e9f};             // where the character may go, in the world
    Vec2 monsters{-1e9f, 1e9f};          // where its monsters flee and charge
    float (*place)(int posToPlayer) = nullptr;  // where they come; none: so far from the player
    Vec3 eye{0, 3.5f, 0};                       // of the camera, before and after a skill

    // --- Who fights there
    bool hasMonsterAreas = false;              // monsters keep to areas, and who has fallen rises where he came in
    bool restoresMonstersOnReconnect = false;  // a party's monsters are kept while the line is lost
    bool characterRegenerates = true;          // the character does by itself, else only companions help
    bool allowsCutScenes = true;               // companions' skills may have one
    bool bossSkillsInOrder = false;            // strong monsters use one each second
    bool characterIdlesWhenWon = false;        // the character stands still then
    bool characterResistsKnockback =
        false;                  // only a great boss's own skills move the character, and the view stays where it falls
    bool rivals = false;        // players may strike each other
    bool isGuildWar = false;    // guilds meet there
    bool allowsDodging = true;  // else nobody escapes blows and figures' shots
    float stunned = 0;          // so many seconds a companion is, by a skill
    bool shotDepthFollowsHeight = false;  // the depth of shots follows their height
    float shotSpeedFactor = 1;            // of monsters', times their own
    bool tilesCarryMonsters = true;       // monsters belong to the tile they stand on

    // --- What is seen
    bool stamina = true;         // how much is left
    bool showsCooldowns = true;  // to who taps a skill that rests
    const char* criticalHitClip = "criticalHitSlideToRight";
    void (*showCompanionDamage)(Vec3 at, double damage) = nullptr;  // shows what it loses; none: as everywhere
    std::string (*leaveQuestion)() = nullptr;  // what is asked before one leaves; none: what the panel says

    static const Mode& Now();  // by scene, else by type; without either the ordinary stage: scenes are drawn alone, too
    static bool Add(Mode mode);
    static const std::deque<Mode>& All();

    template <class Core>
    static std::unique_ptr<ForestGenerator_Base> New(ForestGenerator& driver) {
        return std::make_unique<Core>(driver);
    }
};
