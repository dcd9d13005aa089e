// Everything a character wears, by the names of its atlases; as one text for the other players in a room.
#pragma once
#include "game/core/Game.h"

struct Outfit {
    int viewID = 0, gender = 0;
    std::string weapon, shirt, shorts, gloves, boots;
    int hair = 0, face = 0;
    std::string upperCostume = "Armor1", lowerCostume = "Armor1", head, back, aura, title, shirtEffect, bootsEffect;

    static Outfit Own();  // of the character in play
    static Outfit Parse(const std::string& text);
    std::string Text() const;
    std::string Hair() const;  // names of their atlases
    std::string Face() const;
    Sprite Portrait() const;  // a real picture, or head and shoulders as they look
    static Sprite PortraitOf(const std::string& playerName, int gender);  // of others one knows no more
    void Wear(Ref<SkeletonAnimation> skeleton) const;
};

class OwnPortrait : public Component {  // beside the picture that shows who plays
public:
    void OnEnabled() override;
};
