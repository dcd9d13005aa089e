#include "game/items/reforge/BlacksmithTranscendenceScreen.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/results/Result.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithTranscendenceScreen, GreatWork, optionTexts, stoneMarks)
CALLS(BlacksmithTranscendenceScreen, ChooseStone, OpenBuyPopUp)

// `sage`: the number of the sage stone, which the shop sells
constexpr int firstTier = 75, transcendence = 3, types = 2, sage = 1;

bool* BlacksmithTranscendenceScreen::Guide() const { return &GameInformation::IsItemTranscendenceDone; }

const char* BlacksmithTranscendenceScreen::WhyCannotTranscend(const EquipmentItem& piece) {
    if (piece.itemLevel < firstTier || piece.displayType) return "This equipment cannot be Transcendence.";
    if (piece.itemUpgradeLevel >= piece.itemMaxUpgradeLevel)
        return "This is equipment that can not more Transcendence.";
    return piece.currentExp >= piece.requiredExp ? nullptr : "This equipment has not been Reforge.";
}

static int TierOf(const EquipmentItem& piece) { return std::max(0, (piece.itemLevel - 70) / 5); }
GreatWork::Stone BlacksmithTranscendenceScreen::RequiredStoneFor(const EquipmentItem& piece, int type) {
    int step = 10 * TierOf(piece) + piece.itemUpgradeLevel;  // as the table of stones counts them
    return SmeltingStone(transcendence, step, type);
}

static std::int64_t PriceOf(const EquipmentItem& piece) {
    constexpr double goldByTier[] = {0,        25686.92, 46236.46, 83225.62, 149806.12,
                                     762580.4, 1906451,  4766128,  11915319, 29788298};
    if (GameInformation::Tutorialing) return 0;
    int tier = std::min(TierOf(piece), int(std::size(goldByTier)) - 1);
    int nextStar = piece.itemUpgradeLevel + 1;
    return PriceWithSmithSkill(std::llrint(goldByTier[tier] * (piece.itemLevel + nextStar)));
}

static void AddStar(Thing& thing) {
    constexpr double gains[] = {1.03, 1.03, 1.04, 1.04, 1.04, 1.05, 1.05};  // of the first star, of the second...
    auto piece = thing.Piece();
    double gain = gains[std::clamp(piece->itemUpgradeLevel, 0, int(std::size(gains)) - 1)];
    piece->itemUpgradeLevel++;
    piece->currentExp = 0;
    if (auto& weapon = thing.weaponItemData) {
        weapon->attackMinValue *= gain;
        weapon->attackMaxValue *= gain;
    } else
        thing.armorItemData->defValue *= gain;
}

List<GreatWork::Stone> BlacksmithTranscendenceScreen::StonesFor(const EquipmentItem& piece) const {
    List<Stone> stones;
    for (int type = 0; type < types; type++) {
        Stone stone = RequiredStoneFor(piece, type);
        stone.made = type != sage;
        stone.isOther = type != materialType;
        stones.Add(stone);
    }
    return stones;
}

GreatWork::WorkPreview BlacksmithTranscendenceScreen::PreviewWork(const Thing& main) const {
    auto piece = main.Piece();
    double percent = materialType == sage ? 70 : 40;
    WorkPreview plan{.result = main.Copy(), .needs = StonesFor(*piece), .percent = percent, .gold = PriceOf(*piece)};
    AddStar(plan.result);
    const Stone& stone = plan.needs[materialType];
    bool hasStone = stone.count && !stone.MissingCount();
    if (!hasStone) plan.lacks = materialType == sage ? "Not enough material" : "Breakthrough Stone is not enough.";
    return plan;
}

void BlacksmithTranscendenceScreen::Buy(const Thing& main) {
    Stone stone = RequiredStoneFor(*main.Piece(), sage);
    constexpr int firstPage = 0;
    OfferMaterials({{.title = stone.name, .needs = {{stone.kind, stone.MissingCount()}}}}, firstPage,
                   [self = Ref<BlacksmithTranscendenceScreen>(this)](int) {
                       if (self) self->materialType = sage;
                   });
}

void BlacksmithTranscendenceScreen::ChooseStone(int type) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    materialType = type;
    UIScreenManager::Redraw();
}

void BlacksmithTranscendenceScreen::Redraw() {
    GreatWork::Redraw();
    Thing main = Main();
    for (int i = 0; i < types; i++) {
        needSlots[i]->SetClickEvent([this, i] { ChooseStone(i); });
        stoneMarks[i]->SetActive(main && materialType == i);
    }
    std::string free = "<color=#B3C0C2FF>" + Localization::Localize("Empty Slot") + "</color>";
    for (int i = 0; i < optionTexts.Count(); i++) optionTexts[i]->text = i < options.Count() ? options[i] : free;
    optionTexts[0]->node->Parent()->SetActive(bool(main));
}

