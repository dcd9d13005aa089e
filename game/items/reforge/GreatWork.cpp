#include "game/items/reforge/GreatWork.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/ScrollView.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Items.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/results/Result.h"
#include "game/net/ServerFunction.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GreatWork, ThingBench, mainSlot, resultSlot, itemViewer, hint, chanceText, goldText, Arrow, Choice, needSlots,
       jumps, startButton, buyButton, tutorialPanel)
CALLS(GreatWork, OnStartButtonClick, OnBuyClick, OnAboutClick, SetBackground, OnClickMainNaviButton)

int GreatWork::Stone::MissingCount() const {
    return std::max(0, count - InventoryDataHandler::Instance().OwnedMaterialCount(kind));
}
bool GreatWork::Stone::IsForSale() const { return !made && !isOther && Need{kind}.ShopProductId(); }
bool GreatWork::Stone::IsMissing() const { return MissingCount() && ((made && !isOther) || IsForSale()); }
bool GreatWork::WorkPreview::IsMissingSomething() const {
    return std::any_of(needs.begin(), needs.end(), [](auto& stone) { return stone.IsMissing(); });
}
bool GreatWork::WorkPreview::LacksGold() const { return gold > GameInformation::PlayerGold(); }
bool GreatWork::WorkPreview::LacksDiamonds() const { return diamonds > GameInformation::PlayerGem(); }

// --- Drawing

void GreatWork::OnFirstFrame() {
    mainSlot->SetClickEvent([this] {
        SoundManager::PlayButtonTapSFX();
        OnMainClick();
    });
    itemViewer->onTap = [this](const Thing& thing) {
        SoundManager::PlayButtonTapSFX();
        Take(thing);
    };
    itemViewer->dimTypeOf = [this](const Thing& thing) { return CoverFor(thing); };
    auto title = itemViewer->titlePattern->Get<Text>();
    // The title is larger above a list that has only one.
    title->minSize = title->size;
    title->maxSize = 30;
    ThingBench::OnFirstFrame();
}

ItemSlotForDim::DimType GreatWork::CoverFor(const Thing& thing) const {
    using enum ItemSlotForDim::DimType;
    if (BagItemMarkFor(thing) != BagItemMark::None) return SELECT;
    bool isRefused = thing.Piece() && !IsListed(*thing.Piece());
    return isRefused ? NOTEXT : NONE;
}

List<ItemViewer::Block> GreatWork::Blocks() const {
    auto& bags = InventoryDataHandler::Instance();
    List<Thing> worn;  // all worn pieces, also those that do not fit
    for (auto& place : equipmentPlaces) {
        Thing thing = place.Worn();
        if (thing && (place.kind == ItemSlot::Weapon || place.kind == ItemSlot::Armor)) worn.Add(thing);
    }
    auto fits = [this](const Thing& thing) { return !thing.IsWorn() && IsListed(*thing.Piece()); };
    auto isBefore = [](const Thing& one, const Thing& other) {
        auto key = [](const Thing& thing) {
            auto piece = thing.Piece();
            return std::tuple(piece->itemLevel, piece->itemGrade, piece->itemUpgradeLevel);
        };
        return key(one) > key(other);
    };
    return {{"Equipped", worn},
            {"Weapons", bags.Things(ItemSlot::Weapon), fits, isBefore},
            {"Armor", bags.Things(ItemSlot::Armor), fits, isBefore}};
}

static std::string NameAndResultName(const Thing& main, const Thing& result) {
    std::string name = Localization::LocalizeItemName(main.Name());
    bool isAnother = !result.Name().empty() && result.Name() != main.Name();
    return isAnother ? name + "  >  " + Localization::LocalizeItemName(result.Name()) : name;
}

void GreatWork::Redraw() {
    Thing main = Main();
    if (!main) ClearMainThing();  // the piece may no longer exist
    WorkPreview plan = main ? PreviewWork(main) : WorkPreview();
    DrawPieces(main, plan.result);
    chanceText->text = plan.percent ? Format("{0:0.##}%", plan.percent) : "";
    DrawPrice(plan);
    DrawNeeds(plan);
    bool canStart = main && plan.lacks.empty() && !plan.LacksGold() && !plan.LacksDiamonds();
    constexpr Color ready{1, 1, 1, 1}, notYet{.55f, .6f, .62f, 1};
    startButton->node->Get<Image>()->color = canStart ? ready : notYet;
    DrawList();
    PointAtNextButton(plan);
}

