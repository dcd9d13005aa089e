// The battle buttons: blow, four skills, two potions. It also holds what the player does with them just now, which
// decides what else may begin.
#pragma once
#include <array>

#include "game/core/Game.h"

namespace engine {
class ClipPlayer;
}
class ForestGenerator;
class PlayerController;
struct SkillMove;

class ControllerScreen : public Component {
public:
    // --- What goes on
    bool isUseSkill = false, isSkillCanAttack = false, isCanNormalAttackDuringSkill = false;
    bool isUseCombo = false, isCanAttack = true, isAerialAttack = false, AirAttackPlaying = false;
    bool isCanAttackSpecialCombo = false, isUseSpecialCombo = false, isReadySpecialCombo = false;
    bool isReadyToLand = true;
    bool isDying = false, checkDie = false;  // it has fallen; the stage has heard of it
    bool isChargeUse = false, isChargeGoingRight = false, isShockwaveUse = false;
    std::string skillNameUsed;  // "" when none
    float skillMultiplierUsed = 0;
    int skillAttackMethod = 0;
    Ref<Node> skillEffectsSpawned, swordCannon;
    std::array<float, 4> skillSlotTimer{}, skillOrigSlotTimer{};  // seconds until a button can be used again
    int totalSkillEquipped = 0, curUsedSkillIndex = 0;
    bool cameraMove = false;  // back to its place after a skill
    Vec3 prevCamera{0, 3.5f, 0};

    // --- Its widgets
    std::array<Ref<ClipPlayer>, 4> skillAnim;  // on each button, beside the picture whose name is the skill's
    std::array<Ref<Image>, 4> skillCooldown;
    std::array<Ref<Text>, 4> skillCooldownText;
    std::array<Ref<Node>, 8> SkillCoolReset;  // flashes, by the skill's place among the eight
    Ref<Node> dimSkillCanvas, m_pAutoRepeat, HPpotionList, MPpotionList, HPpotionContent, MPpotionContent, HPpotionBtn,
        MPpotionBtn;
    Ref<ClipPlayer> skillSlideAnim;
    Ref<Image> potionImage1, potionCooldown1, potionImage2, potionCooldown2;
    Ref<Text> potion1Value, potion2Value;
    Ref<Button> autoRepeat;

    virtual void OnAttackClick();
    virtual void OnSkillSlot1Click() { Press(0); }
    virtual void OnSkillSlot2Click() { Press(1); }
    virtual void OnSkillSlot3Click() { Press(2); }
    virtual void OnSkillSlot4Click() { Press(3); }
    void OnPotionSlot1Click();
    void OnPotionSlot2Click();
    void ShowHPPotion();
    void ShowMPPotion();
    void ResetHPPotion();
    void ResetMPPotion();
    static bool ClosePotionLists();  // false: none was open

    void ResetActions();                    // nothing holds the character: every button may begin anew
    std::string SkillOf(int button) const;  // "" for an empty one
    bool HasManaFor(const std::string& skillName) const;
    void ShowSkills();
    static void ShowPotions();
    virtual void DoSkill(const std::string& skillName, int button);
    void instantiateSkillEffect(const std::string& skillName, bool isgrounded, Ref<Node> player);
    Task SpecialCombo(float windowSeconds);  // the window for it is open so long

    void SetDrawingOrder(bool playerHasFallen);  // a party's lie over all panels but that of who has fallen
    void OnFirstFrame() override;
    void OnFrame() override;

protected:
    virtual void Press(int button);
    bool CanAct(const ForestGenerator& stage) const;
    void EndSkill();

private:
    void MoveForward(PlayerController& player, float step);
    void ReturnCamera();
    void StartSpecialCombo(PlayerController& player);
    Task SpecialComboDelay();

    void InitSkills();
    void Show(int button, const std::string& skillName);
    TaskHandle castTask;  // times the skill that goes on
    Task SkillTimer(const SkillMove& move, bool ground);
    Task DashForward(const SkillMove& move);
    Task DashToEnemy(const SkillMove& move);
    Task PlaySlowMotion(const SkillMove& move);
    Task CutIn(const SkillMove& move);
    Task ReleaseMonsters(float delaySeconds);
    void StartCooldown(int button, int slot);
    Task ChangeSkillImage(int button, std::string skillName);
    void CoolDown();
    void ShowCooldown(int button);
    Task FlashCooldownReset(Ref<Node> light);
    void Drink(int potionKind);
    void RefillPotion(int potionKind);

    std::array<std::string, 4> names;
    std::array<int, 4> shownCooldownSeconds{};
};
