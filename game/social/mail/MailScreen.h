// The mailboxes of the character and of the account, ten letters a page.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/mail/Mail.h"

class MailScreen : public ListScreen {
public:
    Ref<Text> headerText, navigationLabel;
    Ref<Button> ClaimAllButton, prevButton, nextButton;
    Ref<Node> characterMailAlarm, accountMailAlarm, merchantAnimation;

    void onPrevButtonClick() { TurnToPage(page - 1); }
    void onNextButtonClick() { TurnToPage(page + 1); }
    void OnClaimAllButton();
    void OnOpenButtonClick(Shared<Mail> mail);
    void OnClaimButtonClick(int index);  // shows the rewards of the letter with this index
    void ShowMerchant() { merchantAnimation->SetActive(true); }
    void HideMerchant() { merchantAnimation->SetActive(false); }
    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;

    // Only one character can claim a letter to the account, so the player is asked first.
    static void Confirm(bool ofAccount, std::function<void()> onConfirmed);
    static void CheckForOpenedMail();  // stops the moving figure on the village's mail button if no letter is unread
    // Claims the letter and shows its rewards. Returns false if the server refused and the letter stays.
    static TaskOf<bool> Claim(Shared<Mail> mail);

protected:
    TaskOf<bool> Load(int tab) override;

private:
    List<Shared<Mail>>& Shown() const { return Mailbox::Of(tab).mails; }
    bool HasRewards() const;
    void Draw(ListRow& row, const Shared<Mail>& mail);
    void DrawClaimButton(ListRow& row, const Shared<Mail>& mail);
    void TurnToPage(int page);
    Task ClaimMail(Shared<Mail> mail);
    Task ClaimAll();
    Task Delete(int mailID);
    int page = 0;
    bool isFirstOpen = true, isLoading = false;
};

// Moves the figure on the village's mail button while a letter is unread.
class MailListener : public Component {
public:
    std::string currentAnim = "mail";
    void OnFrame() override;
};
