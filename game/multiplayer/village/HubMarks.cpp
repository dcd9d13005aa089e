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
        int lastRank;
        const char* name;
    };
    static constexpr Badge badges[] = {{1, "1_1"},  {2, "1_2"},  {3, "1_3"},  {10, "2_1"},  {15, "2_2"},  {20, "2_3"},
                                       {30, "3_1"}, {40, "3_2"}, {50, "3_3"}, {100, "4_1"}, {150, "4_2"}, {200, "4_3"}};
    if (rank < 1) return "";
    for (auto& [lastRank, name] : badges)
        if (rank <= lastRank) return std::string("icon_Rank_") + name;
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
static void ShowRanks(const JSONNode& answer) {
    JSONNode names = answer["userPowerList"]["userName"], ranks = answer["userPowerList"]["rank"];
    for (auto& player : RoomClient::Game().Players()) {
        auto character = PlayerGameObjectList.find(player.actor);
        if (character == PlayerGameObjectList.end() || !character->second) continue;
        auto marks = character->second->Get<HubMarks>();
        for (int i = 0; marks && i < names.Count(); i++)
            if (names[i].AsText() == player.name) marks->SetRank(ranks[i].AsInt());
    }
}

void HubMarks::OnFirstFrame() {
    [[maybe_unused]] static const int listener = EventClient::Game().On("power", ShowRanks);  // once for all characters
    auto view = node->Get<NetworkView>();
    const bool isOthers = view && !view->IsMine();
    // The new character may be one of the strongest players: the event server's answer to this request names them.
    if (isOthers) BuffManager::Instance().CallPower();
}

bool HubMarks::IsVillageCovered() {
    return FullChattingView == 1 || (UIScreenManager::isInstance() && UIScreenManager::Instance()->HasPanelInFront());
}

void HubMarks::OnFrame() {
    marks->Parent()->GetOrAdd<CanvasGroup>()->alpha = IsVillageCovered() ? 0 : 1;
    ShowTitle();
    PutOverHead();
    UpdateHolidayIcon();
}

// The title is a part of the figure, which the player can switch off.
void HubMarks::ShowTitle() {
    auto title = node->Get<PhotonNetworkMovement>()->anim->node->Find("TitleCostume");
    const bool isNoticeShown = TopNotificationManager::HasInstance() &&  // it lies where titles are
                               TopNotificationManager::Instance()->TopNotificationPanel()->node->Active();
    if (title) title->SetActive(!IsVillageCovered() && !isNoticeShown && PlayerSaveData::playerSaveData.TitleApply);
}

void HubMarks::PutOverHead() {
    constexpr float overName = 60, overGuild = 82, overTitle = 150;
    auto character = node->Get<PhotonNetworkMovement>();
    auto title = character->anim->node->Find("TitleCostume");
    const bool hasTitle = title && title->Active(), hasGuild = !character->guildNameText->text.empty();
    marks->SetAnchoredPosition({0, hasTitle ? overTitle : hasGuild ? overGuild : overName});
}

void HubMarks::UpdateHolidayIcon() {
    constexpr int holidayEvent = 8;
    auto event = EventManager::Instance().GetEventData<HolidayIconEventDataHandler>(holidayEvent);
    std::string icon = event ? event->IconName() : "";
    if (icon == holidayIcon) return;
    holidayIcon = icon;
    SetHolidayIcon(holidayIcon);
}
