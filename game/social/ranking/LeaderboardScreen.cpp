#include "game/social/ranking/LeaderboardScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;

FIELDS(LeaderboardScreen, ListScreen, buttonTop, buttonBottom, myRankLabel, myRankPlace, myPointsTitle, myPointsValue,
       myRankImage, loading)
CALLS(LeaderboardScreen, OnTopPlayersButtonClick, OnFriendsButtonClick, OnGuildsButtonClick, OnEventButtonClick,
      OnLevelButtonClick, OnPowerButtonClick)

void LeaderboardScreen::Show() {
    ListScreen::Show();
    isForOtherPlayer = std::exchange(ViewedPlayer::otherPlayerRankingClicked, false);
    for (const char* answer : {"ranking", "RANKING_POWER", "RANKING_GUILD"})
        EventClient::Game().On(
            answer, [this](const JSONNode& data) { ReadRanking(data); }, this);
    Choose(ChosenList());
}

void LeaderboardScreen::ChooseTabs(int newTop, int newBottom) {
    top = newTop;
    bottom = newBottom;
    MarkChosenButton(buttonTop, top);
    MarkChosenButton(buttonBottom, bottom);
    Choose(ChosenList());
}

std::string LeaderboardScreen::Name() const {
    return isForOtherPlayer ? ViewedPlayer::otherPlayerRankingName : FinalUsername;
}

// --- Loading

TaskOf<bool> LeaderboardScreen::Load(int list) {
    if (TopOf(list) != TopPlayers) isForOtherPlayer = false;
    if (BottomOf(list) == Event) {  // no event has a ranking: its tab is hidden
        RankingList.clear();
        myRank.clear();
        hasReachedEnd = true;
        co_return true;
    }
    constexpr int none = 0;
    co_return co_await LoadPlaces(list, none);
}

std::string LeaderboardScreen::RequestText(int list, int loadedPlaces, int request) const {
    auto activeServer = activeServerDictionary.find(currentServerId);
    JsonValue about;
    about["name"] = Name();
    about["activeServerId"] =
        std::to_string(activeServer == activeServerDictionary.end() ? currentServerId : activeServer->second);
    about["scrolltype"] = "bot";
    about["initrank"] = std::to_string(loadedPlaces);
    if (TopOf(list) == Guilds) about["isLevel"] = BottomOf(list) == Level ? "1" : "0";
    about["request"] = request;
    return about.Text();
}

int LeaderboardScreen::BeginRequest() {
    static int requests = 0;  // goes on from panel to panel, as an answer can come to the next one
    requests++;
    lastRequest = requests;
    lastRequestTime = Time::RealSecondsSinceStart();
    isAwaitingAnswer = true;
    return lastRequest;
}
bool LeaderboardScreen::IsSettled(int request) const {
    const bool isReplaced = lastRequest != request;
    return !isAwaitingAnswer || isReplaced;
}

// By the upper tab and the lower one.
constexpr const char* requestEvents[][LeaderboardScreen::Bottoms] = {
    {"", "RANKING_LEVEL_V2", "RANKING_POWER"},
    {"", "RANKING_LEVEL_V2_FRIENDS", "RANKING_POWER_FRIEND"},
    {"", "RANKING_GUILD", "RANKING_GUILD"}};

TaskOf<bool> LeaderboardScreen::LoadPlaces(int list, int loadedPlaces) {
    co_await Until([this] { return !isAwaitingAnswer; });  // not every answer tells which request it is for
    if (loadedPlaces == 0) {
        RankingList.clear();
        myRank.clear();
        hasReachedEnd = hasLoaded = false;
    }
    const int request = BeginRequest();
    auto isOver = [this, request] {
        constexpr double patience = 20;  // seconds: a gap in the line must not end the wait
        return IsSettled(request) || Time::RealSecondsSinceStart() > lastRequestTime + patience;
    };
    co_await EventClient::Game().EmitRepeatedlyUntil(requestEvents[TopOf(list)][BottomOf(list)],
                                                     RequestText(list, loadedPlaces, request), isOver);
    if (IsSettled(request)) co_return true;
    isAwaitingAnswer = false;
    DynamicErrorScreen::Say("Couldn't load the ranking. Please try again.");
    co_return false;
}

Task LeaderboardScreen::LoadMorePlaces() {
    constexpr int most = 50;
    if (isAwaitingAnswer || hasReachedEnd || RankingList.Count() >= most) co_return;
    if (co_await LoadPlaces(ChosenList(), RankingList.Count())) needsRedraw = true;
}

static void CollectTexts(const JSONNode& node, List<std::string>& words) {
    if (node.kind() != JSONNode::Kind::Array) return words.Add(node.AsText());
    for (int i = 0; i < node.Count(); i++) CollectTexts(node[i], words);
}

void LeaderboardScreen::ReadRanking(const JSONNode& answer) {
    const bool isForOlderRequest = answer.HasKey("request") && answer["request"].AsInt() != lastRequest;
    if (!isAwaitingAnswer || isForOlderRequest) return;
    isAwaitingAnswer = false;
    hasLoaded = true;
    hasReachedEnd = answer.HasKey("bottomRank");
    if (hasReachedEnd) return;
    if (answer.HasKey("myrank")) myRank = answer["myrank"].AsText();
    AddPlaces(answer);
}

