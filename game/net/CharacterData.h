// Loads all that the server knows of the character who enters play: one answer in sections, of which one is read in
// each frame. The feature that owns the data reads its section:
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
    static bool Add(const char* section, Reader reader);  // a section can have several readers

    // Asks for the character and reads all sections; `progress` gets the part that is done. Throws what a reader threw.
    // For the tutorial, sections that are not needed yet are left out.
    static Task Load(std::function<void(float part)> progress, bool forTutorial = false);
    static void Read(const std::string& section, const JSONNode& all);
    // Sends only the request, and repeats it until it succeeds or its caller ends. For another player's character (not
    // `isMine`), a refusal also ends it.
    static Task Character_Basic_Info(std::function<void(const JSONNode& answer)> action, int randID,
                                     std::string playerName, bool isMine);

    static inline bool isComplete = false;  // all data of the character in play were read
    // The sections that the tutorial does not need were left out.
    static inline bool wasLoadedForTutorial = false;
    // Tasks that run after the section "getCharacterUpgrade" was read, such as the one that loads the companions.
    static inline std::vector<std::function<Task()>> tasksAfterInventoryLoad;
};

#define CHARACTER_SECTION(name)                                            \
    static void Read##name(const JSONNode& section, const JSONNode& all);  \
    static const bool added##name = CharacterData::Add(#name, Read##name); \
    static void Read##name([[maybe_unused]] const JSONNode& section, [[maybe_unused]] const JSONNode& all)
