#include "game/modes/worldmap/WorldMapStage.h"

#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/stage/MapManager.h"
#include "game/core/stage/WorldMapDropPreviewManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/Portal.h"
#include "game/modes/worldmap/WorldMapSelectScreen.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(WorldMapStage, Component, mapTitle, mainBackground, stagePanel, stageSlider, nextGlow, leftArrow, rightArrow,
       AutoButton, avatar, m_pStageSelect)
CALLS(WorldMapStage, OnLeftArrowClick, OnRightArrowClick, OnStageClick, ChargingStart)

constexpr int stagesOfAMap = GameManager::MAX_STAGE;

int WorldMapStage::GetAvailStage() {
    StageAvailable = std::clamp(StageAvailable, 0, std::min(MaxStageAvailable(), GameManager::MAX_STAGENUM - 1));
    return StageAvailable;
}

void WorldMapStage::Choose(int stage, bool byHand) {
    StageAvailable = stage;
    WorldMapNumber = stage / stagesOfAMap + 1;
    map = "Map" + std::to_string(WorldMapNumber);
    englishMapName = MapNames::GetMapNames(WorldMapNumber - 1);
    mapName = Localization::Localize(englishMapName);
    constexpr int noStory = 0;
    if (onStageChosen) onStageChosen(byHand ? WorldMapNumber : noStory, stage % stagesOfAMap + 1);
}

void WorldMapStage::GoTo(int stage, bool opensPanel) {
    if (!Portal::MayEnterWorldMap()) return;
    StageAvailable = stage;
    fromCollection = opensPanel;  // read by the map
    Portal::PartyCheckAndGoToWorld();
}

// --- A map

void WorldMapStage::OnFirstFrame() {
    const int stageToOpen = StageAvailable;  // `GetAvailStage` limits it to those that are open
    nClearStage = GetAvailStage();
    AutoButton->SetActive(PartyLink::partyState == PartyState::NONE);
    const bool isMember = PartyLink::partyState == PartyState::MEMBER;  // a party sees its leader's figure
    for (int sex = 0; sex < avatar->ChildCount(); sex++) avatar->Child(sex)->SetActive(false);
    if (auto figure = Outfit::Of(isMember ? partyMasterName : FinalUsername)) ShowFigure(*figure);
    PlacePaths();
    ShowMap(nClearStage / stagesOfAMap + 1);
    if (fromCollection) {
        fromCollection = false;
        StartTask(OpenStageAfterPause(stageToOpen));
    }
}

void WorldMapStage::ShowFigure(Outfit look) {
    // A title hangs high above the head, where a party's members read what they wait for.
    if (PartyLink::partyState == PartyState::MEMBER) look.title.clear();
    for (int sex = 0; sex < avatar->ChildCount(); sex++) avatar->Child(sex)->SetActive(sex == look.gender);
    look.Wear(avatar->Child(look.gender)->Get<SkeletonAnimation>());
}

Task WorldMapStage::OpenStageAfterPause(int stage) {
    co_await Seconds(1);
    Open(stage);
}

void WorldMapStage::OnFrame() {
    bool seesMap = !m_pStageSelect || !m_pStageSelect->m_bMapSelect;
    avatar->SetActive(seesMap);
    mapTitle->node->Parent()->SetActive(seesMap);
}

void WorldMapStage::OnDestroyed() {
    if (instance == this) instance = {};
    WorldMapDropPreviewManager::Release();
}

// Lays a path from each stage's button to the next one's.
void WorldMapStage::PlacePaths() {
    for (int i = 0; i < stageSlider->ChildCount(); i++) {
        Vec2 from = stagePanel->Child(i)->AnchoredPosition(), to = stagePanel->Child(i + 1)->AnchoredPosition();
        Ref<Node> way = stageSlider->Child(i);
        way->SetAnchoredPosition((from + to) * .5f);
        way->SetSize({std::hypot(to.x - from.x, to.y - from.y), way->Size().y});
        way->SetLocalRotation({0, 0, std::atan2(to.y - from.y, to.x - from.x) * 180 / std::numbers::pi_v<float>});
    }
}

void WorldMapStage::ShowMap(int number) {
    mapNumber = std::clamp(number, 1, GameManager::MAX_MAP);
    englishMapName = MapNames::GetMapNames(mapNumber - 1);
    mapName = mapTitle->text = Localization::Localize(englishMapName);
    map = "Map" + std::to_string(mapNumber);
    mainBackground->sprite = MapManager::GetMapBackground(mapNumber);
    // The place of the newest open stage, counted from this map's first one. It may lie on another map.
    const int newest = MaxStageAvailable() - stagesOfAMap * (mapNumber - 1);
    for (int i = 0; i < stageSlider->ChildCount(); i++)
        stageSlider->Child(i)->Get<Image>()->color.a = i < newest ? 1 : .4f;
    for (int i = 0; i < stagesOfAMap; i++) ShowStage(i);
    const bool isNewestHere = newest >= 0 && newest < stagesOfAMap;
    nextGlow->SetActive(isNewestHere);
    if (isNewestHere) nextGlow->SetAnchoredPosition(stagePanel->Child(newest)->AnchoredPosition());
    leftArrow->SetActive(mapNumber > 1);
    rightArrow->SetActive(newest >= stagesOfAMap && mapNumber < GameManager::MAX_MAP);
    PlaceAvatar();
}

