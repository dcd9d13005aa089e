// Packages that can be bought once a day, for money.
#pragma once
#include "game/items/ListScreen.h"

class DailyMallScreen : public ListScreen {
public:
    void OnSuccessPurchasing(std::string product);  // marks the product as sold out
    void Redraw() override;

protected:
    TaskOf<bool> Load(int) override;

private:
    Task Buy(std::string product);
};
