// Letters, with what lies in them. Who reads and claims them asks the scripts of the mailbox.
//
//   Mails::Send(store, character, {.title = "Welcome", .text = "For the road.", .parcel = {{Clears(1), {potion, 5}}}});
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct Letter {
    std::string title, text;
    Parcel parcel;           // none: a notice
    int days = 30;           // until it is gone
    bool ofAccount = false;  // all its characters may read and claim it
    bool isRead = false;
    int id = 0;  // of one series for all mailboxes
    std::int64_t sentAt = 0;
};

struct Mails {
    static constexpr std::size_t maxRewards = 3;  // games read no more of one letter: a fuller one goes as several
    static void Send(Store& store, const Character& to, Letter letter);
    static void GiveOrSend(Deal& deal, Parcel parcel, std::string title);  // by letter what finds no room
    static std::vector<Letter> In(Store& store, const Character& owner, bool ofAccount);  // the newest first
    static void Remove(Store& store, const Character& owner, const Letter& letter);
    static void MarkRead(Store& store, const Character& owner, const Letter& letter);
};

}  // namespace sandbox
