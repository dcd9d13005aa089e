// Icons on the village's panel: one for each offer while it lasts, and one for the community's page.
#pragma once
#include "engine/data/Format.h"
#include "game/core/Game.h"

class LobbyOffers : public Component {
public:
    Ref<Node> levelPackageButton, packgeMall_Icon, limitedExchange_Icon, diaBenefitButton, rouletteEventButton,
        cafeButton, snsButton;
    Ref<Node> eventComingSoonDim;  // shown in place of the events' button while no event runs
    Ref<Text> packgeTimeText, limitedExchangeTimeText, m_cafeBtntext;

    void OnFirstFrame() override;
    void OnFrame() override;

    void OnLevelPackageButtonClick();
    void OnPackgeItemButtonClick() { OpenPackages(Limited); }
    void OnTicketTradeItemButtonClick() { OpenPackages(ForTickets); }
    void OnRouletteEventButtonClick();
    void OnNaverButtonClick();

private:
    Task ReloadExpiredOffers();
    enum PackageKind { Limited, ForTickets };  // the tabs of "PackgeItemPanel"
    void OpenPackages(PackageKind kind);
    void ShowOffer(Ref<Node> icon, Ref<Text> timeLabel, const char* dayWord, DateTime start, DateTime end);
};
