#include "game/modes/duel/DuelScreens.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/modes/arena/HeroPicture.h"
#include "game/modes/duel/PVP_Generator.h"
#include "game/net/OlderRequest.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/ScreenNames.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ArenaScreen, BenchScreen, goldValueLabel, gemValueLabel, arenaPointsValueLabel)
CALLS(ArenaScreen, OnAiVsAiButtonClick, OnCompanionBrawlButtonClick, OnPVPButtonClick, OnGoldPlusButtonClick,
      OnArenaPointsPlusButtonClick, OnSettingsButtonClick, InitializePlayerCurrencies)
FIELDS(DuelListScreen, ListScreen, classValueLabel, rankValueLabel, reputationValueLabel, goldValueLabel, gemValueLabel,
       arenaPointsValueLabel)
CALLS(DuelListScreen, OnRefreshButtonClick, OnSettingsButtonClick, OnSetupTeamButtonClick, GetPlayersInfo)
FIELDS(DuelConfirmScreen, BenchScreen)
CALLS(DuelConfirmScreen, OnStartButtonClick)
FIELDS(PVPHUDScreen, ActiveScreen)
FIELDS(PVPEndScreen, BenchScreen, clearedBanner, unclearedBanner, verdict, reputationPoints, currentRankPoints)
CALLS(PVPEndScreen, OnRematchButtonClick, OnBackToLobbyButtonClick)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

// --- Choosing the kind

void ArenaScreen::Show() {
    BenchScreen::Show();
    PlayMusic("BGM3ArenaMainMenu");
    bool* isRequested[] = {&isFromAchievementAiVsAi, &isFromAchievementCompBrawlMode, &isFromAchievementTeamBattleMode};
    for (int kind = 0; kind < 3; kind++)
        if (*isRequested[kind]) {
            *isRequested[kind] = false;
            StartTask(Work(Open(kind)));
            return;
        }
}
void ArenaScreen::InitializePlayerCurrencies() {
    goldValueLabel->text = ToText(playerGold, "N0");
    gemValueLabel->text = ToText(playerGem, "N0");
    arenaPointsValueLabel->text = std::to_string(PlayerStamina) + "/" + std::to_string(PlayerMaxStamina);
}
// Stamina also grows while the panel is open, so its number is then shown anew.
static const bool staminaListenerRegistered = [] {
    ServerFunction::onStaminaChanged.push_back([] {
        auto menu = UIScreenManager::isInstance() ? Screens().Open<ArenaScreen>("ArenaPanel") : Ref<ArenaScreen>();
        if (menu) menu->InitializePlayerCurrencies();
    });
    return true;
}();
void ArenaScreen::OnSettingsButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Screens().Show("SettingsPanel");
}
void ArenaScreen::OnGoldPlusButtonClick() { Screens().CallScreen("LobbyHUDPanel", "OnGoldPlusButtonClick"); }
void ArenaScreen::OnArenaPointsPlusButtonClick() { Screens().CallScreen("LobbyHUDPanel", "OnStaminaPlusButtonClick"); }
static TaskOf<bool> LoadRank() {
    auto rank = std::make_shared<std::string>();
    co_await Connecting::CoverIfSlow(OlderRequest::Post("LeaderBoard/PlayerRank_ClassGroup",
                                                        {{"pname", FinalUsername}, {"class", PlayerClassRank}},
                                                        [rank](const std::string& text) { *rank = text; }));
    if (rank->empty()) co_return false;  // the request has failed, and the player has already been told
    bool known = *rank != "0" && *rank != "no res";
    if (known)
        PlayerRank = *rank;
    else
        DynamicErrorScreen::Say(*rank == "0" ? "Invalid Code" : "No Data");
    co_return known;
}
Task ArenaScreen::Open(int number) {
    const DuelKind& kind = DuelKind::all[number];
    SoundManager::PlayButtonTapSFX();
    ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING = kind.hud;
    if (co_await LoadRank()) Screens().Show(kind.list);
}

// --- Choosing an opponent

TaskOf<bool> DuelListScreen::Load(int) {
    const DuelKind& kind = *DuelKind::Now();
    auto answer = std::make_shared<std::string>();
    co_await OlderRequest::Post(kind.script, {}, [answer](const std::string& text) { *answer = text; });
    if (answer->empty()) co_return false;
    if (*answer == "err" || !Guard("duels", [&] { opponents = PVPDataHandler::Read(*answer, kind); })) {
        DynamicErrorScreen::Say("Error Data Sync");
        co_return false;
    }
    if (opponents.empty() && kind.companions)
        DynamicErrorScreen::Say("No Available PvP Battle. Player with companion equipped in pvp is 3 only or less.");
    co_return true;
}
void DuelListScreen::OnRefreshButtonClick() {
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Refresh()));
}
Task DuelListScreen::Refresh() {  // loads the rank, too: other players may have overtaken this one
    if (co_await LoadRank()) co_await Reload();
}
void DuelListScreen::OnSettingsButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Screens().Show("SettingsPanel");
}
void DuelListScreen::OnSetupTeamButtonClick() {
    SoundManager::PlayButtonTapSFX();
    StartTask(SetupTeam());
}
// The server makes the opponents as strong as the player's team, so a new team gets other opponents.
Task DuelListScreen::SetupTeam() {
    constexpr const char* panel = "CompanionInventoryPanel";  // the list of companions, with the team beside it
    co_await PanelEntrances::Visit(panel);
    co_await Until([] { return !Screens().IsVisible(panel); });
    CompanionTeam::Save();
    co_await CompanionTeam::WaitUntilSaved();  // otherwise the opponents would be as strong as the old team
    StartTask(Work(Reload()));
}

