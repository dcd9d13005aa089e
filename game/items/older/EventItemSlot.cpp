// A cell with the name of what lies in it.
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/items/slots/ItemSlot.h"

class EventItemSlot : public ItemSlot {
public:
    Ref<Node> frontImage;
    Ref<Text> itemNameText, outOfSlotText;

    void SetItemNameText(std::string_view name);
    void Show(const Thing& thing) override;  // also writes the thing's name
};
FIELDS(EventItemSlot, ItemSlot, frontImage, itemNameText, outOfSlotText)

void EventItemSlot::SetItemNameText(std::string_view name) {
    if (itemNameText) itemNameText->text = Localization::Localize(name);
}
void EventItemSlot::Show(const Thing& shown) {
    if (frontImage) frontImage->SetActive(false);
    if (outOfSlotText) outOfSlotText->text.clear();
    ItemSlot::Show(shown);
    SetItemNameText(thing.Name());
}
