#include "game/modes/mine/ProductionManager.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/hud/Potions.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/reports/PlayerLocation.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/areas/Save.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/modes/mine/ProductionBase.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"

using namespace GameInformation;

FIELDS(ProductionManager, Component, cave, jungle, MpNotificationWindow)
CALLS(ProductionManager, OnPotionClick)
FIELDS(ProductionPotion, PotionSlot, slot)

bool ProductionManager::Jungle() { return Character_Location == "Jungle"; }
float ProductionManager::ProductionTime() { return Mine2xSpeedOn() ? 2.f : 4.f; }
float ProductionManager::DelayTime() { return ProductionTime() / 2; }

static const bool toolHandlersRegistered = [] {
    PlayerLocation::isInJungle = ProductionManager::Jungle;
    InventorySystemScreen::restoreMiningTool = ProductionManager::EquipTool;
    return ResetOnCharacterChange([] { ProductionManager::ResetMining(); });
}();

void ProductionManager::ResetMining() {
    PlayerControllerLobby::g_bStopProceeding = true;
    isMining = false;
    if (instance) instance->mining = false;
}

void ProductionManager::OnCreated() {
    instance = this;
    ResetMining();
    for (int slot : {healthSlot, manaSlot}) Potions::EquippedSlot(slot).pause = 0;  // both potions are ready at once
}
void ProductionManager::OnFirstFrame() {
    cave->SetActive(!Jungle());
    jungle->SetActive(Jungle());
    SoundManager::StopBGM();
    SoundManager::PlayBGM(Jungle() ? AudioNames::JungleSFX : AudioNames::CaveSFX);
}

// --- The tool

constexpr int toolSkill = 107;
std::string ProductionManager::MiningSpriteName() {
    auto skill = SkillsDataHandler::Instance().Find(toolSkill);
    int level = std::clamp(skill ? skill->skillLevel : 1, 1, 5);
    return Jungle() ? "sickle_" + std::to_string(level) : "pickax_" + std::to_string(level - 1);
}

void ProductionManager::EquipTool() {
    if (!instance || !RoomClient::Game().IsConnected() || !myPhotonView) return;
    std::string tool = SkillsDataHandler::Instance().MiningToolName();
    SetSwordAtlasName(tool);
    RoomClient::Game().SetLocalName(FinalUsername, userUniqueID);
    GameInfoProperties::SetProperties();
    MeshPartsChanger::ChangeEquipment(myPhotonView->node->GetInChildren<SkeletonAnimation>(true), OutfitPart::Sword,
                                      tool);
    if (auto figure = myPhotonView->node->Get<PhotonNetworkMovement>()) figure->AnnounceEquipment();
}

Task ProductionManager::SettingSword() {
    constexpr float shines = 1.5f;
    EquipTool();
    if (myPhotonView) co_await OutColor(myPhotonView->node->GetInChildren<SkeletonAnimation>(true), shines);
}

Task ProductionManager::OutColor(Ref<SkeletonAnimation> figure, float seconds) {
    auto color = [&](float light) {
        SkeletonState* state = figure ? figure->State() : nullptr;
        int slot = state ? state->data->FindSlot("sword") : -1;
        if (slot >= 0) state->SetSlotColor(slot, {light, light, std::min(1.f, 1.3f * light), 1});
    };
    for (float time = 0; time < seconds; time += Time::delta) {
        color(time / seconds);
        co_await NextFrame();
    }
    color(1);
}

// --- Potions

constexpr float cooldownSpeedFactor = 3;  // potions cool down three times as fast here
static PotionSlotData& Held(int slot) { return Potions::EquippedSlot(slot); }

int ProductionManager::MpPotions() const {
    const PotionSlotData& held = Held(manaSlot);
    if (!held.HasPotions()) return 0;
    int left = 0;
    for (auto& potion : InventoryDataHandler::Instance().itemInventorySlot)
        if (potion && potion->itemName == held.itemData->itemName) left += potion->itemCount;
    return left;
}

bool ProductionManager::IsDrinkingManaPotion() const { return drinkTask.Running() || Potions::IsRefilling(manaSlot); }

void ProductionManager::SetMp(const JSONNode& answer) {
    MaxMp = answer["MaxMp"].AsFloat();
    CurMp = answer["Mp"].AsFloat();
    LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeMPSlider);
}

void ProductionManager::OnPotionClick(int slot) {
    constexpr float nearlyFull = .9f;
    if (slot < healthSlot || slot > manaSlot || !RoomClient::Game().GetRoom() || !Device::Online()) return;
    if (!Held(slot).HasPotions()) return Potions::RefillSlot(slot, slot == manaSlot ? MpConsumption : 1);
    if (Held(slot).pause > 0) return;
    if (!Potions::Gives(slot, Held(slot).itemData->itemName)) return SoundManager::PlaySFX("NoPotion");
    if (slot == healthSlot) return DrinkHealth();
    if (CurHp < 1 || CurMp > nearlyFull * MaxMp || drinkTask.Running()) return;
    drinkTask = CoroutineHandler::Instance()->RunCoroutine(UseMpPotion());
}

