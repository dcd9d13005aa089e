// The battle buttons: attack, four skills, two potions. The class also holds which action is going on, as that decides
// which others may begin.
#pragma once
#include <array>

#include "game/core/Game.h"

namespace engine {
class ClipPlayer;
}
class ForestGenerator;
class PlayerController;
struct SkillMove;
struct SkillsItem;

class ControllerScreen : public Component {
public:
    // --- The action that is going on
    bool isUseSkill = false, isSkillCanAttack = false, isCanNormalAttackDuringSkill = false;
    bool isUseCombo = false, isCanAttack = true, isAerialAttack = false, AirAttackPlaying = false;
    bool IsNextBlowOrdered() const { return isUseCombo; }
    bool IsHeldBySkill() const { return isUseSkill && !isSkillCanAttack; }  // no blow or other skill can begin yet
    bool isCanAttackSpecialCombo = false, isUseSpecialCombo = false, isReadySpecialCombo = false;
    bool isReadyToLand = true;
    // `isDying`: the player has died. `checkDie`: the stage knows of his death.
    bool isDying = false, checkDie = false;
    bool isChargeUse = false, isChargeGoingRight = false, isShockwaveUse = false;
    std::string skillNameUsed;  // "" when none
    float skillMultiplierUsed = 0;
    int skillAttackMethod = 0;
    Ref<Node> skillEffectsSpawned, swordCannon;
    // `skillSlotTimer`: seconds until each skill button works again. `skillOrigSlotTimer`: the whole cooldown of each.
    std::array<float, 4> skillSlotTimer{}, skillOrigSlotTimer{};
    int totalSkillEquipped = 0, curUsedSkillIndex = 0;
    bool cameraMove = false;  // the camera goes back to its place after a skill
    Vec3 prevCamera{0, 3.5f, 0};

    // --- Its widgets
    std::array<Ref<ClipPlayer>, 4> skillAnim;  // one for each button, on the node whose `Image` shows the skill
    std::array<Ref<Image>, 4> skillCooldown;
    std::array<Ref<Text>, 4> skillCooldownText;
    std::array<Ref<Node>, 8> SkillCoolReset;  // the flash when a skill can be used again, by its slot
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
    static bool ClosePotionLists();  // closes both lists of potions; false: none was open

    void ResetActions();                              // ends every action, so that all buttons work again
    std::string SkillNameOnButton(int button) const;  // name of the button's skill; "" if it has none
    bool HasManaFor(const std::string& skillName) const;
    void ShowSkills();
    static void ShowPotions();
    virtual void DoSkill(const std::string& skillName, int button);
    void instantiateSkillEffect(const std::string& skillName, bool isgrounded, Ref<Node> player);
    Task SpecialCombo(float windowSeconds);  // closes the time window for the special combo after this time

    // in a party the buttons lie above other panels, but not while the player is dead
    void SetDrawingOrder(bool playerHasFallen);
    void OnFirstFrame() override;
    void OnFrame() override;

protected:
    virtual void Press(int button);
    bool CanAct(const ForestGenerator& stage) const;
    void EndSkill();

private:
    void MoveForward(PlayerController& player, float step);
    void MoveCameraBack();
    void AttackInAir(PlayerController& player);
    void StartSpecialCombo(PlayerController& player);
    Task SpecialComboDelay();

    void InitSkills();
    void Show(int button, const std::string& skillName);
    void EndInterruptedAction(PlayerController& player);
    void MarkSkillAsUsed(const SkillsItem& skill, int slot);
    void ShowSkillInUse(PlayerController& player, const std::string& skillName, bool isGrounded);
    void StartSkillTasks(const SkillMove& move, bool isGrounded);
    TaskHandle skillTimerTask;  // times the skill that is going on
    Task SkillTimer(const SkillMove& move, bool ground);
    Task DashForward(const SkillMove& move);
    Task DashToEnemy(const SkillMove& move);
    Task PlaySlowMotion(const SkillMove& move);
    Task CutIn(const SkillMove& move);
    Task ResumeMonstersAfter(float delaySeconds);
    void StartCooldown(int button, int slot);
    Task ChangeSkillImage(int button, std::string skillName);
    void CoolDownSkills();
    void CoolDownButtons();
    void ShowCooldown(int button);
    Task FlashCooldownReset(Ref<Node> light);
    void Drink(int potionKind);
    void RefillPotion(int potionKind);

    std::array<std::string, 4> names;
    std::array<int, 4> shownCooldownSeconds{};
};
