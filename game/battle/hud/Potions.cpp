// Drinking potions, and their cooldown. An empty slot gets the next potions from the bag.
#include "game/battle/hud/Potions.h"

#include "engine/core/Time.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/hud/PotionPreviewSlot.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Items.h"
#include "game/flow/hub/people/MoveMentScreen.h"
#include "game/items/areas/Inventory.h"
#include "game/items/areas/Save.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"

using namespace GameInformation;

FIELDS(PotionPreviewSlot, Component, picture, count)
CALLS(PotionPreviewSlot, OnChoose)

namespace {
struct Potion {
    std::string_view name;
    double points, share;  // `share`: of full health or mana
};
constexpr Potion healthPotions[] = {{"Small HP Potion", 1000, 0},     {"Medium HP Potion", 1e12, 0},
                                    {"Large HP Potion", 1e21, 0},     {"Legend small HP Potion", 0, .5},
                                    {"Legend big HP Potion", 0, 1},   {"Artisans Potion(HP)", 0, .2},
                                    {"Superlative Potion(HP)", 0, .2}};
constexpr Potion manaPotions[] = {{"Small MP Potion", 50, 0},       {"Medium MP Potion", 250, 0},
                                  {"Large MP Potion", 500, 0},      {"Legend small MP Potion", 0, .5},
                                  {"Legend big MP Potion", 0, 1},   {"Artisans Potion(MP)", 0, .2},
                                  {"Superlative Potion(MP)", 0, .2}};

using Potions::EquippedSlot;
using Potions::Health;
using Potions::Mana;

List<Shared<Item>> PotionsInBag(int kind) {  // returns one stack of each kind of potion
    auto effect = kind == Health ? Item::EffectType::HPREGEN : Item::EffectType::MPREGEN;
    List<Shared<Item>> found;
    for (auto& item : InventoryDataHandler::Instance().itemInventorySlot)
        if (item && item->effectType == effect && item->itemCount > 0 &&
            std::none_of(found.begin(), found.end(), [&](auto& one) { return one->equipmentId == item->equipmentId; }))
            found.Add(item);
    return found;
}

// the running `EquipPotion` of each potion slot
TaskHandle equipTasks[2];
// Puts a potion into the slot, and tells the server.
Task EquipPotion(int kind, Shared<Item> potion) {
    co_await ServerFunction::Save().SavePotion();  // saves how many of the last potion were drunk
    MemoryPool_Sound::Instance()->NewItem(GeneratorParent::forestGenerator ? "SkillEquip" : "EquipPotion");
    potion->itemStatus = Item::ItemStatus::EQUIPPED;
    EquippedSlot(kind).Put(potion);
    std::optional<int> ids[2];  // one for each kind
    ids[kind] = potion->itemID;
    co_await ServerFunction::Inventory().UpdatePotionStatus(ids[0], ids[1]);
    ControllerScreen::ShowPotions();
}
void Take(int kind, Shared<Item> potion) {
    if (!equipTasks[kind].Running())
        equipTasks[kind] = CoroutineHandler::Instance()->RunCoroutine(EquipPotion(kind, potion));
}
}  // namespace

PotionSlotData& Potions::EquippedSlot(int potionKind) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    return potionKind == Health ? worn.potionSlotOne : worn.potionSlotTwo;
}
double Potions::Gives(int potionKind, const std::string& name) {
    double fullAmount = potionKind == Health ? MaxHp : MaxMp;
    for (auto& potion : potionKind == Health ? std::span(healthPotions) : std::span(manaPotions))
        if (potion.name == name) return potion.points + potion.share * fullAmount;
    return 0;
}
void Potions::RefillSlot(int potionKind, double enough) {
    int chosen = potionKind == Health ? EquipPotHp : EquipPotMp;
    if (!GameDictionary::FindEquipment(chosen)) chosen = 0;  // that potion no longer exists
    std::string last = EquippedSlot(potionKind).itemData->itemName;
    auto all = PotionsInBag(potionKind);
    for (auto& potion : all)
        if (chosen ? potion->equipmentId == chosen : potion->itemName == last) return Take(potionKind, potion);
    const bool mayTakeOtherKind = !chosen && enough != 0;
    if (!mayTakeOtherKind || all.empty()) return;
    auto rank = [&](auto& potion) {  // the weakest one that gives enough, else the strongest
        double gives = Gives(potionKind, potion->itemName);
        return std::pair(gives < enough, gives < enough ? -gives : gives);
    };
    Take(potionKind, *std::ranges::min_element(all, {}, rank));
}
bool Potions::IsRefilling(int potionKind) { return equipTasks[potionKind].Running(); }