Task DuelListScreen::ShowViewOnlyPlayers() {
    const DuelKind& kind = *DuelKind::Now();
    if (!*kind.viewOnlyPlayersScript) co_return;
    auto answer = std::make_shared<std::string>();
    co_await OlderRequest::Post(kind.viewOnlyPlayersScript,
                                {{"getlevel", std::to_string(PlayerLevel)}, {"getname", FinalUsername}},
                                [answer](const std::string& text) { *answer = text; });
    if (answer->empty()) co_return;
    const bool isErrorCode = answer->size() == 1;
    if (isErrorCode) {
        if (!kind.companions)
            DynamicErrorScreen::Say(*answer == "1" ? "Server Data out of Range." : "Database Query Problem");
        co_return;
    }
    Guard("duels", [&] { opponents = PVPDataHandler::ReadViewOnlyPlayers(*answer, kind); });
    UIScreenManager::Redraw();
}

static void ShowCompanions(const List<DuelCompanion>& companions, bool withLevels, const auto& icon) {
    for (int i = 0; i < 4; i++) {
        const DuelCompanion* pet = i < companions.Count() ? &companions[i] : nullptr;
        Ref<Node> widget = icon("Pet" + std::to_string(i));
        widget->SetActive(pet);
        if (!pet) continue;
        widget->Get<Image>()->sprite = Sprites::Find("peticonbundle", pet->name);
        Ref<Node> level = widget->FindInTree("Level");
        level->SetActive(withLevels);
        level->Get<Text>()->text = Localization::Level(pet->level);
        widget->FindInTree("Grade")->Get<Text>()->text = std::to_string(pet->grade);
    }
}

static std::string Attack(const Duelist& duelist) {
    std::string least = ToText(Round(duelist.attackMin)), most = ToText(Round(duelist.attackMax));
    return least == most ? most : least + " - " + most;
}

static void ShowAttackAndDefense(ListRow& row, const Duelist& duelist) {
    row.Show("AttackSign", true);
    row.Show("DefenseSign", true);
    row.Say("Attack", Attack(duelist));
    row.Say("Defense", ToText(duelist.defense));
}
static void HideAttackAndDefense(ListRow& row) {
    row.Show("AttackSign", false);
    row.Show("DefenseSign", false);
}

void DuelListScreen::Redraw() {
    ShowOwnRank();
    ShowOwnMoney();
    rows->Show(opponents, [this](ListRow& row, const Duelist& opponent) { ShowOpponent(row, opponent); });
}

void DuelListScreen::ShowOwnRank() {
    const bool isDiamond = PlayerClassRank == "Diamond";  // the word alone would be translated as the gem
    classValueLabel->text = Localization::Localize(isDiamond ? "Diamond league" : PlayerClassRank);
    rankValueLabel->text = PlayerRank;
    reputationValueLabel->text = PlayerReputationPoints;
    reputationValueLabel->node->Parent()->SetActive(!PlayerReputationPoints.empty());
}

void DuelListScreen::ShowOwnMoney() {
    goldValueLabel->text = ToText(playerGold, "N0");
    gemValueLabel->text = ToText(playerGem, "N0");
    arenaPointsValueLabel->text = "N/A";
}

void DuelListScreen::ShowOpponent(ListRow& row, const Duelist& opponent) {
    row.Picture("Face", Outfit::PortraitOf(opponent.name, opponent.gender));
    row.Say("Name", opponent.name);
    row.Say("Level", Localization::Level(opponent.level));
    row.Say("Points", opponent.reputation);
    const bool onlyCompanionsFight = !DuelKind::Now()->characters;
    if (onlyCompanionsFight)
        HideAttackAndDefense(row);
    else
        ShowAttackAndDefense(row, opponent);
    const bool withLevels = onlyCompanionsFight;
    ShowCompanions(opponent.companions, withLevels, [&row](const std::string& pet) { return row.Widget(pet); });
    row.Show("Challenge", !opponent.isViewOnly);
    row.OnTap("Challenge", [this, opponent] { Challenge(opponent); });
}

