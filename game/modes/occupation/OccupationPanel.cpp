// The panel with the territory's map. While it is open, the event server sends each change.
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Towers.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/modes/occupation/Occupation.h"
#include "game/net/Ask.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;
using enum OccStageState;

FIELDS(OccupationPanel, ActiveScreen, mapParent, occStageBackground, occStageStateTxt, totalDiaTxt, unOccTxt,
       leftTimeTxt, guildNames, sInfoPnl, stageInfoText, innterEnemyText, diaText, stageNoticeText, stageEnterBtn)
CALLS(OccupationPanel, EnteringStage, CloseInfo)

static const bool entranceRegistered = PanelEntrances::Add({.panels = {"OccupationPanel"}});

static std::string Words(const char* key) { return Localization::Localize(key); }
static int Price() { return OccUseDia * (OccEnterCnt + 1); }

void OccStage::Read(const JSONNode& stageJson) {
    constexpr std::pair<const char*, OccStageState> states[] = {
        {"EMPTY", EMPTY}, {"ENTERING", ENTERING}, {"PROGRESSING", PROGRESSING}, {"COMPLEATE", COMPLEATE}};
    for (auto& [name, value] : states)
        if (stageJson["state"].AsText() == name) state = value;
    if (stageJson.HasKey("stage")) number = stageJson["stage"].AsInt();
    if (stageJson.HasKey("point")) points = stageJson["point"].AsInt();
    const JSONNode user = stageJson["userInfo"], guild = stageJson["guildInfo"], monster = stageJson["monsterInfo"];
    userName = user["name"].AsText();
    userData = user["charData"].AsText();
    if (userData.empty() && user["charData"].Count()) userData = user["charData"].ToString_NoReplce();
    guildId = guild["id"].AsInt();
    guildName = guild["name"].AsText();
    guildEmblem = guild["emblem"].AsText();
    if (monster["id"].AsInt()) {
        monsterId = monster["id"].AsInt();
        monsterName = monster["name"].AsText();
        monsterLevel = monster["level"].AsInt();
    }
}

// --- What the event server sends

void OccupationPanel::Show() {
    ActiveScreen::Show();
    isOPenOccPanel = true;  // the event server must hear when the player leaves the map
    occStageBackground->sprite = Sprites::Find("stagemapbundle", "OccupationWorldMap");
    EventClient& events = EventClient::Game();
    events.On(
        "GUILD_OCCUPATION_WORLDMAP_IN", [this](auto& map) { GetListData(map); }, this);
    events.On(
        "GUILD_OCCUPATION_SET_STAGE", [this](auto& stage) { ChangeCombatStageInfo(stage); }, this);
    events.On(
        "GUILD_OCCUPATION_CHANGE_EMBLEM", [this](auto& guild) { ChangeGuildEmblem(guild); }, this);
    events.On(
        "GUILD_OCCUPATION_STAGE_IN", [this](auto& answer) { CheckOccupationEntering(answer); }, this);
    events.On(
        "GUILD_OCCUPATION_TIMEOUT", [](auto&) { DynamicErrorScreen::Say("Time Out"); }, this);
    // The event server sends this after each new connection. The map may have changed meanwhile.
    events.On(
        "YOUR_NAME", [this](auto&) { RequestMap(); }, this);
    RequestMap();
}
void OccupationPanel::OnDestroyed() {
    if (isOPenOccPanel) EventClient::Game().Emit("GUILD_OCCUPATION_WORLDMAP_OUT");
    isOPenOccPanel = false;
    ActiveScreen::OnDestroyed();
}

void OccupationPanel::RequestMap() {
    isWaitingForMap = true;
    until = {};
    CloseInfo();
    CreateStage("");
    ShowGuildShares();
    EventClient::Game().Emit("GUILD_OCCUPATION_WORLDMAP_IN");
    Connecting::CoverUntil([self = Ref(this)] { return !self || !self->isWaitingForMap; });
}

static OccupationState StateNamed(const std::string& name) {
    if (name == "OPEN") return OccupationState::OPEN;
    if (name == "CLOSE") return OccupationState::CLOSE;
    return OccupationState::BREAK_TIME;
}

