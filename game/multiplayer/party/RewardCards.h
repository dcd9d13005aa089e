// The cards among which the members of a party choose after a mission: one each, who taps first gets it.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

class DropSystemScreen;

class RewardCards : public Component {
public:
    static RewardCards& On(DropSystemScreen& results);
    static Ref<RewardCards> Open() { return open; }

    void Show(const JSONNode& itemList);
    void SelectCard(int place, const std::string& owner);
    void OnCardClick(int place);
    void OnCreated() override { open = this; }

private:
    static inline Ref<RewardCards> open;
};
