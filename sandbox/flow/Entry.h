// What each feature tells of a character that enters play, in a file of its own:
//
//   ENTRY_PART { call.answer["guildInfo"] = ...; }
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Belongings;

inline bool newcomerGuideEnabled = false;  // by the guide, and told stories; in the world that is played in
// Gives a new one what all begin with.
void Begin(Store& store, Character& character, bool isGuided = false);
void StartNewcomerGuide(Store& store, const Character& character, Belongings& own);
int CompletedGuideSteps(Store& store, const Character& character);  // 0 to 2: done
bool IsInGuide(Store& store, const std::string& name);              // and not to be called away

struct EntryAnswerParts {
    using Tell = void (*)(ScriptCall& call, const Character& character);
    static std::vector<Tell>& All() {
        static std::vector<Tell> all;
        return all;
    }
};

#define ENTRY_PART SANDBOX_ENTRY(__COUNTER__)
#define SANDBOX_ENTRY(id) SANDBOX_ENTRY2(id)
#define SANDBOX_ENTRY2(id)                                                                       \
    static void Tell##id(::sandbox::ScriptCall& call, const ::sandbox::Character& character);    \
    static const bool told##id = (::sandbox::EntryAnswerParts::All().push_back(Tell##id), true); \
    static void Tell##id([[maybe_unused]] ::sandbox::ScriptCall& call,                           \
                         [[maybe_unused]] const ::sandbox::Character& character)

}  // namespace sandbox
