#include "game/flow/select/Character_Delete.h"

#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Button.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/select/CustomizingScreen.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(Character_Delete, Component, confirmationPanel, IDWrongPanel, DeleteConfirmationAgainPanel, m_inputField,
       ConfirmName)
CALLS(Character_Delete, OnAnimationClick, onOkClick, onCancelClick, onIDWrongOkClick, onAgainOkClick,
      onAgainCancelClick)

void Character_Delete::OnAnimationClick() {
    if (CharacterLook::Of(CharacterPlayer).name.empty()) return;
    SoundManager::PlaySFX("ButtonTap");
    confirmationPanel->SetActive(true);
}

void Character_Delete::ClearNameField() {
    m_inputField->Activate();
    m_inputField->SetText("");
}

void Character_Delete::onOkClick() {
    SoundManager::PlaySFX("ButtonTap");
    g_bTutorialStart = false;
    std::string typed = ToCleanSingleLine(m_inputField->text);
    const bool isRightName = typed == Character_Generator::CharGen->characterName->text;
    if (isRightName) {
        Tutorial_ID = 0;  // a new character begins with the tutorial
        ConfirmName->text = typed;
    }
    confirmationPanel->SetActive(false);
    (isRightName ? DeleteConfirmationAgainPanel : IDWrongPanel)->SetActive(true);
    ClearNameField();
}

void Character_Delete::onCancelClick() {
    SoundManager::PlaySFX("ButtonTap");
    ClearNameField();
    confirmationPanel->SetActive(false);
}

void Character_Delete::onIDWrongOkClick() {
    IDWrongPanel->SetActive(false);
    DeleteConfirmationAgainPanel->SetActive(false);
    confirmationPanel->SetActive(true);
}

void Character_Delete::onAgainOkClick() {
    SoundManager::PlaySFX("ButtonTap");
    confirmationPanel->SetActive(false);
    DeleteConfirmationAgainPanel->SetActive(false);
    CoroutineHandler::Instance()->RunCoroutine(Delete_Player_Character(CharacterPlayer));
}

Task Character_Delete::Delete_Player_Character(int place) {
    Ref<Character_Button> start = Character_Button::charButton;
    start->isDelete = true;
    co_await Ask({.script = "DeleteCharacter/renew_DeleteChar",
                  .root = "deleteChar",
                  .form = {{"chargen", std::to_string(place)}},
                  .take = [place](const JSONNode& answer) { ResetDeletedCharacter(answer, place); }});
    if (start) start->isDelete = false;
}

static void ReadBaseStats(const JSONNode& answer) {
    BaseStrength = answer["STR"].AsInt();
    BaseIntelligence = answer["INT"].AsInt();
    BaseVitality = answer["VIT"].AsInt();
    BaseDexterity = answer["DEX"].AsInt();
    BaseAgility = answer["AGI"].AsFloat();
    BaseCriticalDamage = answer["CRIT_DMG"].AsFloat();
    PlayerLevel = answer["PlayerLevel"].AsInt();
}

// The selection shows what a character without equipment has with these stats.
static void UpdateShownStats(int place) {
    constexpr int noArmor = 0;
    const std::size_t index = place == 0 ? 0 : 1;
    const int strength = GameFormulas::PlayerStr(BaseStrength);
    CharSelHp[index] = GameFormulas::PlayerHP(PlayerLevel, GameFormulas::PlayerVit(BaseVitality));
    CharSelMp[index] = GameFormulas::PlayerMP(PlayerLevel, GameFormulas::PlayerInt(BaseIntelligence));
    CharSelAtk[index] = GameFormulas::PlayerMinATK(PlayerLevel, strength);
    CharSelDef[index] = GameFormulas::PlayerTotalDefense(GameFormulas::PlayerBaseDefense(float(strength)), noArmor);
    CharSelCrit[index] = GameFormulas::PlayerCritRate(float(GameFormulas::PlayerDex(BaseDexterity)));
}

static void ResetLook(int place) {
    constexpr const char* noCostume = "Armor1";
    CharacterLook& look = CharacterLook::Of(place);
    look.Reset();
    look.level = PlayerLevel;
    look.hair = look.face = 0;
    const std::size_t upper = std::size_t(look.upperCostume);
    SkinMerge::CostumCharacterSelect[upper] = SkinMerge::CostumCharacterSelect[upper + 1] = noCostume;
}

void Character_Delete::ResetDeletedCharacter(const JSONNode& answer, int place) {
    ReadBaseStats(answer);
    UpdateShownStats(place);
    ResetLook(place);
    auto panel = CustomizingScreen::Get();
    if (!panel) return;  // the screen was left meanwhile
    Character_Generator::CharGen->SetUpCharacters();
    UIScreenManager::Instance()->ForceHide("LoadingWindowPanel");
    panel->ViewSet();  // opens it, as a new character can be made here now
}