void OccupationPanel::GetListData(const JSONNode& map) {
    if (!isWaitingForMap) return;  // later changes come stage by stage
    isWaitingForMap = false;
    occState = StateNamed(map["state"].AsText());
    if (occState == OccupationState::OPEN) {
        occStageStateTxt->text = Words("Occupation land status");
        CountDownTo(map["endDate"].AsText());
        ShowStages(map);
        StartTask(GetEnterCount());
    } else {
        occStageStateTxt->text = Words("Break Time");
        CountDownTo(map["nextStartDate"].AsText());
    }
    ShowGuildShares();
}

void OccupationPanel::CountDownTo(const std::string& date) {
    lastShownSecond = -1;  // so that the time left is drawn anew
    until = {};            // stays so if the server has sent no date
    if (!date.empty()) until = DateTime::Parse(date);
}

void OccupationPanel::ShowStages(const JSONNode& map) {
    CreateStage(map["ui_data"].AsText());
    const JSONNode stages = map["stagesInfo"];
    for (int i = 0; i < std::min(allStage.Count(), stages.Count()); i++) {
        Guard("a stage of the territory", [this, &stages, i] { allStage[i].Read(stages[i]); });
        ShowStage(i + 1);
    }
}

Task OccupationPanel::GetEnterCount() {
    Answer answer = co_await Ask({.script = "Guild/occupationEnterCount",
                                  .root = "guildOccupationFreeCount",
                                  .quiet = true,
                                  .failedAttemptCodes = {0},
                                  .take = [](const JSONNode& data) {
                                      OccStageTotalDiamond = data["totalDia"].AsInt();
                                      OccUseDia = data["useDia"].AsInt();
                                      OccEnterCnt = data["enterCount"].AsInt();
                                  }});
    // Without the price it would look as if entering were free.
    hasLoadedPrice = answer.code >= 0 && !answer.data.IsMissing();
    ShowGuildShares();
    ShowEntryPrice();
}

void OccupationPanel::ChangeCombatStageInfo(const JSONNode& stage) {
    int number = stage["stage"].AsInt();
    if (number < 1 || number > allStage.Count()) return;
    allStage[number - 1].Read(stage);
    ShowStage(number);
    ShowGuildShares();
    if (number == popupStage) ShowInfo();
}
void OccupationPanel::ChangeGuildEmblem(const JSONNode& guild) {
    for (auto& stage : allStage)
        if (stage.guildId && stage.guildId == guild["guildId"].AsInt()) {
            stage.guildEmblem = guild["emblem"].AsText();
            ShowStage(stage.number);
        }
}

// --- The map

// Draws a dashed way on the map.
static void DrawWay(Ref<Node> dash, Vec2 from, Vec2 to) {
    constexpr float betweenDashes = 30, aroundStage = 45, degrees = 57.3f;
    const Vec2 way = to - from;
    for (float gone = aroundStage; gone < way.Length() - aroundStage; gone += betweenDashes) {
        Ref<Node> copy = dash->Copy(dash->Parent());
        Vec2 at = from + way * (gone / way.Length());
        copy->SetLocalPosition({at.x, at.y, 0});
        copy->SetLocalRotation({0, 0, std::atan2(way.y, way.x) * degrees});
        copy->SetActive(true);
    }
}

namespace {
struct StagePlace {
    Vec2 position, size;
};
}  // namespace

// `text`: "10/40/96/96", where the stage lies and how large it is. Returns nothing if a number is missing.
static std::optional<StagePlace> ReadPlace(const std::string& text) {
    enum { X, Y, Width, Height, numberCount };
    const List<std::string> numbers = Split(text, '/');
    if (numbers.Count() < numberCount) return {};
    auto number = [&numbers](int which) { return float(ToIntOr0(numbers[which])); };
    return StagePlace{.position = {number(X), number(Y)}, .size = {number(Width), number(Height)}};
}
static List<StagePlace> ReadPlaces(const std::string& stagePositions) {
    List<StagePlace> places;
    for (auto& text : Split(stagePositions, '\\'))  // several backslashes follow each place
        if (auto place = ReadPlace(text)) places.Add(*place);
    return places;
}

static void DestroyCopies(Node& list) {  // the first child is the pattern for the others, and stays
    for (int i = list.ChildCount() - 1; i > 0; i--) list.Child(i)->Destroy();
}

