// The scene of the mine and the jungle: the two landscapes, values that all work there shares, and the player's two
// potions.
#pragma once
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/items/slots/PotionSlot.h"

class ProductionBase;

class ProductionManager : public Component {
public:
    static Ref<ProductionManager> Get() { return instance; }  // null in other scenes
    static bool Jungle();
    // How many seconds a piece of work takes, and how many seconds its result is shown afterwards.
    static float ProductionTime();
    static float DelayTime();
    static std::string MiningSpriteName();  // the tool's picture
    static constexpr int minLevel = 10;
    static constexpr const char* levelTooLowText = "Minimum level of mining and collection is 10.";

    Ref<Node> cave, jungle;          // the landscapes
    Ref<Node> MpNotificationWindow;  // a message that fades by itself
    Ref<ProductionBase> production;  // the work of the player's own character
    float MpConsumption = 0;
    bool mining = false;  // the work goes on by itself once there is mana again

    static void EquipTool();  // gives the character the tool for its skill level, in all players' games
    Task SettingSword();      // equips a new, better tool, which shines at first
    static Task OutColor(Ref<SkeletonAnimation> figure, float seconds = 3);  // makes the figure's tool glow

    static constexpr int healthSlot = 0, manaSlot = 1;
    void OnPotionClick(int slot);
    bool IsDrinkingManaPotion() const;  // whether a mana potion is being drunk, or fetched from the bag
    int MpPotions() const;              // how many mana potions of the chosen kind are left
    void AutoDrinkMana();               // drinks a mana potion if the player has switched that on
    void WaitForMana();                 // keeps the work waiting if a mana potion is left
    bool WillResumeWork() const;        // whether the work goes on by itself after the next potion
    void ShowNoManaNotice();
    static void SetMp(const JSONNode& answer);
    static void ResetMining();  // ends the work, and does not resume it later

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    int SecondsUntilWork() const;  // until enough potions are drunk
    void DrinkHealth();
    Task UseMpPotion();
    TaskHandle drinkTask, toolGlowTask;
    int shownSeconds = 0;  // in `MpNotificationWindow`
    static inline Ref<ProductionManager> instance;
};

class ProductionPotion : public PotionSlot {  // one of the mine's two potions
public:
    int slot = 0;
    void OnClick(Pointer&) override;
    void OnFrame() override;
};
