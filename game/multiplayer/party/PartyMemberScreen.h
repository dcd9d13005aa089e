// A short list of the other members and the party's bonuses, beside the menu in the village.
#pragma once
#include "engine/ui/Canvas.h"
#include "game/multiplayer/party/PartyMembers.h"

class PartyMemberScreen : public ActiveScreen {
public:
    List<Ref<PartyInfo>> partyInfos;
    Ref<Node> partyLayout, bonus;
    Ref<Text> goldBonusLabel, expBonusLabel;
    Ref<CanvasGroup> cg;
    List<std::string> forestPartyNames;

    void DisplayPartyMembers();
    void AddToPartyList(const std::string& name);
    void RemoveFromPartyList(const std::string& name);
    void OnShowButtonClick() { partyLayout->SetActive(true); }
    void OnHideButtonClick() { partyLayout->SetActive(false); }
    void ClosePartyMemberPanel();
    void OnLeavePartyClick();
    void OnPartyClick();
    void OnFirstFrame() override { DisplayPartyMembers(); }

private:
    void ShowBonus();
};
