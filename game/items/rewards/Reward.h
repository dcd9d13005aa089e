// What is given for something: money or a thing that nobody owns yet. Lists of rewards are `List<Reward>`.
#pragma once
#include "game/items/slots/ItemSlot.h"
#include "game/ui/ActiveScreen.h"

struct Reward {
    enum Money { Picture = -13, FragmentBox, Scroll, Points, Gold, Diamonds, Stamina, Experience, Contribution };
    int kind = ItemSlot::Empty;  // ItemSlot::Kind, or one of these
    std::string name;            // its key and its picture; money has its own
    std::int64_t count = 1;
    int stars = 0, level = 0;
    int display = 0;                   // of a piece: 1 "Raid", 2 "Mythic", without stars
    int upgrade = 0, maxUpgrades = 0;  // of one that somebody owned

    // Four ways in which answers number kinds: letters, achievements and quests, attendance, everything else.
    enum Numbering { MailNumbers, AchievementNumbers, AttendanceNumbers, InventoryNumbers };
    static Reward Of(Numbering code, int kindCode, std::string name, std::int64_t count, int stars = 0, int level = 0);

    bool operator==(const Reward&) const = default;
    void Show(ItemSlot& cell) const;
    std::string Words() const;  // its name in the player's language
};

// Adds up what is alike, and waits for the one before. It shows them also when the asker is gone; waiting for it ends
// when the player has closed it. `words` stand over them.
TaskHandle ShowRewards(List<Reward> rewards, const char* panel = "ObtainPanel", std::string message = "");

class ObtainScreen : public ActiveScreen {
public:
    Ref<Node> window, place, list;  // `place` is copied for each reward
    Ref<Text> messageLabel;

    void Fill(const List<Reward>& rewards, const std::string& message);
    void OnConfirmButtonClick();
    void OnBack() override;
};
