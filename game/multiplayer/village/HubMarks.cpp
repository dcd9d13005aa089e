#include "game/multiplayer/village/HubMarks.h"

#include "engine/data/Json.h"
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/events/EventManager.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(HubMarks, Component, marks, playerRankText, playerRankImage, playerHolidayIconImage)

std::string HubMarks::GetRankSpriteName(int rank) {
    struct Badge {
        int last;
        const char* name;
    };
    static constexpr Badge badges[] = {{1, "1_1"},  {2, "1_2"},  {3, "1_3"},  {10, "2_1"},  {15, "2_2"},  {20, "2_3"},
                                       {30, "3_1"}, {40, "3_2"}, {50, "3_3"}, {100, "4_1"}, {150, "4_2"}, {200, "4_3"}};
    for (auto& [last, name] : badges)
        if (rank >= 1 && rank <= last) return std::string("icon_Rank_") + name;
    return "";
}

static void ShowSprite(Image& image, const char* bundle, const std::string& name) {
    image.sprite = Sprites::Find(bundle, name);
    image.node->SetActive(!name.empty());
}

void HubMarks::SetRank(int rank) {
    playerRankText->text = RemoteCopies::RankText(rank);
    playerRankText->node->SetActive(!playerRankText->text.empty());
    ShowSprite(*playerRankImage, "renewuiresource", GetRankSpriteName(rank));
}

void HubMarks::SetHolidayIcon(const std::string& icon) {
    auto view = node->Get<NetworkView>();
    if (view && !view->IsMine()) ShowSprite(*playerHolidayIconImage, "event", icon);
}

// The event server's answer about this player's power also names the strongest players.
static void Mark(const JSONNode& answer) {
    JSONNode names = answer["userPowerList"]["userName"], ranks = answer["userPowerList"]["rank"];
    for (auto& player : RoomClient::Game().Players())
        for (int i = 0; i < names.Count(); i++) {
            auto found = PlayerGameObjectList.find(player.actor);
            if (names[i].AsText() != player.name || found == PlayerGameObjectList.end() || !found->second) continue;
            if (auto marks = found->second->Get<HubMarks>()) marks->SetRank(ranks[i].AsInt());
        }
}

void HubMarks::OnFirstFrame() {
    static const int listens = EventClient::Game().On("power", Mark);
    auto view = node->Get<NetworkView>();
    // The new character may be one of the strongest players: the event server's answer to this request names them.
    if (listens && view && !view->IsMine()) BuffManager::Instance().CallPower();
}

bool HubMarks::IsVillageCovered() {
    return FullChattingView == 1 || (UIScreenManager::isInstance() && UIScreenManager::Instance()->HasPanelInFront());
}

void HubMarks::OnFrame() {
    const bool isCovered = IsVillageCovered();
    marks->Parent()->GetOrAdd<CanvasGroup>()->alpha = isCovered ? 0 : 1;
    constexpr float overName = 60, overGuild = 82, overTitle = 150;
    auto character = node->Get<PhotonNetworkMovement>();
    auto title = character->anim->node->Find("TitleCostume");
    const bool isNoticeShown = TopNotificationManager::HasInstance() &&  // it lies where titles are
                               TopNotificationManager::Instance()->TopNotificationPanel()->node->Active();
    if (title) title->SetActive(!isCovered && !isNoticeShown && PlayerSaveData::playerSaveData.TitleApply);
    float height = character->guildNameText->text.empty() ? overName : overGuild;
    if (title && title->Active()) height = overTitle;
    marks->SetAnchoredPosition({0, height});
    constexpr int holidayEvent = 8;
    auto event = EventManager::Instance().GetEventData<HolidayIconEventDataHandler>(holidayEvent);
    std::string now = event ? event->IconName() : "";
    if (now == holidayIcon) return;
    holidayIcon = now;
    SetHolidayIcon(holidayIcon);
}