void GreatWork::DrawPieces(const Thing& main, const Thing& result) {
    constexpr bool withGems = true;  // as on the result panel
    mainSlot->Show(main);
    resultSlot->Show(result);
    for (auto& slot : {mainSlot, resultSlot}) slot->strengthText->text = UpgradeSlot::Strength(slot->thing, withGems);
    resultSlot->SetActive(ShowsResultPreview());
    Arrow->SetActive(ShowsResultPreview());
    hint->text = main ? NameAndResultName(main, result) : Localization::Localize(Hint());
}

void GreatWork::DrawPrice(const WorkPreview& plan) {
    std::int64_t price = plan.gold ? plan.gold : plan.diamonds;  // no work costs both
    const char* currency = plan.gold ? "Gold" : "Diamond";
    goldText->node->SetActive(price);
    goldText->text = price ? Format("{0:n0} {1}", price, Localization::Localize(currency)) : "";
    goldText->color = plan.LacksGold() || plan.LacksDiamonds() ? CustomColor::red : White;
}

void GreatWork::DrawNeeds(const WorkPreview& plan) {
    for (int i = 0; i < needSlots.Count(); i++) {
        bool isUsed = i < plan.needs.Count();
        needSlots[i]->node->SetActive(isUsed);
        if (isUsed) needSlots[i]->Need(plan.needs[i].kind, plan.needs[i].name, plan.needs[i].count);
    }
    if (buyButton) buyButton->node->SetActive(plan.IsMissingSomething());
}

void GreatWork::DrawList() {
    auto isInReach = [this](auto& block) {
        return std::ranges::any_of(block.things, [this](auto& thing) {
            return itemViewer->dimTypeOf(thing) != ItemSlotForDim::DimType::NOTEXT;
        });
    };
    auto shown = Blocks();
    std::stable_partition(shown.begin(), shown.end(), isInReach);
    itemViewer->Show(std::move(shown));
    FitList();
    markedAt = -1;  // `OnLateFrame` marks a button anew
    auto& blocks = itemViewer->Shown();
    auto isFilled = [](auto& block) { return !block.things.empty(); };
    bool hasSeveral = itemViewer->CanScroll() && std::ranges::count_if(blocks, isFilled) > 1;
    for (int i = 0; i < jumps.Count(); i++) {
        jumps[i]->node->Parent()->SetActive(hasSeveral && i < blocks.Count() && isFilled(blocks[i]));
        if (i < blocks.Count()) jumps[i]->text = Localization::Localize(blocks[i].title);
    }
}

constexpr float gap = 8;  // between the list's rows and columns

static int RowCount(const ItemViewer& list, const ItemViewer::Block& block) {
    int columns = std::max(1, int((list.node->Size().x + gap) / (list.cellPattern->Size().x + gap)));
    return (block.things.Count() + columns - 1) / columns;
}

// Gives the titles and cells that the list already shows the sizes of their patterns.
static void ResizeShown(const ItemViewer& list) {
    Ref<Node> content = list.node->Get<ScrollView>()->content;
    for (int i = 0; i < content->ChildCount(); i++) {
        bool isCell(content->Child(i)->Get<ItemSlotForDim>());
        content->Child(i)->SetSize((isCell ? list.cellPattern : list.titlePattern)->Size());
    }
}

constexpr float cellWidth = 132;
constexpr int rowsInView = 3;

struct ListExtent {
    int titles = 0, rows = 0;
    int titlesInView = 0;  // while the list is not scrolled
};
static ListExtent ExtentOf(const ItemViewer& list) {
    ListExtent extent;
    for (auto& block : list.Shown()) {
        int rows = RowCount(list, block);
        if (!rows) continue;
        if (extent.rows < rowsInView) extent.titlesInView++;
        extent.rows += rows;
        extent.titles++;
    }
    return extent;
}

// With these heights, three whole rows fill the list: above a short one the titles grow, in a long one the cells
// shrink. `room`: the list's height and one gap, as each title and row has a gap below it, also the last.
static float TitleHeightInShortList(float room, int titles) {
    return (room - rowsInView * (cellWidth + gap)) / float(std::max(titles, 1)) - gap;
}
static float CellHeightInLongList(float room, int titlesInView, float titleHeight) {
    return std::floor((room - float(titlesInView) * (titleHeight + gap)) / rowsInView - gap);
}

