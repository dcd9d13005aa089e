// Deleting a mail.
#include "game/core/runtime/CoroutineHandler.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using Question = DynamicYesNoConfirmationScreen;

static Task DeleteMail(Ref<Question> question) {
    co_await CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Mail().DeleteMail(question->mailID));
    question->OnBack();
}

static const bool answered =
    Question::Yes(&Question::isDeleteMail, [](Question& question) { question.StartTask(DeleteMail(&question)); });
