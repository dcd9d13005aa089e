// The ranking after a boss raid: how it has ended, each player's damage, and what he has won for it. After a fight an
// animation comes first; in the village the panel shows a raid that is over.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/raid/DamageGraphScreen.h"
#include "game/modes/raid/RaidControls.h"
#include "game/ui/Connecting.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossRaidRankingScreen : public BenchScreen {
public:
    Ref<Node> uiPanel, tropyUI, myRankingUI;  // the whole panel; the best three; only the player's own place
    Ref<Rows> personalRankingScroll, guildRankingScroll;
    Ref<Button> personalButton, guildButton;
    Ref<SkeletonAnimation> clearAnim, timeOutAnim;
    Ref<DamageGraphContainer> myRankinfo;
    Ref<Text> Rule;  // says how many boxes a player gets, until his own box is open
    List<Ref<Text>> podiumNames, podiumDamages;
    List<Ref<Node>> podiumGaps, podiumWinners;  // shown where nobody has won a place, and where someone has
    bool isGameOver = false, hasRanking = false;

    void Show() override;
    void GameClear();
    void GameOver();
    void OpenLobby(int retCode);
    void OnClickSelectRankingButton(bool isGuildButton);
    void OnBack() override;

private:
    struct Place {
        std::string name, box;
        double damage = 0;
        int count = 0;
    };
    void End(Task animation);
    Task Cheer();
    Task PlayTimeOut();
    Task OutRoomCheck();
    void Init();
    void GetRankingList(const JSONNode& answer);
    static List<Place> Read(const JSONNode& list);
    void ShowOpenedBox(const std::string& name);
    void SetRankingUI(Rows& rows, const List<Place>& places, bool fillsPodium);
    static void ShowPlace(ListRow& row, const Place& place, int rank);
    void ShowOnPodium(const Place& place, int rank);
    void ShowOwnPlace(const Place& place, int rank);
    Task PopIn();
    static bool IsInVillage() { return Scenes::Active() == "Lobby"; }
};
FIELDS(BossRaidRankingScreen, BenchScreen, uiPanel, tropyUI, myRankingUI, personalRankingScroll, guildRankingScroll,
       personalButton, guildButton, clearAnim, timeOutAnim, myRankinfo, Rule, podiumNames, podiumDamages, podiumGaps,
       podiumWinners)
CALLS(BossRaidRankingScreen, GameClear, GameOver, OpenLobby, OnClickSelectRankingButton)

void BossRaidRankingScreen::Show() {
    BenchScreen::Show();
    EventClient::Game().On(
        "BOSSRAID_RESULT", [this](const JSONNode& answer) { GetRankingList(answer); }, this);
    for (auto& animation : {clearAnim, timeOutAnim}) animation->node->SetActive(false);
    uiPanel->SetActive(IsInVillage());  // after a fight, an animation comes first
    if (IsInVillage()) Init();
}

// Called when this panel was opened in the village, for a raid that is over.
void BossRaidRankingScreen::OpenLobby(int retCode) {
    constexpr int cleared = -3, failed = -4;
    if (retCode == failed) {
        myRankingUI->SetActive(true);
        isGameOver = true;
    }
    if (retCode == cleared) tropyUI->SetActive(true);
}

// --- After a fight

void BossRaidRankingScreen::End(Task animation) {
    UIScreenManager::Instance()->ForceHide("DamageGraphPanel");
    StartTask(std::move(animation));
    StartTask(OutRoomCheck());
    UGUIjoystick::Disable();
}
void BossRaidRankingScreen::GameClear() {
    uiPanel->SetLocalScale({0, 0, 1});
    tropyUI->SetActive(true);
    End(Cheer());
}
void BossRaidRankingScreen::GameOver() {
    myRankingUI->SetActive(true);
    isGameOver = true;
    End(PlayTimeOut());
}

static Task Animate(Ref<SkeletonAnimation> figure, const char* motion, float secondsAfterwards = 0) {
    figure->node->SetActive(true);
    figure->loop = false;
    figure->SetAnimationName("empty");
    co_await NextFrame();
    figure->SetAnimationName(motion);
    co_await Seconds(figure->Duration(motion) + secondsAfterwards);
}

constexpr const char* victory = "Boss_ClearBGM";

Task BossRaidRankingScreen::Cheer() {
    SoundManager::StopBGM();
    SoundManager::PlayBGM(victory);
    co_await Animate(clearAnim, "stage_clear");
    clearAnim->node->SetActive(false);
    Init();
}
Task BossRaidRankingScreen::PlayTimeOut() {
    co_await Seconds(1);
    SoundManager::StopBGM();
    MemoryPool_Sound::Instance()->NewItem("Boss_FailBGM");
    co_await Animate(timeOutAnim, "time_out", 1);
    Init();
}