void DuelListScreen::Challenge(const Duelist& opponent) {
    constexpr int neededCompanions = 4;
    if (DuelKind::Now()->companions && Duelist::Own().companions.Count() < neededCompanions) {
        SoundManager::PlaySFX("Restrict");
        return void(DynamicErrorScreen::Say("Player must equip 4 Companions."));
    }
    SoundManager::PlayButtonTapSFX();
    PVPDataHandler::opponent = opponent;
    Screens().Show(DuelKind::Now()->confirm);
}

// --- Both sides' stats

static void ShowSide(Node& side, const Duelist& duelist, const Outfit& outfit, bool characters) {
    auto say = [&](const char* name, const std::string& words) {
        Ref<Text> text = side.FindInTree(name)->Get<Text>();
        text->text = words;
        text->rich = false;
    };
    ShowHero(side, outfit);
    say("Name", duelist.name);
    say("Level", Localization::Level(duelist.level));
    say("Points", duelist.reputation);
    side.FindInTree("Stats")->SetActive(characters);
    say("Attack", characters ? Attack(duelist) : "");
    say("Defense", characters ? ToText(Round(duelist.defense)) : "");
    bool companions = DuelKind::Now() && DuelKind::Now()->companions;
    side.FindInTree("Pets")->SetActive(companions);
    constexpr bool withLevels = false;
    ShowCompanions(companions ? duelist.companions : List<DuelCompanion>(), withLevels,
                   [&](const std::string& pet) { return side.FindInTree(pet); });
}
void DuelConfirmScreen::Redraw() {
    bool characters = DuelKind::Now() && DuelKind::Now()->characters;
    const Duelist& other = PVPDataHandler::opponent;
    ShowSide(*node->FindInTree("Own"), Duelist::Own(), Outfit::Own(), characters);
    ShowSide(*node->FindInTree("Other"), other, Outfit::OfOpponent(other.name, other.gender), characters);
}
void DuelConfirmScreen::OnStartButtonClick() {
    SoundManager::PlayButtonTapSFX();
    PVPDataHandler::EnterDuel();
}

// --- The bars during the fight

// Not all slots have all bars and labels.
static void FillBar(Node& slot, const char* bar, double value, double max) {
    if (auto image = slot.FindInTree(bar)) image->Get<Image>()->SetFillAmount(float(max > 0 ? value / max : 0));
}
static void Write(Node& slot, const char* label, const std::string& words) {
    auto text = slot.FindInTree(label);
    if (!text) return;
    text->Get<Text>()->text = words;
    text->Get<Text>()->rich = false;
}

static void ShowBars(Node& slot, const PVP_Controller& fighter) {
    const double hp = std::max(0., fighter.hp);
    FillBar(slot, "Hp", hp, fighter.maxHp);
    FillBar(slot, "Mp", fighter.mp, fighter.maxMp);
    FillBar(slot, "Gauge", fighter.gauge, fighter.secondsToFillGauge);
    Write(slot, "HpLeft", ToText(std::ceil(hp)) + " / " + ToText(std::ceil(fighter.maxHp)));
    Write(slot, "MpLeft", std::to_string(fighter.mp) + " / " + std::to_string(fighter.maxMp));
}

static void ShowFighter(Node& slot, const PVP_Controller& fighter) {
    const bool isCompanion = fighter.kind == PVP_Controller::Companion;
    slot.SetActive(true);
    ShowBars(slot, fighter);
    Write(slot, "Name", isCompanion ? Localization::Localize(fighter.name) : fighter.name);
    Write(slot, "Level", std::to_string(fighter.level));
    Write(slot, "Grade", std::to_string(fighter.grade));
    slot.FindInTree("Icon")->Get<Image>()->sprite =
        isCompanion ? Sprites::Find("peticonbundle", fighter.name) : Outfit::PortraitOf(fighter.name, fighter.gender);
}

void PVPHUDScreen::OnFrame() {
    auto duel = PVP_Generator::Instance();
    if (!duel) return;
    constexpr float reddest = .3f, fades = 3;
    duel->screenRedness = std::max(0.f, duel->screenRedness - fades * Time::delta);
    node->FindInTree("Struck")->Get<Image>()->color.a = reddest * duel->screenRedness;
    for (auto& fighter : duel->fighters)
        if (fighter)
            if (auto slot = node->FindInTree(Format("Side{0}Slot{1}", fighter->side, fighter->place)))
                ShowFighter(*slot, *fighter);
}

// --- The result

void PVPEndScreen::ShowResult(bool won, const std::string& clockVerdict) {
    clearedBanner->SetActive(won);
    unclearedBanner->SetActive(!won);
    verdict->text = clockVerdict;
    reputationPoints->text = (won ? "+ " : "- ") + PvpPoints;
    currentRankPoints->text = PlayerReputationPoints;
}
void PVPEndScreen::OnRematchButtonClick() {
    if (!DuelKind::Now()) return;
    SoundManager::PlayButtonTapSFX();
    PVPDataHandler::EnterDuel();
}
void PVPEndScreen::OnBackToLobbyButtonClick() { PVP_Generator::ReturnToVillage(); }
