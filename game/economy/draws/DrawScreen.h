// What a draw gave, on cards that lie face down until the player turns them, one by one or all at once.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/items/rewards/Reward.h"

class ItemMallItemCard;

// Shown also when the asker is gone; waiting for it ends when the player has seen them all and closed it.
TaskHandle ShowDraw(List<Reward> results);

class DrawScreen : public ActiveScreen {
public:
    Ref<Node> light, cards, card;  // `card` is copied for each result
    Ref<Button> okButton;
    Ref<Text> okButtonText;

    Task Play(List<Reward> results);
    void OnClickOkButton();
    void OnBack() override;  // turns all first
    void OnDestroyed() override;

private:
    void Turn(Ref<ItemMallItemCard> one, bool sound);
    Task ChangeToOkButton();
    List<Ref<ItemMallItemCard>> all;
    int opened = 0;
    bool isDone = false;
    SoundClip music;  // that played before
};
