// The panel of the own party: its bonuses, members, players to invite, requests to join, and chat.
#pragma once
#include "engine/data/Json.h"
#include "game/core/state/Party.h"
#include "game/social/chat/window/TalkLines.h"
#include "game/ui/ActiveScreen.h"

class PartyInfoUserSlot : public Component {  // a player in one of the lists
public:
    // Who the player in the row is. MASTER: a member, as the party's leader sees him; MEMEBER: a member, as the others
    // see him; NONE: somebody who can be invited; JOIN: somebody who asks to join.
    enum class SlotType { MASTER, MEMEBER, NONE, JOIN };
    Ref<Text> levelText, nameText;
    Ref<Image> portrait;
    Ref<Node> inviteButtonObj, mandateButtonObj, OkButtonObj, rejectButtonObj, kickButtonObj, infoButtonObj, leaderMark;

    int id = -1, gen = -1;

    void SetData(const GameInformation::Member& who, SlotType type);
    void OnInviteButtonClick();
    void OnMandateButtonClick();
    void OnOkButtonClick();
    void OnRejectButtonClick();
    void OnKickButtonClick();
    void OnInfoButtonClick();
};

class PartyInfoScreen : public ActiveScreen {
public:
    enum Tab { Members, Candidates, Waiting };
    enum CandidatesTab { Here, Friends };

    Ref<Node> partyInfoUserSlotPrefab, userSlotParent, nonUserNoticeObj, buffInfoObj, userSubListButtonGroup, silence;
    List<Ref<Node>> freePlaces;
    Ref<TalkLines> lines;
    Ref<InputField> chattingInputField;
    Ref<Text> partyNameText, dungeonTypeText, masterText, publicTypeText, memberCountText, buffTitleText, buffValueText;
    List<Ref<Button>> userListButtons, userSubListButtons;

    void RenewalPartyData();
    void SetList(int type);
    void SetSubUserList(int index);
    void SetSubList(const List<std::string>& namesInParties);
    void SetUserJoinWaitList(const JSONNode& data);
    void ResetSubList();  // after a change by others: the rows stay until the new ones are there
    bool ShowsWaitingList() const { return curList == Waiting; }

    void OnUserListTabButtonClick(int type);
    void OnUserSubListTabButtonClick(int index);
    void OnLeaveButtonClick();
    void OnChatEndEdit();
    void Show() override;
    void OnBack() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void SetPartyInfo();
    void SetPartyBuffData();
    void FillPlayerList(const List<GameInformation::Member>& people, PartyInfoUserSlot::SlotType type);
    void ShowFreePlaces(int count);
    void LoadWaitingPlayers();
    void ShowMembers();
    Task LoadCandidates();
    void ShowCandidates(const List<GameInformation::Member>& people);
    List<Ref<PartyInfoUserSlot>> partyInfoUserSlots;
    int curList = Members, curSubList = Here;
    int drawnChatChanges = -1;                 // the value of `ChatUI::changes` when the chat was drawn last
    List<GameInformation::Member> candidates;  // in the order of their rows
    bool hasCandidates = false;                // the server has answered since their tab was chosen
    int playersHere = 0;                       // in this part of the village, this player included
};
