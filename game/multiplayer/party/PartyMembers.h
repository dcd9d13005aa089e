// The other members with level, health and mana, as the game's state lists them: at the village's edge, and on a panel
// with what can be done with each.
#pragma once
#include "game/core/state/Party.h"
#include "game/ui/ActiveScreen.h"

struct PartyMember {  // as its own game tells it
    std::string m_partyID, m_name;
    int m_gender = 0, m_level = 0;
    float m_curHP = 0, m_curMP = 0, m_maxHP = 0, m_maxMP = 0;
};

class PartySlot : public Component {  // a line at the edge
public:
    Ref<Image> hp_bar, mp_bar;
    Ref<Text> NameText, LevelText;
    std::string PlayerName;
    int PlayerLevel = 0;

    void InitText();
    void OnFrame() override;

private:
    float secondsUntilRefresh = 0;
    int strange = 0;  // looks that found it in another party
};

class PartyView : public Component {
public:
    Ref<Node> PartyViewButton, PartyViewGroup;
    List<Ref<PartySlot>> partySlots;

    void DataUpdate();
    void PartySlotUpdate(int index, const PartyMember& member);
    void OnPartyLeftViewButtonClick();
    void OnPartyScreenOpen();
    void OnCreated() override { DataUpdate(); }
};

class PartyInfo : public Component {  // a member on the panel
public:
    static constexpr int own = 5;  // this player's place; the others' count from 0
    Ref<Image> portrait;
    Ref<Node> leaderMark;
    Ref<Text> partyMembersNameLabel, levelLabel;
    List<Ref<Image>> deeds;  // the leader's with another member

    void SetPlayerDetail(int index);
    void SetDetailMine();
    void PartyMemberInfo(int index);
    void PartyMemberFire(int index);
    void PartyMemberAssignment(int index);

private:
    void Draw(const GameInformation::Member& who);
};

class PartyMemberDetailScreen : public ActiveScreen {
public:
    Ref<Text> title;
    List<Ref<PartyInfo>> partyInfos;  // this player first

    void DisplayPartyMembers();
    void OnLeavePartyClick() { AskToLeave(); }
    static void AskToLeave();
    void OnCloseButtonClick();
    void Redraw() override { DisplayPartyMembers(); }
};
