// The panel that shows one letter in full.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"
#include "game/social/mail/Mail.h"

class MailAnnouncementScreen : public BenchScreen {
public:
    Ref<Text> MailTitle, MailDescription, MailHeaderLabel, MailDurationLabel;
    Ref<Node> Paper, RewardsArea, DeleteNoticeContainer;
    Ref<Button> ClaimRewardsButton, DeleteButton, CloseButton;

    static void Open(Shared<Mail> mail);
    void OnClaimRewardsButtonClick();
    void OnDeleteButtonClick();
    void Redraw() override;

private:
    Task Read(Shared<Mail> read);
    Task Claim();
    Task Delete();
    void DrawText();
    void DrawRewards();
    void FitToText();
    void Leave();  // closes the panel, and loads the mailbox again
    Shared<Mail> mail;
};
