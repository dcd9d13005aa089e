// Requests to the server's mail scripts.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/social/mail/Mail.h"

struct Mail_Instance : ServerRequestArea {
    static constexpr int gone = -128;  // claimed already, or expired

    TaskOf<Answer> LoadMail(bool ofAccount);  // loads the letters into their `Mailbox`
    // Claims the letter. Its rewards then name the companion that a scroll has summoned.
    TaskOf<Answer> MailReceive(Shared<Mail> mail);
    // Claims all letters. Those that find no room in the bag stay.
    TaskOf<Answer> AllMailReceive(bool ofAccount);
    TaskOf<Answer> DeleteMail(int mailID);
    TaskOf<Answer> OpenMail(int char_mailID, int mail_type);
};
