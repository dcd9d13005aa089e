// Numbers and short words that rise above a fighter who was hit.
#pragma once
#include "game/core/Game.h"

namespace DamageTexts {

// `style` is "NormalColor", "CritDamage", "SkillDamage", "PetDamage", "PetCritDamage", "ReturnDamage", "Poison" or
// "TakeDamage". A damage of 0 reads "Miss".
void Show(Vec3 at, double damage, std::string_view style);
void Show(Vec3 at, const std::string& text, Color color, int size);

}  // namespace DamageTexts

class EnemyShowText : public Component {  // one number or word on the field
public:
    Ref<Text> damageCounter;

    void DamagePlayAnim(int maxSize, float nHeight);  // grows and rises, then fades: 0.9 s in all
    void OnFrame() override;

private:
    float ageSeconds = 0, height = 0;
    int largest = 0;
};
