#include "game/social/mail/MailScreen.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/text/PlayerText.h"
#include "game/core/records/BuildData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/economy/store/Store.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/social/mail/MailAnnouncementScreen.h"
#include "game/social/mail/renewMail.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(MailScreen, ListScreen, headerText, navigationLabel, ClaimAllButton, prevButton, nextButton, characterMailAlarm,
       accountMailAlarm, merchantAnimation)
CALLS(MailScreen, onPrevButtonClick, onNextButtonClick, OnClaimAllButton, OnClaimButtonClick, ShowMerchant,
      HideMerchant)
FIELDS(MailListener, Component, currentAnim)

using Question = DynamicYesNoConfirmationScreen;
constexpr int pageSize = 10;

TaskOf<bool> MailScreen::Load(int wanted) {
    if (mustAskServer) Store::Restore();  // purchases that were paid but never given can come by mail
    isLoading = true;
    bool isLoaded = bool(co_await ServerFunction::Mail().LoadMail(wanted));
    isLoading = false;
    if (!isLoaded) co_return false;
    page = 0;
    CheckForOpenedMail();
    if (isFirstOpen && !Mailbox::Of(wanted).mails.empty()) {
        SoundManager::StopSFX("Mail");
        if (BuildData::Instance().locate == BuildData::LocateType::Korea) SoundManager::PlaySFX("Mail");
        isFirstOpen = false;
    }
    co_return true;
}

void MailScreen::CheckForOpenedMail() {
    auto isNew = [](const Shared<Mail>& mail) { return mail->mailState == 0; };
    for (bool ofAccount : {false, true})
        if (std::ranges::any_of(Mailbox::Of(ofAccount).mails, isNew)) return;
    GameInformation::MailCounter = 0;
}

// --- Drawing

bool MailScreen::HasRewards() const {
    return std::ranges::any_of(Shown(), [](auto& mail) { return !mail->rewards.empty(); });
}

void MailScreen::Redraw() {
    int lastPage = std::max(0, (Shown().Count() - 1) / pageSize);
    page = std::min(page, lastPage);
    headerText->text = Localization::LocalizeItemName(tab ? "Account Mail" : "Character Mail");
    navigationLabel->text = std::to_string(page + 1) + " / " + std::to_string(lastPage + 1);
    prevButton->interactable = page > 0;
    nextButton->interactable = page < lastPage;
    ClaimAllButton->interactable = HasRewards();
    List<Shared<Mail>> letters;
    for (int i = page * pageSize; i < std::min(Shown().Count(), (page + 1) * pageSize); i++) letters.Add(Shown()[i]);
    rows->Show(letters, [this](ListRow& row, const Shared<Mail>& mail) { Draw(row, mail); });
}

static void DrawRewards(ListRow& row, const List<Reward>& rewards) {
    constexpr const char* cells[] = {"Cell0", "Cell1", "Cell2"};
    for (int i = 0; i < int(std::size(cells)); i++) {
        const bool hasReward = i < rewards.Count();
        row.Show(cells[i], hasReward);
        if (hasReward) rewards[i].Show(*row.Widget(cells[i])->Get<ItemSlot>());
    }
}

void MailScreen::Draw(ListRow& row, const Shared<Mail>& mail) {
    row.Say("Title", mail->Title());
    row.Say("TimeLeft", mail->TimeLeft());
    row.Say(mail->rewards.empty() ? "LongText" : "Text", mail->Summary());
    row.Picture("Kind", Sprites::Find("iconbundle", mail->mailState ? "open scroll icon" : "close scroll icon"));
    DrawRewards(row, mail->rewards);
    DrawClaimButton(row, mail);
    row.OnTap("Delete", [this, mail] {
        Question::Ask(mail->DeletionQuestion(), [self = Ref(this), id = mail->mailID] {
            if (self) self->StartTask(self->Work(self->Delete(id)));
        });
    });
    row.OnTap("", [mail] { MailAnnouncementScreen::Open(mail); });
}

// The main button of a notice opens it at first, and then deletes it.
void MailScreen::DrawClaimButton(ListRow& row, const Shared<Mail>& mail) {
    const bool isNotice = mail->mailType == Mail::Notice, isUnreadNotice = isNotice && !mail->mailState;
    const char* words = isNotice ? "Delete" : "Claim";
    if (isUnreadNotice) words = "Open";
    row.Say("ClaimText", Localization::Localize(words));
    row.OnTap("Claim", [this, mail, isUnreadNotice] {
        if (isUnreadNotice)
            MailAnnouncementScreen::Open(mail);
        else
            OnOpenButtonClick(mail);
    });
}

void MailScreen::TurnToPage(int wanted) {
    page = wanted;
    rows->ScrollToTop();
    needsRedraw = true;
}

void MailScreen::OnFrame() {
    bool blinks = int(Time::RealSecondsSinceStart()) % 2 == 0;
    characterMailAlarm->SetActive(Mailbox::OfCharacter().hasMail && blinks);
    accountMailAlarm->SetActive(Mailbox::OfAccount().hasMail && blinks);
}

