// A question with yes and no. Open it, set one flag or add an action, write the question.
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicYesNoConfirmationScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel, titleLabel;
    Ref<SkeletonAnimation> GlowingSkeleton;

    // What the question is about. Whoever owns the subject says with `Yes` what yes does; of several flags the first in
    // the order of `order` counts.
    bool isGuildAllianceRelease = false, isPartyMine = false, IsPartyChannel = false, isBossLeave = false,
         isAddGemstone = false, isRemoveGemstone = false;
    bool isUpgradeGemstone = false, isUnlockGemstone = false, isTutorial = false, isQuit = false,
         isForShieldEvolution = false, isForShieldAdvance = false;
    bool isDeleteMail = false, isPartyLeave = false, isBlockPlayer = false, isDeleteListing = false,
         isChannelChange = false, isDeleteFriened = false;
    bool isUnblockPlayer = false, isUseStardustWorldMapStart = false, isCrafting = false, isUniqueMaterial = false,
         isMaterialProcessing = false;
    bool isEvolution = false, isNoShieldUpgrade = false, isUpgradeLevelIgnore = false, isAccessoryProduction = false,
         isAutoAccessory_in_Unique = false;
    bool IsUseShieldToUpgradeAccessory = false;
    bool isLeakStamina = false, isFromAddSelect = false, toCooperativeLobby = false,
         isFinishCompanionUpgrade = false;  // say more about the others

    std::vector<std::function<void()>> OnClickYesButton, OnClickNoButton;
    bool isYesClick = false, bIsCustomYesButton = false,
         bIsCustomNoButton = false;  // custom: the asker's own listeners do it
    int addGemStoneIndex = 0, addGemStoneID = 0, addGemStoneItemID = 0, addGemStoneFragmentID = 0, gemStoneIndex = 0,
        gemStoneID = 0;
    int mailID = 0, mailInnerIndex = 0, nPartymemberIndex = 0;
    std::string friendName, strPartyMemberName;
    static inline int ChannelNumber = 0;

    using Flag = bool DynamicYesNoConfirmationScreen::*;
    using Answer = std::function<void(DynamicYesNoConfirmationScreen&)>;
    static void Yes(Flag flag, Answer answer);

    static Ref<DynamicYesNoConfirmationScreen> Ask(std::string_view message, std::function<void()> yes = {});
    void InitializeMessage(std::string_view message1, std::string_view message2 = {});
    void InitializeTitle(std::string_view title);
    void SetIsGlowing(bool on);
    void OnYesButtonClick();
    void OnNoButtonClick();
    void Show() override;
    void OnBack() override;
    static inline std::function<void(DynamicYesNoConfirmationScreen&)> onClosed;  // cleans up after the open question
};
