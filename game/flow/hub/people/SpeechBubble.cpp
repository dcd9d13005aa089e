#include "game/flow/hub/people/SpeechBubble.h"

#include "engine/core/Time.h"
#include "engine/draw/Screen.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/ChatLink.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Party.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/multiplayer/village/HubMarks.h"
#include "game/social/chat/ServerNoticeScreen.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/TopNotification.h"

FIELDS(SpeechBubble, Component, chatWindow, chatLabel)
FIELDS(SpeechPlace, Component, Tail, Words)
OWNER_CALLS(SpeechBubble, SendChatBubbleMessage)

void SpeechBubble::Say(const std::string& text) {
    RoomClient& room = RoomClient::Game();
    if (room.GetRoom() && GameInformation::myPhotonView)
        room.Call(GameInformation::myPhotonView, "SendChatBubbleMessage", RoomTarget::All, {text});
}

void SpeechBubble::SendChatBubbleMessage(std::string text) {
    auto view = node->Get<NetworkView>();
    const RoomPlayer* speaker = view && view->client ? view->client->FindPlayer(view->owner) : nullptr;
    if (speaker && IsBlocked(speaker->name)) return;
    bool heard = ChatLink::selectedItemIndex == 0 || ChatLink::selectedItemIndex == 5;
    if (!heard) return;
    StopTasks("Hide");
    chatLabel->text = ToCleanSingleLine(text);
    chatWindow->SetActive(false);  // so that SpeechPlace counts it as the newest
    chatWindow->SetActive(true);
    StartTask(Hide());
}

Task SpeechBubble::Hide() {
    co_await Seconds(3);
    chatWindow->SetActive(false);
}

// --- Placing the bubbles

void SpeechPlace::OnCreated() {
    tail = Tail->AnchoredPosition();
    words = Words->AnchoredPosition();
}

void SpeechPlace::OnEnabled() {
    Words->SetSize({});  // set back here, because the box grows with its text, but never shrinks
    said.push_back(this);
    isPlaced = false;
}

// The strips of running notices. A bubble that finds no room above them is not shown, as they would cut through it.
static std::vector<Box> Notices() {
    std::vector<Box> strips;
    auto add = [&](const Ref<Node>& strip) {
        if (!strip || !strip->IsActiveIgnoringParents()) return;
        Flat place = SceneView::NodeToScreenTransform(*strip);
        Box box = strip->LocalBox();
        Vec2 low = place * Vec2{box.left, box.bottom}, high = place * Vec2{box.right, box.top};
        strips.push_back({low.x, low.y, high.x, high.y});
    };
    if (TopNotificationManager::HasInstance()) add(TopNotificationManager::Instance()->TopNotificationPanel()->node);
    if (auto chat = ChatContent::Get())
        if (auto notices = chat->node->GetInChildren<ServerNoticeScreen>()) add(notices->noticeContainer);
    std::ranges::sort(strips, {}, &Box::bottom);
    return strips;
}

void SpeechPlace::OnLateFrame() {
    if (said.back() != this) return;  // the newest bubble places all of them
    std::vector<Box> taken = Notices();
    for (std::size_t i = said.size(); i-- > 0;)
        if (said[i]->Alive()) said[i]->Stand(taken);  // destroyed bubbles are listed until the frame ends
}

// The right edge of the portrait and of the offers below it, whose number changes.
static float PortraitRightEdge() {
    constexpr float alone = 444, begin = 28, each = 104;
    auto hud = LobbyHUDScreen::Shown();
    auto offers = hud ? hud->node->Find("Offers") : Ref<Node>();
    auto shown =
        offers ? std::ranges::count_if(offers->Children(), [](auto& one) { return one->IsActiveIgnoringParents(); })
               : 0;
    return std::max(alone, begin + each * float(shown));
}

// The box of the name over a character.
static std::optional<Box> NameOf(const Ref<Node>& character) {
    auto name = character ? character->FindInTree("playerNameTextMeshWhite") : Ref<Node>();
    if (!name || !name->Active()) return {};
    Flat place = SceneView::NodeToScreenTransform(*name);
    Vec2 half = name->Get<Text>()->Layout().size * (place.a / 2);
    return Box{place.x - half.x, place.y - half.y, place.x + half.x, place.y + half.y};
}

