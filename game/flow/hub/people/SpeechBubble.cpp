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
#include "game/core/state/Party.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/multiplayer/village/HubMarks.h"
#include "game/social/chat/ChatUI.h"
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
    // Who reads another tab, such as that of the guild, does not listen to the people around.
    const int tab = ChatLink::selectedItemIndex;
    if (tab != ChatUI::Normal && tab != ChatUI::CooperativeDungeon) return;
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
    tailHome = Tail->AnchoredPosition();
    wordsHome = Words->AnchoredPosition();
}

void SpeechPlace::OnEnabled() {
    Words->SetSize({});  // set back here, because the box grows with its text, but never shrinks
    said.push_back(this);
    isPlaced = false;
}

// Running notices and the party's members, at the top of the screen. A bubble that finds no room above them is not
// shown, as they would cut through it. Only words that are too long to stand below the members lie behind them.
static std::vector<Box> StripsAtTop(float wordsTop) {
    std::vector<Box> strips;
    auto add = [&](const Ref<Node>& strip) {
        if (!strip || !strip->IsActiveIgnoringParents()) return;
        Flat place = SceneView::NodeToScreenTransform(*strip);
        Box box = strip->LocalBox();
        Vec2 low = place * Vec2{box.left, box.bottom}, high = place * Vec2{box.right, box.top};
        strips.push_back({low.x, low.y, high.x, high.y});
    };
    if (auto hud = LobbyHUDScreen::Shown())
        for (const char* members : {"PartyBar/membersParent", "PartyBar/cooperativeButton"})
            add(hud->node->Find(members));
    std::erase_if(strips, [wordsTop](const Box& members) { return members.bottom < wordsTop; });
    if (TopNotificationManager::HasInstance()) add(TopNotificationManager::Instance()->TopNotificationPanel()->node);
    if (auto chat = ChatContent::Get())
        if (auto notices = chat->node->GetInChildren<ServerNoticeScreen>()) add(notices->noticeContainer);
    return strips;
}

void SpeechPlace::OnLateFrame() {
    if (said.back() != this) return;  // the newest bubble places all of them
    std::vector<Box> taken;
    for (std::size_t i = said.size(); i-- > 0;)
        if (said[i]->Alive()) said[i]->Stand(taken);  // destroyed bubbles are listed until the frame ends
}

// The right edge of the portrait and of the offers below it, whose number changes.
static float PortraitRightEdge() {
    constexpr float portrait = 444, firstOffer = 28, offerWidth = 104;
    auto hud = LobbyHUDScreen::Shown();
    auto offers = hud ? hud->node->Find("Offers") : Ref<Node>();
    auto shown =
        offers ? std::ranges::count_if(offers->Children(), [](auto& icon) { return icon->IsActiveIgnoringParents(); })
               : 0;
    return std::max(portrait, firstOffer + offerWidth * float(shown));
}

// The box of the name over a character.
static std::optional<Box> NameOf(const Ref<Node>& character) {
    auto name = character ? character->FindInTree("playerNameTextMeshWhite") : Ref<Node>();
    if (!name || !name->Active()) return {};
    Flat place = SceneView::NodeToScreenTransform(*name);
    Vec2 half = name->Get<Text>()->Layout().size * (place.a / 2);
    return Box{place.x - half.x, place.y - half.y, place.x + half.x, place.y + half.y};
}

// Whether a bubble of `speaker` would hang over somebody else, as if he had said it.
static bool CoversSomebodyElse(const Box& bubble, const Ref<Node>& speaker) {
    return std::ranges::any_of(GameInformation::PlayerGameObjectList, [&](auto& other) {
        auto name = other.second == speaker ? std::nullopt : NameOf(other.second);
        if (name) name->bottom = 0;  // his figure stands below his name
        return name && name->Overlaps(bubble);
    });
}

// Finds where the words of a speaker can stand.
class BubblePlaces {
public:
    // `foot`: the middle of the words' lower edge if nothing is in the way. `taken`: notices and newer bubbles, above
    // which this one rises.
    BubblePlaces(Ref<Node> speaker, Vec2 foot, Vec2 size, const std::vector<Box>& taken)
        : speaker(std::move(speaker)), foot(foot), size(size), taken(taken) {}
    std::optional<Box> Find() const;

private:
    Box RiseFrom(float x, float y) const;
    bool IsFree(const Box& box) const;
    std::vector<Box> PlacesAroundName() const;
    void AddPlaceBesideName(float x, std::vector<Box>& places) const;

