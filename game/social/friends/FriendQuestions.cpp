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

// Once the server has agreed: the friend's line goes.
static void Finish(Ref<Node> line) {
    Manager().BackLoadingScreen(2);
    if (line) line->SetActive(false);
}

static void RemoveFriend(Question& question) {
    Run(ServerFunction::Friend().RemoveFriend(question.friendName,
                                              [line = question.friendSlot, name = question.friendName] {
                                                  JsonValue pair;
                                                  pair["name"] = GameInformation::FinalUsername, pair["friend"] = name;
                                                  EventClient::Game().Emit("DEL_FRIEND", pair.Text());
                                                  Finish(line);
                                              }));
}

static void UnblockPlayer(Question& question) {
    Manager().ShowLoadingScreen(2);
    Run(ServerFunction::Friend().UnBlock(
        question.friendName, [line = question.friendSlot, name = question.friendName, id = question.friendID] {
            Finish(line);
            GameInformation::blockedPlayersList.Remove(std::to_string(id));
            std::erase_if(ChatBlockList, [&](const BlockedPlayer& player) { return player.name == name; });
        }));
}

static const bool answered[] = {Question::Yes(&Question::isDeleteFriened, RemoveFriend),
                                Question::Yes(&Question::isUnblockPlayer, UnblockPlayer),
                                Question::Yes(&Question::isBlockPlayer,
                                              [](Question& question) {  // the one on show
                                                  Run(ServerFunction::Friend().FriendBlockPlayer(question.friendName));
                                              })};
