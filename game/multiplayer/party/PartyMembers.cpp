#include "game/multiplayer/party/PartyMembers.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PartySlot, Component, hp_bar, mp_bar, NameText, LevelText)
FIELDS(PartyView, Component, PartyViewButton, PartyViewGroup, partySlots)
CALLS(PartyView, OnPartyLeftViewButtonClick, OnPartyScreenOpen)
FIELDS(PartyInfo, Component, portrait, leaderMark, partyMembersNameLabel, levelLabel, deeds)
CALLS(PartyInfo, PartyMemberInfo, PartyMemberFire, PartyMemberAssignment)
FIELDS(PartyMemberDetailScreen, ActiveScreen, title, partyInfos, freePlaces)
CALLS(PartyMemberDetailScreen, OnLeavePartyClick, OnCloseButtonClick)

constexpr const char* panel = "Partymanagement";
static UIScreenManager& ScreenManager() { return *UIScreenManager::Instance(); }

static const bool follows = [] {
    PartyManager::onPartyChanged.push_back([] {
        for (auto& view : Node::FindComponents<PartyView>(true)) view->DataUpdate();
        auto members = ScreenManager().Open<PartyMemberDetailScreen>(panel);
        if (!members) return;
        if (PartyID.empty())
            members->OnCloseButtonClick();
        else
            members->DisplayPartyMembers();
    });
    return true;
}();

// --- The list at the edge of the village

void PartySlot::InitText() {
    hp_bar->SetFillAmount(1);
    mp_bar->SetFillAmount(1);
    NameText->text = PlayerName;
    NameText->color = White;
    LevelText->text = std::to_string(PlayerLevel);
}

void PartySlot::OnFrame() {
    if (SceneName != "Lobby") return;
    secondsUntilRefresh -= Time::unscaledDelta;
    if (secondsUntilRefresh > 0) return;
    constexpr float secondsBetweenRefreshes = 1;
    secondsUntilRefresh = secondsBetweenRefreshes;
    const RoomPlayer* player = PartyManager::FindPlayerInRoom(PlayerName);
    InitText();  // with full bars
    if (player)
        CheckParty(*player);
    else
        ShowAbsent();
}

void PartySlot::ShowAbsent() {
    hp_bar->SetFillAmount(0);
    mp_bar->SetFillAmount(0);
    constexpr Color yellow = Color::Hex(0xFFEB04);
    NameText->color = yellow;
}

// If the member seems to be in another party for long, a message was lost, and the server is asked for the party.
void PartySlot::CheckParty(const RoomPlayer& player) {
    constexpr int checksUntilLost = 20;
    const bool isInThisParty = GetPropAs<std::string>(player.props, "PartyID") == PartyID;
    checksInOtherParty = isInThisParty ? 0 : checksInOtherParty + 1;
    if (checksInOtherParty <= checksUntilLost) return;
    checksInOtherParty = 0;
    PartyManager::Instance().RenewalPartyData();
}

void PartyView::DataUpdate() {
    constexpr float rowHeight = 40;
    node->SetActive(!partyMembers.empty());
    PartyViewGroup->SetSize({PartyViewGroup->Size().x, rowHeight * float(partyMembers.Count())});
    for (int i = 0; i < partySlots.Count(); i++) {
        partySlots[i]->node->SetActive(i < partyMembers.Count());
        if (i >= partyMembers.Count()) continue;
        partySlots[i]->PlayerName = partyMembers[i].name;
        partySlots[i]->PlayerLevel = partyMembers[i].level;
        partySlots[i]->InitText();
    }
}
void PartyView::PartySlotUpdate(int index, const PartyMember& member) {
    partySlots[index]->PlayerLevel = partyMembers[index].level;
    partySlots[index]->hp_bar->SetFillAmount(member.m_curHP / member.m_maxHP);
    partySlots[index]->mp_bar->SetFillAmount(member.m_curMP / member.m_maxMP);
}
void PartyView::OnPartyLeftViewButtonClick() {
    SoundManager::PlayButtonTapSFX();
    const bool opens = !PartyViewGroup->IsActiveIgnoringParents();
    const float listWidth = PartyViewGroup->Size().x;
    PartyViewGroup->SetActive(opens);
    PartyViewButton->SetAnchoredPosition({opens ? listWidth : 0, PartyViewButton->AnchoredPosition().y});
    Ref<Node> arrow = PartyViewButton->Child(0);
    arrow->SetLocalScale({opens ? 1.f : -1.f, 1, 1});  // mirrored while the list is hidden
}
void PartyView::OnPartyScreenOpen() {
    SoundManager::PlayButtonTapSFX();
    ScreenManager().Show(panel);
}

