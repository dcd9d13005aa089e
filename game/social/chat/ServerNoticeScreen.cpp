#include "game/social/chat/ServerNoticeScreen.h"

#include "engine/core/Time.h"
#include "engine/net/events/EventClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Display.h"
#include "game/core/text/Localization.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ServerNoticeScreen, Component, noticeContainer, mask, strip, noticeText, moveSpeed)

static const bool noticesResetRegistered = ResetOnAccountChange(ServerNoticeScreen::dropNotice) &&
                                           ResetOnAccountChange(ServerNoticeScreen::serverNoticeDataList);

// --- The text of a notice

std::string ServerNoticeScreen::NoticeContentFormat(const std::string& content) {
    List<std::string> parts = Split(content, '@');
    std::string text = Localization::Localize(parts[0]);
    if (parts.Count() > 1) {
        List<std::string> words;
        for (auto& word : Split(parts[1], ',')) words.Add(EscapeTags(Localization::Localize(word)));
        text = FillPlaceholders(text, words);
    }
    if (parts.Count() < 3) return text;
    text += " ";
    int place = 1;
    for (auto& name : Split(parts[2], ',')) {
        std::string row = RemoteCopies::RankText(place) + ":" + EscapeTags(name);
        text += place == 1 ? " <color=#FFD700>" + row + "</color>" : " " + row;
        place++;
    }
    return text;
}

void ServerNoticeScreen::QueueUnexpiredNotices() {
    for (auto& notice : serverNoticeDataList)
        if (std::find(dropNotice.begin(), dropNotice.end(), notice.content) == dropNotice.end())
            dropNotice.push_back(notice.content);
}

// Begins to repeat a notice, or changes or ends one that is repeated already.
void ServerNoticeScreen::Repeat(const serverNoticeData& notice) {
    const bool isOver = notice.endDate < ServerNow();
    auto known = std::ranges::find(serverNoticeDataList, notice.id, &serverNoticeData::id);
    if (known != serverNoticeDataList.end()) {
        if (isOver)
            serverNoticeDataList.erase(known);
        else
            *known = notice;
    } else if (!isOver) {
        serverNoticeDataList.Add(notice);
        dropNotice.push_back(notice.content);
    }
}

void ServerNoticeScreen::ServerNotice(const JSONNode& data) {
    enum { Repeated = 1, Once = 2, AlsoRepeated = 3 };
    const JSONNode notices = data["notice"];
    for (int i = 0; i < notices.Count(); i++) {
        const JSONNode notice = notices[i];
        const int type = notice["noticeType"].AsInt();
        std::string text = NoticeContentFormat(notice["content"].AsText());
        if (type == Once) {
            dropNotice.push_back(text);
            QueueUnexpiredNotices();
        } else if (type == Repeated || type == AlsoRepeated) {
            DateTime end;
            if (DateTime::TryParse(notice["endDate"].AsText(), end)) Repeat({text, end, notice["id"].AsInt()});
        }
    }
    Begin();
}

// --- How notices move

// A notice that goes on in the next scene from where it was. If `x` is 0, none was running.
struct SavedNoticeLine {
    float& x;
    std::string& text;
};
static const SavedNoticeLine savedLines[] = {{SaveMaskFirstPosition, SaveMaskFirstText},
                                             {SaveMaskSecondPosition, SaveMaskSecondText}};

constexpr Vec2 besideTenBuffs{35, -158};  // in fights, between the buffs and the combo count

void ServerNoticeScreen::OnFirstFrame() {
    EventClient::Game().On(
        "NOTICE", [this](const JSONNode& data) { ServerNotice(data); }, this);
    for (auto& line : noticeText) line->node->SetActive(false);
    noticeContainer->SetActive(false);
    StandInFreePlace();
    ContinueLines();
    Begin();
}

void ServerNoticeScreen::StandInFreePlace() {
    if (Scenes::Active() == "Lobby" || Scenes::Active() == "Mine")
        noticeContainer->SetAnchoredPosition({170, -80});  // above the scene's buttons
    else if (Scenes::Active() != "WorldMap") {
        noticeContainer->SetAnchoredPosition(besideTenBuffs);
        noticeContainer->SetSize({370, 40});
    }
}

// Shows the notices of the last scene where they were.
void ServerNoticeScreen::ContinueLines() {
    for (int i = 0; i < noticeText.Count() && i < int(std::size(savedLines)); i++) {
        auto& [x, text] = savedLines[i];
        const bool wasRunning = x != 0;
        if (!wasRunning) continue;
        Place(*noticeText[i], text);
        noticeText[i]->node->SetAnchoredPosition({x, 0});
    }
}

