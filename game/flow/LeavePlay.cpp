#include "game/flow/LeavePlay.h"

#include "engine/core/Time.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/assets/MemoryManager.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/skills/SkillsScreen.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/StatusReports.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/items/areas/Save.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/net/Ask.h"
#include "game/net/CharacterData.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using To = LeavePlay::To;

static TaskHandle leaveTask, saveTask;

// Play time is counted from the player's first moment in the village.
constexpr bool sinceVillage = true;

// Sets one of three flags. While it is set, the game neither connects to a room again nor loads another place.
static void SetLeavingFlag(To to) {
    switch (to) {
        case To::Characters:
            isCharSelect = true;
            setUp_CharacterSelect = true;  // the selection shows the character as it is now
            return;
        case To::Title:
            return Skip::SignOut();  // sets `isLogout`
        case To::Out:
            isExitSelect = true;
    }
}

static void LeaveParty() {
    if (PartyLink::partyState != PartyState::NONE && PartyLink::EmitLeaveParty) PartyLink::EmitLeaveParty();
}

static Task WaitForOpenRequests() {
    constexpr double longest = 5;
    double end = Time::RealSecondsSinceStart() + longest;
    co_await Until([end] { return WWWUtility::CoroutineCount == 0 || Time::RealSecondsSinceStart() > end; });
}

static Task SaveCharacter() {
    if (!CompanionTeam::savedLineUp.empty())
        CompanionTeam::Save();  // an open panel saves only when it closes, which is too late
    co_await CompanionTeam::WaitUntilSaved();
    constexpr bool savesTimeLeft = true;
    BuffManager::Instance().Clear(savesTimeLeft);
    co_await ServerFunction::Save().SavePotion();
    if (auto skills = UIScreenManager::Instance()->Open<SkillsScreen>("SkillsPanel")) co_await skills->Keep();
}

// `hasPlayed`: false if the character's data were never loaded completely, so that there is nothing to save.
static Task SaveBeforeLeaving(bool hasPlayed) {
    co_await WaitForOpenRequests();
    if (hasPlayed) co_await SaveCharacter();
    co_await SavePlayerStat::UpdatePlayerStatusOffline();
    if (!hasPlayed) co_return;
    UpdateCharacter_Playtime(sinceVillage);
    co_await Character_Generator::Update_Plyer_Playtime(CharacterPlayer, Player_PlayTime);
}

static void LeaveRooms() {
    RoomClient::Game().Disconnect();
    RoomClient::Game().Local().props = {};  // otherwise this player's properties would be sent to the next room
}

// `to`: the character selection or the title.
static void LoadNextScene(To to) {
    SoundManager::StopBGM();
    CancelRequests();  // also those that the scene has started while the player was leaving
    WWWUtility::AbandonOpenRequests();
    constexpr bool characterLeaves = true, isFinal = true;
    StateResets::RunCharacterResets(characterLeaves);
    if (to == To::Title) StateResets::RunAccountResets();
    isCharSelect = false;  // the next character may enter play
    Scenes::Load(to == To::Title ? "TitleScreenVersion2" : "CharacterSelect", isFinal);
}

// What must not wait until the character is saved.
static void BeginLeaving(To to) {
    SoundManager::PlaySFX("ButtonTap");
    StateResets::RunPlaceResets();  // ends a trade, for example
    isDoneIntro = false;            // the next character's data are not loaded yet
    SetLeavingFlag(to);
    if (to == To::Out) Skip::SaveAccountStat();
    LeaveParty();
    CancelRequests();  // an open request would act on the next character
}

static Task Leave(To to, bool saves) {
    BeginLeaving(to);
    const bool hasPlayed = std::exchange(CharacterData::isComplete, false);
    if (hasPlayed) CharacterLook::UpdateFromPlayer();
    std::optional<Connecting> coversUntilGone;
    if (saves) {
        coversUntilGone.emplace();
        saveTask = CoroutineHandler::Instance()->RunCoroutine(SaveBeforeLeaving(hasPlayed));
        co_await Until([] { return !saveTask.Running(); });
    } else if (hasPlayed)
        UpdateCharacter_Playtime(sinceVillage);  // stored on the phone, and reported at the next entry into play
    LeaveRooms();
    const bool quitsAtOnce = to == To::Out && !saves;
    if (!quitsAtOnce) co_await RealSeconds(.5);  // so that the last events are still sent
    EventClient::Game().Close();
    if (to == To::Out)
        MemoryManager::Out();
    else
        LoadNextScene(to);
}