// Adds the players or guilds of an answer behind those that are loaded.
void LeaderboardScreen::AddPlaces(const JSONNode& answer) {
    List<std::string> namesAndPoints, online;  // each name is followed by its points
    CollectTexts(answer["data"], namesAndPoints);
    CollectTexts(answer["online"], online);
    int place = RankingList.empty() ? 0 : RankingList.back().rankPlace;
    if (answer.HasKey("startPos")) place = answer["startPos"].AsInt();
    for (int i = 0; i + 1 < namesAndPoints.Count(); i += 2) {
        place++;
        const std::string &name = namesAndPoints[i], &points = namesAndPoints[i + 1];
        // A place without a player has a "-" in its name. Guilds may have one in theirs.
        const bool isEmpty =
            name.find_first_not_of("- ") == name.npos || (top != Guilds && name.find('-') != name.npos);
        if (!isEmpty) RankingList.Add({place, name, points, online.Contains(name)});
    }
}

// --- Drawing

void LeaderboardScreen::OnFrame() {
    constexpr double late = .5;
    bool isLate = isAwaitingAnswer && Time::RealSecondsSinceStart() > lastRequestTime + late;
    if (isLate != loading->IsActiveIgnoringParents()) {
        loading->SetActive(isLate);
        needsRedraw = true;
    }
}

constexpr const char* trophies[] = {"", "icon_1stTrophy", "icon_2ndTrophy", "icon_3rdTrophy"};

static void ShowRank(ListRow& row, int place) {
    constexpr const char* frames[] = {"window_GrayEdge", "window_1stEdge", "window_2ndEdge", "window_3rdEde"};
    int medal = place <= 3 ? place : 0;
    row.Picture("", Sprites::Find("renewuiresource", frames[medal]));
    row.Show("Trophy", medal);
    row.Show("Place", !medal);
    row.Say("Place", std::to_string(place));
    if (medal) row.Picture("Trophy", Sprites::Find("renewuiresource", trophies[medal]));
}

static std::string Short(double value) { return GameFormulas::DetailWindowDamageViewType(value); }

std::string LeaderboardScreen::PointsOf(const std::string& own) const {
    if (top == Guilds) {
        auto row = std::ranges::find(RankingList, own, &RankingInfo::rankName);
        return row == RankingList.end() ? "" : Short(ToDoubleOr0(row->rankPoints));
    }
    if (bottom == Level) return std::to_string(isForOtherPlayer ? ViewedPlayer::otherPlayerLevel : PlayerLevel);
    return Short(isForOtherPlayer ? ToDoubleOr0(ViewedPlayer::otherPlayerPower) : power);
}

void LeaderboardScreen::DrawOwnPlace(const std::string& own) {
    const int place = ToIntOr0(myRank);
    const bool hasTrophy = place >= 1 && place <= 3;
    myRankImage->node->SetActive(hasTrophy);
    if (hasTrophy) myRankImage->sprite = Sprites::Find("renewuiresource", trophies[place]);
    myRankPlace->text = hasLoaded && myRank.empty() ? "-" : myRank;
    const bool isNamed = isForOtherPlayer || (top == Guilds && !own.empty());
    myRankLabel->text = isNamed ? own : Localization::Localize("Your place");
    myPointsTitle->text = Localization::Localize(bottom == Level ? "Lvl." : "Combat power");
    myPointsValue->text = PointsOf(own);
    for (auto& text : {myPointsTitle, myPointsValue}) text->node->SetActive(!myPointsValue->text.empty());
}

void LeaderboardScreen::Redraw() {
    MarkChosenButton(buttonTop, top);
    MarkChosenButton(buttonBottom, bottom);
    for (auto& button : buttonTop) button->interactable = !isForOtherPlayer;
    const std::string own = top == Guilds ? GuildNames : Name();
    DrawOwnPlace(own);
    rows->waits = !hasLoaded;
    rows->onPulledPastEnd = [this] { StartTask(LoadMorePlaces()); };
    rows->Show(RankingList,
               [this, own](ListRow& row, const RankingInfo& entry) { DrawRow(row, entry, entry.rankName == own); });
}

void LeaderboardScreen::DrawRow(ListRow& row, const RankingInfo& entry, bool isOwn) {
    ShowRank(row, entry.rankPlace);
    row.Say(isOwn ? "OwnName" : "Name", entry.rankName);
    row.Say("Points", Short(ToDoubleOr0(entry.rankPoints)));
    row.Show("Own", isOwn);
    row.Show("Name", !isOwn);
    row.Show("OwnName", isOwn);
    row.Show("OnlineMark", entry.isOnline);
    if (top == Guilds) return;
    constexpr const char* unknown = "-1";  // the number and gender; the name is enough
    row.OnTap("", [name = entry.rankName] { LobbyPlayerScreen::ViewInfo({unknown, unknown, name}); });
}
