// Features add their part to the answer with which a character enters play, each in a file of its own:
//
//   ENTRY_PART { call.answer["guildInfo"] = ...; }
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Belongings;

// whether newcomers get the guide and the stories; the server program sets it
inline bool newcomerGuideEnabled = false;
// Gives a new character its first money, stamina and things.
void Begin(Store& store, Character& character, bool isGuided = false);
void StartNewcomerGuide(Store& store, const Character& character, Belongings& own);
int CompletedGuideSteps(Store& store, const Character& character);   // 0 to 2, where 2 means all
bool IsPlayingNewcomerGuide(Store& store, const std::string& name);  // if so, invitations must not interrupt it

struct EntryAnswerParts {
    using Tell = void (*)(ScriptCall& call, const Character& character);
    static std::vector<Tell>& All() {
        static std::vector<Tell> all;
        return all;
    }
};

#define ENTRY_PART SANDBOX_ENTRY(__COUNTER__)
#define SANDBOX_ENTRY(id) SANDBOX_ENTRY2(id)
#define SANDBOX_ENTRY2(id)                                                                    \
    static void Tell##id(::sandbox::ScriptCall& call, const ::sandbox::Character& character); \
    static const bool told##id = [] {                                                         \
        ::sandbox::EntryAnswerParts::All().push_back(Tell##id);                               \
        return true;                                                                          \
    }();                                                                                      \
    static void Tell##id([[maybe_unused]] ::sandbox::ScriptCall& call,                        \
                         [[maybe_unused]] const ::sandbox::Character& character)

}  // namespace sandbox