static void BeginToLeave(To to, bool saves) {
    if (leaveTask.Running()) return saveTask.Stop();  // the player does not want to wait any longer
    leaveTask = CoroutineHandler::Instance()->RunCoroutine(Leave(to, saves));
}
void LeavePlay::Go(To to) { BeginToLeave(to, true); }
void LeavePlay::GoWithoutSaving(To to) { BeginToLeave(to, false); }

// --- Showing an open message again in the next scene

static Ref<DynamicErrorScreen> VisibleMessage() {
    return UIScreenManager::isInstance() ? UIScreenManager::Instance()->Open<DynamicErrorScreen>("DynamicErrorPanel")
                                         : Ref<DynamicErrorScreen>();
}

static bool IsSceneReady() {  // the scene's first panel must be open, because it closes all others when it opens
    if (Scenes::IsDestroyingScene() || Scenes::Active() == "LoadingScreen") return false;
    auto screens = UIScreenManager::Instance();
    return screens->firstScreenName.empty() || screens->IsVisible(screens->firstScreenName);
}

// Waits until the panel has gone, and returns whether the next scene can show it again. It can't if the player has
// closed the panel.
static TaskOf<bool> ClosesWithScene(std::string panel) {
    auto here = UIScreenManager::Instance();
    while (here && here->IsVisible(panel)) co_await NextFrame();
    if (here) co_return false;
    while (!IsSceneReady()) co_await NextFrame();
    co_await NextFrame();
    co_return true;
}

static Task ShowMessageAgain(std::string words, bool rich, bool endsGame, std::vector<std::function<void()>> onOkay) {
    if (!co_await ClosesWithScene("DynamicErrorPanel")) co_return;
    auto popup = DynamicErrorScreen::ShowDynamicErrorScreen();
    if (!popup) co_return;
    popup->messageLabel->text = words;
    popup->messageLabel->rich = rich;
    popup->Game_Out = endsGame;
    popup->onOkayButtonClick = std::move(onOkay);
}

static Task ShowPopupAgain(int type, std::string words) {
    if (co_await ClosesWithScene("DynamicYesPopUpPanel")) DynamicYesPopUpScreen::Open(type, words);
}

void LeavePlay::KeepMessageForNextScene() {
    if (auto open = VisibleMessage())
        CoroutineHandler::Instance()->RunCoroutine(ShowMessageAgain(open->messageLabel->text, open->messageLabel->rich,
                                                                    open->Game_Out, open->onOkayButtonClick));
}

void LeavePlay::KeepPopupForNextScene() {
    if (auto open = UIScreenManager::Instance()->Open<DynamicYesPopUpScreen>("DynamicYesPopUpPanel"))
        CoroutineHandler::Instance()->RunCoroutine(ShowPopupAgain(open->type, open->messageLabel->text));
}

// --- A server that does not answer

static const bool giveUpHandlerRegistered = [] {
    WWWUtility::onRequestGivenUp = [] {
        if (Scenes::Active() == "LoadingScreen" && timerLoadingScreen::instance)
            timerLoadingScreen::instance->StopLoading();  // the message's OK button leads to the character selection
        if (auto open = VisibleMessage(); open && open->Game_Out) return;  // it ends the game already
        bool plays = Scenes::Active() != "TitleScreenVersion2" && Scenes::Active() != "CharacterSelect";
        DynamicErrorScreen::Say(plays ? "The server is not running smoothly. Return to the Character Selection window."
                                      : "The server is not running smoothly.",
                                plays ? WWWUtility::ReturnToCharacterScreen : WWWUtility::ExitGame);
    };
    return true;
}();
void WWWUtility::ExitGame() { LeavePlay::GoWithoutSaving(To::Out); }
void WWWUtility::ReturnToCharacterScreen() { LeavePlay::GoWithoutSaving(To::Characters); }
