// The battle buttons of raid and tower: blows and skills as everywhere, beside them who has dealt how much. What the
// event server tells of a raid is heard here, too.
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

    // Large numbers of the ranking; a colour for their letters.
    static std::string DetailWindowDamageViewType(double value, bool colour = false);
    static Sprite GetSpriteByRewardTypeAndName(int type, const std::string& name);
    static Sprite GetSpriteByRenewUIBundle(int type, const std::string& name);

    static void ListenForRaidEvents();  // from the way into a raid on, once a run
    static void BossRaidEnd(const JSONNode& message);
    static void PlayerSetEquipmentSocket(const JSONNode& message);
    static inline std::function<void(const BossRaidPlayerEquipmentData&)> applyEquipment;  // what travels puts it on

    static void ReportLeaving();                 // that this player goes
    static inline std::optional<DateTime> ends;  // this raid, as its room tells

protected:
    void Press(int button) override;
};

class ControllerScreen_BattleTower : public ControllerScreen_BossRaid {
public:
    static std::string DetailWindowDamageViewType(double value, bool colour = false);

protected:
    void Press(int button) override;
};
