// Pictures of events and offers, by name. If there is no picture, a text is shown instead, whose key is that name.
#pragma once
#include "game/core/Game.h"

struct EventPicture {
    std::string bundle, name, words{};

    static EventPicture Of(const std::string& name);  // an offer's picture
    static EventPicture Banner(int event);            // an event's banner, made for this build's country
    bool HasContent() const;
    void Show(Image& image, Text& text) const;  // if there is neither picture nor text, the image stays as it is
};
