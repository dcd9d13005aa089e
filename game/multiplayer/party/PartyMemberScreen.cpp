#include "game/multiplayer/party/PartyMemberScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PartyMemberScreen, ActiveScreen, partyInfos, partyLayout, bonus, goldBonusLabel, expBonusLabel, cg)
CALLS(PartyMemberScreen, OnShowButtonClick, OnHideButtonClick, ClosePartyMemberPanel, OnLeavePartyClick, OnPartyClick)

static const bool follows = [] {
    PartyManager::onPartyChanged.push_back([] {
        for (auto& list : Node::FindComponents<PartyMemberScreen>(true)) list->DisplayPartyMembers();
    });
    return true;
}();

void PartyMemberScreen::DisplayPartyMembers() {
    cg->alpha = partyMembers.empty() ? 0 : 1;
    for (auto& entry : partyInfos) entry->node->SetActive(false);
    if (PartyID.empty()) return;
    for (int i = 0; i < std::min(partyMembers.Count(), partyInfos.Count()); i++) {
        partyInfos[i]->partyMembersNameLabel->text =
            partyMembers[i].name + " (" + Localization::Level(partyMembers[i].level) + ")";
        partyInfos[i]->node->SetActive(true);
    }
    ShowBonus();
}

// The party's bonus stands under the names, and makes the list longer.
void PartyMemberScreen::ShowBonus() {
    constexpr float rowHeight = 28, bonusHeight = 38;
    auto& party = PartyManager::Instance().myParty;
    const int others = partyMembers.Count();
    const bool hasBonus = party && others && party->partyDungeonType != PartyData::cooperative;
    bonus->SetActive(hasBonus);
    cg->node->SetSize({cg->node->Size().x, rowHeight * float(others) + (hasBonus ? bonusHeight : 0)});
    if (!party) return;
    auto [gold, experience] = party->TotalBonus();
    goldBonusLabel->text = "+" + ToText(gold) + "%";
    expBonusLabel->text = "+" + ToText(experience) + "%";
}

void PartyMemberScreen::AddToPartyList(const std::string& name) {
    forestPartyNames.Add(name);
    DisplayPartyMembers();
}
void PartyMemberScreen::RemoveFromPartyList(const std::string& name) {
    forestPartyNames.Remove(name);
    DisplayPartyMembers();
}
void PartyMemberScreen::ClosePartyMemberPanel() { cg->alpha = 0; }
void PartyMemberScreen::OnLeavePartyClick() { PartyMemberDetailScreen::AskToLeave(); }
void PartyMemberScreen::OnPartyClick() { UIScreenManager::Instance()->Show("Party Posting Screen"); }
