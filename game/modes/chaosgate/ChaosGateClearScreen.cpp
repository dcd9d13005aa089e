// The result of a run at the chaos gate: what the player has reached, and his rewards.
#include <numeric>

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/Outfit.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/modes/chaosgate/ChaosGate.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "game/net/ServerFunction.h"
#include "game/ui/PanelEntrances.h"

using namespace GameInformation;

FIELDS(ChaosGateClearScreen, FightResult, counters, grade, playerName, playerLevel, playerImage, playerSlider,
       ReapetCheckPanel, monsterDetail, arrowButton)
CALLS(ChaosGateClearScreen, OnStopReapetButtonClick, OnLeftArrowButtonClick, OnRightArrowButtonClick,
      OnClickItemInventoryButton, OnClickSkillInventoryButton, OnClickCompanionInventory, OnClickItemMall)

const char* ChaosGateClearScreen::GetScore(int waves) {
    constexpr const char* grades[] = {"F", "E", "D", "C", "B", "A", "S", "SS", "SSS"};
    return grades[std::clamp(waves / 10, 0, int(std::size(grades)) - 1)];
}

void ChaosGateClearScreen::Show() {
    FightResult::Show();
    ReapetCheckPanel->SetActive(false);
    ShowPlayer();
    ShowKills();
    StartTask(ShowRunResult());
}

void ChaosGateClearScreen::ShowPlayer() {
    playerImage->sprite = Outfit::Own().Portrait();
    playerName->text = FinalUsername;
    playerLevel->text = Localization::Level(PlayerLevel);
    double needed = PlayerLevel < RequiredExp.Count() ? RequiredExp[PlayerLevel] : 0;
    playerSlider->SetValue(needed > 0 ? Clamp01(float(double(Expirience) / needed)) : 0);
}

namespace {
struct KilledMonsters {
    MonsterKind kind;
    int count;
};
}  // namespace

static List<KilledMonsters> KilledInThisRun() {
    const ChaosGateData& run = ChaosGateData::Instance();
    List<MonsterKind> kinds = monsterKinds;
    kinds.Add({.name = "LULU Gold", .points = run.pointsPerLulu});  // she is not in the table of kinds
    List<KilledMonsters> killed;
    for (int i = 0; i < std::min(run.fallen.Count(), kinds.Count()); i++)
        if (run.fallen[i]) killed.Add({kinds[i], run.fallen[i]});
    return killed;
}

static void ShowKilled(Node& row, const KilledMonsters& killed) {
    std::string name = killed.kind.name;  // pictures and texts have it without numbers, also if it is "Titan_45"
    std::erase_if(name, [](unsigned char c) { return std::isdigit(c) || c == '-'; });
    if (name.ends_with('_')) name.pop_back();
    row.Find("Icon")->Get<Image>()->sprite = Sprites::Find("monstericonbundle", name);
    row.Find("Count")->Get<Text>()->text = std::to_string(killed.count);
    row.Find("Name")->Get<Text>()->text = Localization::Localize(name);
    row.Find("Points")->Get<Text>()->text = "+" + WithUnit(killed.count * killed.kind.points, "Pts");
}

// Lists how many monsters of each kind were killed, beginning with the kind `slotCounter`.
void ChaosGateClearScreen::ShowKills() {
    const List<KilledMonsters> killed = KilledInThisRun();
    const int rows = monsterDetail->ChildCount(), lastStart = std::max(0, killed.Count() - rows);
    slotCounter = std::clamp(slotCounter, 0, lastStart);
    arrowButton->SetActive(lastStart > 0);
    arrowButton->Find("Before")->Get<Button>()->interactable = slotCounter > 0;
    arrowButton->Find("After")->Get<Button>()->interactable = slotCounter < lastStart;
    node->FindInTree("MonstersLabel")->SetActive(!killed.empty());
    for (int row = 0; row < rows; row++) {
        const int index = slotCounter + row;
        const bool isUsed = index < killed.Count();
        monsterDetail->Child(row)->SetActive(isUsed);
        if (isUsed) ShowKilled(*monsterDetail->Child(row), killed[index]);
    }
}

void ChaosGateClearScreen::ScrollKills(int kinds) {
    slotCounter += kinds;
    ShowKills();
}

Task ChaosGateClearScreen::ShowRunResult() {
    constexpr float secondsToRead = 5;
    ChaosGateData& run = ChaosGateData::Instance();
    const std::int64_t goldBefore = PlayerGold();
    TaskHandle report = CoroutineHandler::Instance()->RunCoroutine(ServerFunction::ChaosGate().ChaosGateClear());
    grade->text = GetScore(run.m_nCurChaosKill / ChaosGateData::killsPerWave);
    co_await Until([&report] { return !report.Running(); });  // its answer brings the gold and the other rewards
    co_await ShowNumbers(PlayerGold() - goldBefore);
    List<Reward> rewards;
    for (auto& reward : run.m_listRewards)
        rewards.Add(Reward::Of(Reward::InventoryNumbers, ItemSlot::Material, reward.strName, reward.nNum));
    SetRewards(rewards);
    if (!chaosAutoPlayOn) co_return;
    ReapetCheckPanel->SetActive(true);
    PressButtonAfter(secondsToRead, &FightResult::OnClickReplayButton);
}

// They appear one after the other.
Task ChaosGateClearScreen::ShowNumbers(std::int64_t earnedGold) {
    const ChaosGateData& run = ChaosGateData::Instance();
    auto stage = GeneratorParent::forestGenerator;
    const std::string numbers[] = {TimeSpan::FromSeconds(run.m_fTime).ToString("hh\\:mm\\:ss"),
                                   std::to_string(stage ? stage->maxCombo : 0),
                                   std::to_string(std::accumulate(run.fallen.begin(), run.fallen.end(), 0)),
                                   std::to_string(run.m_nReachWave),
                                   std::to_string(run.m_nChaosGatePoint),
                                   GameFormulas::DamageViewTypeNotColor(double(earnedGold))};
    constexpr Vec2 largeRow{360, 54};
    if (run.m_listRewards.empty())  // then the numbers have the rewards' room, too
        for (auto& counter : counters) counter->node->Parent()->SetSize(largeRow);
    for (int i = 0; i < std::min(counters.Count(), int(std::size(numbers))); i++) {
        counters[i]->text = numbers[i];
        counters[i]->node->Parent()->SetActive(true);
        co_await Seconds(.3);
    }
}

void ChaosGateClearScreen::OnStopReapetButtonClick() {
    buttonPressTask.Stop();
    chaosAutoPlayOn = false;
    ReapetCheckPanel->SetActive(false);
}

// Opens a panel over this one. The next run must not begin by itself below it.
void ChaosGateClearScreen::VisitPanel(const char* panel) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    OnStopReapetButtonClick();
    StartTask(PanelEntrances::Visit(panel));
}

// A run that repeats by itself is paid once, so it begins again without `Enter`.
Task ChaosGateClearScreen::Again() {
    if (!chaosAutoPlayOn) co_return co_await ChaosGate::Enter(ChaosGate::Single);
    SetisAutoPlay(true);
    ChaosGate::StartFight();
}
