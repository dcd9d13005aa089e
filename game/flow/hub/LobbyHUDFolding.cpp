// What of the hub's buttons can be folded away, and buttons that are made while the game runs.
#include "engine/ui/Controls.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyGrowthHints.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/LobbyOffers.h"
#include "game/flow/hub/people/MoveMentScreen.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

void LobbyHUDScreen::OnShowHUDToggleClick() {
    if (FullChattingView == 1) return;
    SoundManager::PlaySFX("ButtonTap");
    hudContainer->SetActive(showHUDToggle->isOn);
    if (showHUDToggle->isOn) node->Get<LobbyGrowthHints>()->Slide(false);
}
void LobbyHUDScreen::OnHUDCloseButtonClick() {
    showHUDToggle->isOn ? showHUDToggle->SetIsOn(false) : hudContainer->SetActive(false);
}
void LobbyHUDScreen::OnMoveMnetHUDCloseButtonClick() { node->GetInChildren<MoveMentScreen>(true)->Fold(); }

void LobbyHUDScreen::OnButtonsOpen() {
    SoundManager::PlaySFX("ButtonTap");
    bool shown = BasicButtons->ActiveSelf();
    BasicButtons->SetActive(!shown);
    buttonOpenBtn->SetActive(shown), buttonCloseBtn->SetActive(!shown);
}

// On: the player has folded the chat away.
void LobbyHUDScreen::OnChatButtonClick() {
    if (!TutorialDone()) return;
    SoundManager::PlaySFX("ButtonTap");
    LobbyGenerator::hideChat(chatToggleButton->isOn);
}
void LobbyHUDScreen::ForceChatButtonClick() { chatToggleButton->SetIsOn(!chatToggleButton->isOn); }

// The shop opens over the companions' list, whose chosen one would shine through.
void LobbyHUDScreen::HidenChoiceAnimationPrefab() {
    auto list = UIScreenManager::Instance()->Open<CompanionInventoryScreen>("CompanionInventoryPanel");
    if (!list) return;
    for (auto& slot : list->petInventorySlotList)
        if (slot->chosenFrame) slot->chosenFrame->SetActive(false);
}

void LobbyHUDScreen::changeMailAndCollection(bool bIsLoadingScreen) {
    if (FullChattingView == 1 || ChatLink::ChattingViewStatus == 2) return;
    for (auto& button : {mailImage, collectionImage}) {
        auto clips = button->Get<ClipPlayer>();
        bIsLoadingScreen ? clips->Stop() : clips->Play("Sway");
    }
}

// --- Made while the game runs

Ref<Button> LobbyHUDScreen::CreateHUDContainerButton(Placement button, Placement text, const std::string& spriteName,
                                                     std::function<void()> onClickEvent,
                                                     const std::string& buttonText) {
    Ref<Node> made = Node::Create(spriteName + "Button", hudContainer), label = Node::Create(spriteName + "Text", made);
    button.anchorMin = button.anchorMax = {1, 1};
    made->SetRect(button), label->SetRect(text);
    made->Add<Image>()->sprite = Sprites::Find("lobbybundle", spriteName);
    made->Add<Button>()->onClick.Add(std::move(onClickEvent));
    auto words = label->Add<Text>();
    words->text = buttonText, words->outlineWidth = 1.5f;
    return made->Get<Button>();
}

// Among the others, with the look of the last one.
void LobbyHUDScreen::InitializeNaverCafeButton() {
    Ref<Node> last = hudContainer->FindDeep("Forward"), made = last->Copy(last->Parent());
    made->name = "NaverButton";
    made->Find("Icon")->Get<Image>()->sprite = Sprites::Find("lobbybundle", "lobby_icon_Megaphone");
    made->Find("Text")->Get<Text>()->text = Localization::Localize("Cafe");
    made->Get<Button>()->actions.clear();
    made->Get<Button>()->onClick.Add([self = Ref(this)] { self->node->Get<LobbyOffers>()->OnNaverButtonClick(); });
}
