// A question with yes and no. It closes, then what was answered is done. Give it an action or set one flag:
//
//   DynamicYesNoConfirmationScreen::Ask(message)->isPartyLeave = true;
//   DynamicYesNoConfirmationScreen::Ask("Do you wish to continue?", [] { ... });
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicYesNoConfirmationScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel, titleLabel;
    Ref<SkeletonAnimation> GlowingSkeleton;

    // What the question is about; of several flags the first in the order of the .cpp's list counts.
    bool isGuildAllianceRelease = false, isPartyMine = false, IsPartyChannel = false, isBossLeave = false;
    bool isTutorial = false, isQuit = false, isForShieldEvolution = false, isForShieldAdvance = false;
    bool isPartyLeave = false, isDeleteListing = false, isChannelChange = false, isUseStardustWorldMapStart = false;
    bool isLeakStamina = false, isFromAddSelect = false, toCooperativeLobby = false,
         isFinishCompanionUpgrade = false;  // say more about the others

    std::vector<std::function<void()>> OnClickYesButton;  // the asker's own
    // The asker's listeners on the two buttons do everything, closing too.
    bool bIsCustomYesButton = false, bIsCustomNoButton = false;
    bool isYesClick = false;

    int nPartymemberIndex = 0;
    std::string strPartyMemberName;
    static inline int ChannelNumber = 0;

    // What yes and no do about a subject; its owner says so once. They are handed the closed question, which is gone
    // with the frame: what takes longer runs on `CoroutineHandler`, with copies.
    using Flag = bool DynamicYesNoConfirmationScreen::*;
    using Answer = std::function<void(DynamicYesNoConfirmationScreen&)>;
    static bool Yes(Flag flag, Answer answer);
    static bool No(Flag flag, Answer answer);

    static Ref<DynamicYesNoConfirmationScreen> Ask(std::string_view message, std::function<void()> yes = {});
    static void AskToLeave();                         // the game: also while nothing else can be tapped
    static TaskOf<bool> Agrees(std::string message);  // true by "yes" alone, however else the question ends
    static bool Decline();                            // what is asked now, for the back key; false: nothing is
    void InitializeMessage(std::string_view message1, std::string_view message2 = {});
    void InitializeTitle(std::string_view title);
    void SetIsGlowing(bool on);
    // Questions of a party's leader about a member.
    void PartyMemberFire(int nIndex);
    void PartyMemberAssign(int nIndex);
    static void ChangeChannel(bool together = false);  // to `ChannelNumber`; together: for dungeons played so
    Ref<Button> YesButton() const { return Choice(0); }
    Ref<Button> NoButton() const { return Choice(1); }

    void OnYesButtonClick();
    void OnNoButtonClick();
    void Show() override;
    void OnShownAgain() override;
    void OnBack() override;
    void OnDestroyed() override;
    void OnMessageClosed() override;  // the question is over, too: No

    static inline std::function<void()> goOn;           // a stage or fight that stood still for the question
    static inline std::function<void()> leaveStage;     // gives back what it has brought so far
    static inline std::function<bool()> mustAnswerYes;  // a guide lets the player do nothing else

private:
    Ref<Button> Choice(int index) const;
    void AnswerAlliance();
    void TellLostReward();
    bool isAnswered = false;
};
