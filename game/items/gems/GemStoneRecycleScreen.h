// Exchanges ten gem fragments, of any kinds, for one of another kind.
#pragma once
#include "game/items/BenchScreen.h"

class ItemViewer;

class GemStoneRecycleScreen : public BenchScreen {
public:
    List<Ref<Button>> buttonImage;  // exchange for 1, 10 or 50 new fragments at once
    Ref<Text> countText;
    Ref<Image> slideImage, startButton;
    Ref<ItemViewer> itemViewer;

    void OnCreated() override;
    void Redraw() override;
    void OnChangeMaxCountButtonClick(int index);
    void OnStartButtonClick();

private:
    void Choose(const Thing& stack);
    void AskHowMany(const Thing& stack, int most);
    int Chosen() const;
    Task Recycle();
    int buttonIndex = 0;
    std::map<int, int> counts;  // how many are chosen, by the stack's id
};