Task BossRaidRankingScreen::OutRoomCheck() {
    constexpr float secondsToRead = 300;
    co_await Seconds(secondsToRead);
    LeaveStage::Now();
}

void BossRaidRankingScreen::OnBack() {
    if (IsInVillage()) return BenchScreen::OnBack();
    SoundManager::PlayButtonTapSFX();
    LeaveStage::Now();
}

// --- The ranking

void BossRaidRankingScreen::Init() {
    if (bossRaidRankType == 0) return OnBack();  // this raid has no ranking: close the panel
    JsonValue request;
    request["photonName"] = joinBossRoom;
    StartTask(
        EventClient::Game().EmitRepeatedlyUntil("BOSSRAID_RESULT", request.Text(), [this] { return hasRanking; }));
    Connecting::CoverUntil([self = Ref(this)] { return !self || self->hasRanking; });
    myRankinfo->node->SetActive(false);  // stays hidden for a player who did no damage
    for (auto& name : podiumNames) name->text.clear();
    for (auto& damage : podiumDamages) damage->text.clear();
    for (auto& gap : podiumGaps) gap->SetActive(true);
    for (auto& winner : podiumWinners) winner->SetActive(false);
}

List<BossRaidRankingScreen::Place> BossRaidRankingScreen::Read(const JSONNode& list) {
    List<Place> places;
    for (int i = 0; i < list.Count(); i++)
        places.Add({list[i]["name"].AsText(), list[i]["Equipment_Name"].AsText(), list[i]["deal"].AsDouble(),
                    list[i]["itemCount"].AsInt()});
    return places;
}

void BossRaidRankingScreen::GetRankingList(const JSONNode& answer) {
    const bool isTold = answer["retCode"].AsInt() >= 1;  // not before the server has given out the boxes
    if (!isTold || hasRanking) return;
    hasRanking = true;
    JSONNode graph = answer["dealGraph"];
    List<Place> guilds = Read(graph["guild"]), players = Read(graph["personal"]);
    roomTotalDamage = answer["totalDamage"].AsDouble();
    // The server has put what was in the box into the bags.
    InventoryDataHandler::Instance().MarkBagsStale(InventoryDataHandler::everything);
    const bool hasGuilds = !guilds.empty();
    SetRankingUI(*guildRankingScroll, guilds, hasGuilds);
    SetRankingUI(*personalRankingScroll, players, !hasGuilds);
    for (auto& place : players)
        if (place.name == FinalUsername) ShowOpenedBox(place.box);
    guildButton->interactable = hasGuilds;
    OnClickSelectRankingButton(hasGuilds);
    uiPanel->SetActive(true);
    if (!isGameOver) StartTask(PopIn());
    if (!IsInVillage()) RoomClient::Game().Leave();  // the next boss comes once the room is empty
}

// Returns the box of this name that the current raid's boss gives, or null.
static const BoxRewardInfo* FindBox(const std::string& name) {
    auto* room = RoomClient::Game().GetRoom();
    auto* boss = room ? FindProp(room->props, "Boss") : nullptr;
    auto boxes = boss ? BossRewardData.find(Convert<std::string>(*boss)) : BossRewardData.end();
    if (boxes == BossRewardData.end()) return nullptr;
    auto box = std::ranges::find(boxes->second, name, &BoxRewardInfo::boxName);
    return box == boxes->second.end() ? nullptr : &*box;
}

static void ShowPrize(Node& cell, const BoxRewardInfo& box, int prize) {
    Ref<Node> picture = cell.Child(1), count = cell.Child(2), label = cell.Child(3);
    cell.SetActive(true);
    picture->Get<Image>()->sprite =
        ControllerScreen_BossRaid::GetSpriteByRewardTypeAndName(box.itemType[prize], box.itemImage[prize]);
    count->Get<Text>()->text = box.itemCountStr[prize];
    label->Get<Text>()->text = Localization::LocalizeItemName(box.itemImage[prize]);
}

// Shows what was in the player's box. The server has already given it to him.
void BossRaidRankingScreen::ShowOpenedBox(const std::string& name) {
    const BoxRewardInfo* box = FindBox(name);
    if (!box) return;
    Ref<Node> prizes = node->FindInTree("Prizes");
    prizes->SetActive(true);
    for (int i = 0; i < std::min(box->count, prizes->ChildCount()); i++) ShowPrize(*prizes->Child(i), *box, i);
    Rule->node->SetActive(false);
}

Task BossRaidRankingScreen::PopIn() {
    constexpr float step = .05f;
    for (float size = uiPanel->LocalScale().x; size < 1; size += step) {
        uiPanel->SetLocalScale({size, size, 1});
        co_await NextFrame();
    }
    uiPanel->SetLocalScale({1, 1, 1});
}

