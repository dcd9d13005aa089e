// The best thing of each kind for the panel that has just opened. Not shown if there is nothing to recommend.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

class ItemSlot;

struct Recommended {
    std::string label;  // of the row
    Thing thing;        // none: "empty"
};
// Of weapons and each sort of armour; a row where what is worn is better than all that fits stays empty.
List<Recommended> BestPieces(const std::function<bool(const Thing&)>& fits);
List<Recommended> BestCompanions(const std::function<bool(const Thing&)>& fits);  // of each type
void ShowRecommendations(List<Recommended> rows, std::function<void(const Thing&)> onChosen);

class NominationScreen : public ActiveScreen {
public:
    List<Ref<Node>> ButtonList;
    List<Ref<ItemSlot>> itemList;
    List<Ref<Text>> itemNameList, itemValueList;

    void Fill(const List<Recommended>& rows, std::function<void(const Thing&)> onChosen);
    void OnClickItemSlot(int row);

private:
    std::function<void(const Thing&)> take;
};
