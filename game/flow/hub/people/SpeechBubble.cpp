#include "game/flow/hub/people/SpeechBubble.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/ChatLink.h"
#include "game/core/state/Party.h"

FIELDS(SpeechBubble, Component, chatWindow, chatLabel)
OWNER_CALLS(SpeechBubble, SendChatBubbleMessage)

void SpeechBubble::Say(const std::string& text) {
    RoomClient& room = RoomClient::Game();
    if (room.GetRoom() && GameInformation::myPhotonView)
        room.Call(GameInformation::myPhotonView, "SendChatBubbleMessage", RoomTarget::All, {text});
}

void SpeechBubble::SendChatBubbleMessage(std::string text) {
    auto view = node->Get<NetworkView>();
    const RoomPlayer* speaker = view && view->client ? view->client->ByActor(view->owner) : nullptr;
    if (speaker && std::any_of(ChatBlockList.begin(), ChatBlockList.end(),
                               [&](const BlockedPlayer& blocked) { return blocked.name == speaker->name; }))
        return;
    bool heard = ChatLink::selectedItemIndex == 0 || ChatLink::selectedItemIndex == 5;
    if (!heard) return;
    StopTasks("Hide");
    chatLabel->text = text;
    chatWindow->SetActive(true);
    StartTask(Hide());
}

Task SpeechBubble::Hide() {
    co_await Seconds(3);
    chatWindow->SetActive(false);
}
