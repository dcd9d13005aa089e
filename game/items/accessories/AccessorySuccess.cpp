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

FIELDS(AccessorySuccessSlot, Control, itemSlot, nameText, ground, legendary)
FIELDS(AccessorySuccess, Component, accessorySlotList, OpenButtonText, OpenButton, ToUpgradeButton)
CALLS(AccessorySuccess, OnOKButtonClick, OnToUpgradeClick)

constexpr int uniqueRank = 2, legendaryRank = 3;

static void Play(Node& node, const char* clip) {
    auto player = node.GetOrAdd<ClipPlayer>();
    if (!player->HasClip(clip)) player->AddClip(clip, Clips::Find(clip));
    player->Play(clip);
}

// --- One card

void AccessorySuccessSlot::LayFaceDown(const std::string& name, int grade) {
    rank = grade;
    isOpen = false;
    ground->sprite = Sprites::Find("renewuiresource", "button_Blue");
    legendary->SetActive(false);
    constexpr int anyGender = 0;
    itemSlot->SetItemImage(ItemSlot::Accessory, name, anyGender, grade);
    nameText->text = Localization::Localize(name);
    Play(*node, "CardDealt");
}
void AccessorySuccessSlot::ColourIfRare() {
    if (rank >= uniqueRank) ground->sprite = Sprites::Find("renewuiresource", "button_orange");
}
void AccessorySuccessSlot::Turn() {
    if (isOpen) return;
    isOpen = true;
    if (rank >= uniqueRank) return void(StartTask(Reveal()));
    SoundManager::PlaySFX("Normal_RareAnimSound");
    Play(*node, "CardTurned");
}
Task AccessorySuccessSlot::Reveal() {
    constexpr double untilFace = 1.667;
    SoundManager::PlaySFX("ProductionCardStart2");
    Play(*node, "CardRevealed");
    co_await Seconds(untilFace);
    if (rank < legendaryRank) co_return;
    SoundManager::PlaySFX("LegendaryAnimSound");
    legendary->SetActive(true);
}

// --- All cards

void AccessorySuccess::Deal(List<MadeAccessory> made) {
    count = std::min(made.Count(), accessorySlotList.Count());
    OpenButton->interactable = canTurnCards = false;
    node->SetActive(true);
    for (int i = 0; i < accessorySlotList.Count(); i++) {
        auto& card = accessorySlotList[i];
        card->node->SetActive(i < count);
        if (i < count) card->LayFaceDown(made[i].name, made[i].rank);
        card->onTap = [this, i] { Open(i); };
    }
    Node& lastRow = *accessorySlotList.back()->node->Parent();
    bool hasTwoRows = count > accessorySlotList.Count() / 2;
    lastRow.SetActive(hasTwoRows);
    float scale = hasTwoRows ? 1 : count > 3 ? 1.2f : 1.7f;  // the fewer cards, the larger they are
    lastRow.Parent()->SetLocalScale({scale, scale, 1});
    OpenButtonText->text = Localization::Localize("Open All");
    ToUpgradeButton->node->SetActive(false);
    SoundManager::PlaySFX("CardStartAnim");
    StartTask(LightUpRareCards());
}
Task AccessorySuccess::LightUpRareCards() {
    constexpr double untilDealt = .7, untilLit = 1, untilEnd = 1;
    co_await Seconds(untilDealt);
    SoundManager::PlaySFX("ProductionLigtingSound");
    co_await Seconds(untilLit);
    for (auto& card : accessorySlotList) card->ColourIfRare();
    co_await Seconds(untilEnd);
    OpenButton->interactable = canTurnCards = true;
}

void AccessorySuccess::Open(int card) {
    if (!canTurnCards) return;
    accessorySlotList[card]->Turn();
    for (int i = 0; i < count; i++)
        if (!accessorySlotList[i]->isOpen) return;
    OpenButtonText->text = Localization::Localize("OK");
    ToUpgradeButton->node->SetActive(true);
    UIScreenManager::Redraw();
}
bool AccessorySuccess::AreAllOpen() const { return ToUpgradeButton->node->IsActiveIgnoringParents(); }
Ref<Node> AccessorySuccess::Next() const { return AreAllOpen() ? OpenButton->node : Ref<Node>(); }

void AccessorySuccess::OnOKButtonClick() {
    if (!canTurnCards) return;
    SoundManager::PlayButtonTapSFX();
    if (AreAllOpen()) {
        GameInformation::IsItemAccFabricationDone = true;
        node->SetActive(false);
        UIScreenManager::Redraw();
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
