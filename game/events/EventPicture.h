// Pictures of events and offers, by name. If there is no picture, a text is shown instead, whose key is that name.
#pragma once
#include "game/core/Game.h"

struct EventPicture {
    std::string bundle, name, words{};

    static EventPicture Of(const std::string& name);  // an offer's picture
    static EventPicture Banner(int event);            // an event's banner, made for this build's country
    bool HasContent() const;
    // Without a picture, the image stays as it is. `sign` then shows what is drawn from the picture's name.
    void Show(Image& image, Text& text, Image* sign = nullptr) const;
};
