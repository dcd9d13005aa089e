// Who or what goes along into the next stage: a tap takes it in or out.
#pragma once
#include "game/ui/ActiveScreen.h"

class ItemViewer;
struct Thing;

class WorldMapInventoryScreen : public ActiveScreen {
public:
    enum What { Companions, Potions };
    Ref<Text> headerText, hint;
    Ref<ItemViewer> viewer;

    static void Choose(What what);  // opens it

    void OnBackButtonClick();  // what was chosen stays
    void OnBack() override;

private:
    void Fill();
    void Tap(const Thing& thing);
    void TapCompanion(const Thing& thing);
    Task TapPotion(Thing thing);
    void ShowChoice();  // on the panel that asked
    What what = Companions;
    bool busy = false;
};
