// Letters to players, which can contain things. Players' games read the letters and claim the things by the requests
// that mail.cpp answers.
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct Letter {
    std::string title, text;
    Parcel parcel;           // empty: the letter is only a notice
    int days = 30;           // until it is deleted
    bool ofAccount = false;  // each of the account's characters may read and claim it
    bool isRead = false;
    int id = 0;  // no two letters in the world have the same id
    std::int64_t sentAt = 0;
};

struct Mails {
    // games read no more than three rewards from one letter, so a larger parcel is sent in several letters
    static constexpr std::size_t maxRewardsPerLetter = 3;
    static void Send(Store& store, const Character& to, Letter letter);
    static void GiveOrSendByMail(Deal& deal, Parcel parcel, std::string title);  // by letter if the bag has no room
    static std::vector<Letter> In(Store& store, const Character& owner, bool ofAccount);  // the newest first
    static void Remove(Store& store, const Character& owner, const Letter& letter);
    static void MarkRead(Store& store, const Character& owner, const Letter& letter);
};

}  // namespace sandbox
