#include "game/multiplayer/party/PartyNotices.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/multiplayer/party/PartyInfoScreen.h"
#include "game/ui/Invitation.h"
#include "game/ui/UIScreenManager.h"

FIELDS(PartyInviteScreen, ActiveScreen, contentText)
CALLS(PartyInviteScreen, OnOkButtonClick, OnRejectButtonClick)
FIELDS(PartyJoinNoticeScreen, ActiveScreen, offTime)
CALLS(PartyJoinNoticeScreen, OnCloseButtonClick, OnShowInfoScreenButtonClick)

void PartyInviteScreen::SetInvitePartyData(const PartyManager::InvitePartyData& invitation) {
    const bool hasParty = invitation.partyId >= 0;
    if (hasParty)
        contentText->text = invitation.characterName + ": " +
                            Format(Localization::Localize("You have been invited to {0} party."), invitation.partyName);
    else
        contentText->text = Format(Localization::Localize("{0} has invited you to a party."), invitation.characterName);
}
void PartyInviteScreen::OnOkButtonClick() {
    SoundManager::PlayButtonTapSFX();
    PartyManager::Instance().EmitInviteOk();
}
void PartyInviteScreen::OnRejectButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto& party = PartyManager::Instance();
    if (!party.inviteDatas.empty()) Invitation::Decline(party.inviteDatas.front().characterName);
    party.OnPartyInviteCancel();
}

void PartyJoinNoticeScreen::OnFrame() {
    if (!PartyManager::IsLeader()) return UIScreenManager::Instance()->ForceHide(ScreenName());
    const bool isCovered = !SceneView::IsTappable(*node->FindInTree("ShowWho"));
    if (isCovered) return;  // its time counts only while the player can tap it
    offTime -= Time::unscaledDelta;
    if (offTime < 0) UIScreenManager::Instance()->ForceHide(ScreenName());
}
void PartyJoinNoticeScreen::OnCloseButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
void PartyJoinNoticeScreen::OnShowInfoScreenButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto screens = UIScreenManager::Instance();
    screens->ForceHide(ScreenName());
    // The leader's panel for the temple stays open, as the members look at theirs, and only he can start.
    if (!screens->IsVisible("CooperativeDungeonStartPanel")) screens->AllBack();
    if (auto hud = screens->GetActiveScreen("LobbyHUDPanel")) hud->CloseRun();
    auto info = screens->Open<PartyInfoScreen>("PartyInfoPanel");
    if (!info) info = screens->Show("PartyInfoPanel").As<PartyInfoScreen>();
    if (info) info->SetList(PartyInfoScreen::Waiting);
}