List<ItemViewer::Block> BlacksmithTranscendenceScreen::Blocks() const {
    auto blocks = GreatWork::Blocks();
    blocks[0].fits = [this](const Thing& worn) { return IsListed(*worn.Piece()); };
    return blocks;
}

// --- Options. The third and the sixth star each open an option. If the piece already has these two, all its options
// grow instead.

static int EquipmentPlaceOf(const Thing& piece) {
    return piece.weaponItemData ? 1 : 1 + int(piece.armorItemData->itemType);
}

static bool NextStarChangesOptions(const EquipmentItem& piece) {
    return piece.itemUpgradeLevel == 2 || piece.itemUpgradeLevel == 5;  // the third and the sixth star do
}

static bool NextStarOpensOption(const Thing& piece) {
    constexpr int slotsForStars = 2;  // the first slots; stones open the others
    auto tierOption = TierOptionDataHandler::Instance().GetOption(EquipmentPlaceOf(piece), piece.Id());
    auto cameWithStar = [](const TierOption::Line& line) { return line.index <= slotsForStars; };
    return !tierOption || std::ranges::count_if(tierOption->lines, cameWithStar) < slotsForStars;
}

constexpr const char *opened = "<color=#9BE08AFF>", *grown = "<color=#FFD66BFF>";

static std::string Option(int level, double value) {
    return Localization::Level(level) + Format(" {0}{1:0.##}%", value < 0 ? "" : "+", value * 100);
}

List<std::string> BlacksmithTranscendenceScreen::Options(const Thing& piece) {
    List<std::string> texts;
    if (auto tierOption = TierOptionDataHandler::Instance().GetOption(EquipmentPlaceOf(piece), piece.Id()))
        for (auto& line : tierOption->lines)
            texts.Add(Localization::Localize(line.optionName) + "  " + Option(line.level, line.value));
    return texts;
}

// The piece's strength, and a line for each option. Options that have changed get the color.
std::string BlacksmithTranscendenceScreen::OutcomeText(const Thing& piece, const char* color) const {
    constexpr bool withGems = true;
    std::string text = UpgradeSlot::Strength(piece, withGems);
    for (auto& line : Options(piece)) {
        bool isMarked = *color && !options.Contains(line);
        text += "\n" + (isMarked ? color + line + "</color>" : line);
    }
    return text;
}

void BlacksmithTranscendenceScreen::Chosen(const Thing& main) {
    materialType = sage;
    options = Options(main);
    if (!NextStarChangesOptions(*main.Piece())) return;
    if (NextStarOpensOption(main))
        options.Add(opened + Localization::Localize("New") + "  ?</color>");
    else
        StartTask(Preview(main));
}
Task BlacksmithTranscendenceScreen::Preview(Thing main) {
    Answer answer =
        co_await Connecting::CoverIfSlow(ServerFunction::BlackSmith().PreviewTranscendence(main.Kind(), main.Id()));
    if (!answer || !(main == Main())) co_return;
    JSONNode next = answer.data["Option"];
    for (int i = 0; i < std::min(next.Count(), options.Count()); i++) {
        std::string after = Option(next[i]["Option_Next_Level"].AsInt(), next[i]["Option_Next_Amount"].AsDouble());
        if (!options[i].ends_with(after)) options[i] += std::string("  ") + grown + after + "</color>";
    }
    UIScreenManager::Redraw();
}

void BlacksmithTranscendenceScreen::OfferStonesAfterResult() {
    auto result = UIScreenManager::Instance()->Open<ResultScreen>("TranscendenceResultPanel");
    if (!result) return;
    result->closeAction = [self = Ref<BlacksmithTranscendenceScreen>(this)] {
        Thing again = self ? self->Main() : Thing();
        if (again && RequiredStoneFor(*again.Piece(), sage).MissingCount()) self->Buy(again);
    };
}

Task BlacksmithTranscendenceScreen::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    const char* colorOfChanges = "";
    if (NextStarChangesOptions(*main.Piece())) colorOfChanges = NextStarOpensOption(main) ? opened : grown;
    Answer answer = co_await ServerFunction::BlackSmith().Transcendence(kind, id, materialType);
    if (!answer && answer.code != BlackSmith_Instance::transcendenceFailedCode) co_return;

    bool success = bool(answer), isFirst = !GameInformation::IsItemTranscendenceDone;
    Thing after = Thing::Find(before.Kind(), before.Id());
    Result shown{.success = success, .before = before, .after = after, .pointsAtNextWork = isFirst};
    if (success) {
        ClearMainThing();  // before the next star, the piece must be reforged again
        NoteFirstSuccess();
        shown.next = ThingWork::PanelsForNextWork(after);
    }
    if (after) shown.afterText = OutcomeText(after, success ? colorOfChanges : "");
    co_await ShowResult("TranscendenceResultPanel", std::move(shown));
    if (!success) OfferStonesAfterResult();
}
