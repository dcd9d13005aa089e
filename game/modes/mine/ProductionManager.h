// The mine and the jungle, one scene with two grounds: what all work there shares, and the two potions at hand.
#pragma once
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/items/slots/PotionSlot.h"

class ProductionBase;

class ProductionManager : public Component {
public:
    static Ref<ProductionManager> Get() { return instance; }  // none outside
    static bool Jungle();
    static float ProductionTime();  // seconds of one piece of work, and of showing what it brought
    static float DelayTime();
    static std::string MiningSpriteName();  // the tool's picture
    static constexpr int minLevel = 10;
    static constexpr const char* levelTooLowText = "Minimum level of mining and collection is 10.";

    Ref<Node> cave, jungle;          // the grounds
    Ref<Node> MpNotificationWindow;  // fades by itself
    Ref<ProductionBase> production;  // the own character's
    float MpConsumption = 0;
    bool mining = false;  // goes on by itself, once there is mana again

    static void EquipTool();  // as good as the skill gives it; seen by all
    Task SettingSword();      // a better one, which shines at first
    static Task OutColor(Ref<SkeletonAnimation> figure, float seconds = 3);  // its tool grows bright

    void OnPotionClick(int slot);  // 0 for health, 1 for mana
    bool IsDrinking() const;       // mana, or fetching the potion
    int MpPotions() const;         // of the kind at hand
    void AutoDrinkMana();          // by itself, if the player wants that
    void WaitForMana();            // while there is a potion that could bring it
    bool WillResumeWork() const;   // by itself, as soon as the next one is ready
    void ShowNoManaNotice();
    static void SetMp(const JSONNode& answer);
    static void ResetMining();  // what the place has set

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void DrinkHealth();
    Task UseMpPotion();
    TaskHandle drinking, toolGlow;
    static inline Ref<ProductionManager> instance;
};

class ProductionPotion : public PotionSlot {  // of the mine's two
public:
    int slot = 0;
    void OnClick(Pointer&) override;
    void OnFrame() override;
};
