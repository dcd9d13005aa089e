#include "game/items/older/GemQuestions.h"

#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/items/areas/GemStone.h"
#include "game/items/detail/ItemDetailWindowScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GemQuestionScreen, BenchScreen)
CALLS(GemQuestionScreen, OnYesButtonClick)
FIELDS(UnlockConfirmationScreen, GemQuestionScreen)
FIELDS(AddGemStoneConfirmationScreen, GemQuestionScreen)
FIELDS(UpgradeGemstoneConfirmationScreen, GemQuestionScreen)
FIELDS(GemStoneRemovalConfirmationScreen, GemQuestionScreen)

void GemQuestionScreen::OnYesButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(ApplyChange()));
}

Task GemQuestionScreen::ApplyChange() {
    Thing piece = ItemDetailWindowScreen::Chosen();
    if (piece.Piece() && CanChangeGem()) {
        Answer answer = co_await Change(piece.Kind(), piece.Id());
        if (answer) DynamicErrorScreen::Say(Success());
    }
    UIScreenManager::Instance()->ForceHide(ScreenName());
}

TaskOf<Answer> UnlockConfirmationScreen::Change(int kind, int id) const {
    return ServerFunction::gemStone().Unlock_GemstoneSlot(kind, id, gemSlotIndex);
}
TaskOf<Answer> AddGemStoneConfirmationScreen::Change(int kind, int id) const {
    return ServerFunction::gemStone().Insert_Gemstone(kind, id, gemSlotIndex, gemStoneID, gemStoneFragmentID);
}
TaskOf<Answer> UpgradeGemstoneConfirmationScreen::Change(int kind, int id) const {
    return ServerFunction::gemStone().Upgrade_Gemstone(kind, id, gemStoneID);
}
TaskOf<Answer> GemStoneRemovalConfirmationScreen::Change(int kind, int) const {
    return ServerFunction::gemStone().Remove_Gemstone(kind, gemStoneID);
}
bool GemStoneRemovalConfirmationScreen::CanChangeGem() const {
    bool isRich = GameInformation::PlayerGem() >= gemRequirement;
    if (!isRich) DynamicErrorScreen::Say("Not enough gems to remove gemstone");
    return isRich;
}
