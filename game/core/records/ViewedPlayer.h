// Another player who is looked at. Panels that show the own things show theirs while the flag of the subject is set.
#pragma once
#include <string>

struct ViewedPlayer {
    static inline bool otherPlayerInfoClicked = false, otherPlayerPetClicked = false, otherPlayerRankingClicked = false;
    // The pair that servers know a character by, as text, and its name.
    static inline std::string otherPlayerPetName, otherPlayerPetGender, otherPlayerName;
    static inline std::string otherPlayerRankingName, otherPlayerRankingIdNumber, otherPlayerRankingGender,
        otherPlayerPower;
    static inline int otherPlayerLevel = 0, hair = 0, face = 0;
};
