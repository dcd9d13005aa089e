// Requests that change something on the server. They run one after another, and go on even if the panel that asked has
// closed. If an answer is lost, the request is sent again with the same number ("request"), and the server repeats its
// answer: nobody pays twice.
//
//   Answer answer = co_await Ask({"Blacksmith/Fuse", "fusion", {{"itemID", id}}, .bags = renewInventory::Weapons});
//   if (!answer) co_return;  // the player knows why
//
// The balances in an answer (gold, dia, gem, diamond, stamina...) are taken over at once: code that shows a gain must
// note the balance before it asks. Other values that many answers carry (stats, bags, option lines) are read by the
// feature that owns them, whatever the request was. `part` is the value, `all` the whole answer:
//
//   ANSWER_PART(WeaponInventory) { renewInventory::WeaponSetting(all, true); }
#pragma once
#include <climits>
#include <map>

#include "engine/data/Json.h"
#include "engine/net/Http.h"
#include "game/core/Game.h"

struct Request {
    static constexpr int anyOtherErrorCode = INT_MIN;  // a key of `words`, for all codes that it does not list

    const char *script, *root;  // string literals; without a root, the answer's first member is read
    FormFields form;            // sent after "uuid"
    int bags = 0;  // a bit for each bag that the request changes (64: companions); these bags are loaded again
    // "Connecting..." doesn't come at once, but only after a second, and only over a panel that is at work. Who waits
    // for the answer elsewhere runs the request in `Connecting::CoverIfSlow`, as lists do.
    bool quiet = false;
    std::map<int, std::string> words{};  // messages for the player, by result code
    bool isResultCodeOptional = false;   // an answer without a code means success
    bool mayBeMissing = false;  // not all servers have this script: without it, the request ends at once, with no word
    bool isQuestion = false;    // asks for a price: no number in the answer is a balance
    // Codes that the caller handles itself, such as that of a failed upgrade: no message is shown, and `take` runs.
    List<int> failedAttemptCodes{};
    std::function<void(const JSONNode& data)> take{};  // also runs once the panel has closed: never capture [&]
};
struct Answer {
    int code = INT_MIN;  // INT_MIN: no answer came
    // The part under `root`. If it is missing and `code` is 0, the answer could not be read.
    JSONNode data;
    explicit operator bool() const { return code >= 1; }
};
TaskOf<Answer> Ask(Request request);    // if the request is refused, the player has read why
inline std::string lastRefusedRequest;  // such as "Tests/Pay was refused with code -21"
inline std::string lastAnswer;          // such as "Tests/Pay: {...", with the first 300 characters of the answer
void CancelRequests();  // called when the character leaves play, as open requests would change the next character

struct AnswerPartReaders {
    using Reader = void (*)(const JSONNode& part, const JSONNode& all);
    static bool Add(const char* name, Reader reader);
    static void Read(const JSONNode& answer);
};
#define ANSWER_PART(name)                                                      \
    static void Take##name(const JSONNode& part, const JSONNode& all);         \
    static const bool takes##name = AnswerPartReaders::Add(#name, Take##name); \
    static void Take##name([[maybe_unused]] const JSONNode& part, [[maybe_unused]] const JSONNode& all)
