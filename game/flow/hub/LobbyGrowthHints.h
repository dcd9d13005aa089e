// What the player could make stronger now: a button that slides out a list, an entry for each way.
#pragma once
#include <set>

#include "game/core/Game.h"

class LobbyGrowthHints : public Component {
public:
    Ref<Node> growupButton, buttonIconEffect;
    Ref<Node> growupListIcon;  // its children are the entries, in the order of their numbers
    int rotateSpeed = 5;       // degrees a frame
    bool growupOpen = false;

    void CheckGrowupIcon();
    static void GrowUpActive();  // looks again, also for the badges
    void Update();               // as things are now, without the entries that were tapped
    void OnGrowupButtonClick();
    void Slide(bool opens);
    void OnGrowupChildButtonClick(int index);  // from 1

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Task GrowupAnim();
    bool isGrowupAnim = false;  // opens
    std::set<int> tapped;
    float closed = 0;  // where the list is then
    TaskHandle memuCo;
};
