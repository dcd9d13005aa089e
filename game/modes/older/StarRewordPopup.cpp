#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class StarRewordPopup : public ActiveScreen {  // shows a fixed text; not used, as stars bring no rewards yet
public:
    Ref<Image> ItemImage, Ribbon;
    Ref<Text> ContentsText;
    void Show() override;
};
FIELDS(StarRewordPopup, ActiveScreen, ItemImage, Ribbon, ContentsText)

void StarRewordPopup::Show() {
    ActiveScreen::Show();
    ItemImage->sprite = Sprites::Find("currencybundle", "Gold");
    Ribbon->sprite = Sprites::Find("extrasbundle", "gold ranking");
    ContentsText->text = "'1,000 골드'를(을) 획득 하셨습니다.";
}
