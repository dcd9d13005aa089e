#include "game/modes/worldmap/WorldMapInventoryScreen.h"

#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemViewer.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(WorldMapInventorySlot, ItemSlotForDim, nameText, typeText, choiceText, choice, light)
FIELDS(WorldMapInventoryScreen, ActiveScreen, headerText, hint, viewer, friends)
CALLS(WorldMapInventoryScreen, OnBackButtonClick)

void WorldMapInventoryScreen::Choose(What kind) {
    SoundManager::PlaySFX("ButtonTap");
    auto screens = UIScreenManager::Instance();
    screens->Show("WorldMapInventoryPanel");
    // If the panel was already open for another kind, `Show` does not change it. So it is drawn again here.
    auto panel = screens->Open<WorldMapInventoryScreen>("WorldMapInventoryPanel");
    if (!panel) return;
    panel->what = kind;
    panel->needsRedraw = true;
    panel->viewer->onTap = [self = Ref(panel)](const Thing& thing) { self->Tap(thing); };
    panel->viewer->node->SetActive(kind != Friends);
    panel->friends->node->SetActive(kind == Friends);
    if (kind == Friends) panel->StartTask(panel->LoadFriends());
}

void WorldMapInventorySlot::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    auto& pet = thing.petItemData;
    const bool comesAlong = thing.IsWorn();
    nameText->text = Localization::Localize(thing.Name());
    typeText->text = pet ? CompanionFigure::ClassName(pet->petType) : "";
    typeText->node->SetActive(bool(pet));  // otherwise the name stands in the middle
    light->SetActive(bool(pet));           // a red figure can't be seen on a red ground
    choice->sprite = Sprites::Find("renewuiresource", comesAlong ? "button_Blue" : "button_BrightOrange");
    choiceText->text = pet ? Localization::Localize(comesAlong ? "Unsummon" : "Summon")
                           : Localization::Localize(comesAlong ? "Leave behind" : "Take along");
}

void WorldMapInventoryScreen::Redraw() {
    if (what == Friends) return ShowFriends();
    bool pets = what == Companions;
    headerText->text = Localization::Localize(pets ? "Allies" : "Potions");
    hint->text = Localization::Localize(pets ? "Tap a companion to bring it along or leave it behind."
                                             : "Tap a potion to equip or unequip it.");
    viewer->Show(
        {{"", InventoryDataHandler::Instance().Things(pets ? ItemSlot::Companion : ItemSlot::Consumable),
          [pets](const Thing& thing) { return pets || thing.itemData->effectType != Item::EffectType::SPECIAL; }}});
}

Task WorldMapInventoryScreen::LoadFriends() {
    friends->waits = true;
    co_await Connecting::CoverIfSlow(ServerFunction::Friend().PlayerFriendsList());
    friends->waits = false;
    ShowFriends();
}

void WorldMapInventoryScreen::ShowFriends() {
    headerText->text = Localization::Localize("Friends");
    hint->text = "";
    friends->Show(FriendData::Of(FriendData::FRIEND), [](ListRow& row, const Friend& person) {
        row.Picture("Face", Sprites::Find("extrasbundle", person.gender));
        row.Say("Name", person.name);
        row.Say("Level", Localization::Level(person.level));
        row.OnTap("Invite", [name = person.name] {
            SoundManager::PlaySFX("ButtonTap");
            PartyManager::Instance().EmitInvite(name);
        });
    });
}

void WorldMapInventoryScreen::Tap(const Thing& thing) {
    if (busy) return;
    if (what == Companions)
        ToggleCompanion(thing);
    else
        StartTask(TogglePotion(thing));
}

void WorldMapInventoryScreen::ToggleCompanion(const Thing& thing) {
    SoundManager::PlaySFX("ButtonTap");
    if (thing.IsWorn())
        CompanionTeam::Leave(thing.Id());
    else if (!CompanionTeam::Join(thing.Id()))
        return void(DynamicErrorScreen::Say("Pet Equipment Slot is full."));
    UIScreenManager::Redraw();  // also the stage's panel below this one
}

static const char* WhyNotEquippable(const Item& potion) {
    using Effect = Item::EffectType;
    auto& worn = EquipmentDataHandlerVer2::Instance();
    const bool hasHealthPotion = worn.potionSlotOne.HasPotions();
    const bool hasManaPotion = worn.potionSlotTwo.HasPotions();
    if (potion.effectType != Effect::HPREGEN && potion.effectType != Effect::MPREGEN)
        return "cant_equippable_on_slot_text";
    if (hasHealthPotion && hasManaPotion) return "Potion slots are full.";
    if (hasHealthPotion && potion.effectType == Effect::HPREGEN) return "There is already HP Potion equipped";
    if (hasManaPotion && potion.effectType == Effect::MPREGEN) return "There is already MP Potion equipped";
    return nullptr;
}

Task WorldMapInventoryScreen::TogglePotion(Thing thing) {
    constexpr double doubleTap = .3;  // seconds; on a slow line, a second tap would undo the first
    if (thing.Id() == lastPotion && Time::RealSecondsSinceStart() < lastPotionTime + doubleTap) co_return;
    if (const char* reason = thing.IsWorn() ? nullptr : WhyNotEquippable(*thing.itemData)) {
        SoundManager::PlaySFX("Restrict");
        DynamicErrorScreen::Say(reason);
        co_return;
    }
    struct BusyGuard {  // ends with this task, also if an error ends it
        bool& busy;
        explicit BusyGuard(bool& flag) : busy(flag) { busy = true; }
        ~BusyGuard() { busy = false; }
    } guard{busy};
    co_await (thing.IsWorn() ? TakeOff(thing) : Wear(thing));
    lastPotion = thing.Id();
    lastPotionTime = Time::RealSecondsSinceStart();
    UIScreenManager::Redraw();  // also the stage's panel below this one
}

void WorldMapInventoryScreen::OnBackButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
}
void WorldMapInventoryScreen::OnBack() {
    if (what == Companions) CompanionTeam::Save();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
