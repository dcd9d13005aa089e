#include "game/ui/DynamicYesNoConfirmationScreen.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/assets/MemoryManager.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using namespace GameInformation;

FIELDS(DynamicYesNoConfirmationScreen, ActiveScreen, messageLabel, titleLabel, GlowingSkeleton)
CALLS(DynamicYesNoConfirmationScreen, OnYesButtonClick, OnNoButtonClick)

// --- What it can be about

struct Subject {
    Question::Flag flag;
    const char* name;
};
#define SUBJECT(flag) \
    { &Question::flag, #flag }
static constexpr Subject subjects[] = {SUBJECT(isGuildAllianceRelease),
                                       SUBJECT(isPartyMine),
                                       SUBJECT(IsPartyChannel),
                                       SUBJECT(isBossLeave),
                                       SUBJECT(isTutorial),
                                       SUBJECT(isQuit),
                                       SUBJECT(isForShieldEvolution),
                                       SUBJECT(isForShieldAdvance),
                                       SUBJECT(isPartyLeave),
                                       SUBJECT(isDeleteListing),
                                       SUBJECT(isChannelChange),
                                       SUBJECT(isUseStardustWorldMapStart)};
#undef SUBJECT

static auto& Answers() {
    static std::vector<std::pair<Question::Answer, Question::Answer>> answers(std::size(subjects));
    return answers;
}
static auto& AnswersOf(Question::Flag flag) {
    std::size_t i = 0;
    while (subjects[i].flag != flag)
        if (++i == std::size(subjects)) Fail("yes is never said to this flag");
    return Answers()[i];
}
bool Question::Yes(Flag flag, Answer answer) { return AnswersOf(flag).first = std::move(answer), true; }
bool Question::No(Flag flag, Answer answer) { return AnswersOf(flag).second = std::move(answer), true; }

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static const bool answered[] = {Question::Yes(&Question::isQuit, [](Question&) { MemoryManager::Out(); }),
                                Question::Yes(&Question::isForShieldAdvance, [](Question&) {})};

// --- Asking

Ref<Question> Question::Ask(std::string_view message, std::function<void()> yes) {
    constexpr const char* panel = "DynamicYesNoConfirmationPanel";
    if (auto open = Manager().Open<Question>(panel)) open->OnMessageClosed();
    Manager().Show(panel);
    auto popup = Manager().Open<Question>(panel);
    if (!popup) return {};
    popup->InitializeMessage(message);
    if (yes) popup->OnClickYesButton.push_back(std::move(yes));
    return popup;
}

void Question::AskToLeave() {
    auto question = Ask("Do you wish to exit the game?");
    if (!question) return;
    question->isQuit = true;
    Manager().Lift(*question, 13);  // over windows that wait, and over invitations: "Yes" would seem to accept one
}

TaskOf<bool> Question::Agrees(std::string message) {
    auto yes = std::make_shared<bool>(false);
    Ask(message, [yes] { *yes = true; });
    co_await Until([&] { return *yes || yes.use_count() == 1; });  // the question has let go of it
    co_return *yes;
}

bool Question::Decline() {
    auto open = Manager().Open<Question>("DynamicYesNoConfirmationPanel");
    if (!open) return false;
    open->OnNoButtonClick();
    return true;
}

void Question::Show() {
    Manager().Lift(*this, SceneName == "Forest" || SceneName == "CooperativeForest" ? 6 : 5);
    ActiveScreen::Show();
}

// A new question on the open popup starts clean, or yes would answer the old one too.
void Question::OnShownAgain() {
    AnswerAlliance();
    for (auto& subject : subjects) this->*subject.flag = false;
    isLeakStamina = isFromAddSelect = toCooperativeLobby = isFinishCompanionUpgrade = false;
    bIsCustomYesButton = bIsCustomNoButton = isYesClick = isAnswered = false;
    OnClickYesButton.clear();
    YesButton()->onClick.Clear(), NoButton()->onClick.Clear();
}

void Question::InitializeMessage(std::string_view message1, std::string_view message2) {
    messageLabel->rich = true;
    if (message1.empty()) {
        if (message2.empty()) messageLabel->text.clear();
        return;
    }
    messageLabel->text = Localization::Localize(message1);
    if (!message2.empty()) messageLabel->text += "\n " + Localization::Localize(message2);
    messageLabel->size = float(Localization::GetFontSize());
    messageLabel->maxSize = 26;
}
void Question::InitializeTitle(std::string_view title) { titleLabel->text = Localization::Localize(title); }

void Question::SetIsGlowing(bool on) {
    if (!GlowingSkeleton) return;
    GlowingSkeleton->node->SetActive(on);
    if (on && GlowingSkeleton->State()) GlowingSkeleton->State()->Set(0, "emphasize", true);
}

Ref<Button> Question::Choice(int index) const { return node->Child(0)->Child(index)->Get<Button>(); }

// --- Being answered

void Question::OnYesButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (bIsCustomYesButton) return;
    isYesClick = isAnswered = true;
    auto actions = std::exchange(OnClickYesButton, {});
    for (auto& subject : subjects) {
        if (!(this->*subject.flag)) continue;
        auto& yes = AnswersOf(subject.flag).first;
        if (!yes) LogError(std::string("Nobody says what yes does about ") + subject.name);
        actions = {[this, yes] {
            if (yes) yes(*this);
        }};
        break;
    }
    OnBack();
    for (auto& action : actions) Guard("yes", action);
}

