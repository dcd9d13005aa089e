// Work in the mine and the jungle, over the head of whoever does it: a gauge that fills, and what comes out of it. The
// own character's begins anew by itself, until the player ends it or mana is lacking; the others' show what their games
// tell.
#pragma once
#include "game/core/Game.h"

class Gathering;

class ProductionBase : public Component {
public:
    Ref<Node> panel;
    Ref<Image> gauge, m_ItemImage;

    void OnNoButtonClick();  // begins, or ends what runs
    bool IsRunning() const { return work.Running(); }

    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnPause(bool paused) override;

protected:
    virtual void OnAnimationPlay() {}  // the tool over the head swings
    virtual void OnAnimationStop() {}
    virtual void CompensationNotification(const std::string& item) {}  // something rare

private:
    Task Proceeding();
    Task renew_RandomMining();
    void Take(const JSONNode& answer);
    void Reward();
    void Begin();
    void End();
    void MpNotEnough();
    void ShowItem(const std::string& name);
    void ShowOthersWork();

    Ref<Gathering> told;  // what all see of it
    TaskHandle work;
    int item_id = 0;
    bool Levelup = false;
};

class MiningProduction : public ProductionBase {
public:
    Task NewRotate();  // what hangs over the head rocks until the work ends; nobody asks for it

protected:
    void OnAnimationPlay() override;
    void OnAnimationStop() override;
    void CompensationNotification(const std::string& item) override;
};
