// The other player whose details are shown. While there is one, panels that otherwise show the player's own things load
// and show the other player's. These are stored apart, so the player's own stay as they are.
#pragma once
#include <optional>
#include <string>
#include <vector>

// Another player's character: the number of his account, his gender (0 male, 1 female) and his name. Rankings know only
// the name; the other two are then "-1".
struct OtherCharacter {
    std::string number, gender, name;
};

struct ViewedPlayer {
    static inline std::optional<OtherCharacter> who;  // empty: panels show the player's own things
    static inline std::vector<void (*)()> forget;  // functions that clear the data of the player who was shown before
    static void Begin(OtherCharacter other) {
        for (auto empty : forget) empty();
        otherPlayerPetName = other.number;
        otherPlayerPetGender = other.gender;
        otherPlayerName = other.name;
        who = std::move(other);
    }
    static void End() {
        who.reset();
        otherPlayerInfoClicked = otherPlayerRankingClicked = otherPlayerSetGuildMember = isLoading = false;
    }

    // The player wants to see what the other player wears, or his place in the rankings.
    static inline bool otherPlayerInfoClicked = false, otherPlayerRankingClicked = false;
    static inline bool isLoading = false;  // what he wears is still being loaded
    static inline std::string otherPlayerPetName, otherPlayerPetGender, otherPlayerName;
    static inline std::string otherPlayerRankingName, otherPlayerPower;
    static inline int otherPlayerLevel = 0, hair = 0, face = 0;
    // The other player is in the player's guild, and the player may change his rank.
    static inline bool otherPlayerSetGuildMember = false;
    static inline int otherPlayerGuildGrade = 0;
};