void OccupationPanel::CreateStage(const std::string& stagePositions) {
    Ref<Node> ways = mapParent->Parent()->Find("Ways");
    DestroyCopies(*mapParent);
    DestroyCopies(*ways);
    allStage.clear();
    const List<StagePlace> places = ReadPlaces(stagePositions);
    for (int i = 0; i < places.Count(); i++) {
        if (i > 0) DrawWay(ways->Child(0), places[i - 1].position, places[i].position);
        AddStage(places[i].position, places[i].size);
    }
}

void OccupationPanel::AddStage(Vec2 position, Vec2 size) {
    const int number = allStage.Count() + 1;
    allStage.Add({.number = number});
    Ref<Node> marker = mapParent->Child(0)->Copy(mapParent);
    marker->SetLocalPosition({position.x, position.y, 0});
    marker->SetSize(size);
    marker->SetActive(true);
    marker->Find("Number")->Get<Text>()->text = std::to_string(number);
    marker->Get<Button>()->onClick.Add([this, number] { ActiveStageInfo(number); });
}

void OccupationPanel::ShowStage(int number) {
    const OccStage& stage = allStage[number - 1];
    Ref<Node> marker = mapParent->Child(number), flag = marker->Find("Flag"), name = marker->Find("GuildName");
    const bool isHeld = stage.state == COMPLEATE;
    marker->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", stage.state == EMPTY ? "button_EmptyStage" : "button_ClearedStage");
    marker->Find("Hill")->SetActive(stage.state == EMPTY);
    // The guild's name takes the place below a held stage.
    marker->Find("Number")->SetAnchoredPosition({0, isHeld ? 30.f : -20.f});
    marker->Find("Fight")->SetActive(stage.IsFightRunning());
    marker->Find("Number")->SetActive(!stage.IsFightRunning());
    flag->SetActive(isHeld && !stage.guildEmblem.empty());  // the guild may no longer exist
    name->SetActive(isHeld);
    if (!isHeld) return;
    flag->Child(0)->Get<Image>()->sprite = Sprites::Find("guildemblembundle", stage.guildEmblem);
    name->Get<Text>()->text =
        Format("{0} : {1} \n {2} : {3}", Words("GuildName"), stage.guildName, Words("User"), stage.userName);
}

struct GuildShare {
    std::string name;
    int percent = 0;
};

static std::vector<GuildShare> LargestSharesFirst(const List<OccStage>& stages) {
    std::vector<GuildShare> guilds;
    for (auto& stage : stages) {
        if (stage.guildName.empty()) continue;
        auto guild = std::ranges::find(guilds, stage.guildName, &GuildShare::name);
        if (guild == guilds.end()) guild = guilds.insert(guild, {stage.guildName});
        guild->percent += stage.points;
    }
    std::ranges::stable_sort(guilds, std::greater(), &GuildShare::percent);
    return guilds;
}

static std::string Shortened(const std::string& name) {  // "Drago..."
    constexpr int maxLetters = 5;
    std::size_t end = 0;
    for (int letter = 0; letter < maxLetters && end < name.size(); letter++) NextLetter(name, end);
    return name.substr(0, end) + (end < name.size() ? "..." : "");
}

void OccupationPanel::ShowGuildShares() {
    const bool isOpen = occState == OccupationState::OPEN && !allStage.empty();
    const std::vector<GuildShare> guilds = LargestSharesFirst(allStage);
    int unoccupied = 100;
    for (auto& guild : guilds) unoccupied -= guild.percent;
    for (int i = 0; i < guildNames.Count(); i++) {
        const bool isUsed = isOpen && i < int(guilds.size());
        guildNames[i]->node->SetActive(isUsed);
        if (!isUsed) continue;
        auto& [name, percent] = guilds[std::size_t(i)];
        guildNames[i]->text = Format("{0} : {1}%", Shortened(name), percent);
    }
    unOccTxt->node->SetActive(isOpen);
    totalDiaTxt->node->SetActive(isOpen);
    unOccTxt->text = Format("{0} : {1}%", Words("Unoccupied"), unoccupied);
    totalDiaTxt->text = Words("total diamond") + " : " + ToText(OccStageTotalDiamond, "#,##0");
}

// --- The period

void OccupationPanel::OnFrame() {
    if (!until.milliseconds) return;
    int second = int(ServerNow().milliseconds / 1000 % 60);
    if (lastShownSecond == second) return;
    lastShownSecond = second;
    ShowTimeLeft();
}

