// Products that are sold for a limited time: packages for money, and things for legendary tickets.
#pragma once
#include "game/items/ListScreen.h"

class PackgeItemScreen : public ListScreen {
public:
    enum PackageType { Limited, LegendTicket };
    Ref<Text> titleText, dateText, countDownText, ticketCountText;
    Ref<Node> tickets;

    void Init(int kind);
    void Redraw() override;
    void OnFrame() override;

protected:
    TaskOf<bool> Load(int) override;

private:
    void ShowPackages();
    void ShowTicketShop();
    void DrawTicketOffer(ListRow& row, const struct CreateRaidEquipInfo& offer);
    void ShowDetails(const struct CreateRaidEquipInfo& offer, const class ItemSlot& cell);
    void BuyWithTickets(const struct CreateRaidEquipInfo& offer);
    Task BuyForPairId(int pair, int bagToReload);
    int curType = Limited;
};
