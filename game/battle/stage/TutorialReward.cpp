// A stage that the guide led through is rewarded here, always with much the same.
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/DropSystemScreen.h"
#include "game/battle/stage/StageCalls.h"
#include "game/battle/stage/StageClearScreen.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/guide/TutorialData.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

template <class T>
static void PutIntoBag(List<Shared<T>>& bag, Shared<T> thing) {
    for (auto& place : bag)
        if (place->slotState == T::SlotState::EMPTY) return void(place = std::move(thing));
}

static DropItem GivePiece(int id, bool weapon) {
    constexpr int sword = 0, shirt = 2;
    bool woman = CharacterPlayer != 0;
    int row = weapon ? sword : shirt;
    auto fill = [&](auto piece) {
        piece->itemName = (woman ? TutorialData::FemaelitemName : TutorialData::MaelitemName)[row];
        piece->itemID = id, piece->itemMaxUpgradeLevel = 3, piece->requiredLevel = TutorialData::requiredLevle[row];
        piece->itemGrade = decltype(piece->itemGrade)(TutorialData::StarGrade[row]);
        piece->slotState = std::decay_t<decltype(*piece)>::SlotState::FULL;
        return piece;
    };
    auto& bags = InventoryDataHandler::Instance();
    if (weapon) {
        auto piece = fill(Shared<WeaponItem>::New());
        piece->attackMinValue = 10, piece->attackMaxValue = 12;
        PutIntoBag(bags.weaponInventorySlot, piece);
        TutorialData::UpdateTutorialData += "1,2,1,1+";
    } else {
        auto piece = fill(Shared<ArmorItem>::New());
        piece->defValue = 8, piece->itemType = ArmorItem::ItemType::SHIRT;
        PutIntoBag(bags.armorInventorySlot, piece);
        TutorialData::UpdateTutorialData += woman ? "2,136,1,1+" : "2,113,1,1+";
    }
    DropItem drop{(woman ? TutorialData::FemaelitemName : TutorialData::MaelitemName)[row],
                  DropItem::Grade(TutorialData::StarGrade[row])};
    drop.assetType = weapon ? DropItem::Weapon : DropItem::Armor;
    drop.requiredLevel = TutorialData::requiredLevle[row];
    return drop;
}

Task StageClearScreen::TutorialDropItem() {
    constexpr int gold = 325;
    int past = PlayerLevel;
    PlayerLevel = 2, Expirience = 49, SetPlayerGold(gold);
    BaseStrength = 5, BaseIntelligence = 1, BaseVitality = 30, BaseDexterity = 3;
    BaseAgility = 2, BaseCriticalDamage = 1.25f;
    SkillsDataHandler::Instance().playerAvailableSP = 1;
    renewForest::OpenNext(stageCount);
    renewForest::ResetAchievementValue();
    co_await CoroutineHandler::Instance()->RunCoroutine(CheckLeveUP(past));
    SkillsDataHandler::Instance().isFirstLoadSkillsInventory = false;

    List<DropItem> drops{{"Gold", DropItem::Grade::ONESTAR, 0, DropItem::Currency, 0, gold}};
    for (int i = 1, count = Random(2, 4); i < count; i++) drops.Add(GivePiece(i, Random(1, 2) == 1));
    TutorialData::UpdateTutorialData += "6,309,1," + std::to_string(playerGold) + "+";
    co_await Until([this] { return isRead; });
    auto screens = UIScreenManager::Instance();
    screens->Show("DropSystemPanel");
    if (auto screen = screens->Open<DropSystemScreen>("DropSystemPanel")) {
        screen->AddDropItems(drops);
        screen->weaponInventorySlotLeft = screen->materialInventorySlotLeft = 30;
        screen->armorInventorySlotLeft = 28, screen->companionInventorySlotLeft = 18;
        screen->itemInventorySlotLeft = 31;
        screen->InitializeDrop();
    }
}
