// Letters and the two mailboxes that hold them: the character's own, and the account's, whose letters any of its
// characters may take.
#pragma once
#include "engine/data/Json.h"
#include "game/items/rewards/Reward.h"

struct Mail {
    enum Type {
        Notice = 1,
        WithoutExpiry = 5,
        Lines = 6
    };  // WithoutExpiry never expires. Notice and Lines have no rewards; Lines shows its text as a list.
    int mailID = 0, mailType = 0, mailState = 0;  // state 1: opened
    std::string mailTitle, mailDescription, mailEndDates;
    List<Reward> rewards;  // up to three
    bool ofAccount = false;

    static Mail Read(const JSONNode& data);
    std::string Title() const;
    std::string Text() const;      // the whole text, in the player's language
    std::string Summary() const;   // the beginning of the text, as long as fits into a row
    std::string TimeLeft() const;  // "": it never expires
    std::string DeletionQuestion() const;
    bool HasOnlyText() const { return mailType == Notice || mailType == Lines; }
    int Bags() const;  // a bit for each bag that claiming the letter changes
};

struct Mailbox {
    List<Shared<Mail>> mails;
    bool hasMail = false;  // can be known before `mails` is loaded, from the other mailbox's answer

    static Mailbox& Of(bool ofAccount);
    static Mailbox& OfCharacter() { return Of(false); }
    static Mailbox& OfAccount() { return Of(true); }
    void Read(const JSONNode& data);
};
