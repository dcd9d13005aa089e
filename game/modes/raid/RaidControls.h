// The battle buttons of the boss raids and the battle tower: the usual ones, and one for the chart of damage. The event
// server's messages about raids are received here, too.
#pragma once
#include "engine/data/Format.h"
#include "engine/draw/Sprite.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/core/records/Raid.h"

namespace engine {
class JSONNode;
}

class ControllerScreen_BossRaid : public ControllerScreen {
public:
    Ref<Node> damageGraphButton;
    Ref<Text> dealGraphText;

    virtual void BR_DoSkill(const std::string& skillName, int index) { ControllerScreen::DoSkill(skillName, index); }
    void DoSkill(const std::string& skillName, int index) override { BR_DoSkill(skillName, index); }
    void OnGraphButtonClick();

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnQuit() override;

    // Shortens a large number for the ranking: "1234K". `colour`: the letter gets a colour.
    static std::string DetailWindowDamageViewType(double value, bool colour = false);
    static Sprite GetSpriteByRewardTypeAndName(int type, const std::string& name);
    static Sprite GetSpriteByRenewUIBundle(int type, const std::string& name);

    static void ListenForRaidEvents();  // called on the way into each raid; listens for the rest of the run
    static void BossRaidEnd(const JSONNode& message);
    static void PlayerSetEquipmentSocket(const JSONNode& message);
    static void TellWhereRewardIs();  // for players who see no ranking
    // Puts the outfit on that player's character.
    static inline std::function<void(const BossRaidPlayerEquipmentData&)> applyEquipment;

    static void ReportLeaving();                 // tells the event server that this player leaves the raid
    static inline std::optional<DateTime> ends;  // when this raid ends; empty until its room has sent it

protected:
    void Press(int button) override;
};

class ControllerScreen_BattleTower : public ControllerScreen_BossRaid {
public:
    static std::string DetailWindowDamageViewType(double value, bool colour = false);

protected:
    void Press(int button) override;
};
