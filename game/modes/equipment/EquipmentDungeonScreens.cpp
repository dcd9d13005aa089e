// The panels before and after the armoury.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/rewards/ItemMallItemCard.h"
#include "game/modes/equipment/EquipmentDungeon.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/Rows.h"

using namespace GameInformation;

FIELDS(EquipmentDungeonStartScreen, BenchScreen, mainTabs, difficultTabs, curTicketText, useTicketText, startButtonText,
       nameText, rewardText, mainPicture, infoWindow, rewardWindow, rewardItems)
CALLS(EquipmentDungeonStartScreen, ChooseDungeonTapMenu, ChooseDungeonTapMap, OnRewardButtonClick, OnInfoButtonClick,
      OnStartButtonClick)
FIELDS(EquipmentDungeonClearScreen, FightResult, cards, buttonContainer, Hint, useTicketText)
CALLS(EquipmentDungeonClearScreen, OnClickCard)

static const bool entranceRegistered =
    PanelEntrances::Add({.panels = {"EquipmentDungeonStartPanel"}, .load = [] {
                             return InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials);
                         }});

void EquipmentDungeonStartScreen::Show() {
    BenchScreen::Show();
    ChooseDungeonTapMenu(0);
    int hardest = 0;  // of the difficulties whose reward the player may wear
    for (auto& dungeon : GameDictionary::equipmentDungeonDatas)
        if (dungeon.modType == dungeonType && !dungeon.rewardList.empty() &&
            dungeon.rewardList[0].equipmentLevel <= GameInformation::PlayerLevel)
            hardest = std::max(hardest, dungeon.difficulty);
    ChooseDungeonTapMap(hardest);
}
void EquipmentDungeonStartScreen::OnBack() {
    if (rewardWindow->IsActiveIgnoringParents() || infoWindow->IsActiveIgnoringParents()) {
        rewardWindow->SetActive(false);
        infoWindow->SetActive(false);
    } else
        BenchScreen::OnBack();
}

void EquipmentDungeonStartScreen::ChooseDungeonTapMenu(int tab) {
    dungeonType = tab + 1;
    ChooseDungeonTapMap(0);
}
void EquipmentDungeonStartScreen::ChooseDungeonTapMap(int tab) {
    if (busy) return;
    for (auto& dungeon : GameDictionary::equipmentDungeonDatas)
        if (dungeon.modType == dungeonType && dungeon.difficulty == tab) {
            difficulty = tab;
            equipmentDungeonId = dungeon.dungeonId;
            break;
        }
    Redraw();
}

namespace {
struct DungeonTexts {
    const char *difficulty, *rewards, *picture;
};
}  // namespace
static const DungeonTexts& TextsOf(const EquipmentDungeonData& dungeon) {
    static constexpr DungeonTexts unknown{"", "", ""};
    static constexpr DungeonTexts byId[] = {{"Beginner", "ED_Beginner", "EquipmentDungeon_Beginner"},
                                            {"Intermediate", "ED_Middle", "EquipmentDungeon_Intermediate"},
                                            {"Advanced", "ED_Advanced", "EquipmentDungeon_Advanced"},
                                            {"Hell", "ED_Hell", "EquipmentDungeon_Hell"}};
    const bool isKnown = dungeon.dungeonId >= 1 && dungeon.dungeonId <= int(std::size(byId));
    return isKnown ? byId[dungeon.dungeonId - 1] : unknown;
}

void EquipmentDungeonStartScreen::Redraw() {
    MarkChosenTab(mainTabs, dungeonType - 1);
    MarkChosenTab(difficultTabs, difficulty);
    startButtonText->text = Localization::Localize("Admission");
    if (auto* dungeon = EquipmentDungeon::Chosen()) ShowDungeon(*dungeon);
}

void EquipmentDungeonStartScreen::ShowDungeon(const EquipmentDungeonData& dungeon) {
    const DungeonTexts& texts = TextsOf(dungeon);
    if (*texts.picture) mainPicture->sprite = Sprites::Find("equipmentdungeonmapbundle", texts.picture);
    for (auto& item : dungeon.rewardList)
        if (item.inventoryType == ItemSlot::Weapon)
            mainPicture->node->Find("Prize")->Get<Image>()->sprite = Sprites::Find("weaponbundle", item.name);
    nameText->text = Localization::Localize("Equipment Dungeon") + " " + Localization::Localize(texts.difficulty);
    rewardText->text = Localization::Localize(texts.rewards);
    useTicketText->text = ToText(dungeon.needItemCount, "N0");
    curTicketText->text = std::to_string(EquipmentDungeon::Keys());
}

