// What is asked of the mailboxes' scripts.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/social/mail/Mail.h"

struct Mail_Instance : ServerArea {
    static constexpr int gone = -128;  // claimed already, or its time was over

    TaskOf<Answer> LoadMail(bool ofAccount);        // into its `Mailbox`
    TaskOf<Answer> MailReceive(Shared<Mail> mail);  // claims it; its rewards say then what came out of a scroll
    TaskOf<Answer> AllMailReceive(bool ofAccount);  // what finds no room stays; "mails" are the ids that were given
    TaskOf<Answer> DeleteMail(int mailID);
    TaskOf<Answer> OpenMail(int char_mailID, int mail_type);
};