// --- The panel

static Member Own() { return {FinalUsername, UserIDRandNumber, CharacterPlayer, PlayerLevel}; }

void PartyInfo::Draw(const Member& who) {
    portrait->sprite = Outfit::PortraitOf(who.name, who.gender);
    partyMembersNameLabel->text = who.name;
    levelLabel->text = Localization::Level(who.level);
    leaderMark->SetActive(who.name == partyMasterName);
    const bool isAllowed = ePartyMaster == E_PARTYMASTER::E_MASTER && who.name != FinalUsername;
    constexpr const char* looks[] = {"button_Blue", "button_delete"};
    for (int i = 0; i < deeds.Count(); i++)  // grey ones can be tapped, too, and say why not
        deeds[i]->sprite = Sprites::Find("renewuiresource", isAllowed ? looks[i] : "button_grey");
    node->SetActive(true);
}
void PartyInfo::SetPlayerDetail(int index) { Draw(partyMembers[index]); }
void PartyInfo::SetDetailMine() { Draw(Own()); }

void PartyInfo::PartyMemberInfo(int index) {
    SoundManager::PlayButtonTapSFX();
    Member who = index >= own ? Own() : partyMembers[index];
    LobbyPlayerScreen::ViewInfo({std::to_string(who.id), std::to_string(who.gender), who.name});
}

// Asks the leader whether to do this with the member. `refusalForOneself` is shown if he has chosen himself.
static void ConfirmMemberAction(int index, const char* refusalForOneself, std::string_view question,
                                void (PartyManager::*action)(const std::string&)) {
    SoundManager::PlayButtonTapSFX();
    if (ePartyMaster != E_PARTYMASTER::E_MASTER) return void(DynamicErrorScreen::Say("You have not power"));
    if (index >= PartyInfo::own) return void(DynamicErrorScreen::Say(refusalForOneself));
    std::string name = partyMembers[index].name;
    DynamicYesNoConfirmationScreen::Ask(name + " " + Localization::Localize(question),
                                        [name, action] { (PartyManager::Instance().*action)(name); });
}
void PartyInfo::PartyMemberFire(int index) {
    ConfirmMemberAction(index, "Not fired you", "is fire?", &PartyManager::EmitKickMember);
}
void PartyInfo::PartyMemberAssignment(int index) {
    ConfirmMemberAction(index, "You are already party master", "is Assign?", &PartyManager::EmitMandate);
}

void PartyMemberDetailScreen::DisplayPartyMembers() {
    for (auto& entry : partyInfos) entry->node->SetActive(false);
    const int members = PartyID.empty() ? 0 : partyMembers.Count() + 1;  // `partyMembers` lists the others only
    title->text = Localization::Localize("Members") + " (" + std::to_string(members) + ")";
    for (int i = 0; i < freePlaces.Count(); i++)
        freePlaces[i]->SetActive(!PartyID.empty() && i < PartyLink::partyMaxMemberCount);
    if (PartyID.empty()) return;
    partyInfos[0]->SetDetailMine();
    for (int i = 0; i < std::min(partyMembers.Count(), partyInfos.Count() - 1); i++)
        partyInfos[i + 1]->SetPlayerDetail(i);
}
void PartyMemberDetailScreen::AskToLeave() {
    SoundManager::PlayButtonTapSFX();
    DynamicYesNoConfirmationScreen::Ask("Are you sure you want to leave the party?",
                                        [] { PartyManager::Instance().EmitLeaveParty(); });
}
void PartyMemberDetailScreen::OnCloseButtonClick() { ScreenManager().ForceHide(panel); }