void GreatWork::FitList() {
    constexpr float besideBench = 490;
    constexpr float belowJumps = 526;  // taller, below the buttons that scroll to its parts
    itemViewer->cellPattern->SetSize({cellWidth, cellWidth});
    ListExtent extent = ExtentOf(*itemViewer);
    bool isShort = extent.titles <= 1 || (extent.titles == 2 && extent.rows <= rowsInView);
    float height = isShort ? besideBench : belowJumps, room = height + gap;
    float titleHeight = isShort ? TitleHeightInShortList(room, extent.titles) : 30;
    float cellHeight = isShort ? cellWidth : CellHeightInLongList(room, extent.titlesInView, titleHeight);
    itemViewer->titlePattern->SetSize({itemViewer->titlePattern->Size().x, titleHeight});
    itemViewer->cellPattern->SetSize({cellWidth, cellHeight});
    ResizeShown(*itemViewer);
    PlaceList(height);
    itemViewer->Show(List(itemViewer->Shown()));  // again, now with these sizes
}

void GreatWork::PlaceList(float height) {
    constexpr float frame = 12, bottom = -300;
    float middle = bottom + frame + height / 2;
    Node& list = *itemViewer->node;
    list.SetSize({list.Size().x, height});
    list.SetAnchoredPosition({list.AnchoredPosition().x, middle});
    Choice->SetSize({Choice->Size().x, height + 2 * frame});
    Choice->SetAnchoredPosition({Choice->AnchoredPosition().x, middle});
}

void GreatWork::OnClickMainNaviButton(int block) {
    itemViewer->OnClickMainNaviButton(block);
    MarkBlock(block);
}
void GreatWork::MarkBlock(int block) {
    List<Ref<Image>> buttons;
    for (auto& text : jumps) buttons.Add(text->node->Parent()->Get<Image>());
    MarkChosenTab(buttons, block);
    markedAt = itemViewer->node->Get<ScrollView>()->content->AnchoredPosition().y;
}

// Once the list is scrolled, the marked button is the one for the block at its top.
void GreatWork::OnLateFrame() {
    float scrolled = itemViewer->node->Get<ScrollView>()->content->AnchoredPosition().y;
    if (scrolled == markedAt) return;
    auto& blocks = itemViewer->Shown();
    float blockEnd = 0;  // from the top of the whole list
    for (int i = 0; i < blocks.Count(); i++) {
        if (int rows = RowCount(*itemViewer, blocks[i]))
            blockEnd +=
                itemViewer->titlePattern->Size().y + gap + float(rows) * (itemViewer->cellPattern->Size().y + gap);
        bool isInView = blockEnd - gap > scrolled;
        if (isInView) return MarkBlock(i);
    }
}

void GreatWork::PointAtNextButton(const WorkPreview& preview) {
    bool isNew = Guide() && !*Guide() && Main();
    if (!isNew) return tutorialPanel->PointAt({});
    tutorialPanel->PointAt(preview.lacks.empty() ? startButton->node : Help());
}
Ref<Node> GreatWork::Help() const {
    return buyButton && buyButton->node->IsActiveIgnoringParents() ? buyButton->node : Ref<Node>();
}

// --- Carrying out the work

static void Refuse(const std::string& why, std::function<void()> onConfirmed = {}) {
    SoundManager::PlaySFX("Restrict");
    DynamicErrorScreen::Say(why, std::move(onConfirmed));
}

void GreatWork::RefuseForLack(const WorkPreview& plan) {
    std::function<void()> offerMissing = [self = Ref<GreatWork>(this)] {
        if (self) self->OnBuyClick();
    };
    Refuse(plan.lacks, plan.IsMissingSomething() ? offerMissing : nullptr);
}

// True if the character's level is too low to put on what the work makes. A worn piece stays on, and the player is
// asked before it is taken off. Accessories have no such level, and an unknown result has none yet.
static bool IsForLater(const Thing& main, const Thing& result) {
    if (main.IsWorn()) return false;
    auto piece = main.Piece(), made = result.Piece();
    return piece && made && made->requiredLevel > std::max(GameInformation::PlayerLevel, piece->requiredLevel);
}