static bool CoversOtherPlayersName(const Box& bubble) {
    return std::ranges::any_of(GameInformation::PlayerGameObjectList, [&](auto& other) {
        auto name = NameOf(other.second);
        return name && name->Overlaps(bubble);
    });
}

void SpeechPlace::Stand(std::vector<Box>& taken) {
    // The free part of the screen between the panels at its edges. `low`: the top of the free part below those panels.
    constexpr float left = 300;
    constexpr float right = 1160;
    constexpr float top = 642;
    constexpr float low = 412;
    constexpr float gap = 4, aside = 120;  // `aside`: how far players' bubbles hang to the right of their heads
    constexpr float tailLength = 16;
    Flat place = SceneView::NodeToScreenTransform(*node);
    float scale = place.a, half = Words->Size().x * scale / 2, tall = Words->Size().y * scale;
    Vec2 foot = place * Vec2{words.x, words.y - node->Size().y / 2}, at = foot;
    const float portrait = PortraitRightEdge(), speaker = SceneView::NodeToScreenTransform(*node->Parent()).x;
    auto name = NameOf(Node::FindTagged("Player"));  // the own one, which bubbles must not cover
    const bool isInParty = PartyLink::partyState != PartyState::NONE;
    bool below = foot.x < left;  // a character behind the panels speaks below them
    if (below) at.y = std::min(at.y, low - tall);
    for (int round = 0; round < 2; round++) {
        float from = at.y + tall > low ? portrait : left;
        if (below) from = 0;
        at.x = std::clamp(at.x, from + half, right - half);
        if (name && name->Overlaps({at.x - half, at.y, at.x + half, at.y + tall})) {
            float roomAboveName = top;  // ends below the lowest notice or bubble over the name
            for (auto& other : taken)
                if (other.right > at.x - half && other.left < at.x + half && other.top > name->top)
                    roomAboveName = std::min(roomAboveName, other.bottom);
            // In a party, the members' names leave no room above it.
            if (!isInParty && name->top + gap + tall <= roomAboveName)
                at.y = name->top + (name->top + tailLength + tall <= roomAboveName ? tailLength : gap);
            else {
                float toLeft = name->left - gap - half, toRight = name->right + gap + half;
                bool isRightFree = toRight + half <= right && speaker >= name->left &&
                                   !CoversOtherPlayersName({toRight - half, at.y, toRight + half, at.y + tall});
                bool isLeftFree = toLeft - half >= left;
                // Without room beside the name, the bubble stays with its speaker and covers the name for a moment.
                if (isRightFree)
                    at.x = toRight;
                else if (isLeftFree)
                    at.x = toLeft;
                if (at.x - half < portrait) at.y = std::min(at.y, low - tall);
            }
        }
        for (auto& other : taken)  // from the lowest to the highest
            if (other.Overlaps({at.x - half, at.y, at.x + half, at.y + tall})) at.y = other.top + gap;
    }
    bool seen = !HubMarks::IsVillageCovered() && !Guide::WantsFreeView() && foot.x > 0 &&
                foot.x < screenWidth + aside && at.y + tall <= (below ? low : top);
    node->Get<CanvasGroup>()->alpha = seen ? 1 : 0;
    if (!seen) {
        isPlaced = false;
        return;
    }
    Box own{at.x - half, at.y, at.x + half, at.y + tall};
    taken.insert(
        std::upper_bound(taken.begin(), taken.end(), own, [](auto& a, auto& b) { return a.bottom < b.bottom; }), own);
    MoveWords((at - foot) * (1 / scale));
}

void SpeechPlace::MoveWords(Vec2 target) {
    constexpr float speed = 900;
    const float step = speed * Time::delta;
    off = isPlaced ? Vec2{MoveTowards(off.x, target.x, step), MoveTowards(off.y, target.y, step)} : target;
    isPlaced = true;
    Words->SetAnchoredPosition(words + off);
    constexpr float corner = 36;  // the tail stays below the words
    float reach = std::max(0.f, Words->Size().x / 2 - corner);
    Tail->SetAnchoredPosition({std::clamp(tail.x, words.x + off.x - reach, words.x + off.x + reach), tail.y + off.y});
}
