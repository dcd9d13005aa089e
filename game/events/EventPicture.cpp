#include "game/events/EventPicture.h"

#include "engine/draw/ArtRules.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"
#include "game/core/text/Localization.h"

struct Edition {
    BuildData::LocateType where;
    const char *bundle, *ending;
};
static const Edition* LocalEdition() {
    using enum BuildData::LocateType;
    static constexpr Edition editions[] = {{Thailand, "thevent", "_th"},
                                           {Vietnam, "vtevent", "_vt"},
                                           {Vietnam2, "vtevent", "_vt"},
                                           {Taiwan, "cnevent", "_cn"}};
    auto found = std::ranges::find(editions, BuildData::Instance().locate, &Edition::where);
    return found == std::end(editions) ? nullptr : found;
}

EventPicture EventPicture::Of(const std::string& name) {
    using enum BuildData::LocateType;
    auto locate = BuildData::Instance().locate;
    return {locate == Vietnam || locate == Vietnam2 ? "vtevent" : "event", name, name};
}
EventPicture EventPicture::Banner(int event) {
    std::string name = "Event" + std::to_string(event) + "Image";
    auto edition = LocalEdition();
    if (!edition) return {"event", name, name};
    return {edition->bundle, name + edition->ending, name};
}

static std::string Words(const EventPicture& picture) {
    const std::string& key = picture.words.empty() ? picture.name : picture.words;
    // A numbered series can share one text, whose key has no number.
    std::string ofAll = key.substr(0, key.find_last_not_of("0123456789") + 1);
    for (auto& one : {key, ofAll})
        if (std::string words = Localization::Localize(one); words != one) return words;
    return "";
}
bool EventPicture::HasContent() const { return ArtRules::HasBundledSprite(bundle, name) || !Words(*this).empty(); }
void EventPicture::Show(Image& image, Text& text, Image* sign) const {
    bool isReal = ArtRules::HasBundledSprite(bundle, name);  // otherwise words and a sign stand in for the picture
    if (isReal) image.sprite = Sprites::Find(bundle, name);
    text.text = isReal ? "" : Words(*this);
    if (!sign) return;
    sign->node->Parent()->SetActive(!isReal);  // with the rays around it
    if (!isReal) sign->sprite = Sprites::Find(bundle, name);
}
