#include "game/multiplayer/older/PartyMemberScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PartyMemberScreen, ActiveScreen, partyInfos, partyLayout, goldBonusLabel, expBonusLabel, cg)
CALLS(PartyMemberScreen, OnShowButtonClick, OnHideButtonClick, ClosePartyMemberPanel, OnLeavePartyClick, OnPartyClick)
FIELDS(PartyMemberForestScreen, ActiveScreen)
FIELDS(PartyMemberListener, Component)

void PartyMemberScreen::OnFirstFrame() {
    cg->alpha = 0;
    if (IsStage(SceneName) && !partyMembersName.empty()) DisplayPartyMembers();
}

void PartyMemberScreen::DisplayPartyMembers() {
    struct Bonus {
        const char *gold, *experience;
    };
    static constexpr Bonus bonuses[] = {{"15%", "5%"}, {"30%", "10%"}, {"50%", "15%"}, {"70%", "20%"}};
    cg->alpha = 1;
    for (auto& entry : partyInfos) entry->node->SetActive(false);
    if (auto hud = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel"); hud && SceneName == "Lobby") {
        node->SetParent(hud->hudContainer, false);
        node->SetAnchoredPosition({-468.24f, 58});
    }
    int members = partyMembersName.Count();
    if (PartyID.empty()) return;
    for (int i = 0; i < std::min(members, partyInfos.Count()); i++) {
        partyInfos[i]->partyMembersNameLabel->text =
            partyMembersName[i] + "(" + Localization::Localize("Lvl.") + partyMembersLevel[i] + ")";
        partyInfos[i]->node->SetActive(true);
    }
    if (members < 1 || members > int(std::size(bonuses))) return;
    goldBonusLabel->text = bonuses[members - 1].gold, expBonusLabel->text = bonuses[members - 1].experience;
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

void PartyMemberListener::OnFirstFrame() { canLoadParty = false; }
