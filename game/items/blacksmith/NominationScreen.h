// Recommends the best thing of each kind for the panel that has just opened. Does not open if there is nothing to
// recommend.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

class ItemSlot;

struct Recommended {
    std::string label;  // the row's text
    Thing thing;        // an empty Thing: the row says "empty"
};
// The best weapon and the best armour for each place, among the things that `fits` accepts. A row stays empty if the
// worn piece is better.
List<Recommended> BestPieces(const std::function<bool(const Thing&)>& fits);
List<Recommended> BestCompanions(const std::function<bool(const Thing&)>& fits);  // the best of each type
void ShowRecommendations(List<Recommended> rows, std::function<void(const Thing&)> onChosen);

class NominationScreen : public ActiveScreen {
public:
    List<Ref<Node>> ButtonList;
    List<Ref<ItemSlot>> itemList;
    List<Ref<Text>> itemNameList, itemValueList, levels;

    void Fill(const List<Recommended>& rows, std::function<void(const Thing&)> onChosen);
    void OnClickItemSlot(int row);

private:
    std::function<void(const Thing&)> take;
};