static std::string TierOf(const ItemDesc& item) {  // only pieces of level 75 to 119 have a tier
    constexpr int firstLevel = 75;
    constexpr int lastLevel = 119;
    constexpr int levelOfTierZero = 70;
    constexpr int levelsPerTier = 5;
    bool isPiece = item.inventoryType == ItemSlot::Weapon || item.inventoryType == ItemSlot::Armor;
    if (!isPiece || item.equipmentLevel < firstLevel || item.equipmentLevel > lastLevel) return {};
    return TierText((item.equipmentLevel - levelOfTierZero) / levelsPerTier);
}

void EquipmentDungeonStartScreen::OnRewardButtonClick() {
    SoundManager::PlayButtonTapSFX();
    // An item with a tier shows it in place of its name, and has no level on its tile.
    constexpr int noStars = 0;
    List<Reward> rewards;
    if (auto* dungeon = EquipmentDungeon::Chosen())
        for (auto& item : dungeon->rewardList)
            rewards.Add(Reward::Of(Reward::InventoryNumbers, item.inventoryType, item.name, item.count, noStars,
                                   TierOf(item).empty() ? item.equipmentLevel : 0));
    ShowRewardTiles(rewardItems, rewards);
    for (int i = 0; i < rewards.Count(); i++) {
        std::string tier = TierOf(EquipmentDungeon::Chosen()->rewardList[i]);
        Ref<Node> tile = rewardItems->Child(i + 1);  // behind the one that is copied
        if (!tier.empty()) tile->Find("Name")->Get<Text>()->text = tier;
    }
    rewardWindow->SetActive(true);
}
void EquipmentDungeonStartScreen::OnInfoButtonClick(bool open) {
    SoundManager::PlayButtonTapSFX();
    infoWindow->SetActive(open);
}
void EquipmentDungeonStartScreen::OnStartButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(EquipmentDungeon::Enter()));
}

// --- The result panel: a card to turn over, then the buttons

void EquipmentDungeonClearScreen::Show() {
    FightResult::Show();
    MemoryPool_Sound::Instance()->NewItem("CrowdCheer");
    for (auto& card : cards) card->node->SetActive(false);
    buttonContainer->SetActive(false);
    Hint->SetActive(false);
    if (auto* dungeon = EquipmentDungeon::Chosen()) useTicketText->text = ToText(dungeon->needItemCount, "N0");
}

static const ItemDesc* FindReward(int equipmentId) {
    auto* dungeon = EquipmentDungeon::Chosen();
    if (!dungeon) return nullptr;
    auto reward = std::ranges::find(dungeon->rewardList, equipmentId, &ItemDesc::equipmentId);
    return reward == dungeon->rewardList.end() ? nullptr : &*reward;
}

void EquipmentDungeonClearScreen::SetReward(int equipId, int count, int gradeLv) {
    const bool hasWon = count && gradeLv >= 1 && gradeLv <= cards.Count();
    const ItemDesc* reward = hasWon ? FindReward(equipId) : nullptr;
    const bool hasCard = reward;
    if (hasCard) {
        auto& card = cards[gradeLv - 1];
        card->SetInformationCardWithoutUpdate(reward->inventoryType, reward->name, count, reward->equipmentLevel);
        card->node->SetActive(true);
    }
    SetRewards({});                        // the reward is on the card; this only says if a bag was full
    buttonContainer->SetActive(!hasCard);  // otherwise the player first turns the card over
    Hint->SetActive(hasCard);
}

void EquipmentDungeonClearScreen::OnClickCard(int card) {
    if (cardClick) return;
    cardClick = true;
    constexpr bool withSound = true;
    cards[std::min(card, cards.Count() - 1)]->Open(withSound);
    buttonContainer->SetActive(true);
    Hint->SetActive(false);
}
