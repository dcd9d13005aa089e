#include "game/flow/hub/people/MoveMentScreen.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/people/SpeechBubble.h"
#include "game/social/chat/ChatUI.h"

using namespace GameInformation;

FIELDS(MoveMentScreen, Component, movementHUDToggle, movementContainer, coolTimeDim)
CALLS(MoveMentScreen, OnMoveMentToggleClick, OnMoveMentButtonClick, Fold)

struct Emote {
    const char *name, *text;
    bool isSentToChat = false;
};
constexpr Emote emotes[] = {{"[Emotion] Greeting", "Hello!", true},
                            {"[Emotion] Party", "Seeking team members.", true},
                            {"[Emotion] Provoke", "Bring it on!"},
                            {"[Emotion] Sleep", "Sleeping"},
                            {"[Emotion] Laugh", "Laugh"},
                            {"[Emotion] Sad", "Crying"},
                            {"[Emotion] Happy", "It was good!"},
                            {"[Emotion] Taunt", "I'm excited~"},
                            {"[Emotion] Angry", "Aggro"}};

static const Emote* Find(const std::string& name) {
    auto found = std::find_if(std::begin(emotes), std::end(emotes), [&](auto& emote) { return emote.name == name; });
    return found == std::end(emotes) ? nullptr : found;
}

std::string MoveMentScreen::MovementTextSetting(const std::string& emoteName) {
    const Emote* emote = Find(emoteName);
    return emote ? Localization::Localize(emote->text) : "";
}

// Says the text in the chat. True if the chat also shows it as a speech bubble, because all players here can read it.
static bool SayInChat(const std::string& text) {
    auto tab = ChatUI::DefaultTab();
    const bool isSaid = ChatUI::Instance().Say(tab, text);
    return isSaid && tab != ChatUI::Party;
}

void MoveMentScreen::OnFirstFrame() {
    if (SceneName != "Lobby" && SceneName != "BossRaid") return node->SetActive(false);
    Fold();
    for (auto& dim : coolTimeDim) {
        constexpr int fromTop = 1;
        dim->type = ImageType::Filled;
        dim->fillMethod = FillMethod::Vertical;
        dim->fillOrigin = fromTop;
        dim->SetFillAmount(0);
    }
}

void MoveMentScreen::OnMoveMentToggleClick() {
    SoundManager::PlaySFX("ButtonTap");
    bool open = movementHUDToggle->isOn;
    movementHUDToggle->node->SetActive(!open);
    movementContainer->SetActive(open);
    if (!open) return;
    LobbyHUDScreen::Refresh(&LobbyHUDScreen::OnHUDCloseButtonClick);  // folds the village's menus
    ControllerScreen::ClosePotionLists();  // otherwise the open lists would lie under the row of emotes
}
void MoveMentScreen::Fold() {
    movementHUDToggle->isOn = false;
    movementHUDToggle->node->SetActive(true);
    movementContainer->SetActive(false);
}

bool MoveMentScreen::FoldIfOpen() {
    for (auto& emotes : Node::FindComponents<MoveMentScreen>())
        if (emotes->movementContainer->Active()) {
            emotes->Fold();
            return true;
        }
    return false;
}

static bool CanMove() {
    if (!PlayerController::playerController()) return true;  // the character is in no fight
    auto body = PlayerControlEvent::playerControlEvent();
    return body && !body->isFreeze && !body->isStun && CurHp >= 1;
}

void MoveMentScreen::OnMoveMentButtonClick(std::string emoteName) {
    const bool isCoolingDown = !coolTime_On;
    const Emote* emote = Find(emoteName);
    if (isCoolingDown || !emote) return;
    FindOwnFigure();
    if (!CanMove()) return;
    std::string text = MovementTextSetting(emoteName);
    Fold();
    const bool hasBubble = emote->isSentToChat && SayInChat(text);
    if (SceneName == "Lobby" && !hasBubble) SpeechBubble::Say(text);
    StartTask(CoolDown());
    if (ainm) emoteTask = StartTask(PlayEmote(emoteName));
}

void MoveMentScreen::FindOwnFigure() {
    if (auto fighter = PlayerController::playerController()) {
        ainm = fighter->player;
        controller = fighter;
        return;
    }
    const bool isKnown = bool(ainm);
    if (isKnown) return;
    for (auto& player : Node::FindAllTagged("Player"))
        for (auto& walker : player->GetAllInChildren<PlayerControllerLobby>()) {
            const bool isOwn = walker->IsEnabled();  // other players' characters are moved by their games
            if (!isOwn) continue;
            ainm = walker->player;
            controller = walker;
        }
}

static Task WaitForEndOfBlow() {  // also waits for a fighter who gets up
    constexpr float patience = 4;
    for (float waited = 0; PlayerAction::Any() && waited < patience; waited += Time::delta) co_await NextFrame();
}

Task MoveMentScreen::PlayEmote(std::string emote) {
    controller->SetEnabled(false);
    isActing = false;
    co_await WaitForEndOfBlow();
    if (!ainm || !controller) co_return;
    if (PlayerAction::Any() || !CanMove()) co_return controller->SetEnabled(true);
    isActing = true;
    constexpr int track = 0;
    constexpr bool loops = false;
    ainm->State()->timeScale = 1;
    ainm->State()->Set(track, emote, loops);
    co_await Seconds(ainm->Duration(emote));
    if (!ainm || !controller) co_return;  // the character is gone, because the connection was lost
    // In a fight the character goes back to standing by itself.
    if (SceneName == "Lobby") ainm->State()->Set(track, "[Normal] Idle1", loops);
    controller->SetEnabled(true);
}

Task MoveMentScreen::CoolDown() {
    coolTime_On = false;  // no emote can be chosen
    for (fTime = 0; fTime <= coolTime; fTime += Time::delta) co_await NextFrame();
    coolTime_On = true;
}

// If a panel covers the row, the emote ends, and the character can walk again.
void MoveMentScreen::OnDisabled() {
    if (emoteTask.Running() && controller) controller->SetEnabled(true);
    coolTime_On = true;
}

void MoveMentScreen::OnFixedStep() {
    for (auto& dim : coolTimeDim) dim->SetFillAmount(coolTime_On ? 0 : 1 - fTime / coolTime);
    auto stick = UGUIjoystick::Get();
    bool walks = stick && stick->eDirection() != UGUIjoystick::EDirection::None;
    bool isInterrupted = walks || (isActing && PlayerAction::Any());  // the character walks, strikes or is struck
    if (!emoteTask.Running() || !isInterrupted) return;
    emoteTask.Stop();
    if (controller) controller->SetEnabled(true);
}
