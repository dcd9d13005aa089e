// Requests to the server's mail scripts.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/social/mail/Mail.h"

struct Mail_Instance : ServerRequestArea {
    static constexpr int gone = -128;  // claimed already, or expired

    TaskOf<Answer> LoadMail(bool ofAccount);  // into its `Mailbox`
    // Claims it. Its rewards then name the companion that a scroll has summoned.
    TaskOf<Answer> MailReceive(Shared<Mail> mail);
    // What finds no room stays. "mails" of the answer are the ids of the claimed letters.
    TaskOf<Answer> AllMailReceive(bool ofAccount);
    TaskOf<Answer> DeleteMail(int mailID);
    TaskOf<Answer> OpenMail(int char_mailID, int mail_type);
};
