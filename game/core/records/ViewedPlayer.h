// Another player who is looked at. While there is one, panels that show the own things load and show theirs, which lie
// in records of their own.
#pragma once
#include <optional>
#include <string>
#include <vector>

struct OtherCharacter {  // as servers know it; "-1" for what they do not
    std::string number, gender, name;
};

struct ViewedPlayer {
    static inline std::optional<OtherCharacter> who;  // none: the player's own things
    static inline std::vector<void (*)()> forget;     // what is known of whoever was looked at before
    static void Begin(OtherCharacter other) {
        for (auto empty : forget) empty();
        otherPlayerPetName = other.number, otherPlayerPetGender = other.gender, otherPlayerName = other.name;
        who = std::move(other);
    }
    static void End() {
        who.reset();
        otherPlayerInfoClicked = otherPlayerRankingClicked = otherPlayerSetGuildMember = false;
    }

    // What of theirs is looked at.
    static inline bool otherPlayerInfoClicked = false, otherPlayerRankingClicked = false;
    static inline std::string otherPlayerPetName, otherPlayerPetGender, otherPlayerName;
    static inline std::string otherPlayerRankingName, otherPlayerPower;
    static inline int otherPlayerLevel = 0, hair = 0, face = 0;
    static inline bool otherPlayerSetGuildMember = false;  // of the own guild, whose officer looks
    static inline int otherPlayerGuildGrade = 0;
};