// --- Drinking

void ForestGenerator::UpdatePotionSlot() {
    constexpr float haste = 3;  // potions cool down three times as fast as the stage runs
    auto buttons = panelController ? panelController->Get<ControllerScreen>() : Ref<ControllerScreen>();
    if (!buttons) return;
    for (int kind = 0; kind < 2; kind++) {
        PotionSlotData& slot = EquippedSlot(kind);
        if (slot.pause <= 0) continue;
        slot.pause = std::max(slot.pause - haste * Time::delta, 0.f);
        auto& cover = kind == Health ? buttons->potionCooldown1 : buttons->potionCooldown2;
        cover->node->SetActive(slot.pause > 0);
        cover->SetFillAmount(slot.pause / std::max(slot.itemData->itemMaxCooldown, slot.pause));
    }
}

static bool IsExcludedFromAutoUse(int kind) {
    auto alike = [name = EquippedSlot(kind).itemData->itemName](const Potion& one) {
        return one.name == name && one.share > 0;
    };
    return Mode::Now().autoUseSkipsPercentPotions &&
           std::ranges::any_of(kind == Health ? std::span(healthPotions) : std::span(manaPotions), alike);
}

void ForestGenerator::UpdateAutoPotion() {
    constexpr float ofChosenValue = .9f;  // it waits a little longer than the player has set
    auto buttons = panelController ? panelController->Get<ControllerScreen>() : Ref<ControllerScreen>();
    if (!buttons) return;
    if (AutoHPPotionIsOn && CurHp / MaxHp <= AutoHPPotionValue * ofChosenValue && !IsExcludedFromAutoUse(Health))
        buttons->OnPotionSlot1Click();
    if (AutoMPPotionIsOn && CurMp / MaxMp <= AutoMPPotionValue * ofChosenValue && !IsExcludedFromAutoUse(Mana))
        buttons->OnPotionSlot2Click();
}

// Drinks a potion and returns true if that is possible now: slot and bag then hold one potion less, and the server is
// told. After the last potion its record stays in the slot, because it is needed to save the count and to find the next
// potions.
static bool Drink(PotionSlotData& slot) {
    Item& potion = *slot.itemData;
    const bool isDead = CurHp < 1, isWon = monsterNeedTokill < 1;
    if (isDead || isWon || !slot.HasPotions() || slot.pause > 0) return false;
    MemoryPool_Sound::Instance()->NewItem("UsePotion");
    slot.pause = potion.itemMaxCooldown;
    potion.itemCount--;
    for (auto& held : InventoryDataHandler::Instance().itemInventorySlot)
        if (held && held->itemID == potion.itemID) held->itemCount = potion.itemCount;
    if (TutorialDone() && ServerFunction::Has<Save_Instance>())
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Save().SavePotion());
    return true;
}

void ForestGenerator::HpPotionChecker(int, PotionSlotData& slot, double hp) {
    if (CurHp == MaxHp || !Drink(slot)) return;
    CurHp = std::min(CurHp + hp, MaxHp);
    if (auto player = PlayerController::playerController()) player->playerHp = CurHp;
    Hp_UsedCount++;
    HpSliderChange();
}
void ForestGenerator::MpPotionChecker(int, PotionSlotData& slot, float mp) {
    if (CurMp == MaxMp || !Drink(slot)) return;
    CurMp = std::min(CurMp + mp, MaxMp);
    Mp_UsedCount++;
    MpSliderChange();
}

namespace {
struct PotionButton {
    Ref<Image> picture;
    Ref<Text> count;
    Ref<Node> arrow, list;  // the arrow opens the list of other potions
};
}  // namespace

static bool HasOtherPotions(int kind) {
    const int shownKinds = EquippedSlot(kind).HasPotions() ? 1 : 0;  // the slot's potions are in the bag, too
    return PotionsInBag(kind).Count() > shownKinds;
}

static void ShowPotion(const PotionButton& button, int kind) {
    if (!button.picture || !button.count) return;
    const Item& potion = *EquippedSlot(kind).itemData;
    const bool hasPotions = EquippedSlot(kind).HasPotions();
    button.picture->node->SetActive(hasPotions);
    button.count->text = hasPotions ? std::to_string(potion.itemCount) : "";
    if (hasPotions) button.picture->sprite = Sprites::Find("itemitembundle", potion.itemName);
    if (!button.arrow || !button.list) return;
    const bool isListOpen = button.list->IsActiveIgnoringParents();
    button.arrow->SetActive(!isListOpen && HasOtherPotions(kind));
}