static std::string Amount(double damage) {
    constexpr bool colour = true;  // of the letter behind the number
    return ControllerScreen_BossRaid::DetailWindowDamageViewType(damage, colour);
}
static std::string Share(double damage) {
    int percent = roomTotalDamage <= damage ? 100 : RoundToInt(float(damage / roomTotalDamage) * 100);
    return "(" + std::to_string(percent) + "%)";
}
static bool IsOwnPlayerOrGuild(const std::string& name) {
    return !name.empty() && (name == FinalUsername || name == GuildNames);
}

void BossRaidRankingScreen::ShowPlace(ListRow& row, const Place& place, int rank) {
    constexpr const char* flags[] = {"flag_1st", "flag_2nd", "flag_3rd"};
    const bool hasFlag = rank < int(std::size(flags));
    row.Picture(
        "", Sprites::Find("renewuiresource", IsOwnPlayerOrGuild(place.name) ? "window_MyRanking" : "window_GrayEdge"));
    row.Show(hasFlag ? flags[rank] : "normal", true);
    if (!hasFlag) row.Say("rankText", std::to_string(rank + 1));
    row.Show("Free", place.name.empty());
    if (place.name.empty()) return;
    row.Say("nickName", place.name);
    row.Say("damageText", Amount(place.damage) + " " + Share(place.damage));
    row.Widget("damageText")->Get<Text>()->rich = true;
    if (place.box.empty()) return;
    row.Show("icon", true);
    row.Picture("icon", Sprites::Find("materialbundle", place.box));
    if (place.count > 1) row.Say("itemCount", std::to_string(place.count));
}

// `fillsPodium`: this list also fills the podium and the line with the player's own place.
void BossRaidRankingScreen::SetRankingUI(Rows& rows, const List<Place>& places, bool fillsPodium) {
    struct Line {
        Place place;
        int rank;
    };
    List<Line> lines;
    int own = -1;
    for (int rank = 0; rank < places.Count(); rank++) {
        lines.Add({places[rank], rank});
        const bool isOwn = IsOwnPlayerOrGuild(places[rank].name);
        if (isOwn) own = rank;
        if (fillsPodium && rank < podiumNames.Count()) ShowOnPodium(places[rank], rank);
        if (fillsPodium && isOwn) ShowOwnPlace(places[rank], rank);
    }
    constexpr int inView = 3;  // free places fill the list
    while (!lines.empty() && lines.Count() < inView) lines.Add({{}, lines.Count()});
    rows.Show(lines, [](ListRow& row, const Line& line) { ShowPlace(row, line.place, line.rank); });
    if (own >= 0) rows.Reveal(own);
}

static std::string FirstLetter(const std::string& name) {
    size_t end = 0;
    if (!name.empty()) NextLetter(name, end);
    return name.substr(0, end);
}

void BossRaidRankingScreen::ShowOnPodium(const Place& place, int rank) {
    podiumNames[rank]->text = place.name;
    podiumDamages[rank]->text = Amount(place.damage) + " " + Share(place.damage);
    podiumGaps[rank]->SetActive(false);
    podiumWinners[rank]->SetActive(true);
    const bool isOwn = place.name == FinalUsername;  // the servers don't tell how others look
    Ref<Image> face = podiumWinners[rank]->FindInTree("Face")->Get<Image>();
    face->node->SetActive(isOwn);
    face->sprite = Outfit::Own().Portrait();
    podiumWinners[rank]->FindInTree("Letter")->Get<Text>()->text = isOwn ? "" : FirstLetter(place.name);
}

void BossRaidRankingScreen::ShowOwnPlace(const Place& place, int rank) {
    const bool isOnPodium = rank < podiumNames.Count() && tropyUI->IsActiveIgnoringParents();
    myRankinfo->node->SetActive(!isOnPodium);  // who stands there needs no line below it
    myRankinfo->Clear();
    myRankinfo->playerName = place.name;
    myRankinfo->nickNameText->text = place.name;
    myRankinfo->totalDamageText->text = Amount(place.damage) + " " + Share(place.damage);
    myRankinfo->SetFlag(rank);
    myRankinfo->SetRank(rank);
}

void BossRaidRankingScreen::OnClickSelectRankingButton(bool isGuildButton) {
    guildRankingScroll->node->SetActive(isGuildButton);
    personalRankingScroll->node->SetActive(!isGuildButton);
    for (bool guild : {false, true}) {
        auto& tab = guild ? guildButton : personalButton;
        bool chosen = guild == isGuildButton;
        // A picture of its own isn't dimmed while there are no guilds, so that the word stays easy to read.
        const char* look = tab->interactable ? "button_SkyBlueEdge" : "button_grey";
        if (chosen) look = "button_Selected";
        tab->node->FindInTree("Face")->Get<Image>()->sprite = Sprites::Find("renewuiresource", look);
    }
}
