// Small windows that all events use: the result of an attempt, the prizes, a notice.
#pragma once
#include "game/items/rewards/Reward.h"

class EventPopUpScreen : public ActiveScreen {
public:
    Ref<Image> m_ResultImage;
    Ref<Text> messageLabel;
    Ref<Node> cancelButton;  // shown only if there is an action to confirm

    static void Say(std::string_view message, const char* picture = nullptr, std::function<void()> onConfirm = {});
    void OnConfirmButton();
    void OnBackButton() { OnBack(); }

private:
    std::function<void()> ConfirmButtonAction;
};

// A window on which prizes appear one after the other. To open it, call ShowRewards(prizes, eventRewardPanel).
constexpr const char* eventRewardPanel = "DynamicMultiImagePopUpPanelForEvent";
class DynamicMultiImagePopUpPanelForEvent : public ObtainScreen {
public:
    void OnFirstFrame() override;

private:
    Task ItemAnimationShow();
};

class EventNotice : public ActiveScreen {  // the opener sets its words, pictures and what its buttons do
public:
    Ref<Text> labelText;
    Ref<Node> sign, cancleButton, imageGroupObject;
    List<Ref<Image>> images;
    std::vector<std::function<void()>> onClickCancleButton, onClickOkayButton;

    void SetText(std::string_view text);
    void SetImage(const List<Sprite>& sprites);
    void SetActiveCancleButton(bool active) { cancleButton->SetActive(active); }
    void OnClickCancleButton() { Answer(onClickCancleButton); }
    void OnClickOkayButton() { Answer(onClickOkayButton); }

private:
    void Answer(const std::vector<std::function<void()>>& reactions);
};

void OpenEventItemShop();  // closes all panels, and opens the mall's page of event items
