#include "game/multiplayer/party/PartyInfoScreen.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using GameInformation::FinalUsername;
using SlotType = PartyInfoUserSlot::SlotType;
using GameInformation::Member;

FIELDS(PartyInfoUserSlot, Component, levelText, nameText, inviteButtonObj, mandateButtonObj, OkButtonObj,
       rejectButtonObj, kickButtonObj, infoButtonObj, portrait, leaderMark)
CALLS(PartyInfoUserSlot, OnInviteButtonClick, OnMandateButtonClick, OnOkButtonClick, OnRejectButtonClick,
      OnKickButtonClick, OnInfoButtonClick)
FIELDS(PartyInfoScreen, ActiveScreen, partyInfoUserSlotPrefab, lines, userSlotParent, nonUserNoticeObj, buffInfoObj,
       userSubListButtonGroup, freePlaces, silence, chattingInputField, partyNameText, dungeonTypeText, masterText,
       publicTypeText, memberCountText, buffTitleText, buffValueText, userListButtons, userSubListButtons)
CALLS(PartyInfoScreen, OnUserListTabButtonClick, OnUserSubListTabButtonClick, OnLeaveButtonClick, OnChatEndEdit)

static std::string Translated(std::string_view key) { return Localization::Localize(key); }
static PartyManager& Party() { return PartyManager::Instance(); }
static void PlayTapSound() { SoundManager::PlayButtonTapSFX(); }

// --- A player in a list

void PartyInfoUserSlot::SetData(const Member& who, SlotType type) {
    levelText->text = Localization::Level(who.level);
    nameText->text = who.name;
    id = who.id;
    gen = who.gender;
    portrait->sprite = Outfit::PortraitOf(who.name, std::max(0, who.gender));
    portrait->node->SetActive(who.gender >= 0);
    leaderMark->SetActive(Party().myParty && who.name == Party().myParty->master);
    struct {
        Ref<Node>& button;
        bool shown;
    } buttons[] = {{inviteButtonObj, type == SlotType::NONE},
                   {mandateButtonObj, type == SlotType::MASTER},
                   {kickButtonObj, type == SlotType::MASTER},
                   {OkButtonObj, type == SlotType::JOIN},
                   {rejectButtonObj, type == SlotType::JOIN}};
    for (auto& [button, shown] : buttons) button->SetActive(shown);
    node->SetActive(true);
}

// The text with the name says whom the row shows.
void PartyInfoUserSlot::OnInviteButtonClick() {
    PlayTapSound();
    Party().EmitInvite(nameText->text);
}
void PartyInfoUserSlot::OnMandateButtonClick() {
    PlayTapSound();
    Party().EmitMandate(nameText->text);
}
void PartyInfoUserSlot::OnOkButtonClick() {
    PlayTapSound();
    Party().EmitPartyJoinOk(nameText->text);
}
void PartyInfoUserSlot::OnRejectButtonClick() {
    PlayTapSound();
    Party().EmitPartyJoinReject(nameText->text);
}
void PartyInfoUserSlot::OnKickButtonClick() {
    PlayTapSound();
    Party().EmitKickMember(nameText->text);
}
void PartyInfoUserSlot::OnInfoButtonClick() {
    PlayTapSound();
    LobbyPlayerScreen::ViewInfo({std::to_string(id), std::to_string(gen), nameText->text});
}

// --- The party

void PartyInfoScreen::Show() {
    ActiveScreen::Show();
    RenewalPartyData();
}

void PartyInfoScreen::OnBack() {
    PlayButtonSFX();
    ActiveScreen::OnBack();
}

void PartyInfoScreen::RenewalPartyData() {
    if (!Party().myParty) {
        UIScreenManager::Instance()->ForceHide(ScreenName());
        return void(DynamicErrorScreen::Say("Party not found."));
    }
    SetPartyInfo();
    SetPartyBuffData();
    for (int tab = Candidates; tab < userListButtons.Count(); tab++)
        userListButtons[tab]->node->SetActive(PartyManager::IsLeader());
    if (!PartyManager::IsLeader()) curList = Members;
    ResetSubList();
    if (curList == Members) SetList(Members);
}

