// Letters, as the two mailboxes hold them: the character's own, and the account's, which any of its characters may
// take.
#pragma once
#include "engine/data/Json.h"
#include "game/items/rewards/Reward.h"

struct Mail {
    enum Type {
        Notice = 1,
        WithoutExpiry = 5,
        Lines = 6
    };                                            // 5 never ends; 1 and 6 only tell something, 6 line by line
    int mailID = 0, mailType = 0, mailState = 0;  // state 1: opened
    std::string mailTitle, mailDescription, mailEndDates;
    List<Reward> rewards;  // up to three
    bool ofAccount = false;

    static Mail Read(const JSONNode& data);
    std::string Title() const;
    std::string Text() const;      // whole, in the player's language
    std::string Summary() const;   // as much of it as a row holds
    std::string TimeLeft() const;  // none: it lasts
    std::string DeletionQuestion() const;
    bool HasOnlyText() const { return mailType == Notice || mailType == Lines; }
    int Bags() const;  // bits of those that a claim changes
};

struct Mailbox {
    List<Shared<Mail>> mails;
    bool hasMail = false;  // as far as is known; also told with the other one's letters

    static Mailbox& Of(bool ofAccount);
    void Read(const JSONNode& data);
};
