// Duels, in which both sides fight by themselves: the three kinds, the opponents' data, and the way into the fight.
#pragma once
#include <array>

#include "game/core/Game.h"

struct DuelKind {
    // The panel during the fight. While this kind is chosen, `ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING` holds its
    // name.
    const char* hud;
    const char *list, *confirm;  // the panel with the opponents, and the one with both sides' stats
    const char *script, *mode;
    const char* viewOnlyPlayersScript;  // lists players who can only be looked at; "" if there is no such list
    bool characters, companions;        // whether characters fight, and whether companions do

    enum Number { AiVsAi, CompanionBrawl, TeamBattle };  // indices into `all`
    static const DuelKind all[3];
    static const DuelKind* Now();  // null if no duel was chosen
};

struct DuelCompanion {
    std::string name, type;
    int grade = 1, level = 1;
    double hp = 1, attackMin = 1, attackMax = 1, defense = 0;
    float secondsToFillGauge = 0;
};
struct Duelist {
    std::string name, id, reputation;
    int gender = 0, level = 1, maxMp = 0, dexterity = 0;
    double maxHp = 1, attackMin = 1, attackMax = 1, defense = 0;
    bool isViewOnly = false;  // can't be challenged, as too little is known about him
    List<DuelCompanion> companions;
    static Duelist Own();  // the player himself, with the companions that he takes along into stages
};

struct PVPDataHandler {
    static inline Duelist opponent;
    static List<Duelist> Read(const std::string& answer, const DuelKind& kind);  // throws if the answer can't be read
    static List<Duelist> ReadViewOnlyPlayers(const std::string& answer, const DuelKind& kind);
    static void EnterDuel();
    static Task CompanionVsCompanion_Quickmatch();  // begins at once, with an opponent that the server chooses
};

// A bar with four places for skills. When a skill is used, the next one that is ready takes its place.
class PVP_SkillControlEvent {
public:
    struct Skill {
        std::string name;
        float cooldown = 0, left = 0;  // both in seconds; `left`: until the skill is ready again
    };
    static constexpr int places = 4;
    List<Skill> skillTimer;                        // all skills
    std::array<std::string, places> placedSkills;  // the skill in each place; "" if the place is empty
    List<std::string> skillQueue;                  // skills that are ready, but wait for a free place

    void SetSkills(List<Skill> skills);
    void SkillCooldownStart(const std::string& skillName);
    void AdvanceCooldowns(float seconds);
    // How dark an empty place is drawn: the share of the next skill's cooldown that is left, from 1 down to 0.
    float Shade(int place) const;
};
