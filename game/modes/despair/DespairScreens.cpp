// The tower's panels: one with its floors, their rewards and the ranking, and the result of a floor.
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Towers.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/despair/DespairTower.h"
#include "game/net/Ask.h"
#include "game/ui/Connecting.h"
#include "game/ui/PanelEntrances.h"

using namespace GameInformation;

FIELDS(DespairTowerLobbyScreen, BenchScreen, towerName, tickCount, startButtonText, rankingName, towerFloorName,
       towerStartButton, rewardItems, rewardSoldout)
CALLS(DespairTowerLobbyScreen, OnClickRewardChange, OnStartButtonClick)
FIELDS(DespairClearScreen, FightResult)

static const bool entranceRegistered =
    PanelEntrances::Add({.panels = {"DespairTowerPanel"}, .load = [] {
                             return InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials);
                         }});

void DespairTowerLobbyScreen::Show() {
    BenchScreen::Show();
    StartTask(RankingCheck());
}

Task DespairTowerLobbyScreen::RankingCheck() {
    Answer best = co_await Connecting::CoverIfSlow(DespairTower::Ranking());
    Redraw();
    if (!best) co_return;
    for (int i = 0; i < rankingName.Count(); i++) {
        const JSONNode row = best.data["list"][i];
        const int floor = row["stage"].AsInt();  // 0: nobody has this rank yet
        rankingName[i]->text = floor ? Format("{0} ({1})", row["PlayerCharacterName"].AsText(), floor) : "";
    }
}

constexpr int ownButton = 3;  // the middle one of the five floors; the highest is on the first
static int FloorOn(int button) { return DespairTowerCurStage + ownButton - button; }
static bool HasWonAllFloors() { return DespairTowerMaxStage; }

void DespairTowerLobbyScreen::Redraw() {
    ShowFloors();
    ShowRewards(FloorOn(chosenButton));
    towerStartButton->SetActive(chosenButton == ownButton && !HasWonAllFloors());
    startButtonText->text = Localization::Localize(DespairTowerFreeCount > 0 ? "Free admission" : "Admission");
    tickCount->text = std::to_string(DespairTower::Tickets());
}

void DespairTowerLobbyScreen::ShowFloors() {
    for (int i = 0; i < towerFloorName.Count(); i++) {
        const int button = i + 1, floor = FloorOn(button);
        const bool exists = floor >= 1 && floor <= DespairTowerMaxStageIndx;
        Ref<Node> frame = towerFloorName[i]->node->Parent();
        towerFloorName[i]->text = exists ? std::to_string(floor) : "";
        frame->SetActive(exists);
        frame->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", button == chosenButton ? "button_Selected" : "button_SkyBlueEdge");
    }
}

void DespairTowerLobbyScreen::ShowRewards(int floor) {
    const bool isWon = floor < DespairTowerCurStage || HasWonAllFloors();
    const List<Reward> rewards = DespairTower::RewardsOf(floor);
    ShowRewardTiles(rewardItems, rewards);
    rewardSoldout->SetActive(isWon && !rewards.empty());
    if (floor >= 1)
        towerName->text =
            Localization::Localize("Despair Top") + " " + Format(Localization::Localize("{0}Layer"), floor);
}

void DespairTowerLobbyScreen::OnClickRewardChange(int button) {
    SoundManager::PlayButtonTapSFX();
    chosenButton = std::clamp(button, 1, 5);
    Redraw();
}

void DespairTowerLobbyScreen::OnStartButtonClick() {
    if (busy) return;
    PlayButtonSFX();
    StartTask(Work(DespairTower::Enter()));
}

void DespairClearScreen::SetOccReward(bool isHeld) {
    node->FindInTree("Ribbon")->Child(0)->Get<Text>()->text = Localization::Localize(isHeld ? "Territory" : "Time Out");
    if (!isHeld) return;
    ShowRewardTiles(tiles, {{.kind = Reward::Picture, .name = "StageOccupy", .count = CurrentOccStagePoint}});
    Ref<Node> tile = tiles->Child(1);  // the first child is only copied
    tile->Find("Name")->Get<Text>()->text = Localization::Localize("Stage Point");
    tile->GetInChildren<ItemSlot>(true)->itemCountText->text = std::to_string(CurrentOccStagePoint) + "%";
}
