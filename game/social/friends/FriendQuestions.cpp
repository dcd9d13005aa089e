// Ending a friendship, blocking and unblocking.
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static TaskHandle Run(Task task) { return CoroutineHandler::Instance()->RunCoroutine(std::move(task)); }

// Once the server has agreed: the friend's line goes, and the question with it.
static void Finish(Ref<Question> question, const std::function<void()>& change = {}) {
    if (!question) return;
    question->StopAllTasks();
    Manager().BackLoadingScreen(2);
    if (question->friendSlot) question->friendSlot->SetActive(false);
    if (change) change();
    question->OnBack();
}

static void RemoveFriend(Question& question) {
    Ref<Question> asked = &question;
    Run(ServerFunction::Friend().RemoveFriend(question.friendName, [asked, name = question.friendName] {
        JsonValue pair;
        pair["name"] = GameInformation::FinalUsername, pair["friend"] = name;
        EventClient::Game().Emit("DEL_FRIEND", pair.Text());
        Finish(asked);
    }));
}

static void UnblockPlayer(Question& question) {
    Manager().ShowLoadingScreen(2);
    Ref<Question> asked = &question;
    question.StartTask(ServerFunction::Friend().UnBlock(question.friendName, [asked] {
        Finish(asked, [&] {
            GameInformation::blockedPlayersList.Remove(std::to_string(asked->friendID));
            std::erase_if(ChatBlockList, [&](const BlockedPlayer& player) { return player.name == asked->friendName; });
        });
    }));
}

static const bool answered[] = {
    Question::Yes(&Question::isDeleteFriened, RemoveFriend), Question::Yes(&Question::isUnblockPlayer, UnblockPlayer),
    Question::Yes(&Question::isBlockPlayer,
                  [](Question& question) {  // the one on show; the friends' area closes the question
                      question.StartTask(ServerFunction::Friend().FriendBlockPlayer(question.friendName));
                  })};
