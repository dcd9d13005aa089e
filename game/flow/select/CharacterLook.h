// The two places of an account, the man's and the woman's, as one row each: where the game state keeps what they are
// called and what they wear.
#pragma once
#include <array>

#include "engine/data/Json.h"
#include "game/core/Game.h"
#include "game/core/figure/Outfit.h"

struct CharacterLook {
    bool female;
    std::string &name, &shirt, &shirtEffect, &shorts, &gloves, &boots, &bootsEffect, &sword, &costumeSword, &head,
        &back;
    int &level, &hair, &face;
    const char* sex;    // in the names of basic dress: "male", "female"
    const char* atlas;  // in those of hair and faces: "Male", "Female"
    const char* bundle;
    int costume;  // its first entry of the costume parts

    static CharacterLook& Of(int place);  // 0: the man's; any other: the woman's
    void Reset();                         // a new character's dress, and no name
    Outfit AsOutfit() const;
    void ApplyToPlayer() const;      // the character in play wears it
    static void UpdateFromPlayer();  // what it is and wears there is what the selection shows

    // One request for both places. `read` gets the opened answer; nothing is called if the server refuses.
    static Task Load(std::function<void(const JSONNode& answer)> read);
    static void ReadCharacters(const JSONNode& answer);  // names, levels, hair and faces too
    static void ReadDress(const JSONNode& answer);
};
