// Everything a character wears, by the names of its atlases. `Text` packs it for the other players in a room.
#pragma once
#include "game/core/Game.h"

struct Outfit {
    int viewID = 0, gender = 0;
    std::string weapon, shirt, shorts, gloves, boots;
    int hair = 0, face = 0;
    std::string upperCostume = "Armor1", lowerCostume = "Armor1", head, back, aura, title, shirtEffect, bootsEffect;

    static Outfit Own();              // the outfit of the character in play
    static Outfit Basic(int gender);  // what a new character wears
    // The outfit of this player, or of another one whom he has met in the village.
    static std::optional<Outfit> Of(const std::string& playerName);
    static Outfit OfOpponent(const std::string& name, int gender);  // `Basic` if he is unknown
    static void Remember(const std::string& playerName, const Outfit& worn);
    static Outfit Parse(const std::string& text);
    std::string Text() const;
    std::string Hair() const;  // the hair's atlas
    std::string Face() const;
    Sprite Portrait() const;  // drawn art if there is some, else a picture made of this face and hair
    // Returns the full portrait only for the own character's name. Portraits of other players show just their gender.
    static Sprite PortraitOf(const std::string& playerName, int gender);
    void Wear(Ref<SkeletonAnimation> skeleton) const;
};

class OwnPortrait : public Component {  // shows the own character's portrait in the image on the same node
public:
    void OnEnabled() override;
};
