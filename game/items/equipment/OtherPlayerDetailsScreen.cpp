#include "game/items/equipment/OtherPlayerDetailsScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/ui/CustomColor.h"

FIELDS(OtherPlayerDetailsScreen, ActiveScreen, hpValue, hpRegenValue, bonusGoldDropValue, mpValue, mpRegenValue,
       bonusExpValue, atkValue, inValue, CritDmgValue, skillBonusDmgValue, strValue, critRateValue, hitRateValue,
       bossBonisDmgValue, defValue, dodgeRate, rturnDmgValue, vitValue, armorPtsValue, poisonValue, freezeValue,
       stunValue, playerNameLabel)
CALLS(OtherPlayerDetailsScreen, OnCloseButtonClick, InitializeValues)

using Stats = OtherPlayerGameStatsInfo;

void OtherPlayerDetailsScreen::Redraw() { InitializeValues(); }

void OtherPlayerDetailsScreen::OnCloseButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
}

static std::string Large(double value) { return GameFormulas::DetailWindowDamageViewType(value, true); }
static std::string Percent(float value) { return Format("{0:0.##}", value * 100) + "%"; }

void OtherPlayerDetailsScreen::InitializeValues() {
    std::string perThreeSeconds = "/" + Localization::Localize("3s");
    playerNameLabel->text = ViewedPlayer::otherPlayerName;
    hpValue->text = Large(Stats::otherPlayerMaxHp);
    hpRegenValue->text = Large(Stats::otherPlayerHpRegenBonus) + perThreeSeconds;
    bonusGoldDropValue->text = "+" + ToText(Stats::otherPlayerGoldDropBonus * 100) + "%";
    mpValue->text = ToText(Round(Stats::otherPlayerMaxMp));
    mpRegenValue->text = ToText(Round(Stats::otherPlayerMpRegenBonus)) + perThreeSeconds;
    bonusExpValue->text = "+" + Percent(Stats::otherPlayerExpBonus);
    atkValue->text = Large(Stats::otherPlayerAttackMin) + " - " + Large(Stats::otherPlayerAttackMax);
    defValue->text = Large(Stats::otherPlayerDefense);
    if (armorPtsValue) armorPtsValue->text = ToText(Stats::otherPlayerArmorPoints);
    rturnDmgValue->text = ToText(Stats::otherPlayerReturnDamage * 100) + "%";
    strValue->text = std::to_string(Stats::otherPlayerStrength);
    inValue->text = std::to_string(Stats::otherPlayerIntelligence);
    vitValue->text = std::to_string(Stats::otherPlayerVitality);
    const std::pair<Ref<Text>, float> percents[] = {{CritDmgValue, Stats::otherPlayerCriticalDamage},
                                                    {skillBonusDmgValue, Stats::otherPlayerSkillDamageBonus},
                                                    {critRateValue, Stats::otherPlayerBaseCriticalRate},
                                                    {hitRateValue, Stats::otherPlayerHitRate},
                                                    {bossBonisDmgValue, Stats::otherPlayerAddBossDamage},
                                                    {dodgeRate, Stats::otherPlayerDodge},
                                                    {poisonValue, Stats::otherPlayerPoisonBonus},
                                                    {freezeValue, Stats::otherPlayerFreezeBonus},
                                                    {stunValue, Stats::otherPlayerStunBonus}};
    for (auto& [text, value] : percents) text->text = Percent(value);
    const bool isDodgeAtLimit = Stats::otherPlayerDodge >= GameInformation::MaxDodge();
    if (isDodgeAtLimit) dodgeRate->color = CustomColor::orange;
}
