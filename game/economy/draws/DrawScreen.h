// Shows the prizes of a draw on cards that lie face down until the player turns them, one by one or all at once.
// Followers appear on reels instead, which spin and stop at the prize.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/items/rewards/Reward.h"

class ItemMallItemCard;

// Shows the prizes, even if the panel where the player paid has closed. The task ends once the player closes them.
TaskHandle ShowDrawResults(List<Reward> results);

class LotterySlotCard : public Component {  // a reel that stops at the drawn follower
public:
    Ref<Node> strip, pattern, scrollItemFrame, effect;  // `pattern` is copied for each picture on the strip
    Ref<Image> itemBackgroundImage;
    Ref<ItemSlot> result;
    Ref<Text> nameText;
    float slotHeight = 130;

    Task Spin(List<std::string> names, Reward drawn, float start);  // `start`: the picture in its window at first

private:
    TaskOf<float> Brake(float start, int count);
    Task ShowResult(const Reward& drawn);
    void AddPictures(const List<std::string>& names, const Reward& drawn);
    void ScrollTo(float picture, int count);  // `picture`: how many pictures have passed
};

class DrawScreen : public ActiveScreen {
public:
    Ref<Node> light, cards, card, reels, reel;  // `card` and `reel` are copied for each result
    Ref<SkeletonAnimation> midAngel;
    Ref<Node> waitingButton;  // stands in the place of `okButton` until all reels have stopped
    Ref<Button> okButton;
    Ref<Text> okButtonText;

    Task Play(List<Reward> results);
    void OnClickOkButton();
    void OnBack() override;  // does nothing until all cards are turned
    void OnDestroyed() override;

private:
    void DealCards(const List<Reward>& results);
    void Endinganimation();
    void StartReels(const List<Reward>& results);
    Task RunReel(Ref<LotterySlotCard> slotCard, List<std::string> names, Reward drawn, float start);
    void Turn(Ref<ItemMallItemCard> itemCard, bool playsSound);
    void CountOpened();
    Task ChangeToOkButton();
    List<Ref<ItemMallItemCard>> all;
    int count = 0, opened = 0;  // how many cards or reels there are, and how many of them show their prize
    bool isDone = false;
    SoundClip music;  // the music that played before the draw, and plays again after it
};
