// A request that changes something. It waits its turn, and goes on when the asker is gone. A lost answer is asked for
// again with the same number ("request"), and the server repeats it: nobody pays twice.
//
//   Answer answer = co_await Ask({"Blacksmith/Fuse", "fusion", {{"itemID", id}}, .bags = renewInventory::Weapons});
//   if (!answer) co_return;  // the player knows why
//
// Balances are read by any of their names (gold, dia, gem, diamond, stamina...): who tells a gain notes the balance
// first. What else many answers carry (stats, bags, option lines) is read by its owner, wherever it comes:
//
//   ANSWER_PART(WeaponInventory) { renewInventory::WeaponSetting(all, true); }  // `part`: that alone
#pragma once
#include <climits>
#include <map>

#include "engine/data/Json.h"
#include "engine/net/Http.h"
#include "game/core/Game.h"

struct Request {
    static constexpr int anyOtherCode = INT_MIN;  // code, in `words`

    const char *script, *root;                         // literals; no root: the answer's first member
    FormFields form;                                   // after "uuid"
    int bags = 0;                                      // bits of those it changes (64: companions): fresh afterwards
    bool quiet = false;                                // without the loading window
    std::map<int, std::string> words{};                // what a code means here
    bool isCodeOptional = false;                       // an answer without a code is a yes
    List<int> failedTryCodes{};                        // codes of a try that was made and failed: read, not told
    std::function<void(const JSONNode& data)> take{};  // also when the asker is gone: never capture [&]
};
struct Answer {
    int code = INT_MIN;  // none came
    JSONNode data;       // what stands under `root`; missing, with code 0: it could not be read
    explicit operator bool() const { return code >= 1; }
};
TaskOf<Answer> Ask(Request request);  // a refusal has been told
inline std::string lastRefusal;       // "Tests/Pay was refused with code -21"
inline std::string lastAnswer;        // "Tests/Pay: {...", its first 300 letters
void CancelRequests();                // the character leaves: what still waits would be done to the next one

struct AnswerPartReaders {
    using Reader = void (*)(const JSONNode& part, const JSONNode& all);
    static bool Add(const char* name, Reader reader);
    static void Read(const JSONNode& answer);
};
#define ANSWER_PART(name)                                                      \
    static void Take##name(const JSONNode& part, const JSONNode& all);         \
    static const bool takes##name = AnswerPartReaders::Add(#name, Take##name); \
    static void Take##name([[maybe_unused]] const JSONNode& part, [[maybe_unused]] const JSONNode& all)
