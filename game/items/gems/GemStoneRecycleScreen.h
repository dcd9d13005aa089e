// Ten fragments, of whatever kinds, become one of another kind.
#pragma once
#include "game/items/BenchScreen.h"

class ItemViewer;

class GemStoneRecycleScreen : public BenchScreen {
public:
    List<Ref<Button>> buttonImage;  // how often at once
    Ref<Text> countText;
    Ref<Image> slideImage, startButton;
    Ref<ItemViewer> itemViewer;

    void OnCreated() override;
    void Redraw() override;
    void OnChangeMaxCountButtonClick(int index);
    void OnStartButtonClick();

private:
    void Choose(const Thing& stack);
    int Chosen() const;
    Task Recycle();
    int buttonIndex = 0;
    std::map<int, int> counts;  // by the stack's id
};
