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
    void PutTopBarBelow();
    void ShowBuffs(const EnemyInfo& boss);
    static void ShowBarsBelow(int count);
    Image& TopBar() { return *parts[emptyBars % parts.Count()]; }
    int BarsBelowTop() const { return bars - 1 - emptyBars; }
    List<Ref<Image>> parts;  // the bars that are drawn, in turn
    double shownHealth = 0, healthPerBar = 0;
    int emptyBars = 0, shownBuffs = 0;
};
FIELDS(RaidBar, Component, bossIcon)

void RaidBar::OnFrame() {
    auto boss = SharedBoss::Boss();
    bool isDead = boss ? boss->Dead() : SharedBoss::IsDeadInRoomProperties();
    if (isDead) {
        ShowBarsBelow(0);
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
    healthPerBar = std::max(boss.origEnemyHp, 1.) / bars;
    shownHealth = std::max(boss.tempEnemyHp, 0.);
    const int barsLeft = std::clamp(int(std::ceil(shownHealth / healthPerBar)), 1, bars);
    while (emptyBars < bars - barsLeft) PutTopBarBelow();
    TopBar().SetFillAmount(float(shownHealth / healthPerBar - (barsLeft - 1)));
    ShowBarsBelow(BarsBelowTop());
}

void RaidBar::ShowBarsBelow(int count) {
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->BossRaidListText) stage->BossRaidListText->text = "x" + std::to_string(count);
}

// Called when the topmost bar is empty: fills it again and puts it under the others. Hides it instead if the others are
// enough for the health that is left.
void RaidBar::PutTopBarBelow() {
    constexpr int lowest = 1;  // the first child is not a bar
    Image& bar = TopBar();
    bar.node->SetSiblingIndex(lowest);
    bar.SetFillAmount(1);
    const bool areOthersEnough = emptyBars >= bars - parts.Count();
    if (areOthersEnough) bar.node->SetActive(false);
    emptyBars++;
}

// The bar follows the boss's health by small steps, and by larger ones if it is far behind: otherwise a weak boss would
// fall while half of his health is shown.
void RaidBar::LerpHp(const EnemyInfo& boss) {
    const double behind = shownHealth - boss.tempEnemyHp;
    if (behind <= 0) return;
    constexpr double farBehind = 3;  // bars
    const bool isFarBehind = behind > farBehind * healthPerBar, isHalfABarBehind = behind > healthPerBar / 2;
    if (isFarBehind)
        shownHealth -= behind / (farBehind * 10);
    else
        shownHealth -= healthPerBar * (isHalfABarBehind ? .1 : .01);
    ShowBarsBelow(BarsBelowTop());
    const int fullBars = int(shownHealth / healthPerBar);
    while (fullBars < BarsBelowTop()) PutTopBarBelow();
    TopBar().SetFillAmount(float(std::fmod(std::max(shownHealth, 0.), healthPerBar) / healthPerBar));
}

void RaidBar::ShowBuffs(const EnemyInfo& boss) {
    constexpr int fullMoon = 2, hidden = 3;
    auto stage = GeneratorParent::forestGenerator;
    if (shownBuffs == boss.buffCount) return;
    shownBuffs = boss.buffCount;
    if (!stage || !stage->bossBuffIcon) return;
    const int icons =
        std::min({shownBuffs, boss.buffType.Count(), boss.buffStr.Count(), stage->bossBuffIcon->ChildCount()});
    for (int i = 0; i < icons; i++) {
        Ref<Node> icon = stage->bossBuffIcon->Child(i);
        if (boss.buffType[i] == hidden || icon->IsActiveIgnoringParents()) continue;
        if (boss.buffType[i] == fullMoon) icon->Get<Image>()->sprite = Sprites::Find("iconbundle", "fullmoon buff");
        icon->SetActive(true);
        if (auto words = icon->Get<BossBuffIcon>()) words->SetString(boss.buffStr[i]);
    }
}
