// A reward: money, or a thing that nobody owns yet.
#pragma once
#include "game/items/slots/ItemSlot.h"
#include "game/ui/ActiveScreen.h"

struct Reward {
    enum Money { Picture = -13, FragmentBox, Scroll, Points, Gold, Diamonds, Stamina, Experience, Contribution };
    int kind = ItemSlot::Empty;  // ItemSlot::Kind or Money
    std::string name;            // names its picture, and is the key for its translation; gold and the like need none
    std::int64_t count = 1;
    int stars = 0, level = 0;
    // A piece's family, shown in place of its stars: 0 none, 1 "Raid", 2 "Mythic", 3 and 4 "Epic". For a companion: its
    // strengthening level.
    int display = 0;
    int upgrade = 0, maxUpgrades = 0;  // of a thing that is already strengthened

    // The server's answers have four numberings for kinds of rewards: one for mail, one for achievements and quests,
    // one for attendance, and one for everything else.
    enum Numbering { MailNumbers, AchievementNumbers, AttendanceNumbers, InventoryNumbers };
    static Reward Of(Numbering code, int kindCode, std::string name, std::int64_t count, int stars = 0, int level = 0);

    bool operator==(const Reward&) const = default;
    void Show(ItemSlot& cell) const;
    std::string Words() const;  // the reward's name in the player's language
};

// Shows the rewards in a window, equal ones added up, with `message` above them. It waits until an earlier such window
// is closed, and also opens if the panel that called it is gone. The task ends when the player closes the window.
TaskHandle ShowRewards(List<Reward> rewards, const char* panel = "ObtainPanel", std::string message = "");

class ObtainScreen : public ActiveScreen {
public:
    Ref<Node> window, place, list;  // each reward gets a copy of `place`
    Ref<Text> messageLabel;

    void Fill(const List<Reward>& rewards, const std::string& message);
    void OnConfirmButtonClick();
    void OnBack() override;
};