void ControllerScreen::ShowPotions() {
    auto stage = GeneratorParent::forestGenerator;
    auto buttons = stage && stage->panelController ? stage->panelController->Get<ControllerScreen>() : nullptr;
    if (!buttons || !Mode::Now().potions) return;
    ShowPotion({buttons->potionImage1, buttons->potion1Value, buttons->HPpotionBtn, buttons->HPpotionList}, Health);
    ShowPotion({buttons->potionImage2, buttons->potion2Value, buttons->MPpotionBtn, buttons->MPpotionList}, Mana);
}

static Ref<ForestGenerator> StageIfPotionsAllowed() {  // returns the stage if the player may drink now, else null
    auto stage = GeneratorParent::forestGenerator;
    return stage && stage->entranceComplete && !stage->IsFightOver() && !stage->IsWaitingToStart() ? stage : nullptr;
}

void ControllerScreen::Drink(int potionKind) {
    auto stage = StageIfPotionsAllowed();  // null while nobody may drink
    if (!stage || equipTasks[potionKind].Running()) return;
    PotionSlotData& slot = EquippedSlot(potionKind);
    double points = Potions::Gives(potionKind, slot.itemData->itemName);
    constexpr int firstSlot = 1, secondSlot = 2;
    const bool canDrink = slot.HasPotions() && points > 0;
    if (canDrink && potionKind == Health) stage->HpPotionChecker(firstSlot, slot, points);
    if (canDrink && potionKind == Mana) stage->MpPotionChecker(secondSlot, slot, float(points));
    if (!slot.HasPotions()) RefillPotion(potionKind);
    ShowPotions();
}
void ControllerScreen::OnPotionSlot1Click() { Drink(Health); }
void ControllerScreen::OnPotionSlot2Click() { Drink(Mana); }

void ControllerScreen::RefillPotion(int potionKind) { Potions::RefillSlot(potionKind); }

// --- Choosing another potion

static void OpenPotionList(ControllerScreen& buttons, int kind) {
    auto& list = kind == Health ? buttons.HPpotionList : buttons.MPpotionList;
    auto& content = kind == Health ? buttons.HPpotionContent : buttons.MPpotionContent;
    Ref<Node> pattern = Templates::Find("PotionPreviewSlot");
    if (!list || !content || !pattern || list->IsActiveIgnoringParents()) return;
    list->SetActive(true);
    for (auto& emotes : Node::FindComponents<MoveMentScreen>()) emotes->Fold();  // emotes would cover the list
    for (auto& potion : PotionsInBag(kind)) pattern->Copy(content)->Get<PotionPreviewSlot>()->Offer(kind, potion);
    ControllerScreen::ShowPotions();
}
static void ClosePotionList(ControllerScreen& buttons, int kind) {
    auto& list = kind == Health ? buttons.HPpotionList : buttons.MPpotionList;
    auto& content = kind == Health ? buttons.HPpotionContent : buttons.MPpotionContent;
    if (!list || !content) return;
    for (int i = content->ChildCount() - 1; i >= 0; i--) content->Child(i)->Destroy();
    list->SetActive(false);
    ControllerScreen::ShowPotions();
}
bool ControllerScreen::ClosePotionLists() {
    bool wasOpen = false;
    for (auto& buttons : Node::FindComponents<ControllerScreen>())
        for (int kind : {Health, Mana}) {
            auto& list = kind == Health ? buttons->HPpotionList : buttons->MPpotionList;
            if (!list || !list->Active()) continue;
            wasOpen = true;
            ClosePotionList(*buttons, kind);
        }
    return wasOpen;
}
void ControllerScreen::ShowHPPotion() { OpenPotionList(*this, Health); }
void ControllerScreen::ShowMPPotion() { OpenPotionList(*this, Mana); }
void ControllerScreen::ResetHPPotion() { ClosePotionList(*this, Health); }
void ControllerScreen::ResetMPPotion() { ClosePotionList(*this, Mana); }

void PotionPreviewSlot::Offer(int slot, Shared<Item> offered) {
    kind = slot;
    potion = offered;
    picture->sprite = Sprites::Find("itemitembundle", potion->itemName);
    count->text = std::to_string(potion->itemCount);
}
void PotionPreviewSlot::OnChoose() {
    Take(kind, potion);
    if (auto buttons = node->GetInParents<ControllerScreen>()) ClosePotionList(*buttons, kind);
}
