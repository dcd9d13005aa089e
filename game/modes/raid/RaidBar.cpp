// A raid boss's health at the top of the screen: a hundred bars on top of each other, of which only the topmost is
// seen. It follows his real health with a delay. Icons beside it show what makes him stronger.
#include "engine/ui/Graphics.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/buffs/BuffUI.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"

class RaidBar : public Component {  // its first child is not a bar; all other children are, and are used in turn
public:
    Ref<Image> bossIcon;
    void OnFrame() override;

private:
    static constexpr int bars = 100;
    void Begin(const EnemyInfo& boss);
    void LerpHp(const EnemyInfo& boss);
    void Turn();
    void ShowBuffs(const EnemyInfo& boss);
    static void Say(int left);
    List<Ref<Image>> parts;
    double shown = 0, whole = 0;  // the health that the bars show; the health of one bar
    int used = 0, buffs = 0;
};
FIELDS(RaidBar, Component, bossIcon)

void RaidBar::OnFrame() {
    auto boss = SharedBoss::Boss();
    bool isDead = boss ? boss->Dead() : SharedBoss::IsDeadInRoomProperties();
    if (isDead) {
        Say(0);
        node->Parent()->SetActive(false);
        return;
    }
    if (!boss || boss->IsSkillPlay) return;
    if (parts.empty()) Begin(*boss);
    ShowBuffs(*boss);
    LerpHp(*boss);
}

void RaidBar::Begin(const EnemyInfo& boss) {
    for (int i = node->ChildCount() - 1; i > 0; i--) parts.Add(node->Child(i)->Get<Image>());
    if (bossIcon) {
        bossIcon->sprite = Sprites::Find("renewuiresource", "icon_" + boss.node->name);
        bossIcon->node->SetActive(true);
    }
    whole = std::max(boss.origEnemyHp, 1.) / bars;
    shown = std::max(boss.tempEnemyHp, 0.);
    int left = std::clamp(int(std::ceil(shown / whole)), 1, bars);
    while (used < bars - left) Turn();
    parts[used % parts.Count()]->SetFillAmount(float(shown / whole - (left - 1)));
    Say(bars - 1 - used);
}

void RaidBar::Say(int left) {
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->BossRaidListText) stage->BossRaidListText->text = "x" + std::to_string(left);
}

// Called when the topmost bar is empty: fills it again and puts it under the others. Hides it instead if the others are
// enough for the health that is left.
void RaidBar::Turn() {
    auto& part = parts[used % parts.Count()];
    part->node->SetSiblingIndex(1);
    part->SetFillAmount(1);
    if (used >= bars - parts.Count()) part->node->SetActive(false);
    used++;
}

// The bar follows the boss's health by small steps, and by larger ones if it is far behind: otherwise a weak boss would
// fall while half of his health is shown.
void RaidBar::LerpHp(const EnemyInfo& boss) {
    double behind = shown - boss.tempEnemyHp;
    if (behind <= 0) return;
    constexpr double farBehind = 3;  // bars
    if (behind > farBehind * whole)
        shown -= behind / (farBehind * 10);
    else
        shown -= whole * (behind > whole / 2 ? .1 : .01);
    Say(bars - 1 - used);
    int now = int(shown / whole);
    while (now < bars - 1 - used) Turn();
    parts[used % parts.Count()]->SetFillAmount(float(std::fmod(std::max(shown, 0.), whole) / whole));
}

void RaidBar::ShowBuffs(const EnemyInfo& boss) {
    constexpr int fullMoon = 2, hidden = 3;
    auto stage = GeneratorParent::forestGenerator;
    if (buffs == boss.buffCount) return;
    buffs = boss.buffCount;
    if (!stage || !stage->bossBuffIcon) return;
    int known = std::min({buffs, boss.buffType.Count(), boss.buffStr.Count(), stage->bossBuffIcon->ChildCount()});
    for (int i = 0; i < known; i++) {
        Ref<Node> icon = stage->bossBuffIcon->Child(i);
        if (boss.buffType[i] == hidden || icon->IsActiveIgnoringParents()) continue;
        if (boss.buffType[i] == fullMoon) icon->Get<Image>()->sprite = Sprites::Find("iconbundle", "fullmoon buff");
        icon->SetActive(true);
        if (auto words = icon->Get<BossBuffIcon>()) words->SetString(boss.buffStr[i]);
    }
}
