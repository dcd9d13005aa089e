// Shows the guide's rewards as cards, one after the other. The player can confirm once all of them are there.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/items/rewards/Reward.h"

class TutorialRewardScreen : public ObtainScreen {
public:
    Ref<Button> Confirm;
    void OnCreated() override { Confirm->interactable = false; }
    void OnFirstFrame() override { StartTask(Reveal()); }
    void OnBack() override {
        if (Confirm->interactable) ObtainScreen::OnBack();
    }

private:
    Task Reveal();
};
FIELDS(TutorialRewardScreen, ObtainScreen, Confirm)

// A large sum has no room on the card's picture, so it stands in front of the name: "300,000 Gold".
static void WriteSumWithName(Node& card) {
    constexpr std::size_t large = 4;  // digits
    std::string& sum = card.GetInChildren<ItemSlot>(true)->itemCountText->text;
    if (sum.size() < large || sum.find_first_not_of("0123456789") != sum.npos) return;
    std::string& name = card.Find("Name")->Get<Text>()->text;
    name = Format("{0:n0} ", std::stoll(sum)) + name;
    sum.clear();
}

Task TutorialRewardScreen::Reveal() {
    constexpr double secondsBeforeFirst = .2, secondsBetween = .5;
    constexpr const char* motion = "CardFX";
    SoundManager::PlaySFX(AudioNames::GUIDE_REWARD);
    for (int i = 0; i < list->ChildCount(); i++) {
        WriteSumWithName(*list->Child(i));
        list->Child(i)->SetLocalScale({});
    }
    for (int i = 0; i < list->ChildCount(); i++) {
        co_await Seconds(i == 0 ? secondsBeforeFirst : secondsBetween);
        auto card = list->Child(i)->GetOrAdd<ClipPlayer>();
        card->AddClip(motion, Clips::Find(motion));
        card->Play(motion);
        SoundManager::PlaySFX(AudioNames::CARD_IS_DEALT);
        const bool isLast = i + 1 == list->ChildCount();
        if (isLast) co_await Until([card] { return !card->IsPlaying(); });
    }
    Confirm->interactable = true;
}
