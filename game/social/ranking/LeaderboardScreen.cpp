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
    Choose(3 * top + bottom);
}

void LeaderboardScreen::Turn(int newTop, int newBottom) {
    top = newTop;
    bottom = newBottom;
    MarkChosenButton(buttonTop, top);
    MarkChosenButton(buttonBottom, bottom);
    lastAnsweredRequest = asked;  // an answer for the previous tab is no longer awaited
    Choose(3 * top + bottom);
}

std::string LeaderboardScreen::Name() const {
    return isForOtherPlayer ? ViewedPlayer::otherPlayerRankingName : FinalUsername;
}

// --- Loading

TaskOf<bool> LeaderboardScreen::Load(int wanted) {
    if (wanted / 3 != TopPlayers) isForOtherPlayer = false;
    if (wanted % 3 == Event) {  // no event has a ranking: its tab is hidden
        RankingList.clear();
        myRank.clear();
        hasReachedEnd = true;
        co_return true;
    }
    co_return co_await Get(wanted, 0);
}

TaskOf<bool> LeaderboardScreen::Get(int wanted, int firstPlace) {
    constexpr double patience = 20;  // seconds: a gap in the line must not end the wait
    static constexpr const char* events[3][3] = {{"", "RANKING_LEVEL_V2", "RANKING_POWER"},
                                                 {"", "RANKING_LEVEL_V2_FRIENDS", "RANKING_POWER_FRIEND"},
                                                 {"", "RANKING_GUILD", "RANKING_GUILD"}};
    auto serves = activeServerDictionary.find(currentServerId);
    JsonValue about;
    about["name"] = Name();
    about["activeServerId"] = std::to_string(serves == activeServerDictionary.end() ? currentServerId : serves->second);
    about["scrolltype"] = "bot";
    about["initrank"] = std::to_string(firstPlace);
    if (wanted / 3 == Guilds) about["isLevel"] = wanted % 3 == Level ? "1" : "0";
    static int requests = 0;
    int own = asked = ++requests;
    about["request"] = own;
    if (!firstPlace) {
        RankingList.clear();
        myRank.clear();
        hasReachedEnd = hasLoaded = false;
    }
    lastRequestTime = Time::RealSecondsSinceStart();
    auto isOver = [this, own] { return own != asked || lastAnsweredRequest == own; };
    co_await EventClient::Game().EmitRepeatedlyUntil(events[wanted / 3][wanted % 3], about.Text(), [this, isOver] {
        return isOver() || Time::RealSecondsSinceStart() > lastRequestTime + patience;
    });
    if (isOver()) co_return true;
    lastAnsweredRequest = asked;
    DynamicErrorScreen::Say("Couldn't load the ranking. Please try again.");
    co_return false;
}

Task LeaderboardScreen::Next() {
    constexpr int most = 50;
    if (lastAnsweredRequest != asked || hasReachedEnd || RankingList.Count() >= most) co_return;
    if (co_await Get(3 * top + bottom, RankingList.Count())) needsRedraw = true;
}

static void CollectTexts(const JSONNode& node, List<std::string>& words) {
    if (node.kind() != JSONNode::Kind::Array) return words.Add(node.AsText());
    for (int i = 0; i < node.Count(); i++) CollectTexts(node[i], words);
}

void LeaderboardScreen::ReadRanking(const JSONNode& answer) {
    if (lastAnsweredRequest == asked || (answer.HasKey("request") && answer["request"].AsInt() != asked)) return;
    lastAnsweredRequest = asked;
    hasLoaded = true;
    if (answer.HasKey("bottomRank")) return void(hasReachedEnd = true);
    if (answer.HasKey("myrank")) myRank = answer["myrank"].AsText();
    List<std::string> words, online;
    CollectTexts(answer["data"], words);
    CollectTexts(answer["online"], online);
    int place = RankingList.empty() ? 0 : RankingList.back().rankPlace;
    if (answer.HasKey("startPos")) place = answer["startPos"].AsInt();
    for (int i = 0; i + 1 < words.Count(); i += 2) {
        place++;
        if (words[i].find_first_not_of("- ") != words[i].npos)  // a rank without a player is "-"
            RankingList.Add({place, words[i], words[i + 1], online.Contains(words[i])});
    }
}

// --- Drawing

void LeaderboardScreen::OnFrame() {
    constexpr double late = .5;
    bool waits = lastAnsweredRequest != asked && Time::RealSecondsSinceStart() > lastRequestTime + late;
    if (waits != loading->IsActiveIgnoringParents()) {
        loading->SetActive(waits);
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

void LeaderboardScreen::Redraw() {
    MarkChosenButton(buttonTop, top);
    MarkChosenButton(buttonBottom, bottom);
    bool byLevel = bottom == Level, ofGuilds = top == Guilds;
    std::string own = ofGuilds ? GuildNames : Name();
    for (auto& button : buttonTop) button->interactable = !isForOtherPlayer;
    auto large = [](double value) { return GameFormulas::DetailWindowDamageViewType(value); };
    int shownLevel = isForOtherPlayer ? ViewedPlayer::otherPlayerLevel : PlayerLevel;
    double shownPower = isForOtherPlayer ? ToDoubleOr0(ViewedPlayer::otherPlayerPower) : power;
    myPointsTitle->text = Localization::Localize(byLevel ? "Lvl." : "Combat power");
    myPointsValue->text = byLevel ? std::to_string(shownLevel) : large(shownPower);
    myRankPlace->text = hasLoaded && myRank.empty() ? "-" : myRank;
    myRankLabel->text = isForOtherPlayer || (ofGuilds && !own.empty()) ? own : Localization::Localize("Your place");
    bool isTold = !ofGuilds;
    for (auto& one : RankingList)
        if (ofGuilds && one.rankName == own) {
            isTold = true;
            myPointsValue->text = large(ToDoubleOr0(one.rankPoints));
        }
    for (auto& text : {myPointsTitle, myPointsValue}) text->node->SetActive(isTold);
    int place = ToIntOr0(myRank);
    myRankImage->node->SetActive(place >= 1 && place <= 3);
    if (place >= 1 && place <= 3) myRankImage->sprite = Sprites::Find("renewuiresource", trophies[place]);
    rows->waits = !hasLoaded;
    rows->onPulledPastEnd = [this] { StartTask(Next()); };
    rows->Show(RankingList, [this, large, own](ListRow& row, const RankingInfo& one) {
        ShowRank(row, one.rankPlace);
        bool isOwn = one.rankName == own;
        row.Say(isOwn ? "OwnName" : "Name", one.rankName);
        row.Say("Points", large(ToDoubleOr0(one.rankPoints)));
        row.Show("Own", isOwn);
        row.Show("Name", !isOwn);
        row.Show("OwnName", isOwn);
        row.Show("OnlineMark", one.isOnline);
        if (top != Guilds) row.OnTap("", [name = one.rankName] { LobbyPlayerScreen::ViewInfo({"-1", "-1", name}); });
    });
}
