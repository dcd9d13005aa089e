#include "game/items/accessories/AccessorySuccess.h"

#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AccessorySuccessSlot, Component, itemSlot, nameText)
FIELDS(AccessorySuccess, Component, accessorySlotList, OpenButtonText, ToUpgradeButton)
CALLS(AccessorySuccess, OnOKButtonClick, OnToUpgradeClick)

constexpr int unique = 2, legendary = 3;  // ranks from which a card is something special

static void Play(Node& node, const char* clip) {
    auto player = node.GetOrAdd<ClipPlayer>();
    if (!player->HasClip(clip)) player->AddClip(clip, Clips::Find(clip));
    player->Play(clip);
}

// --- One card

void AccessorySuccessSlot::Lay(const std::string& name, int grade) {
    rank = grade, isOpen = false;
    itemSlot->SetItemImage(ItemSlot::Accessory, name, 0, grade + 1);
    nameText->text = Localization::Localize(name);
    Play(*node, "CardDealt");
}
void AccessorySuccessSlot::Turn() {
    if (isOpen) return;
    isOpen = true;
    SoundManager::PlaySFX(rank >= legendary ? "LegendaryAnimSound" : "Normal_RareAnimSound");
    Play(*node, rank >= unique ? "CardRevealed" : "CardTurned");
}

// --- All of them

void AccessorySuccess::Deal(List<Made> made) {
    count = std::min(made.Count(), accessorySlotList.Count());
    canTurn = false;
    node->SetActive(true);
    for (int i = 0; i < accessorySlotList.Count(); i++) {
        auto& card = accessorySlotList[i];
        card->node->SetActive(i < count);
        if (i < count) card->Lay(made[i].name, made[i].rank);
        card->onTap = [this, i] { Open(i); };
    }
    OpenButtonText->text = Localization::Localize("Open All");
    ToUpgradeButton->node->SetActive(false);
    SoundManager::PlaySFX("CardStartAnim");
    StartTask(Light());
}
Task AccessorySuccess::Light() {
    constexpr double dealt = .7;
    co_await Seconds(dealt);
    SoundManager::PlaySFX("ProductionLigtingSound");
    canTurn = true;
}

void AccessorySuccess::Open(int card) {
    if (!canTurn) return;
    accessorySlotList[card]->Turn();
    for (int i = 0; i < count; i++)
        if (!accessorySlotList[i]->isOpen) return;
    OpenButtonText->text = Localization::Localize("OK");
    ToUpgradeButton->node->SetActive(true);
}

void AccessorySuccess::OnOKButtonClick() {
    if (!canTurn) return;
    SoundManager::PlayButtonTapSFX();
    if (ToUpgradeButton->node->ActiveSelf()) {
        GameInformation::IsItemAccFabricationDone = true;
        node->SetActive(false);
    } else
        for (int i = 0; i < count; i++) Open(i);
}
void AccessorySuccess::OnToUpgradeClick() {
    SoundManager::PlayButtonTapSFX();
    GameInformation::IsItemAccFabricationDone = true;
    node->SetActive(false);
    UIScreenManager::Instance()->ForceHide("BlacksmithAccessoryFabricationPanel");
    UIScreenManager::Instance()->Show("BlacksmithAccessoryUpgrade");
}
