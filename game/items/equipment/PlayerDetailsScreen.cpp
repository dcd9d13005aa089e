#include "game/items/equipment/PlayerDetailsScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/ui/CustomColor.h"

using namespace GameInformation;

FIELDS(PlayerDetailsScreen, OtherPlayerDetailsScreen, powerValueText)

static std::string Large(double value) { return GameFormulas::DetailWindowDamageViewType(value, true); }
static std::string Percent(float value) { return Format("{0:0.##}", value * 100) + "%"; }

void PlayerDetailsScreen::InitializeValues() {
    std::string perThreeSeconds = "/" + Localization::Localize("3s");
    playerNameLabel->text = FinalUsername;
    hpValue->text = Large(MaxHp);
    hpRegenValue->text = Large(HpRegen) + perThreeSeconds;
    mpValue->text = ToText(Round(MaxMp));
    mpRegenValue->text = ToText(Round(MpRegen)) + perThreeSeconds;
    atkValue->text = Large(AttackMin) + " - " + Large(AttackMax);
    defValue->text = Large(ArmorPoints);
    strValue->text = std::to_string(Strength);
    inValue->text = std::to_string(Intelligence);
    vitValue->text = std::to_string(Vitality);
    bonusGoldDropValue->text = "+" + Large(GoldDropBonus * 100) + "%";
    bonusExpValue->text = "+" + Percent(ExpBonus);
    rturnDmgValue->text = ToText(returnDamage * 100) + "%";
    const std::pair<Ref<Text>, float> percents[] = {{CritDmgValue, CriticalDamage},
                                                    {skillBonusDmgValue, skillDamageBonus},
                                                    {critRateValue, CriticalRate},
                                                    {hitRateValue, hitRate},
                                                    {bossBonisDmgValue, AddBossDamage},
                                                    {dodgeRate, std::min(Dodge + BaseDodge, MaxDodge())},
                                                    {poisonValue, poisonBonus},
                                                    {freezeValue, freezeBonus},
                                                    {stunValue, stunBonus}};
    for (auto& [text, value] : percents) text->text = Percent(value);
    const bool isBaseDodgeUseless = Dodge >= MaxDodge();  // the rest alone reaches the limit
    dodgeRate->color = isBaseDodgeUseless ? CustomColor::orange : White;
    powerValueText->text = GameFormulas::DamageViewType(power);
    powerValueText->color = CustomColor::orange;
}
