#include "game/modes/worldmap/WorldMapStartScreen.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/stage/WorldMapDropPreviewManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/worldmap/RewardItemInfo.h"
#include "game/modes/worldmap/StartSlots.h"
#include "game/modes/worldmap/WorldMapInventoryScreen.h"
#include "game/modes/worldmap/WorldMapPhoton.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(WorldMapStartScreen, ActiveScreen, stageTitle, Description, staminaValue, repeatValue, lootContainer, leftArrow,
       rightArrow, LeftBigArrow, RightBigArrow, companionContainer, potionContainer, MonsterInfoPanel, AutoRepeatObject,
       startObject, PartyText)
CALLS(WorldMapStartScreen, OnStartButtonClick, OnBackButtonClick, OnLeftArrowButtonClick, OnRightArrowButtonClick,
      onClickArrowButton, OnAutoRepeatButtonClick, OnPositionButtonClick, OnShowCompanion, OnShowPotion, OnMonsterInfo)

constexpr int stagesOfAMap = GameManager::MAX_STAGE;

void WorldMapStartScreen::Show() {
    ActiveScreen::Show();
    // What the server knows, so that `Save` sends only changes.
    if (CompanionTeam::savedLineUp.empty()) CompanionTeam::savedLineUp = CompanionTeam::LineUpText();
    if (Tutorial_ID == 0) UnequipManaPotion();
    Fill();
    if (isAutoRepeat && PartyLink::partyState != PartyState::MEMBER)
        StartTask(WarnOfFullBags());  // auto repeat is still on from the last time
}

void WorldMapStartScreen::Fill() {
    int stage = StageAvailable, place = stage % stagesOfAMap;
    stageTitle->text =
        mapName + " (" + std::to_string(stage / stagesOfAMap + 1) + " - " + std::to_string(place + 1) + ")";
    auto& descriptions = MapNames::ALLMAPDESC;
    int map = stage / stagesOfAMap;
    Description->text = map < descriptions.Count() ? Localization::Localize(descriptions[map]) : "";
    PlayerRequiredStamina = WorldMapDropPreviewManager::Instance().GetRequireStamina();
    staminaValue->text = PlayerRequiredStamina < 0 ? "" : std::to_string(PlayerRequiredStamina);
    RightBigArrow->node->SetActive(place < stagesOfAMap - 1 && stage < MaxStageAvailable());
    LeftBigArrow->node->SetActive(place > 0);
    startObject->interactable = true;
    MonsterInfoPanel->SetActive(false);
    lootCountToDisplay = 0;
    FillLoot();
    Redraw();
}

void WorldMapStartScreen::Redraw() {
    // The player may have bought stamina, which allows more repeats. While he is paying for the stage, their number
    // stays.
    if (startObject->interactable) FillAutoRepeat();
    CheckForCompanionSlot();
    CheckForPotionSlot();
}

// In the guide's lesson the player puts the mana potion in himself.
void WorldMapStartScreen::UnequipManaPotion() {
    for (auto& potion : InventoryDataHandler::Instance().itemInventorySlot)
        if (potion->effectType == Item::EffectType::MPREGEN) potion->itemStatus = Item::ItemStatus::UNEQUIPPED;
    EquipmentDataHandlerVer2::Instance().potionSlotTwo.Put({});
}

// The panel covers the map's own line about this.
void WorldMapStartScreen::OnFrame() {
    std::string wait = WorldMapPhoton::WaitText();
    if (wait == waitText) return;
    waitText = wait;
    PartyText->text = wait;
}

void WorldMapStartScreen::CountDownText(int nCount) {
    PartyText->text = Format(Localization::Localize("tParty_waitenterf"), nCount);
}

// --- Rewards

static std::string LevelText(const DropPreview& piece) {  // pieces of the highest grade have a tier in its place
    constexpr int highestGradeWithoutTier = 6, levelOfTierZero = 70, levelsPerTier = 5;
    if (piece.grade <= highestGradeWithoutTier) return Localization::Level(piece.requiredLevel);
    return TierText((piece.equipmentLevel - levelOfTierZero) / levelsPerTier);
}