void OccupationPanel::ShowTimeLeft() {
    TimeSpan left = until - ServerNow();
    if (left.milliseconds <= 0) return RequestMap();
    leftTimeTxt->text = Format("{0} : {1} {2}", Words(occState == OccupationState::OPEN ? "Ends in" : "Opens in"),
                               WithUnit(left.Days(), "Days"), left.ToString("hh\\:mm\\:ss"));
}

// --- Entering a stage

void OccupationPanel::ActiveStageInfo(int number) {
    SoundManager::PlayButtonTapSFX();
    popupStage = number;
    isEnter = false;  // the player has not asked to enter yet
    sInfoPnl->SetActive(true);
    ShowInfo();
}
void OccupationPanel::ShowInfo() {
    const OccStage& stage = allStage[popupStage - 1];
    const char* state = stage.state == COMPLEATE ? "Occupied" : "Unoccupied";
    if (stage.IsFightRunning()) state = "Combat";
    stageInfoText->text = "(" + Words(state) + ")";
    std::string monster = Words(stage.monsterName.c_str());
    if (stage.monsterLevel) monster += " " + Localization::Level(stage.monsterLevel);
    innterEnemyText->text = stage.userName.empty() ? Words("Monster Info") + " : " + monster
                                                   : Words("Occupying User") + " : " + stage.userName;
    diaText->text = std::to_string(stage.points) + "%";
    Ref<Node> info = stageInfoText->node->Parent();
    Ref<Image> holder = info->FindInTree("Holder")->Get<Image>();
    holder->sprite = stage.userName.empty() ? Sprites::Find("monstericonbundle", stage.monsterName)
                                            : Sprites::Find("guildemblembundle", stage.guildEmblem);
    holder->color = holder->sprite ? White : Clear;  // the guild may no longer exist
    info->Find("Title")->Get<Text>()->text = Words("Territory") + " " + std::to_string(popupStage);
    ShowEntryPrice();
}
void OccupationPanel::ShowEntryPrice() {
    const int guild = popupStage ? allStage[popupStage - 1].guildId : 0;
    const bool isOwnGuild = guild && guild == GuildID;
    std::string price = hasLoadedPrice ? std::to_string(Price()) : "";
    stageNoticeText->text =
        isOwnGuild ? Words("Your guild holds this stage.") : Words("consumption diamond") + " : " + price;
    stageEnterBtn->node->SetActive(!isOwnGuild);
    sInfoPnl->FindInTree("Conditions")->SetActive(!isOwnGuild);
    stageEnterBtn->interactable = hasLoadedPrice;
}
void OccupationPanel::CloseInfo() {
    sInfoPnl->SetActive(false);
    popupStage = 0;
}

void OccupationPanel::EnteringStage() {
    if (!hasLoadedPrice || isEnter) return;
    SoundManager::PlayButtonTapSFX();
    if (!PartyOrders::MayOpenSoloPanel()) return;
    if (GuildID < 1) return void(DynamicErrorScreen::Say("No guilds are registered."));
    if (playerGem < Price()) return void(DynamicErrorScreen::Say("Insufficient Diamond"));
    if (!PartyOrders::MayEnterSoloMode()) return;
    requestedStage = popupStage;
    JsonValue request;
    request["stage"] = requestedStage;
    request["userId"] = UserCharacterID;
    request["guildId"] = GuildID;
    isEnter = EventClient::Game().Emit("GUILD_OCCUPATION_STAGE_IN", request.Text());
    if (!isEnter) return void(DynamicErrorScreen::Say("The connection to the server is unstable. please try again."));
    // A refusal resets `isEnter`, a permission `requestedStage`.
    Connecting::CoverUntil([self = Ref(this)] { return !self || !self->isEnter || !self->requestedStage; });
}

void OccupationPanel::CheckOccupationEntering(const JSONNode& answer) {
    if (answer["retCode"].AsInt() != 1) {
        isEnter = false;  // the player may try again later
        return void(DynamicErrorScreen::Say(answer["message"].AsText()));
    }
    const int number = requestedStage;
    requestedStage = 0;  // `isEnter` stays set, as the fight begins
    if (number < 1 || number > allStage.Count()) return;
    const OccStage& stage = allStage[number - 1];
    Occupation::chosen = stage;
    CurrentOccStageNum = number;
    CurrentOccStagePoint = stage.points;
    OccEnterCnt++;
    CurrentOccHasNoPlayer = stage.userName.empty();
    CurrentOccStageUserInfo = stage.userData;
    Occupation::StartFight();
}
