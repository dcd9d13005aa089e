#include "game/modes/arena/ArenaSelectScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/ArenaUIManager.h"

using Data = ArenaStaticData;

FIELDS(ArenaSelectScreen, BenchScreen)
CALLS(ArenaSelectScreen, OnClick1VS1, OnClick1CVS1C, OnClick3VS3, GoToLobby)

void ArenaSelectScreen::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    for (auto& label : node->FindInTree("Banners")->GetAllInChildren<Text>())
        label->text = Format(label->text, "\n");  // "{0}" stands for a new line
    SoundManager::PlayBGM("BGM3ArenaLobby");
    ArenaHandler::ResetHandleData();
    ArenaHandler::SetPlayerCustomProperties();
    if (ArenaHandler::isReMatch) {
        ArenaHandler::isReMatch = false;
        return ArenaUIManager::Instance()->Show(Data::Arena_Matching_Screen);
    }
    CoroutineProccessor::Instance()->AddCoroutine(ArenaHandler::GetArenaInfo());
}

static void Choose(bool& flagOfKind, eMatchKind kind) {
    Data::is1VS1 = Data::is1cVS1c = Data::is3VS3 = false;
    flagOfKind = true;
    Data::m_eMatchKind = kind;
    Data::ArenaMyRank = 0;  // each kind of match has its own ranking
    SoundManager::PlayButtonTapSFX();
    ArenaUIManager::Instance()->Show(Data::Arena_Lobby_Screen);
}
void ArenaSelectScreen::OnClick1VS1() { Choose(Data::is1VS1, eMatchKind::is1vs1); }
void ArenaSelectScreen::OnClick1CVS1C() {
    // Only this request brings all data of the companions in the team.
    if (!PetInventoryDataHandler::Instance().isFirstLoadPetInventory)
        CoroutineHandler::Instance()->RunCoroutine(PetInventoryDataHandler::LoadCompanionInventoryData());
    Choose(Data::is1cVS1c, eMatchKind::is1vs1c);
}
void ArenaSelectScreen::OnClick3VS3() { Choose(Data::is3VS3, eMatchKind::is3vs3); }

void ArenaSelectScreen::GoToLobby() {
    SoundManager::PlayButtonTapSFX();
    SoundManager::StopBGM();
    ArenaHandler::ToLobby();
}
