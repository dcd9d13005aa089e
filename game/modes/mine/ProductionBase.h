// The panel over a character that works in the mine or the jungle: a gauge that fills, and a picture of the find. The
// player's own work repeats until he ends it or lacks mana. Over other players it shows what their games send.
#pragma once
#include "game/core/Game.h"

class Gathering;

class ProductionBase : public Component {
public:
    Ref<Node> panel;
    Ref<Image> gauge, m_ItemImage;

    void OnNoButtonClick();  // begins the work, or ends it
    bool IsRunning() const { return work.Running(); }

    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnPause(bool paused) override;

protected:
    virtual void OnAnimationPlay() {}  // the tool in the panel swings
    virtual void OnAnimationStop() {}
    virtual void CompensationNotification(const std::string& item) {}  // tells the chat channel about a rare find

private:
    Task Proceeding();  // the work, which repeats
    Task FillGauge(TaskHandle request);
    Task FadeItem();
    Task ShowLastFind();
    Task renew_RandomMining();
    void UseFind(const JSONNode& answer);
    void UpdateTool(int findsSoFar);
    void Reward();  // shows what the work has brought
    void ShowFullGauge();
    void CelebrateBetterTool();
    void ShowFind(const std::string& name);
    void ShowBundleOfKeys();
    void Begin();
    void End();
    void MpNotEnough();
    void ShowItem(const std::string& name);
    void ShowOtherPlayersWork();

    Ref<Gathering> broadcast;   // the same work, as it is sent to the other players' games
    TaskHandle work, lastFind;  // `lastFind` shows what was found before the work stopped
    int item_id = 0;            // what was found and not shown yet; 0: nothing
    bool Levelup = false;
};

class MiningProduction : public ProductionBase {
public:
    Task NewRotate();  // rocks the picture in the panel until the work ends; nothing calls it

protected:
    void OnAnimationPlay() override;
    void OnAnimationStop() override;
    void CompensationNotification(const std::string& item) override;
};
