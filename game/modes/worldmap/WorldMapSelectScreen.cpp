#include "game/modes/worldmap/WorldMapSelectScreen.h"

#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/stage/MapManager.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"

FIELDS(WorldMapSelectScreen, Control, BtnParent, NoticePanel, pattern)
CALLS(WorldMapSelectScreen, OnStageButtonClick, OnBack, Close)

void WorldMapSelectScreen::MakeMapButtons() {
    for (int map = 1; map <= GameManager::MAX_MAP; map++) {
        Ref<Node> button = pattern->Copy(BtnParent);
        button->name = "Map" + std::to_string(map);
        button->SetActive(true);
        button->Find("Picture")->Get<Image>()->sprite = MapManager::GetMapCard(map);
        std::string name = Localization::Localize(MapNames::GetMapNames(map - 1));
        constexpr std::size_t longestNumeral = 4;
        if (auto space = name.rfind(' '); space != name.npos && name.size() - space <= 1 + longestNumeral)
            name.replace(space, 1, "\u00A0");  // so that a numeral at its end does not stand on a line of its own
        button->Find("Text")->Get<Text>()->text = name;
        button->Find("Number")->Get<Text>()->text = std::to_string(map);
        button->Get<Button>()->onClick.Add([this, map] { OnStageButtonClick(map); });
    }
}

static int MapOfStage(int stage) { return stage / GameManager::MAX_STAGE + 1; }

// The map where the player is shines. Closed maps are dark.
static void ShowMapState(Node& button, bool isHere, bool isOpen) {
    constexpr float full = 1, dark = .3f;
    constexpr float dimmed = .82f;  // so that the words can be read before the picture
    const float light = isHere ? full : isOpen ? dimmed : dark;
    button.Find("Picture")->Get<Image>()->color = {light, light, light, 1};
    constexpr Color gray{.5f, .5f, .5f, 1};
    auto frame = button.Get<Image>();
    frame->sprite = Sprites::Find("renewuiresource", isHere ? "window_WhiteEdgeWithDark" : "window_GrayEdge");
    frame->color = isOpen ? White : gray;
}

void WorldMapSelectScreen::OnEnabled() {
    Control::OnEnabled();
    const bool isBeforeFirstFrame = !WorldMapStage::Instance();
    if (isBeforeFirstFrame) return;
    if (!PartyOrders::MayChooseDestination()) return node->SetActive(false);  // another player leads the party
    SoundManager::PlaySFX("ButtonTap");
    m_bMapSelect = true;  // the list of maps is open
    NoticePanel->SetActive(false);
    LastWorldMap = std::min(MapOfStage(GameInformation::MaxStageAvailable()), GameManager::MAX_MAP);
    const bool hasButtons = BtnParent->ChildCount() > 0;
    if (!hasButtons) MakeMapButtons();
    ShowMapStates();
    StartTask(ScrollToCurrentMap());
}

void WorldMapSelectScreen::ShowMapStates() {
    const int currentMap = WorldMapStage::Instance()->mapNumber;
    for (int map = 1; map <= BtnParent->ChildCount(); map++)
        ShowMapState(*BtnParent->Child(map - 1), map == currentMap, map <= LastWorldMap);
}

Task WorldMapSelectScreen::ScrollToCurrentMap() {
    co_await FrameEnd();                        // by then the buttons have been laid out
    constexpr int inARow = 4, rowsInSight = 4;  // the list begins with a whole row
    constexpr int rows = (GameManager::MAX_MAP - 1) / inARow + 1, lastTopRow = rows - rowsInSight;
    const int topRow = std::min((WorldMapStage::Instance()->mapNumber - 1) / inARow, lastTopRow);
    // 1 is the list's beginning, 0 its end.
    BtnParent->GetInParents<ScrollView>()->SetNormalizedPosition({0, 1 - float(topRow) / float(lastTopRow)});
}

void WorldMapSelectScreen::OnStageButtonClick(int map) {
    const bool isOpenWithoutParty = map <= MapOfStage(GameInformation::MaxStageAvailableMyValue());
    if (map > LastWorldMap && isOpenWithoutParty)
        return void(DynamicErrorScreen::Say("Someone in your party hasn't got this far yet."));
    if (map > LastWorldMap) return NoticePanelEnable();
    if (!PartyOrders::MayChooseDestination()) return;
    WorldMapStage::Instance()->StageChange(map);
    node->SetActive(false);
    PartyOrders::Send(PartyOrders::JumpToMap, map);
}