static void ShowReward(ItemSlot& cell, const DropPreview& reward) {
    const bool isPiece = reward.inventoryType <= ItemSlot::Armor,
               hasStars = reward.inventoryType <= ItemSlot::Companion;
    const int grade = std::clamp(reward.grade, 1, 7);
    cell.Clear();
    cell.SetItemImage(Sprites::Find(DropItem::Bundle(reward.inventoryType), reward.name),
                      Sprites::Find("renewuiresource", ItemString::itemBackground[grade]));
    cell.ShowStars(hasStars ? grade : 0);
    if (isPiece) cell.itemLevelText->text = LevelText(reward);
}

static void SetInfo(RewardItemInfo& info, const DropPreview& reward) {  // what a finger on the cell shows
    constexpr bool asTitle = true, asContents = false, isTranslatedAsWhole = true;
    const bool isPiece = reward.inventoryType <= ItemSlot::Armor,
               isMaterial = reward.inventoryType == ItemSlot::Material;
    info.SetItemInfo(reward.name, asTitle, !isPiece);  // the names of pieces are translated word by word
    info.SetItemInfo(isMaterial ? reward.description : "", asContents, isTranslatedAsWhole);
}

void WorldMapStartScreen::FillLoot() {
    auto rewards = WorldMapDropPreviewManager::Instance().GetRewards(StageAvailable);
    const int cells = lootContainer->ChildCount();
    for (int i = 0; i < cells; i++) {
        const int index = lootCountToDisplay + i;
        const bool isUsed = index < rewards.Count();
        Ref<Node> cell = lootContainer->Child(i);
        cell->SetActive(isUsed);
        if (!isUsed) continue;
        ShowReward(*cell->Get<ItemSlot>(), rewards[index]);
        SetInfo(*cell->Get<RewardItemInfo>(), rewards[index]);
    }
    leftArrow->SetActive(lootCountToDisplay > 0);
    rightArrow->SetActive(lootCountToDisplay + cells < rewards.Count());
}

void WorldMapStartScreen::ScrollLoot(int offset) {
    SoundManager::PlaySFX("ButtonTap");
    lootCountToDisplay = std::max(0, lootCountToDisplay + offset);
    FillLoot();
}

// --- The stages before and after this one

void WorldMapStartScreen::onClickArrowButton(bool previous) {
    if (!PartyOrders::MayChooseDestination()) return;
    PartyOrders::Send(previous ? PartyOrders::PreviousStage : PartyOrders::NextStage);
    ChangeStageInfo(previous);
}

void WorldMapStartScreen::ChangeStageInfo(bool previous) {
    WorldMapStage::Choose(std::clamp(StageAvailable + (previous ? -1 : 1), 0, MaxStageAvailable()));
    Fill();
}

// --- Auto repeat

void WorldMapStartScreen::FillAutoRepeat() {
    const int cost = std::max(1, PlayerRequiredStamina);
    const int repeats = (PlayerStamina - cost) / cost;  // after the first time
    const bool isPriceKnown = PlayerRequiredStamina >= 0;
    const bool canRepeat = TutorialDone() && isPriceKnown && repeats > 0;
    if (!canRepeat) isAutoRepeat = false;
    AutoRepeatObject->interactable = canRepeat;
    AutoRepeatObject->SetIsOn(isAutoRepeat);
    repeatValue->text = Localization::Localize("Auto Repeat") + (canRepeat ? " (" + std::to_string(repeats) + ")" : "");
    repeatValue->color = canRepeat ? White : Color::Hex(0xA0B0B0);
}

void WorldMapStartScreen::OnAutoRepeatButtonClick(bool on) {
    if (on == isAutoRepeat) return;
    SoundManager::PlaySFX("ButtonTap");
    if (PartyOrders::MayChooseDestination()) isAutoRepeat = on;
    AutoRepeatObject->SetIsOn(isAutoRepeat);
    if (isAutoRepeat) StartTask(WarnOfFullBags());
}

