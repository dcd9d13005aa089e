// A mode, or way to fight: what the ordinary stage, the temple, the tower... do differently. Each adds itself in its
// own file:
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
    const char* scene = "";  // name of the mode's own scene, if it has one; `type` then does not count
    std::unique_ptr<ForestGenerator_Base> (*core)(ForestGenerator& driver) = nullptr;
    const char* spawnerClass = "";                            // name of the component that `EnemySpawn` adds
    const char *character = "Forest", *companion = "Forest";  // endings of the templates' names; "": no character comes
    int players = 5;                                          // how many players the room holds
    int (*side)() = nullptr;    // returns the own character's side, see `Combatant`; null: side 0
    Vec3 (*start)() = nullptr;  // returns where the own character starts; null: at the scene's spawner
    // Makes the mode's camera, for example PlayerController_Camera::New<BoundedCamera, 12.f, 38.f>. Null: the mode has
    // the camera of ordinary stages.
    std::unique_ptr<PlayerController_Camera> (*camera)() = nullptr;
    std::unique_ptr<AutoPlay> (*autoPlay)() = nullptr;  // makes the mode's auto play; null: the ordinary one
    bool walksOnTwoAxes = false;                        // characters also walk up and down; depth follows height
    float horizontalSpeedFactor = .2f;                  // with two axes: speed to the sides, times the character's
    float charge = 11.25f;                              // speed of the skill "Charge", in units a second
    float heightTolerance = .2f;                        // how far above or below a target can be struck
    bool walks = true;                                  // false: no stick, and the character stays at its place
    bool sameAttackSpeedForAll = false;                 // women's blows take as long as men's
    bool throws = true, allowsStatusEffects = true,
         monstersFlee = true;         // hits throw its monsters, can freeze, poison and stun them; they flee at times
    bool skillsFreezeOthers = false;  // a skill holds monsters and companions still, also when other players are there
    // returns the name of the voice for a skill; null: the voice has the skill's name
    std::string (*cry)(const std::string& skill, int gender) = nullptr;
    bool allowsSpeedChoice = true;            // false: the speed chosen for stages does not count
    bool potions = true, repeats = false;     // whether there are buttons for potions and for auto repeat
    bool autoUseSkipsPercentPotions = false;  // automatic use skips potions that restore a share
    bool allowsPause = true;                  // "Pause" stops the fight of a player alone
    bool startsWithCountdown = false;         // the fight begins only after the countdown of "StartAnimationPanel"
    float rangedMonsterDistance = 0;          // distance that shooting monsters keep; 0: depends on their reach
    // finds the target that a monster chases; null: monsters chase the nearest one
    const Combatant* (*target)(EnemyControlEvent& monster) = nullptr;
    void (*left)() = nullptr;  // called on every way out of the fight

    // --- Its field
    std::string (*land)() = nullptr;            // start of the tile pictures' names, like "8_"; null: the chosen map's
    void (*build)(Node& row) = nullptr;         // adds the mode's own objects to the first row of tiles
    bool hasEndlessField = false;               // tiles that are left behind are used again in front
    bool hasSingleTile = false;                 // the whole field is in view, so no mini map is shown
    bool soloPlayerStaysOnFirstTile = false;    // a player alone stays attached to his first tile
    Vec2 field{-1e9f, 1e9f};                    // x limits of the character, in the world
    Vec2 monsters{-1e9f, 1e9f};                 // x limits of its monsters
    float (*place)(int posToPlayer) = nullptr;  // x at which monsters appear; null: `posToPlayer` from the player
    // The camera's place, before and after a skill. It looks a little to the right, so that the fight is to the left of
    // the buttons: twice this x is as wide as they are, and whoever stands behind them does not count as seen.
    Vec3 eye{1.3333f, 3.5f, 0};

    // --- Who fights there
    bool hasMonsterAreas = false;              // monsters keep to areas, and a dead player is revived where he started
    bool restoresMonstersOnReconnect = false;  // a party's monsters come back as they were after a lost connection
    bool characterRegenerates = true;          // false: only companions restore health and mana
    bool allowsCutScenes = true;               // companions' skills may show a cut scene
    bool bossesUseSkillsInOrder = false;       // bosses use their skills in turn, one each second
    bool characterIdlesWhenWon = false;
    // only the boss's skills move the character, and the camera stays when it dies
    bool characterResistsKnockback = false;
    bool rivals = false;  // players may strike each other
    bool isGuildWar = false;
    bool allowsDodging = true;  // false: monsters' blows and skeleton shots cannot be dodged
    float stunned = 0;          // seconds for which a boss's skill stuns companions
    bool shotDepthFollowsHeight = false;
    float shotSpeedFactor = 1;       // factor for the speed of monsters' shots
    bool tilesCarryMonsters = true;  // monsters are attached to the tile that they stand on

    // --- What is seen
    bool stamina = true;               // shows the stamina that is left
    bool showsCooldownMessage = true;  // a tap on a skill that is not ready says so
    const char* criticalHitClip = "criticalHitSlideToRight";
    // shows the damage that a companion takes; null: the usual number appears
    void (*showCompanionDamage)(Vec3 at, double damage) = nullptr;
    std::string (*leaveQuestionText)() = nullptr;  // asked before leaving; null: the panel's own question

    static const Mode& Now();  // the mode of this scene, else of `forestType`; if neither is set, the ordinary stage
    static bool Add(Mode mode);
    static const std::deque<Mode>& All();

    template <class Core>
    static std::unique_ptr<ForestGenerator_Base> New(ForestGenerator& driver) {
        return std::make_unique<Core>(driver);
    }
};