    // The free part of the screen. In its upper left corner is the portrait with the offers, down to `portraitBottom`.
    static constexpr float left = 300, right = 1160, top = 642, portraitBottom = 412;
    static constexpr float gap = 4, tailLength = 16;
    const Ref<Node> speaker;
    const Vec2 foot, size;
    const std::vector<Box>& taken;
    const float half = size.x / 2, portraitRight = PortraitRightEdge();
    const float yBelowPortrait = std::min(foot.y, portraitBottom - size.y);
    const bool isBehindPanels = foot.x < left;  // whoever stands there speaks below the portrait
    const float ceiling = isBehindPanels ? portraitBottom : top;
    const std::optional<Box> ownName = NameOf(Node::FindTagged("Player"));  // which bubbles must not cover
};

// Of the places that suit, takes the first free one.
std::optional<Box> BubblePlaces::Find() const {
    const Box usual = RiseFrom(foot.x, isBehindPanels ? yBelowPortrait : foot.y);
    if (IsFree(usual)) return usual;
    for (auto& box : PlacesAroundName())
        if (IsFree(box)) return box;
    // Without any other room, the words stay with their speaker and cover the name for a moment.
    if (usual.top <= ceiling) return usual;
    return {};
}

bool BubblePlaces::IsFree(const Box& box) const {
    const bool coversOwnName = ownName && ownName->Overlaps(box);
    return box.top <= ceiling && !coversOwnName;
}

// The lowest place from `y` upwards that nothing has taken. It is as near to `x` as the screen's free part allows.
Box BubblePlaces::RiseFrom(float x, float y) const {
    while (true) {
        const bool isBesidePortrait = y + size.y > portraitBottom;
        float leftEdge = isBesidePortrait ? portraitRight : left;
        if (isBehindPanels) leftEdge = 0;
        const float middle = std::clamp(x, leftEdge + half, right - half);
        const Box box{middle - half, y, middle + half, y + size.y};
        auto other = std::ranges::find_if(taken, [&box](auto& takenBox) { return takenBox.Overlaps(box); });
        if (other == taken.end()) return box;
        y = other->top + gap;
    }
}

std::vector<Box> BubblePlaces::PlacesAroundName() const {
    std::vector<Box> places;
    if (!ownName) return places;
    for (float distance : {tailLength, gap}) places.push_back(RiseFrom(foot.x, ownName->top + distance));
    const float head = SceneView::NodeToScreenTransform(*speaker).x;
    if (head >= ownName->left) AddPlaceBesideName(ownName->right + gap + half, places);
    if (head <= ownName->right) AddPlaceBesideName(ownName->left - gap - half, places);
    return places;
}

void BubblePlaces::AddPlaceBesideName(float x, std::vector<Box>& places) const {
    const bool isOnScreen = x - half >= left && x + half <= right;
    if (!isOnScreen) return;
    const bool isUnderPortrait = x - half < portraitRight;
    const Box box = RiseFrom(x, isUnderPortrait ? yBelowPortrait : foot.y);
    if (!CoversSomebodyElse(box, speaker)) places.push_back(box);
}

void SpeechPlace::Stand(std::vector<Box>& taken) {
    constexpr float aside = 120;  // how far players' bubbles hang to the right of their heads
    const Flat place = SceneView::NodeToScreenTransform(*node);
    const Vec2 foot = place * Vec2{wordsHome.x, wordsHome.y - node->Size().y / 2};
    const bool isOnScreen = foot.x > 0 && foot.x < screenWidth + aside;
    const Vec2 size = Words->Size() * place.a;
    std::vector<Box> inTheWay = StripsAtTop(foot.y + size.y);
    inTheWay.insert(inTheWay.end(), taken.begin(), taken.end());
    std::optional<Box> box;
    if (isOnScreen && !HubMarks::IsVillageCovered() && !Guide::WantsFreeView())
        box = BubblePlaces(node->Parent(), foot, size, inTheWay).Find();
    node->Get<CanvasGroup>()->alpha = box ? 1 : 0;
    if (!box) {
        isPlaced = false;
        return;
    }
    taken.push_back(*box);
    MoveWords((Vec2{(box->left + box->right) / 2, box->bottom} - foot) * (1 / place.a));
}

void SpeechPlace::MoveWords(Vec2 target) {
    constexpr float speed = 900;
    const float step = speed * Time::delta;
    shift = isPlaced ? Vec2{MoveTowards(shift.x, target.x, step), MoveTowards(shift.y, target.y, step)} : target;
    isPlaced = true;
    const Vec2 middle = wordsHome + shift;
    Words->SetAnchoredPosition(middle);
    constexpr float corner = 36;  // the tail stays below the words, but not below their round corners
    const float reach = std::max(0.f, Words->Size().x / 2 - corner);
    Tail->SetAnchoredPosition({std::clamp(tailHome.x, middle.x - reach, middle.x + reach), tailHome.y + shift.y});
}
