// Everything that the server knows of the character who enters play: one answer in sections, read one after another,
// one a frame. Whoever owns the data reads its section:
//
//   CHARACTER_SECTION(EquippedPotions) { for (...) section[i]["..."] ... }
//
// A section that cannot be read ends the entry into play.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

class CharacterData {
public:
    using Reader = std::function<void(const JSONNode& section, const JSONNode& all)>;
    static bool Add(const char* section, Reader reader);  // several may read one

    // Asks for the character and reads it; `progress` is told how far it is. Throws what a reader threw.
    // The tutorial's road leaves out what comes into play later.
    static Task Load(std::function<void(float part)> progress, bool forTutorial = false);
    static void Read(const std::string& section, const JSONNode& all);
    // The request alone; repeated until it is answered well, as long as the caller lives. Another's may be refused.
    static Task Character_Basic_Info(std::function<void(const JSONNode& answer)> action, int randID,
                                     std::string playerName, bool isMine);

    static inline bool isComplete = false;     // the character in play has been read to the end
    static inline bool isForTutorial = false;  // it is read for the tutorial's road
    static inline std::vector<std::function<Task()>> tasksAfterInventory;  // the companions' list, in its place
};

#define CHARACTER_SECTION(name)                                            \
    static void Read##name(const JSONNode& section, const JSONNode& all);  \
    static const bool added##name = CharacterData::Add(#name, Read##name); \
    static void Read##name([[maybe_unused]] const JSONNode& section, [[maybe_unused]] const JSONNode& all)
