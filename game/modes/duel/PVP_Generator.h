// Leads a duel: places both sides, says who may strike whom, and reports how it ended.
#pragma once
#include "game/modes/duel/PVP_Controller.h"

class PVP_Generator : public Component {
public:
    static Ref<PVP_Generator> Instance() { return instance; }
    List<Ref<PVP_Controller>> fighters;
    bool isOver = false;
    std::string verdict;      // of the clock, if it has ended the duel
    float screenRedness = 0;  // of the view, from 1 down, where the own character is struck

    Ref<PVP_Controller> Pick(PVP_Controller& attacker);  // marks it as struck by him; none: all are busy
    void Shoot(PVP_Controller& shooter, bool isSkill);
    void OnFighterFallen(PVP_Controller& fighter, float dyingSeconds);
    void End(bool won, float delaySeconds = 0);  // once, whoever notices
    static void Shake();                         // the field, at each blow
    static void ReturnToVillage();

    void OnCreated() override { instance = this; }
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void Place(const Duelist& duelist, int side);
    Ref<PVP_Controller> Make(int side, int slot, const std::string& skeleton);
    int CountStanding(int side) const;
    Task ReportResult(bool won, float delaySeconds);
    TaskHandle begins;
    static inline Ref<PVP_Generator> instance;
};

class PVP_BattleTimer : public Component {  // the clock over the field
public:
    Ref<Text> battleTimer;
    float timer = 60;
    static std::string Words(float seconds);
    void OnFrame() override;
};