Task WorldMapStartScreen::WarnOfFullBags() {
    auto& bags = InventoryDataHandler::Instance();
    co_await bags.LoadInventoryData(InventoryDataHandler::everything | InventoryDataHandler::companions);
    auto left = [&](int kind) { return bags.BagForKind(kind).size - bags.Things(kind).Count(); };
    using enum ItemSlot::Kind;
    DropSystemScreen::WarnOfFullBags({left(Weapon), left(Armor), left(Companion), left(Material), left(Consumable)},
                                     "Auto Repeat ends after this stage.");
}

// --- Companions and potions

void WorldMapStartScreen::CheckForCompanionSlot() { StartSlots::ShowCompanions(*companionContainer); }
void WorldMapStartScreen::CheckForPotionSlot() { StartSlots::ShowPotions(*potionContainer); }

void WorldMapStartScreen::OnPositionButtonClick(int place) {
    SoundManager::PlaySFX("ButtonTap");
    CompanionTeam::NextPosition(*PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[place].petItemData);
    CheckForCompanionSlot();
}

void WorldMapStartScreen::OnShowCompanion() { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Companions); }
void WorldMapStartScreen::OnShowPotion() { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Potions); }

// --- The stage's monsters

std::string WorldMapStartScreen::MonsterDataLoad(int stage) {
    JSONNode rows = JSONNode::Parse(AssetBundleLoader::Text("jsonbundle", "StageMonster").value_or("[]"));
    std::string names;
    for (int i = 0; i < rows.Count(); i++) {
        if (rows[i]["stage"].AsInt() != stage + 1) continue;
        std::string name = rows[i]["monster"].AsText();
        const bool isOnlyNameSoFar = name == names;
        if (!name.empty() && !isOnlyNameSoFar) names += (names.empty() ? "" : ",") + name;
    }
    return names;
}

// Makes the cells so large that they fill the list.
static void FitCells(Node& list, int cells) {
    constexpr int minRows = 3, maxInOneColumn = 4;
    auto grid = list.Get<Grid>();
    grid->columns = cells > maxInOneColumn ? 2 : 1;
    const int neededRows = (std::min(cells, list.ChildCount()) + grid->columns - 1) / grid->columns;  // rounded up
    const int rows = std::max(minRows, neededRows);
    auto share = [&](float whole, int parts) { return (whole + grid->gap) / float(parts) - grid->gap; };
    grid->cell = {share(list.Size().x, grid->columns), share(list.Size().y, rows)};
}

void WorldMapStartScreen::OnMonsterInfo() {
    SoundManager::PlaySFX("ButtonTap");
    const bool opens = !MonsterInfoPanel->IsActiveIgnoringParents();
    MonsterInfoPanel->SetActive(opens);
    if (!opens) return;
    auto names = Split(MonsterDataLoad(StageAvailable), ',');
    Ref<Node> list = MonsterInfoPanel->Find("List");
    FitCells(*list, names.Count());
    for (int i = 0; i < list->ChildCount(); i++) {
        const bool isUsed = i < names.Count() && !names[i].empty();
        list->Child(i)->SetActive(isUsed);
        if (!isUsed) continue;
        list->Child(i)->GetInChildren<Image>()->sprite = Sprites::Find("monstericonbundle", names[i]);
        list->Child(i)->GetInChildren<Text>()->text = Localization::Localize(names[i]);
    }
}

// --- Start and back

void WorldMapStartScreen::OnStartButtonClick() {
    if (!startObject->interactable || !PartyOrders::MayChooseDestination()) return;
    startObject->interactable = false;
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    WorldMapStartFunction();
}

void WorldMapStartScreen::OnBackButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (LeaveStage::FollowsPartyLeader() && PartyLink::ShowCheckPartyLeave)
        return PartyLink::ShowCheckPartyLeave(LeaveStage::Now);
    OnBack();
}

void WorldMapStartScreen::OnBack() {
    if (LeaveStage::FollowsPartyLeader() && !PartyOrders::MayChooseDestination()) return;
    PartyOrders::Send(PartyOrders::CloseStage);
    Close();
}

void WorldMapStartScreen::OnDestroyed() {
    ActiveScreen::OnDestroyed();
    CompanionTeam::Save();
}

void WorldMapStartScreen::Close() {
    if (auto map = WorldMapStage::Instance()) map->isStageClickCheck = false;
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
