#include "game/social/mail/MailAnnouncementScreen.h"

#include "engine/ui/Canvas.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/social/mail/MailScreen.h"
#include "game/social/mail/renewMail.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(MailAnnouncementScreen, BenchScreen, MailTitle, MailDescription, MailHeaderLabel, MailDurationLabel, Paper,
       RewardsArea, DeleteNoticeContainer, ClaimRewardsButton, DeleteButton, CloseButton)
CALLS(MailAnnouncementScreen, OnClaimRewardsButtonClick, OnDeleteButtonClick)

void MailAnnouncementScreen::Open(Shared<Mail> mail) {
    auto window = UIScreenManager::Instance()->Show("OpenMailPanel").As<MailAnnouncementScreen>();
    if (!window) return;
    window->mail = mail;
    bool isUnread = mail->mailState == 0;
    mail->mailState = 1;
    if (isUnread) window->StartTask(window->Read(mail));
}

Task MailAnnouncementScreen::Read(Shared<Mail> read) {
    Answer answer = co_await ServerFunction::Mail().OpenMail(read->mailID, read->mailType);
    if (answer.code == Mail_Instance::gone) co_return Leave();
    MailScreen::CheckForOpenedMail();
    UIScreenManager::Redraw();
}

void MailAnnouncementScreen::Redraw() {
    const bool hasOnlyText = mail->HasOnlyText();
    const char* header = hasOnlyText ? "Announcement" : "Mail Rewards";
    if (mail->mailType == Mail::Lines) header = "Notice";
    MailHeaderLabel->text = Localization::Localize(header);
    MailTitle->text = mail->Title();
    DrawText();
    MailDurationLabel->text = hasOnlyText ? "" : mail->TimeLeft();
    DrawRewards();
    ClaimRewardsButton->node->SetActive(!hasOnlyText);
    for (auto& button : {ClaimRewardsButton, DeleteButton, CloseButton}) button->interactable = !busy;
}

void MailAnnouncementScreen::DrawText() {
    MailDescription->text = mail->Text();
    const bool isList = MailDescription->text.find('\n') != std::string::npos;
    MailDescription->align = isList ? TextAlign::MiddleLeft : TextAlign::MiddleCenter;
    MailDescription->lineSpacing = isList ? 1.35f : 1;  // each line is a thing of its own
    FitToText();
}

void MailAnnouncementScreen::DrawRewards() {
    for (int i = 0; i < RewardsArea->ChildCount(); i++) {
        Ref<Node> place = RewardsArea->Child(i);
        place->SetActive(i < mail->rewards.Count());
        if (i >= mail->rewards.Count()) continue;
        constexpr bool alsoHidden = true;
        mail->rewards[i].Show(*place->GetInChildren<ItemSlot>(alsoHidden));
        place->Find("Name")->Get<Text>()->text = mail->rewards[i].Words();
    }
}

// The paper is as high as the words need, and the window as high as everything on it.
void MailAnnouncementScreen::FitToText() {
    constexpr float margin = 40;
    constexpr float least = 88;
    constexpr float most = 330;
    constexpr float mostAboveRewards = 190;
    constexpr float restOfWindow = 248;
    constexpr float restWithRewards = 446;
    bool isEmpty = mail->rewards.empty();
    float tall = std::clamp(MailDescription->PreferredHeight() + margin, least, isEmpty ? most : mostAboveRewards);
    Paper->SetSize({Paper->Size().x, tall});
    Ref<Node> window = Paper->Parent();
    window->SetSize({window->Size().x, tall + (isEmpty ? restOfWindow : restWithRewards)});
}

void MailAnnouncementScreen::OnClaimRewardsButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    MailScreen::Confirm(mail->ofAccount, [self = Ref(this)] {
        if (self) self->StartTask(self->Work(self->Claim()));
    });
}
Task MailAnnouncementScreen::Claim() {
    needsRedraw = true;  // the buttons are grey meanwhile
    if (co_await MailScreen::Claim(mail)) Leave();
}

void MailAnnouncementScreen::OnDeleteButtonClick() {
    if (busy) return;
    DynamicYesNoConfirmationScreen::Ask(mail->DeletionQuestion(), [self = Ref(this)] {
        if (self) self->StartTask(self->Work(self->Delete()));
    });
}
Task MailAnnouncementScreen::Delete() {
    needsRedraw = true;  // the buttons are grey meanwhile
    Answer answer = co_await ServerFunction::Mail().DeleteMail(mail->mailID);
    if (!answer && answer.code != Mail_Instance::gone) co_return;
    DeleteNoticeContainer->SetActive(bool(answer));
    if (answer) co_await Seconds(2);
    Leave();
}

void MailAnnouncementScreen::Leave() {
    auto screens = UIScreenManager::Instance();
    if (auto box = screens->Open<MailScreen>("MailPanel")) box->StartTask(box->Reload());
    screens->ForceHide(ScreenName());
}