void PartyInfoScreen::SetPartyInfo() {
    const PartyData& party = *Party().myParty;
    partyNameText->text = party.partyName;
    masterText->text = party.master;
    dungeonTypeText->text = PartyManager::GetDungeonTypeString(party.partyDungeonType);
    publicTypeText->text = Translated(party.partyType ? "Nondisclosure" : "Public");
    memberCountText->text = PartyManager::MemberCountTextFormat(party.members.Count(), party.partyMaxMemberCount);
    buffInfoObj->SetActive(party.partyDungeonType != PartyData::cooperative);
}

void PartyInfoScreen::SetPartyBuffData() {
    const PartyData& party = *Party().myParty;
    auto [gold, experience] = party.TotalBonus();
    buffTitleText->text = Format(Translated("{0} person buff"), party.members.Count());
    auto bonus = [](const char* what, float share) {
        return "<color=#FAAA4Bff>" + Translated(what) + " :</color> +" + ToText(share) + "%";
    };
    buffValueText->text = bonus("Gold", gold) + "\n" + bonus("Experience_text", experience);
}

// --- The lists of players

void PartyInfoScreen::FillPlayerList(const List<Member>& people, SlotType type) {
    while (partyInfoUserSlots.Count() < people.Count())
        partyInfoUserSlots.Add(partyInfoUserSlotPrefab->Copy(userSlotParent)->Get<PartyInfoUserSlot>());
    for (int i = 0; i < partyInfoUserSlots.Count(); i++)
        if (i < people.Count())
            partyInfoUserSlots[i]->SetData(people[i], type);
        else
            partyInfoUserSlots[i]->node->SetActive(false);
    nonUserNoticeObj->SetActive(people.empty());
    const bool listsVillage = curList == Candidates && curSubList == Here;
    nonUserNoticeObj->Get<Text>()->text =
        Translated(listsVillage ? "No one here. Look among your friends." : "No one here.");
    ShowFreePlaces(curList == Members ? Party().myParty->partyMaxMemberCount - people.Count() : 0);
}

void PartyInfoScreen::ShowFreePlaces(int count) {
    for (int i = 0; i < freePlaces.Count(); i++) {
        freePlaces[i]->SetActive(i < count);
        freePlaces[i]->MakeLastSibling();  // below the players
    }
}

void PartyInfoScreen::SetList(int type) {
    if (type != Members && !PartyManager::IsLeader()) return;
    curList = type;
    MarkChosenButton(userListButtons, type);
    userSubListButtonGroup->SetActive(type == Candidates);
    if (type == Candidates) return SetSubUserList(Here);
    if (type == Waiting) return LoadWaitingPlayers();
    ShowMembers();
}

// Asks for those who want to join. The answer comes to SetUserJoinWaitList.
void PartyInfoScreen::LoadWaitingPlayers() {
    UIScreenManager::Instance()->ForceHide("PartyJoinNoticePanel");  // it would cover this list's buttons
    FillPlayerList({}, SlotType::JOIN);
    nonUserNoticeObj->SetActive(false);  // it isn't known yet whether there is somebody
    Party().EmitGetPartyJoinWaitingList(Party().myParty->partyId);
}

void PartyInfoScreen::ShowMembers() {
    const List<Member>& members = Party().myParty->members;
    FillPlayerList(members, SlotType::MEMEBER);
    if (!PartyManager::IsLeader()) return;
    // He can hand over his role to the others, or expel them.
    for (int i = 0; i < members.Count(); i++)
        if (members[i].name != FinalUsername) partyInfoUserSlots[i]->SetData(members[i], SlotType::MASTER);
}

void PartyInfoScreen::SetSubUserList(int index) {
    curSubList = index;
    MarkChosenButton(userSubListButtons, index);
    candidates.clear();
    hasCandidates = false;
    FillPlayerList({}, SlotType::NONE);
    nonUserNoticeObj->SetActive(false);  // it isn't known yet whether there is somebody
    StartTask(LoadCandidates());
    Connecting::CoverUntil([self = Ref(this)] { return !self || self->hasCandidates || self->curList != Candidates; });
}
void PartyInfoScreen::ResetSubList() {
    if (curList == Candidates) StartTask(LoadCandidates());
}
Task PartyInfoScreen::LoadCandidates() {
    if (curSubList == Friends) co_await ServerFunction::Friend().PlayerFriendsList();
    Party().Emit("PARTY_ALL_MEMBERS");  // the answer comes to SetSubList
}

