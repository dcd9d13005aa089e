// What the raids' bosses give: a page for each boss, and a row for each box, with the ranks that earn it.
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/Raid.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/modes/raid/RaidControls.h"
#include "game/ui/Rows.h"

using namespace GameInformation;

class BossRaidRewardInfoScreen : public BenchScreen {
public:
    Ref<Rows> boxes;
    Ref<Text> headerText;
    Ref<Node> rightBtn, leftBtn;
    int index = 0;

    void OnArrowButtonClick(int value) {
        SoundManager::PlayButtonTapSFX();
        index = std::clamp(index + value, 0, Bosses().Count() - 1);
        Redraw();
        boxes->ScrollToTop();
    }
    void Redraw() override;

private:
    static List<std::string> Bosses();
};
FIELDS(BossRaidRewardInfoScreen, BenchScreen, boxes, headerText, rightBtn, leftBtn)
CALLS(BossRaidRewardInfoScreen, OnArrowButtonClick)

// The bosses of the current raids come first, then all others that have boxes.
List<std::string> BossRaidRewardInfoScreen::Bosses() {
    List<std::string> all;
    for (auto& boss : GameManager::BossRaidList)
        if (BossRewardData.contains(boss)) all.Add(boss);
    for (auto& [boss, boxes] : BossRewardData)
        if (!all.Contains(boss)) all.Add(boss);
    return all;
}

// Whether the boss has only one box, which goes to the player with the last blow.
static bool LastHitterGetsBox(const std::string& boss) {
    auto& boxes = BossRewardData[boss];
    return (boss == "Valkyrie" || boss == "Lich") &&
           std::count_if(boxes.begin(), boxes.end(), [](auto& box) { return !box.isFailed; }) == 1;
}

// Who gets a box: "Place 1", "Place 2 ~ 3", a guild's place, or places in a raid that was lost. `before` is the last
// place of the box above.
static std::string Places(const std::string& boss, const BoxRewardInfo& box, int before) {
    if (LastHitterGetsBox(boss)) return Localization::Localize("last blow");
    const int first = before + 1, last = box.boxGetRank;
    std::string places = first < last ? std::to_string(first) + " ~ " : "";
    places += std::to_string(last);
    places = boss == "Dragon" ? places + Localization::Localize("st at guild")
                              : Format(Localization::Localize("Place {0}"), places);
    return box.isFailed ? Localization::Localize("Is failed") + "\n" + places : places;
}

// The items of the grand prize are kept secret: only their black outlines are shown.
static void ShowOutlines(ListRow& row) {
    static constexpr std::pair<const char*, const char*> hidden[] = {
        {"weaponbundle", "Vulcanus_General_Sword"},
        {"malearmoritembundle", "Vulcanus_General_Male_Shirt"},
        {"malearmoritembundle", "Vulcanus_General_Male_Pants"},
        {"malearmoritembundle", "Vulcanus_General_Male_Gauntlet"},
        {"malearmoritembundle", "Vulcanus_General_Male_Shoes"}};
    for (int i = 0; i < int(std::size(hidden)); i++) {
        std::string cell = "Item" + std::to_string(i);
        row.Show(cell, true);
        row.Picture(cell + "Icon", Sprites::Find(hidden[i].first, hidden[i].second));
        row.Widget(cell + "Icon")->Get<Image>()->color = Black;
    }
}

static void ShowContents(ListRow& row, const BoxRewardInfo& box) {
    constexpr int cells = 6;
    for (int i = 0; i < std::min(box.count, cells); i++) {
        std::string cell = "Item" + std::to_string(i);
        row.Show(cell, true);
        row.Picture(cell + "Icon",
                    ControllerScreen_BossRaid::GetSpriteByRewardTypeAndName(box.itemType[i], box.itemImage[i]));
        row.Widget(cell + "Icon")->Get<Image>()->color = White;
        row.Say(cell + "Count", box.itemCountStr[i]);
        // The text has a tag that colours the letter behind the number.
        row.Widget(cell + "Count")->Get<Text>()->rich = true;
    }
}

namespace {
struct RankedBox {
    BoxRewardInfo info;
    int placesAbove;  // which get a better box
};
}  // namespace

static List<RankedBox> BoxesOf(const std::string& boss) {
    List<RankedBox> boxes;
    for (auto& box : BossRewardData[boss]) {
        const int lastPlaceAbove = boxes.empty() ? 0 : boxes.back().info.boxGetRank;
        const bool beginsAnew = box.boxGetRank <= lastPlaceAbove;  // with the boxes for a lost raid
        boxes.Add({box, beginsAnew ? 0 : lastPlaceAbove});
    }
    return boxes;
}

void BossRaidRewardInfoScreen::Redraw() {
    const List<std::string> bosses = Bosses();
    if (bosses.empty()) return;
    const std::string boss = bosses[index];
    headerText->text = Localization::Localize(boss) + " " + Localization::Localize("Box Reward");
    leftBtn->SetActive(index > 0);
    rightBtn->SetActive(index < bosses.Count() - 1);
    boxes->Show(BoxesOf(boss), [boss](ListRow& row, const RankedBox& box) {
        row.Say("Places", Places(boss, box.info, box.placesAbove));
        row.Picture("Box", Sprites::Find("materialbundle", box.info.boxName));
        const bool isGrandPrize = box.info.boxName == "Ultimate Lich Box";
        if (isGrandPrize)
            ShowOutlines(row);
        else
            ShowContents(row, box.info);
    });
}