void GreatWork::OnStartButtonClick() {
    constexpr double doubleTapSeconds = .4;  // a second tap on a result's "OK" must not start the next work
    if (busy || Time::RealSecondsSinceStart() - ResultScreen::lastCloseTime < doubleTapSeconds) return;
    SoundManager::PlayButtonTapSFX();
    Thing main = Main();
    if (!main) return Refuse(TextWithoutThing());
    WorkPreview plan = PreviewWork(main);
    if (!plan.lacks.empty()) return RefuseForLack(plan);
    if (plan.LacksGold() || plan.LacksDiamonds()) {
        SoundManager::PlaySFX("Restrict");
        return plan.LacksGold() ? ServerFunction::Error::GoldErrorPopup() : ServerFunction::Error::DiamondErrorPopup();
    }
    if (IsForLater(main, plan.result) && levelWarningAcceptedPieceId != main.Id())
        AskAboutLevel(main, plan.result.Piece()->requiredLevel);
    else
        Begin();
}

void GreatWork::AskAboutLevel(const Thing& main, int requiredLevel) {
    DynamicYesNoConfirmationScreen::Ask(
        Format(Localization::Localize("You'll need to be level {0} to equip the new item. Continue anyway?"),
               requiredLevel),
        [self = Ref<GreatWork>(this), main] {
            if (!self || !(self->Main() == main)) return;
            self->levelWarningAcceptedPieceId = main.Id();
            self->Begin();
        });
}
void GreatWork::Begin() { StartTask(Work(CarryOutWork(Main()))); }

void GreatWork::OnBuyClick() {
    if (busy || !Main()) return;
    SoundManager::PlayButtonTapSFX();
    for (auto& stone : PreviewWork(Main()).needs)
        if (stone.made && stone.IsMissing()) return MaterialProcessingScreen::OpenFor(stone.kind);
    Buy(Main());
}

void GreatWork::Buy(const Thing& main) {
    MaterialOfferPage page{.title = "Buy what is missing", .comment = Localization::Localize(BuyMaterialsComment())};
    for (auto& stone : PreviewWork(main).needs)
        if (stone.IsForSale()) page.needs.Add({stone.kind, stone.MissingCount()});
    if (!page.needs.empty()) OfferMaterials({page});
}

void GreatWork::OnAboutClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->Show("BlacksmithTierInformationScreen");
}

Task GreatWork::FinishWork(Thing before, bool success, List<std::string> nextPanels, const char* resultPanel,
                           std::string_view workSound) {
    Thing after = Thing::Find(before.Kind(), before.Id());
    if (success) NoteFirstSuccess();
    if (success && !after) co_return;  // the bags could not be loaded, so there is nothing to show
    co_await ShowResult(
        resultPanel,
        {.success = success, .before = before, .after = after, .next = std::move(nextPanels), .workSound = workSound});
}

void GreatWork::NoteFirstSuccess() {
    if (!Guide() || *Guide()) return;
    *Guide() = true;
    CoroutineHandler::Instance()->RunCoroutine(ServerFunction::BlackSmith().BlackSmithTutorialCheck(TutorialId()));
}

bool GreatWork::ApplyRaidUpgrade(Thing& thing, int upgradeLevel) {
    auto piece = thing.Piece();
    piece->itemUpgradeLevel = upgradeLevel;
    if (auto* rows = GameDictionary::raidUpgradeDatas.Find(piece->equipmentId))
        for (auto& row : *rows) {
            if (row.upgradeLevel != upgradeLevel) continue;
            if (auto& weapon = thing.weaponItemData) {
                weapon->attackMinValue = row.stat1;
                weapon->attackMaxValue = row.stat2;
            } else {
                thing.armorItemData->defValue = row.stat1;
                thing.armorItemData->attackValue = row.stat2;
            }
            return true;
        }
    return false;
}

GreatWork::Stone GreatWork::SmeltingStone(int work, int step, int position) {
    constexpr int anyPiece = 0;  // weapons and armour need the same stones
    auto rows = GameDictionary::GetEquipmentSmeltingMaterial(anyPiece, work, step, position);
    if (rows.empty()) return {};
    return {.kind = rows[0].equipmentID, .name = rows[0].equipmentName, .count = rows[0].count};
}
