// The other player whose details are shown. While there is one, panels for the player's own things load and show the
// other player's, which are kept in records of their own.
#pragma once
#include <optional>
#include <string>
#include <vector>

struct OtherCharacter {  // another player, as the server knows him; "-1": unknown
    std::string number, gender, name;
};

struct ViewedPlayer {
    static inline std::optional<OtherCharacter> who;  // none: panels show the player's own things
    static inline std::vector<void (*)()> forget;     // functions that clear what was loaded of the player shown before
    static void Begin(OtherCharacter other) {
        for (auto empty : forget) empty();
        otherPlayerPetName = other.number, otherPlayerPetGender = other.gender, otherPlayerName = other.name;
        who = std::move(other);
    }
    static void End() {
        who.reset();
        otherPlayerInfoClicked = otherPlayerRankingClicked = otherPlayerSetGuildMember = false;
    }

    // Which of the other player's details are shown.
    static inline bool otherPlayerInfoClicked = false, otherPlayerRankingClicked = false;
    static inline std::string otherPlayerPetName, otherPlayerPetGender, otherPlayerName;
    static inline std::string otherPlayerRankingName, otherPlayerPower;
    static inline int otherPlayerLevel = 0, hair = 0, face = 0;
    // The other player is in the player's guild, and the player may change his rank.
    static inline bool otherPlayerSetGuildMember = false;
    static inline int otherPlayerGuildGrade = 0;
};