void MailListener::OnFrame() {
    const char* wanted = GameInformation::MailCounter ? "mailnew" : "mail";
    auto figure = node->Get<SkeletonAnimation>();
    figure->SetEnabled(GameInformation::MailCounter != 0);
    if (currentAnim == wanted) return;
    currentAnim = wanted;
    figure->SetAnimationName(wanted);
}

// --- Claiming

void MailScreen::Confirm(bool ofAccount, std::function<void()> onConfirmed) {
    if (!ofAccount) return onConfirmed();
    Question::Ask("If you receive the item now, you cannot receive other characters. Would you like to go on?",
                  std::move(onConfirmed));
}

TaskOf<bool> MailScreen::Claim(Shared<Mail> mail) {
    mail->mailState = 1;
    Answer answer = co_await ServerFunction::Mail().MailReceive(mail);
    if (!answer) co_return answer.code == Mail_Instance::gone;
    if (!mail->rewards.empty()) co_await ShowRewards(mail->rewards, "MailClaimPanel");
    co_return true;
}

void MailScreen::OnOpenButtonClick(Shared<Mail> mail) {
    SoundManager::PlaySFX("ItemPopupScreen");
    auto claim = [self = Ref(this), mail] {
        if (self) self->StartTask(self->Work(self->ClaimMail(mail)));
    };
    if (mail->rewards.empty())  // claiming such a letter only deletes it
        Question::Ask(mail->DeletionQuestion(), claim);
    else
        Confirm(mail->ofAccount, claim);
}
Task MailScreen::ClaimMail(Shared<Mail> mail) {
    const bool isGone = co_await Claim(mail);  // also if it had expired; after any other refusal it stays
    if (isGone) co_await Reload();
    CheckForOpenedMail();
}

void MailScreen::OnClaimAllButton() {
    if (busy || !HasRewards()) return;
    SoundManager::PlayButtonTapSFX();
    Confirm(tab, [self = Ref(this)] {
        if (self) self->StartTask(self->Work(self->ClaimAll()));
    });
}
static bool IsAmong(const List<Shared<Mail>>& letters, const Shared<Mail>& mail) {
    return std::ranges::any_of(letters, [&](auto& other) { return other->mailID == mail->mailID; });
}

// Returns what was in the letters that have left the list.
static List<Reward> RewardsOfClaimed(const List<Shared<Mail>>& before, const List<Shared<Mail>>& now) {
    List<Reward> rewards;
    for (auto& mail : before)
        if (!IsAmong(now, mail)) rewards.insert(rewards.end(), mail->rewards.begin(), mail->rewards.end());
    return rewards;
}

// Returns the titles of the letters with rewards that are still there, each only once.
static List<std::string> TitlesOfRemaining(const List<Shared<Mail>>& before, const List<Shared<Mail>>& now) {
    List<std::string> titles;
    for (auto& mail : now) {
        std::string title = EscapeTags(mail->Title());
        if (IsAmong(before, mail) && !mail->rewards.empty() && !titles.Contains(title)) titles.Add(title);
    }
    return titles;
}

static void TellThatBagsAreFull(const List<std::string>& titlesOfRemaining) {
    constexpr int most = 3;
    std::string message = Localization::Localize("Inventory slots are full!");
    for (int i = 0; i < std::min(titlesOfRemaining.Count(), most); i++) message += "\n" + titlesOfRemaining[i];
    if (titlesOfRemaining.Count() > most) message += "\n...";
    DynamicErrorScreen::Say(message);
}

Task MailScreen::ClaimAll() {
    const List<Shared<Mail>> before = Shown();
    Answer answer = co_await ServerFunction::Mail().AllMailReceive(tab);
    co_await Reload();  // also after a refusal, as letters may have expired
    if (!answer) co_return;
    const List<Reward> rewards = RewardsOfClaimed(before, Shown());
    if (!rewards.empty()) co_await ShowRewards(rewards, "MailClaimScrollPanel");
    const List<std::string> remaining = TitlesOfRemaining(before, Shown());
    if (!remaining.empty()) TellThatBagsAreFull(remaining);
}

void MailScreen::OnClaimButtonClick(int index) {
    SoundManager::PlayButtonTapSFX();
    ShowRewards(Shown()[index]->rewards, "ObtainMailPanel");
}

// --- The rest

Task MailScreen::Delete(int mailID) {
    co_await ServerFunction::Mail().DeleteMail(mailID);
    co_await Reload();
}

void MailScreen::OnBack() {
    if (busy) return;
    if (!isLoading) {
        GameInformation::ExistMail = Mailbox::OfCharacter().hasMail || Mailbox::OfAccount().hasMail;
        LobbyBadges::InitAlarm();  // updates the village's badges
    }
    ListScreen::OnBack();
}
