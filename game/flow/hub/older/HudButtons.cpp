// Older functions of the hub: buttons made while the game runs, and the swaying of two others.
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/LobbyOffers.h"

using namespace GameInformation;

void LobbyHUDScreen::changeMailAndCollection(bool bIsLoadingScreen) {
    if (FullChattingView == 1) return;
    for (auto& button : {mailImage, collectionImage}) {
        auto clips = button->Get<ClipPlayer>();
        if (bIsLoadingScreen)
            clips->Stop();
        else
            clips->Play("Sway");
    }
}

Ref<Button> LobbyHUDScreen::CreateHUDContainerButton(Placement button, Placement text, const std::string& spriteName,
                                                     std::function<void()> onClickEvent,
                                                     const std::string& buttonText) {
    Ref<Node> made = Node::Create(spriteName + "Button", hudContainer), label = Node::Create(spriteName + "Text", made);
    button.anchorMin = button.anchorMax = {1, 1};
    made->SetRect(button);
    label->SetRect(text);
    made->Add<Image>()->sprite = Sprites::Find("lobbybundle", spriteName);
    made->Add<Button>()->onClick.Add(std::move(onClickEvent));
    auto words = label->Add<Text>();
    words->text = buttonText;
    words->outlineWidth = 1.5f;
    return made->Get<Button>();
}

// Adds a button for the community's web page to the menu, as a copy of the menu's last button.
void LobbyHUDScreen::InitializeNaverCafeButton() {
    Ref<Node> last = hudContainer->FindInTree("Forward"), made = last->Copy(last->Parent());
    made->name = "NaverButton";
    made->Find("Icon")->Get<Image>()->sprite = Sprites::Find("lobbybundle", "lobby_icon_Megaphone");
    made->Find("Text")->Get<Text>()->text = Localization::Localize("Cafe");
    made->Get<Button>()->actions.clear();
    made->Get<Button>()->onClick.Add([self = Ref(this)] { self->node->Get<LobbyOffers>()->OnNaverButtonClick(); });
}

void LobbyHUDScreen_Normal::DeleteRun() {
    if (!m_pLobbyHUDScreen->isFromDropScreen) RegenerateHealthAndMana();
    RoomClient::Game().Connect("0.1");
}
