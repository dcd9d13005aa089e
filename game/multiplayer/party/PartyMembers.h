// The party's members: a list with level, health and mana at the edge of the village, and a panel with buttons for each
// member.
#pragma once
#include "game/core/state/Party.h"
#include "game/ui/ActiveScreen.h"

struct PartyMember {  // as the member's own game sends it
    std::string m_partyID, m_name;
    int m_gender = 0, m_level = 0;
    float m_curHP = 0, m_curMP = 0, m_maxHP = 0, m_maxMP = 0;
};

class PartySlot : public Component {  // a member in the list at the edge
public:
    Ref<Image> hp_bar, mp_bar;
    Ref<Text> NameText, LevelText;
    std::string PlayerName;
    int PlayerLevel = 0;

    void InitText();
    void OnFrame() override;

private:
    void ShowAbsent();  // the member is not in this room
    void CheckParty(const RoomPlayer& player);
    float secondsUntilRefresh = 0;
    int checksInOtherParty = 0;  // how many in a row have found the member there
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
    static constexpr int own = 5;  // index of this player; the others count from 0
    Ref<Image> portrait;
    Ref<Node> leaderMark;
    Ref<Text> partyMembersNameLabel, levelLabel;
    List<Ref<Image>> deeds;  // buttons that only the leader can use, on other members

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
    List<Ref<Node>> freePlaces;

    void DisplayPartyMembers();
    void OnLeavePartyClick() { AskToLeave(); }
    static void AskToLeave();
    void OnCloseButtonClick();
    void Redraw() override { DisplayPartyMembers(); }
};