// Those who accept invitations. In the temple's hall also the members of the party that this player left to come here.
static List<Member> PlayersHere() {
    List<Member> people;
    for (auto& player : RoomClient::Game().Others()) {
        auto prop = [&](const char* name) { return GetPropAs<int>(player.props, name); };
        const bool refusesAll = prop("PartyNoApply");
        if (!refusesAll) people.Add({player.name, prop("PlayerID"), prop("Gender"), prop("PlayerLevel")});
    }
    if (!GameInformation::toCooperativeLobby) return people;
    for (auto& member : Party().membersToInvite) {
        const bool isListed = PartyManager::FindPlayerInRoom(member.name);
        if (!isListed) people.Add(member);
    }
    return people;
}
static List<Member> FriendsOnline() {
    List<Member> people;
    for (auto& person : FriendData::Of(FriendData::FRIEND))
        if (person.IsOnline())
            people.Add({person.name, ToIntOr0(person.id), ToIntOr0(person.gender), ToIntOr0(person.level)});
    return people;
}

void PartyInfoScreen::SetSubList(const List<std::string>& namesInParties) {
    if (curList != Candidates) return;
    hasCandidates = true;
    List<Member> people = curSubList == Friends ? FriendsOnline() : PlayersHere();
    std::erase_if(people, [&](auto& person) { return namesInParties.Contains(person.name); });
    ShowCandidates(people);
}

// Nobody's row moves, as a finger may be on its way there. Who can't be invited any more stays, without a button, until
// somebody else takes the place.
void PartyInfoScreen::ShowCandidates(const List<Member>& people) {
    auto isGone = [&](const Member& candidate) { return !std::ranges::count(people, candidate.name, &Member::name); };
    for (auto& person : people) {
        auto row = std::ranges::find(candidates, person.name, &Member::name);
        if (row == candidates.end()) row = std::ranges::find_if(candidates, isGone);  // takes over that place
        if (row == candidates.end())
            candidates.Add(person);
        else
            *row = person;
    }
    while (!candidates.empty() && isGone(candidates.back())) candidates.pop_back();
    FillPlayerList(candidates, SlotType::NONE);
    for (int i = 0; i < candidates.Count(); i++)
        if (isGone(candidates[i]))
            partyInfoUserSlots[i]->SetData(candidates[i], SlotType::MEMEBER);  // a row of this type has no button
}

void PartyInfoScreen::SetUserJoinWaitList(const JSONNode& data) {
    if (curList != Waiting || !Party().myParty) return;
    List<Member> people;
    constexpr int unknown = -1;
    JSONNode names = data["waitingList"], levels = data["waittingListLevel"];
    for (int i = 0; i < names.Count(); i++) {
        std::string name = names[i].AsText();
        if (std::ranges::count(Party().myParty->members, name, &Member::name)) continue;
        const RoomPlayer* here = PartyManager::FindPlayerInRoom(name);
        people.Add({.name = name,
                    .id = unknown,
                    .gender = here ? GetPropAs<int>(here->props, "Gender") : unknown,
                    .level = levels[i].AsInt()});
    }
    FillPlayerList(people, SlotType::JOIN);
}

void PartyInfoScreen::OnUserListTabButtonClick(int type) {
    PlayTapSound();
    SetList(type);
}
void PartyInfoScreen::OnUserSubListTabButtonClick(int index) {
    PlayTapSound();
    SetSubUserList(index);
}
void PartyInfoScreen::OnLeaveButtonClick() {
    PlayTapSound();
    Party().EmitLeaveParty();
}

// --- Chat

void PartyInfoScreen::OnFirstFrame() {
    chattingInputField->onSubmitted.Add([this](const std::string&) { OnChatEndEdit(); });
}
void PartyInfoScreen::OnChatEndEdit() {
    if (!ChatUI::Instance().Say(ChatUI::Party, chattingInputField->text)) return;
    chattingInputField->SetText("");
    lines->ScrollToEnd();
}
void PartyInfoScreen::OnFrame() {
    const int playersBefore = playersHere;
    playersHere = int(RoomClient::Game().Players().size());
    if (playersHere != playersBefore && curSubList == Here) ResetSubList();
    auto& chat = ChatUI::Instance();
    if (drawnChatChanges == chat.changes) return;
    drawnChatChanges = chat.changes;
    lines->Show(chat.Lines(ChatUI::Party), ChatUI::Draw);
    silence->SetActive(chat.Lines(ChatUI::Party).empty());
}
