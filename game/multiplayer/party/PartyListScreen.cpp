#include "game/multiplayer/party/PartyListScreen.h"

#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/multiplayer/party/PartyInfoScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/Rows.h"

FIELDS(PartyInfoUI, Component, partyListScreen, lockImage, dungeonTypeText, partyNameText, partyMasterText,
       publicTypeText, memberCountText, joinButtonText, joinButtonImage, portrait)
CALLS(PartyInfoUI, OnInfoButtonClick, OnJoinButtonClick, OnCancelButtonClick)
FIELDS(PartyCreateUI, Component, dungeonTypeButtons, publicTypeButtons, maxMemberButtons, partyNameInputField,
       passInputField)
CALLS(PartyCreateUI, OnDungeonButtonClick, OnPublicButtonClick, OnMaxMemberButtonClick, OnCreateButtonClick,
      OnCancelButtonClick)
FIELDS(PartyListScreen, ActiveScreen, popupPanel, partyListSlotPrefab, listContentTr, noneText, createUI, infoUI,
       popupHeaderText, popupContentText, popupPassParent, popupOkButton, popupCancelButton, popupJoinButton)
CALLS(PartyListScreen, OnCreateButtonClick, OnSearchButtonClick, OnRenewalButtonClick, ClosePopupPanel)

static std::string Translated(std::string_view key) { return Localization::Localize(key); }
static PartyManager& Party() { return PartyManager::Instance(); }
static void PlayTapSound() { SoundManager::PlayButtonTapSFX(); }

// --- One party

void PartyInfoUI::SetData(const PartyData& party, bool hasRequested) {
    partyData = party;
    joinCheck = hasRequested;
    const bool needsPassword = party.partyType == PartyData::hidden;
    if (lockImage) lockImage->SetActive(needsPassword);
    dungeonTypeText->text = PartyManager::GetDungeonTypeString(party.partyDungeonType);
    partyNameText->text = party.partyName;
    if (!party.members.empty())
        portrait->sprite = Outfit::PortraitOf(party.master, std::max(0, party.members[0].gender));
    if (partyMasterText) partyMasterText->text = party.master;
    if (publicTypeText) publicTypeText->text = Translated(needsPassword ? "Nondisclosure" : "Public");
    memberCountText->text = PartyManager::MemberCountTextFormat(party.members.Count(), party.partyMaxMemberCount);
    joinButtonText->text = Translated(hasRequested ? "Cancel Sign up" : "Sign up");
    const char* joinButtonLook = hasRequested ? "button_Scarlet" : party.IsFull() ? "button_Gray" : "button_BlueGreen";
    joinButtonImage->sprite = Sprites::Find("renewuiresource", joinButtonLook);
    node->SetActive(true);
}

void PartyInfoUI::ChangeJoinCheck(const List<int>& requestedPartyIds) {
    if (partyData && node->IsActiveIgnoringParents())
        SetData(PartyData(*partyData), requestedPartyIds.Contains(partyData->partyId));
}
void PartyInfoUI::OnInfoButtonClick() {
    PlayTapSound();
    if (partyData) partyListScreen->infoUI->SetData(*partyData, joinCheck);
}
void PartyInfoUI::OnJoinButtonClick() {
    PlayTapSound();
    if (partyData) partyListScreen->ShowPopupPanel(*partyData, joinCheck);
}
void PartyInfoUI::OnCancelButtonClick() {
    PlayTapSound();
    node->SetActive(false);
}

// --- The list

void PartyListScreen::Show() {
    ActiveScreen::Show();
    Party().EmitGetList();
}
void PartyListScreen::OnFrame() {  // the list would stick out behind the two windows
    noneText->Parent()->SetActive(!createUI->node->IsActiveIgnoringParents() &&
                                  !infoUI->node->IsActiveIgnoringParents());
}
void PartyListScreen::OnRenewalButtonClick() {
    PlayTapSound();
    Party().EmitGetList();
}
void PartyListScreen::OnCreateButtonClick() {
    PlayTapSound();
    createUI->UIReset();
    createUI->node->SetActive(true);
}

// The window is as high as its rows, up to four of them. A low one lies over the player's character, which would stick
// out behind it.
void PartyListScreen::FitWindowTo(int rows) {
    constexpr float frame = 200, row = 104, emptyList = 280;  // heights; the owl of an empty list needs its place
    constexpr float middleOverCharacter = 19, topEdge = 267;
    constexpr int maxRows = 4;
    const float height = frame + (rows == 0 ? emptyList : row * float(std::min(rows, maxRows)));
    Ref<Node> window = noneText->Parent();
    window->SetSize({window->Size().x, height});
    window->SetAnchoredPosition({0, std::min(middleOverCharacter, topEdge - height / 2)});
}

