// Leads a duel: places both sides, says who may strike whom, and reports how it ended.
#pragma once
#include "game/modes/duel/PVP_Controller.h"

class PVP_Generator : public Component {
public:
    static constexpr int ownSide = 1, otherSide = 2;
    static Ref<PVP_Generator> Instance() { return instance; }
    List<Ref<PVP_Controller>> fighters;
    bool isOver = false;
    std::string verdict;      // the score as text if the duel ended because its time was up
    float screenRedness = 0;  // 1 when the player's character is struck, then fading to 0

    // Returns an opponent whom nobody strikes yet, and reserves it for `attacker`. Null if there is none.
    Ref<PVP_Controller> Pick(PVP_Controller& attacker);
    void Shoot(PVP_Controller& shooter, bool isSkill);
    void OnFighterFallen(PVP_Controller& fighter, float dyingSeconds);
    void End(bool won, float delaySeconds = 0);  // only the first call counts
    static void Shake();                         // shakes the camera; called at each blow
    static void ReturnToVillage();

    void OnCreated() override { instance = this; }
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void PlaceSide(const Duelist& duelist, int side);
    void PlaceCharacter(const Duelist& duelist, int side);
    void PlaceCompanion(const DuelCompanion& pet, int side, int slot);
    Ref<PVP_Controller> Make(int side, int slot, const std::string& skeleton);
    int CountStandingFighters(int side) const;
    Task ReportStart();
    Task ReportResult(bool won, float delaySeconds);
    TaskHandle startReport;
    bool isLostIfLeft = false;  // the server counts a defeat if the player leaves now
    static inline Ref<PVP_Generator> instance;
};

class PVP_BattleTimer : public Component {  // the clock over the field
public:
    Ref<Text> battleTimer;
    float timer = 60;
    static std::string Words(float seconds);
    void OnFrame() override;
};
