// Duels that fight themselves: of which kind, against whom, and the way in.
#pragma once
#include <array>

#include "game/core/Game.h"

struct DuelKind {
    const char* hud;             // tells the kinds apart, in `ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING`
    const char *list, *confirm;  // panels: opponents, and both sides' numbers
    const char *script, *mode;
    const char* viewOnlyScript;   // script of characters of any strength; "": none
    bool characters, companions;  // fight

    static const DuelKind all[3];
    static const DuelKind* Now();  // none: no duel was chosen
};

struct DuelCompanion {
    std::string name, type;
    int grade = 1, level = 1;
    double hp = 1, attackMin = 1, attackMax = 1, defense = 0;
    float fullGaugeSeconds = 0;  // seconds that fill its gauge
};
struct Duelist {
    std::string name, id, reputation;
    int gender = 0, level = 1, maxMp = 0, dexterity = 0;
    double maxHp = 1, attackMin = 1, attackMax = 1, defense = 0;
    bool isViewOnly = false;  // too little is known to fight
    List<DuelCompanion> companions;
    static Duelist Own();  // the player, with the team that comes along into stages
};

struct PVPDataHandler {
    static inline Duelist opponent;
    static List<Duelist> Read(const std::string& answer, const DuelKind& kind);  // fails for what is no such list
    static List<Duelist> ReadViewOnlyPlayers(const std::string& answer, const DuelKind& kind);
    static void EnterDuel();
    static Task CompanionVsCompanion_Quickmatch();  // one that the server chooses, at once
};

// Four places for skills that can be cast: one that was is replaced by the next that has cooled down.
class PVP_SkillControlEvent {
public:
    struct Skill {
        std::string name;
        float cooldown = 0, left = 0;  // seconds
    };
    static constexpr int places = 4;
    List<Skill> skillTimer;                        // all of them
    std::array<std::string, places> placedSkills;  // "": empty
    List<std::string> skillQueue;                  // ready, without a place

    void SetSkills(List<Skill> skills);
    void SkillCooldownStart(const std::string& skillName);
    void AdvanceCooldowns(float seconds);
    float Shade(int place) const;  // of an empty place: how much of the next skill's time is left, from 1 to 0
};