// Lets a notice begin at the right end, behind those that are still running.
void ServerNoticeScreen::Place(Text& line, const std::string& text) {
    constexpr float gap = 50;
    const float start = mask->Size().x + gap, distance = start / 2;  // from the end of one notice to the next
    float x = start;
    for (auto& other : noticeText)
        if (other.Get() != &line && other->node->IsActiveIgnoringParents())
            x = std::max(x, other->node->AnchoredPosition().x + other->PreferredWidth() + distance);
    line.text = text;
    line.node->SetAnchoredPosition({x, 0});
    line.node->SetActive(true);
    idle = 0;
    fading.Stop();
    noticeContainer->Get<CanvasGroup>()->alpha = 1;
    noticeContainer->SetActive(true);
}

void ServerNoticeScreen::Begin() {
    for (auto& line : noticeText) {
        if (line->node->IsActiveIgnoringParents() || dropNotice.empty()) continue;
        Place(*line, dropNotice.front());
        dropNotice.pop_front();
    }
}

void ServerNoticeScreen::OnFrame() {
    constexpr double stays = 5;
    RememberLines();
    bool isCovered = UIScreenManager::isInstance() && UIScreenManager::Instance()->HasPanelInFront();
    // ChatContent.cpp hides all notices while the chat or a menu of the village is open.
    bool isSeen = !isCovered && node->Get<CanvasGroup>()->alpha > 0;
    mask->SetActive(isSeen);
    strip->SetActive(isSeen);
    if (!isSeen) return;  // a covered notice stands still, so that the player misses nothing
    StandClearOfTheScene();
    std::erase_if(serverNoticeDataList, [](auto& notice) { return notice.endDate < ServerNow(); });
    bool isAnyRunning = MoveLines();
    if (isAnyRunning || !noticeContainer->IsActiveIgnoringParents() || fading.Running()) return;
    idle += Time::unscaledDelta;
    if (idle > stays) fading = StartTask(FadeOut());
}

// Covered notices are kept, too: the player may go to another scene before he has seen them.
void ServerNoticeScreen::RememberLines() const {
    for (int i = 0; i < noticeText.Count() && i < 2; i++) {
        bool isRunning = noticeText[i]->node->IsActiveIgnoringParents();
        savedLines[i].x = isRunning ? noticeText[i]->node->AnchoredPosition().x : 0;
        savedLines[i].text = noticeText[i]->text;
    }
}

void ServerNoticeScreen::StandClearOfTheScene() {
    if (Scenes::Active() == "Lobby")  // below the party's names and buttons
        noticeContainer->SetAnchoredPosition({170, PartyLink::partyState == PartyState::NONE ? -80.f : -226.f});
    else if (auto fight = GeneratorParent::forestGenerator; fight && fight->StageNameLabel)  // below its title or clock
        noticeContainer->SetAnchoredPosition(fight->StageNameLabel->text.empty() ? besideTenBuffs : Vec2{0, -220});
}

// How much of a notice's width can be seen through the mask, which begins at 0.
static float WidthInSight(const Text& line, float maskWidth) {
    const float left = line.node->AnchoredPosition().x, right = left + line.PreferredWidth();
    return std::max(0.f, std::min(right, maskWidth) - std::max(left, 0.f));
}

// Moves the notices to the left, and lets others follow those that have left the strip.
bool ServerNoticeScreen::MoveLines() {
    constexpr float gap = 50;
    const float step = moveSpeed * 60 * float(Time::unscaledDelta);
    bool isAnyRunning = false;
    float widthInSight = 0;
    for (auto& line : noticeText) {
        if (!line->node->IsActiveIgnoringParents()) continue;
        isAnyRunning = true;
        const float x = line->node->AnchoredPosition().x - step;
        line->node->SetAnchoredPosition({x, 0});
        widthInSight += WidthInSight(*line, mask->Size().x);
        const bool hasLeft = x <= -gap - line->PreferredWidth();
        if (hasLeft) Replace(*line);
    }
    // The strip comes and goes with the words: an empty one would only cover the fight.
    constexpr float widthForFullStrip = 240;
    strip->Get<Image>()->color.a = Clamp01(widthInSight / widthForFullStrip);
    return isAnyRunning;
}

void ServerNoticeScreen::Replace(Text& line) {
    line.node->SetActive(false);
    QueueUnexpiredNotices();
    Begin();
}

Task ServerNoticeScreen::FadeOut() {
    auto group = noticeContainer->Get<CanvasGroup>();
    while (group->alpha > 0) {
        group->alpha -= float(Time::delta);
        co_await NextFrame();
    }
    noticeContainer->SetActive(false);
}