// Legendary health potions are kept for emergencies: without automatic drinking a tap does not use them.
void ProductionManager::DrinkHealth() {
    Item& potion = *Held(healthSlot).itemData;
    const double drinksBelow = .9 * (AutoHPPotionIsOn ? double(AutoHPPotionValue) : 1);  // share of full health
    if (CurHp <= 1 || CurHp > drinksBelow * MaxHp) return;
    if (!AutoHPPotionIsOn && potion.itemName.starts_with("Legend")) return SoundManager::PlaySFX("NoPotion");
    SoundManager::PlaySFX("UsePotion");
    CurHp = std::min(MaxHp, CurHp + Potions::Gives(healthSlot, potion.itemName));
    Held(healthSlot).pause = potion.itemMaxCooldown;
    potion.SetCount(potion.itemCount - 1);
    CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Save().SavePotion());
}

// In the mine the server counts the mana, so the server also adds what the potion gives.
Task ProductionManager::UseMpPotion() {
    constexpr int noPotion = -198, potionBag = 8;
    SoundManager::PlaySFX("UsePotion");
    co_await ServerFunction::Save().SavePotion();
    co_await Ask({.script = "ItemData/renew_UseMpPotion",
                  .root = "UseMpPotion",
                  .form = {{"slot", "2"}},  // the one for mana potions
                  .bags = potionBag,
                  .quiet = true,
                  .failedAttemptCodes = {noPotion},
                  .take = [](const JSONNode& data) {
                      if (data["retCode"].AsInt() < 1) return;
                      Held(manaSlot).pause = Held(manaSlot).itemData->itemMaxCooldown;
                      SetMp(data);
                  }});
}

void ProductionManager::AutoDrinkMana() {
    const float drinksBelow = .9f * AutoMPPotionValue;  // share of full mana
    if (AutoMPPotionIsOn && CurMp <= drinksBelow * MaxMp) OnPotionClick(manaSlot);
}
void ProductionManager::WaitForMana() {
    mining = MpPotions() > 0;  // without a potion, the work ends for good
    if (mining && AutoMPPotionIsOn) OnPotionClick(manaSlot);
    // The notice stays and counts down, as a potion can take a minute.
    if (WillResumeWork() && Held(manaSlot).pause > 0 && SecondsUntilWork() != shownSeconds) ShowNoManaNotice();
}
bool ProductionManager::WillResumeWork() const { return mining && AutoMPPotionIsOn && MpPotions() > 0; }
int ProductionManager::SecondsUntilWork() const {
    const Item& potion = *Held(manaSlot).itemData;
    const double manaPerPotion = Potions::Gives(manaSlot, potion.itemName);
    // Several small potions may be needed. The first one waits for the cooldown that runs now.
    const double potions = manaPerPotion > 0 ? std::ceil((double(MpConsumption) - CurMp) / manaPerPotion) : 0;
    const double cooldown = Held(manaSlot).pause + std::max(0., potions - 1) * potion.itemMaxCooldown;
    return int(std::ceil(cooldown / cooldownSpeedFactor));
}
void ProductionManager::ShowNoManaNotice() {
    shownSeconds = SecondsUntilWork();
    MpNotificationWindow->GetInChildren<Text>(true)->text =
        WillResumeWork() && shownSeconds
            ? Format(Localization::Localize("You're tired. Back to work in {0} s."), shownSeconds)
            : Localization::Localize("You're too tired. An MP potion will help.");
    MpNotificationWindow->SetActive(false);  // so that it fades from the beginning
    MpNotificationWindow->SetActive(true);
}

void ProductionManager::OnFrame() {
    for (int slot : {healthSlot, manaSlot})
        Held(slot).pause = std::max(0.f, Held(slot).pause - cooldownSpeedFactor * Time::delta);
}

void ProductionPotion::OnClick(Pointer&) {
    if (auto place = ProductionManager::Get()) place->OnPotionClick(slot);
}
void ProductionPotion::OnFrame() {
    const PotionSlotData& held = Held(slot);
    SetPotion(held);
    int left = slot == ProductionManager::manaSlot ? ProductionManager::Get()->MpPotions() : held.itemData->itemCount;
    potionAmountLabel->text = held.HasPotions() ? "x" + std::to_string(left) : "";
    potionCooldownSprite->SetFillAmount(held.pause /
                                        std::max(held.itemData->itemMaxCooldown, std::max(held.pause, 1.f)));
}