void WorldMapStage::ShowStage(int place) {
    const int stage = stagesOfAMap * (mapNumber - 1) + place;
    const bool isOpen = stage <= MaxStageAvailable(), isNewest = stage == MaxStageAvailable();
    Ref<Node> button = stagePanel->Child(place);
    Ref<Node> number = button->Child(0), starsSign = button->Child(1), closedSign = button->Child(2);
    button->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", isOpen ? "button_ClearedStage" : "button_UnclearedStage");
    float size = isOpen ? 1 : .82f;
    if (isNewest) size = 1.15f;
    button->SetLocalScale({size, size, 1});
    number->Get<Text>()->text = std::to_string(mapNumber) + " - " + std::to_string(place + 1);
    std::string stars = isOpen && stage < StageStarCtr.Count() ? StageStarCtr[stage] : "";
    starsSign->SetActive(!stars.empty());
    if (!stars.empty()) starsSign->Get<Image>()->sprite = Sprites::Find("worldmapbundle", stars);
    closedSign->SetActive(!isOpen);
    constexpr float middle = 3, aboveSign = 13;
    const bool hasSign = !isOpen || !stars.empty();
    number->SetAnchoredPosition({0, hasSign ? aboveSign : middle});
}

void WorldMapStage::PlaceAvatar() {
    avatar->SetParent(stagePanel->Child(nClearStage % stagesOfAMap), false);
    avatar->SetAnchoredPosition({});
}

void WorldMapStage::StageChange(int map) {
    if (map < 1 || map > GameManager::MAX_MAP) return;
    if (!PartyID.empty()) WorldMapNumber = map;
    if (map != mapNumber) nClearStage = stagesOfAMap * (map - 1);  // the figure goes along, to the first stage
    ShowMap(map);
}

void WorldMapStage::OnLeftArrowClick() {
    if (!PartyOrders::MayChooseDestination()) return;
    WorldMapLeftMove();
    PartyOrders::Send(PartyOrders::PreviousMap);
}
void WorldMapStage::OnRightArrowClick() {
    if (!PartyOrders::MayChooseDestination()) return;
    WorldMapRightMove();
    PartyOrders::Send(PartyOrders::NextMap);
}

// --- Opening a stage

void WorldMapStage::OnStageClick(int place) { Open(stagesOfAMap * (mapNumber - 1) + place); }

void WorldMapStage::Open(int stage) {
    const bool isPanelOpen = isStageClickCheck;
    if (isPanelOpen) return;
    SoundManager::PlaySFX("ButtonTap");
    if (stage <= MaxStageAvailable()) {
        if (PartyOrders::MayChooseDestination()) StartTask(LoadPossibleLootData(stage));
    } else if (stage <= MaxStageAvailableMyValue())
        DynamicErrorScreen::Say("Someone in your party hasn't got this far yet.");
    else {
        isStageClickCheck = true;
        UIScreenManager::Instance()->Show("WorldMapNoticePanel");
    }
}

Task WorldMapStage::LoadPossibleLootData(int stage) {
    if (stage < 0 || stage > MaxStageAvailable()) co_return;  // the number may come from the party leader's game
    isStageClickCheck = true;                                 // until the panel closes
    Choose(stage);
    nClearStage = stage;
    PlaceAvatar();
    if (TutorialDone())
        co_await CoroutineHandler::Instance()->RunCoroutine(renewForest::SetRequiredStamina());
    else
        WorldMapDropPreviewManager::Instance().TutorialSetData();
    const bool hasBeenClosed = !isStageClickCheck;  // by the party's leader
    if (hasBeenClosed) co_return;
    Choose(stage);                           // the player may have looked at another map meanwhile
    m_pStageSelect->node->SetActive(false);  // the list of maps would cover the panel
    UIScreenManager::Instance()->Show("WorldMapStartPanel");
    PartyOrders::Send(PartyOrders::OpenStage, StageAvailable);
}

void WorldMapStage::InitPartyMember() {
    if (!partyMembers.empty()) {
        nClearStage = GetAvailStage();
        WorldMapNumber = mapNumber;
    }
    if (PartyID.empty()) return;
    JsonValue place;
    place["partyid"] = PartyID;
    place["name"] = FinalUsername;
    place["gender"] = std::to_string(CharacterPlayer);
    place["loc"] = "0";
    place["stagenum"] = std::to_string(nClearStage);
    EventClient::Game().Emit("SEND_MYLOC_TOPARTY", place.Text());
}

// --- Stage after stage, until stamina or the bag ends it

void WorldMapStage::ChargingStart() { OfferAutoAdvance(); }
void WorldMapStage::OfferAutoAdvance() {
    SoundManager::PlaySFX("ButtonTap");
    if (PartyOrders::MayOpenSoloPanel()) WorldMapStartScreen::OfferAutoAdvance();
}
