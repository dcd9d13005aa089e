// The party at a glance: in the village a button for each member, in a stage the others' health and mana.
#pragma once
#include "game/core/Game.h"

class PartyUI : public Component {
public:
    Ref<Node> membersParent, cooperativeButton, otherPlayerClickButtonGroup, myClickButtonGroup, mandateButtonObject,
        kickButtonObject;

    void SetMember();
    void OnMemberButtonClick(int memberIndex);
    void OnCooperativeButtonClick() { OnMemberButtonClick(0); }
    void OnMandateButtonClick();
    void OnKickButtonClick();
    void OnInfoButtonClick();
    void OnLeaveButtonClick();

    void OnCreated() override;

private:
    static constexpr int nobody = -1;
    void Select(int memberIndex);
    std::string TakeSelected();  // a button was tapped: returns the selected member's name, and deselects him
    int curClickUser = nobody;   // index of the selected member
};

class PartyForestUI : public Component {  // a row for each other member in the same room
public:
    struct ForestPartyMemberData {
        std::string Name;
        int Level = 0;
        bool newcomer = false;
        double currentHP = 0, MaxHP = 0;
        float currentMP = 0, MaxMP = 0;
    };
    // By the number of the member's account.
    static inline std::map<int, ForestPartyMemberData> m_DicPartyData;
    static void ChangeData(int UserRandomid, double HP, float MP);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override { m_DicPartyData.clear(); }

private:
    static void UpdateMembers();
    void Draw();
    float secondsUntilRefresh = 0;
};
