// Pictures of events and offers, by name. Where there is none, the text with that name as its key is written instead.
#pragma once
#include "game/core/Game.h"

struct EventPicture {
    std::string bundle, name, words{};

    static EventPicture Of(const std::string& name);  // an offer's picture
    static EventPicture Banner(int event);            // an event's banner, in the edition's language
    bool HasContent() const;
    void Show(Image& image, Text& text) const;  // with neither picture nor text, the image stays as it is
};