void PartyListScreen::SettingPartyList(const List<PartyData>& parties, const List<int>& requestedPartyIds) {
    FitWindowTo(parties.Count());
    noneText->SetActive(parties.empty());
    while (partyListSlots.Count() < parties.Count())
        partyListSlots.Add(partyListSlotPrefab->Copy(listContentTr)->Get<PartyInfoUI>());
    for (int i = 0; i < partyListSlots.Count(); i++) {
        partyListSlots[i]->partyListScreen = this;
        if (i < parties.Count())
            partyListSlots[i]->SetData(parties[i], requestedPartyIds.Contains(parties[i].partyId));
        else
            partyListSlots[i]->node->SetActive(false);
    }
}
void PartyListScreen::SettingPartyJoinButton(const List<int>& requestedPartyIds) {
    for (auto& row : partyListSlots) row->ChangeJoinCheck(requestedPartyIds);
}

// --- Questions and messages about a party

// Asks whether to join the party or, if the player has requested that, whether to take the request back.
void PartyListScreen::ShowPopupPanel(const PartyData& party, bool hasRequested) {
    const bool needsPassword = !hasRequested && party.partyType == PartyData::hidden;
    popupPassParent->SetActive(needsPassword);
    popupHeaderText->text = Translated(hasRequested ? "Cancel Sign up" : "Sign up");
    if (hasRequested)
        popupContentText->text =
            party.partyName + "\n" + Translated("Are you sure you want to cancel your party membership application?");
    else
        popupContentText->text = Format(Translated("{0} Would you like to join the party?"), party.partyName);
    SetUpPopupJoinButton(party.partyId, hasRequested);
    popupOkButton->SetActive(false);
    popupCancelButton->SetActive(true);
    popupJoinButton->node->SetActive(true);
    popupPanel->SetActive(true);
}

void PartyListScreen::SetUpPopupJoinButton(int partyId, bool hasRequested) {
    constexpr bool alsoHidden = true;
    auto password = popupPassParent->GetInChildren<InputField>(alsoHidden);
    password->SetText("");
    popupJoinButton->onClick.Clear();
    popupJoinButton->onClick.Add([this, partyId, hasRequested, password] {
        PlayTapSound();
        if (hasRequested)
            Party().EmitPartyJoinCancel(partyId);
        else
            Party().EmitPartyJoin(partyId, ToCleanSingleLine(password->text));
        infoUI->node->SetActive(false);
    });
}

void PartyListScreen::ShowPopupPanel(const std::string& header, const std::string& content) {
    popupHeaderText->text = Translated(header);
    popupContentText->text = Translated(content);
    popupOkButton->SetActive(true);
    for (auto& other : List<Ref<Node>>{popupPassParent, popupCancelButton, popupJoinButton->node})
        other->SetActive(false);
    popupPanel->SetActive(true);
}
void PartyListScreen::ClosePopupPanel() {
    PlayTapSound();
    popupPanel->SetActive(false);
}

// --- Creating a party. Cooperative ones are created only in the temple's hall, always for five members and open to
// all.

void PartyCreateUI::UIReset() {
    partyType = 0;
    partyMaxMember = PartyData::maxMembers;
    partyDungeonType = GameInformation::toCooperativeLobby ? PartyData::cooperative : PartyData::adventure;
    partyNameInputField->SetText("");
    passInputField->SetText("");
    Draw();
}

void PartyCreateUI::Draw() {
    const bool isForTemple = partyDungeonType == PartyData::cooperative;
    MarkChosenButton(dungeonTypeButtons, partyDungeonType);
    MarkChosenButton(publicTypeButtons, partyType);
    MarkChosenButton(maxMemberButtons, partyMaxMember - PartyData::minMembers);
    // The temple's hall is for the temple only, the village for all else.
    for (int type = 0; type < dungeonTypeButtons.Count(); type++) {
        const bool needsHall = type == PartyData::cooperative;
        dungeonTypeButtons[type]->node->SetActive(needsHall == GameInformation::toCooperativeLobby);
    }
    publicTypeButtons[PartyData::hidden]->node->SetActive(!isForTemple);
    for (int i = 0; i < maxMemberButtons.Count(); i++) {
        const bool isLargest = PartyData::minMembers + i == PartyData::maxMembers;
        maxMemberButtons[i]->node->SetActive(isLargest || !isForTemple);
    }
    const bool needsPassword = partyType == PartyData::hidden;
    passInputField->interactable = needsPassword;
    passInputField->node->SetActive(needsPassword);
}

void PartyCreateUI::OnDungeonButtonClick(int type) {
    if (partyDungeonType == type) return;
    partyDungeonType = type;
    PlayTapSound();
    partyMaxMember = PartyData::maxMembers;
    Draw();
}
void PartyCreateUI::OnPublicButtonClick(int type) {
    if (partyType == type) return;
    partyType = type;
    PlayTapSound();
    passInputField->SetText("");
    Draw();
}
void PartyCreateUI::OnMaxMemberButtonClick(int buttonIndex) {
    const int chosen = PartyData::minMembers + buttonIndex;
    if (partyMaxMember == chosen) return;
    partyMaxMember = chosen;
    PlayTapSound();
    Draw();
}
void PartyCreateUI::OnCreateButtonClick() {
    PlayTapSound();
    Party().EmitCreate(partyNameInputField->text, partyType, partyDungeonType, ToCleanSingleLine(passInputField->text),
                       partyMaxMember);
}
void PartyCreateUI::OnCancelButtonClick() {
    PlayTapSound();
    node->SetActive(false);
}
