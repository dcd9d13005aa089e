// Name, level and clothes of the account's two characters, the man (place 0) and the woman (place 1). The references
// lead to the game state's own variables.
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
    const char* sex;    // begins the names of basic clothes: "male", "female"
    const char* atlas;  // part of the names of hair and faces: "Male", "Female"
    const char* bundle;
    int upperCostume;  // the index in SkinMerge::CostumCharacterSelect; the lower part of the costume follows it

    static CharacterLook& Of(int gender);  // 0: the man's; any other: the woman's
    void Reset();                          // a new character's dress, and no name
    Outfit AsOutfit() const;
    void ApplyToPlayer() const;      // gives this look to the character in play
    static void UpdateFromPlayer();  // copies level, stats and clothes of the character in play to the selection

    // Asks the server for both characters. `read` gets the answer; it is not called if the server refuses.
    static Task Load(std::function<void(const JSONNode& answer)> read);
    static void ReadCharacters(const JSONNode& answer);  // reads names, levels, hair, faces and clothes
    static void ReadClothes(const JSONNode& answer);
};
