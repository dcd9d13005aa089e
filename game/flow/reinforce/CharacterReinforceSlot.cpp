#include "game/flow/reinforce/CharacterReinforceSlot.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"

FIELDS(CharacterReinforceSlot, Component, slotImage, statLevelContainer, statLevelLabel, statLabel, currentValueLabel,
       nextValueLabel, materialLabel, upButton, upButtonDia, statUpMaterialImage, statUpPrice, statUpDia, dimObj,
       maxText, upgradeAnim, statUp)
FIELDS(CharacterReinforceEffect, Component, destroyTime, disappear, speed)

static Sprite Atlas(const char* name) { return Sprites::Find("renewuiresource", name); }

void CharacterReinforceSlot::Reset() {
    slotImage->sprite = Atlas("window_GrayEdge");
    statLevelContainer->sprite = Atlas("button_BlueGreen");
    for (auto& label : {statLevelLabel, currentValueLabel, nextValueLabel, materialLabel}) label->text = "";
    statUpMaterialImage->color = {0, 0, 0, 0};
    upButton->node->SetActive(true);
    upButtonDia->node->SetActive(true);
    maxText->SetActive(false);
}

void CharacterReinforceSlot::Bind(const CharacterReinforceData& stat) {
    constexpr int paidWithDiamondsOnly = 2;
    id = stat.id;
    grade = stat.grade;
    if (grade == paidWithDiamondsOnly) upButton->node->SetActive(false);
    ShowStat(stat);
}

void CharacterReinforceSlot::ShowLevel(int level) {
    statLevelLabel->text =
        level < 0 ? Localization::Localize("Level MAX") : Format(Localization::Localize("Level {0}"), level);
}
void CharacterReinforceSlot::ShowValues(const std::string& now, const std::string& next) {
    currentValueLabel->text = Format(Localization::Localize("Now +{0}"), now);
    nextValueLabel->text = next.empty() ? "" : Format(Localization::Localize("(Next +{0})"), next);
}

void CharacterReinforceSlot::ShowStat(const CharacterReinforceData& stat) {
    const char* unit = stat.stat == "hp" ? "" : "%";
    bool isHighest = stat.statLevel < 0;
    ShowLevel(stat.statLevel);
    ShowValues(GameFormulas::DamageViewType(stat.currentValue) + unit,
               isHighest ? "" : GameFormulas::DamageViewType(stat.nextValue) + unit);
    if (isHighest) {
        slotImage->sprite = Atlas("window_MaxSlot");
        statLevelContainer->sprite = Atlas("window_GoldenBar");
        upButton->node->SetActive(false);
        upButtonDia->node->SetActive(false);
        maxText->SetActive(true);
        return;
    }
    ShowPrice(stat);
}

// Moves the label's lower left corner beside the icon. Its upper right corner stays where it is.
static void MakeRoomForIcon(Node& label) {
    constexpr Vec2 besideIcon{46, 6};
    Placement place = label.Rect();
    const Vec2 pivot = place.pivot;
    const Vec2 cornerToPivot{place.sizeDelta.x * pivot.x, place.sizeDelta.y * pivot.y};
    const Vec2 grown = place.anchoredPosition - besideIcon - cornerToPivot;  // from the new corner to the old one
    place.sizeDelta = place.sizeDelta + grown;
    place.anchoredPosition = place.anchoredPosition - Vec2{grown.x * (1 - pivot.x), grown.y * (1 - pivot.y)};
    label.SetRect(place);
}

void CharacterReinforceSlot::ShowPrice(const CharacterReinforceData& stat) {
    if (!stat.needItemId) {
        statUpPrice->text = ToText(stat.statUpPrice, "n0") + " " + Localization::Localize("Gold");
        statUpDia->text = ToText(stat.statUpDia, "n0") + " " + Localization::Localize("Diamond");
        return;
    }
    statUpPrice->text = Format(Localization::Localize("{0}EA"), stat.needItemCount);
    MakeRoomForIcon(*statUpPrice->node);
    upButtonDia->node->SetActive(false);
    if (auto* material = GameDictionary::FindEquipment(stat.needItemId)) {
        statUpMaterialImage->sprite = Sprites::Find("materialbundle", material->Equipment_Name);
        statUpMaterialImage->color = {1, 1, 1, 1};
    }
}

void CharacterReinforceSlot::SetInteractable(bool on) { upButton->interactable = upButtonDia->interactable = on; }

void CharacterReinforceSlot::StatUpAnimaion(bool smallSize) {
    const float distance = smallSize ? 70 : 100, size = smallSize ? 0.7f : 1;
    for (Vec2 offset : {Vec2{-distance, distance}, Vec2{-distance, -distance}, Vec2{distance, 0}}) {
        Ref<Node> arrow = statUp->Copy(node);
        Vec3 place = arrow->LocalPosition();
        arrow->SetLocalPosition({place.x + offset.x, place.y + offset.y, place.z});
        arrow->SetLocalScale({size, size, 1});
        if (smallSize) arrow->Get<CharacterReinforceEffect>()->speed /= 2;
        arrow->SetActive(true);
    }
    SoundManager::PlaySFX("TradePurchase");
}

void CharacterReinforceEffect::OnCreated() { image = node->Get<Image>(); }

void CharacterReinforceEffect::OnFixedStep() {
    node->SetLocalPosition(node->LocalPosition() + Vec3{0, speed, 0});
    image->color = {1, 1, 1, image->color.a - disappear};
    destroyTime -= Time::fixedStepSeconds;
    if (destroyTime < 0) node->Destroy();
}
