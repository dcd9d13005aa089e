// Deleting a mail.
#include "game/core/runtime/CoroutineHandler.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using Question = DynamicYesNoConfirmationScreen;

static const bool answered = Question::Yes(&Question::isDeleteMail, [](Question& question) {
    CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Mail().DeleteMail(question.mailID));
});
