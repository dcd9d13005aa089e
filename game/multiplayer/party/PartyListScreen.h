// The panel of parties that the player can join, with a window for creating one.
#pragma once
#include "game/multiplayer/party/PartyData.h"
#include "game/ui/ActiveScreen.h"

class PartyListScreen;

class PartyInfoUI : public Component {  // a party, in a row of the list or in a window of its own
public:
    Ref<PartyListScreen> partyListScreen;
    Ref<Node> lockImage;
    Ref<Text> dungeonTypeText, partyNameText, partyMasterText, publicTypeText, memberCountText, joinButtonText;
    Ref<Image> joinButtonImage, portrait;  // of the leader
    std::optional<PartyData> partyData;
    bool joinCheck = false;  // the player has asked to join it

    void SetData(const PartyData& party, bool hasRequested);
    void ChangeJoinCheck(const List<int>& requestedPartyIds);
    void OnInfoButtonClick();
    void OnJoinButtonClick();
    void OnCancelButtonClick();
};

class PartyCreateUI : public Component {
public:
    List<Ref<Button>> dungeonTypeButtons, publicTypeButtons, maxMemberButtons;
    Ref<InputField> partyNameInputField, passInputField;
    int partyType = 0, partyMaxMember = 5, partyDungeonType = 0;

    void UIReset();
    void OnDungeonButtonClick(int type);
    void OnPublicButtonClick(int type);
    void OnMaxMemberButtonClick(int buttonIndex);
    void OnCreateButtonClick();
    void OnCancelButtonClick();

private:
    void Draw();
};

class PartyListScreen : public ActiveScreen {
public:
    Ref<Node> popupPanel, partyListSlotPrefab, listContentTr, noneText;
    Ref<PartyCreateUI> createUI;
    Ref<PartyInfoUI> infoUI;
    Ref<Text> popupHeaderText, popupContentText;
    Ref<Node> popupPassParent, popupOkButton, popupCancelButton;
    Ref<Button> popupJoinButton;
    List<Ref<PartyInfoUI>> partyListSlots;

    void SettingPartyList(const List<PartyData>& parties, const List<int>& requestedPartyIds);
    void SettingPartyJoinButton(const List<int>& requestedPartyIds);
    void ShowPopupPanel(const PartyData& party, bool hasRequested);
    void ShowPopupPanel(const std::string& header, const std::string& content);
    void ClosePopupPanel();

    void OnCreateButtonClick();
    void OnSearchButtonClick() {}
    void OnRenewalButtonClick();
    void Show() override;
    void OnFrame() override;

private:
    void FitWindowTo(int rows);
    void SetUpPopupJoinButton(int partyId, bool hasRequested);
};