void Question::OnNoButtonClick() {
    if (!isTutorial && !isQuit && mustAnswerYes && mustAnswerYes()) return;
    SoundManager::PlaySFX("ButtonTap");
    bIsBossRaidInvited = false;
    if (std::exchange(isLeakStamina, false)) {
        isAutoRepeat = false;
        SetisAutoPlay(false);
        Manager().Tell("DropSystemPanel", "ShowButton");
    }
    if (bIsCustomYesButton) return;
    isYesClick = false, isAnswered = true;
    bool quit = isQuit, skip = isTutorial;
    if (isFinishCompanionUpgrade) IsCompanionStrengthenDone = true;
    if (skip)
        Manager().ForceHide(ScreenName());  // the guide goes on, with its panels
    else
        OnBack();
    for (auto& subject : subjects) {
        if (!(this->*subject.flag)) continue;
        if (auto& no = AnswersOf(subject.flag).second) no(*this);
        break;
    }
    if ((quit || skip) && goOn && !Manager().IsVisible("LobbyHUDPanel")) goOn();
    TellLostReward();
}

// A party's stage can end without its reward; the player learns of it after any question.
void Question::TellLostReward() {
    bool stage = forestType == ForestType::FOREST || forestType == ForestType::DAILYDUNGEON;
    if (!stage || PartyLink::partyState == PartyState::NONE) return;
    if (PartyLink::notReachableStageClear)
        DynamicErrorScreen::Say("The internet connection is lost and cannot be rewarded.");
    else if (monsterNeedTokill <= 0 && CurHp < 1)
        DynamicErrorScreen::Say("You can't get compensation because you're dead.");
}

// Whoever waits for the answer about an alliance gets one however the question ends.
void Question::AnswerAlliance() {
    if (!isGuildAllianceRelease || std::exchange(isAnswered, true)) return;
    if (auto& no = AnswersOf(&Question::isGuildAllianceRelease).second) no(*this);
}
void Question::OnDestroyed() {
    AnswerAlliance();
    ActiveScreen::OnDestroyed();
}

// A fight may stand still for the answer.
void Question::OnMessageClosed() { node->Active() ? OnNoButtonClick() : OnBack(); }
void Question::OnBack() {
    if (!Ref(this)) return;
    auto& manager = Manager();
    auto open = [&](const char* panel) { return manager.IsVisible(panel); };
    auto close = [&](std::initializer_list<const char*> panels) {
        for (auto panel : panels) manager.ForceHide(panel);
    };
    if (isTutorial) {
        bool bag = open("InventorySystemPanel"), smith = open("BlacksmithPanel");
        if (bag && open("EquipmentPanel")) close({"InventorySystemPanel", "EquipmentPanel", "ItemDetailWindowPanel"});
        if (bag && smith) close({"BlacksmithPanel", "InventorySystemPanel", "BlacksmithUpgradeEquipmentPanel"});
        if (open("CompanionInventoryPanel"))
            close({"CompanionInventoryPanel", "CompanionPVEEquipPanel", "CompanionDetailPanel"});
        close({"SkillsPanel"});
    } else {
        if (!isYesClick && !open("ItemMallPanel")) manager.Tell("CompanionStrengthenPanel", "OnQuestionDeclined");
        if (std::exchange(isFromAddSelect, false)) close({"AddGemStonePanel"});
        AnswerAlliance();
        OnClickYesButton.clear();
    }
    manager.ForceHide(ScreenName());
}
