// Hints at what the player could improve now: a button slides out a list, with an entry for each kind of hint.
#pragma once
#include <set>

#include "game/core/Game.h"

class LobbyGrowthHints : public Component {
public:
    Ref<Node> growupButton, buttonIconEffect;
    Ref<Node> growupListIcon;  // the list that slides out; each child is the entry for one kind of hint
    int rotateSpeed = 5;       // degrees per frame
    bool growupOpen = false;

    void CheckGrowupIcon();
    static void GrowUpActive();  // updates the hints and the badges
    void Update();               // shows the entries that apply now, except those that were tapped
    void OnGrowupButtonClick();
    void Slide(bool opens);
    void OnGrowupChildButtonClick(int index);  // `index`: the number of the tapped entry, from 1

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Task GrowupAnim();
    bool isGrowupAnim = false;  // the list slides open, or is open
    std::set<int> tapped;
    float closedX = 0;  // where the list is while it is closed
    TaskHandle memuCo;
};
