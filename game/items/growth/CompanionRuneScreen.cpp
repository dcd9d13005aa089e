#include "game/items/growth/CompanionRuneScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/SceneView.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/ItemViewer.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(RuneInventorySlot, Control)
FIELDS(EquippedRuneSlot, Control, place, backgroundImage, runeItemImage, lockImage, gradeText)
FIELDS(CompanionRuneScreen, CompanionBench, runeTypeButtonImages, normalRuneSlots, bingoLine, lineBonusSlots,
       lineBonusValues, descriptionText, stats, runeName, runeDescription, runeList, bearerList, combineButton,
       runeEquipmentEffect, draggingImage, nobody)
CALLS(CompanionRuneScreen, OnRuneTypeButtonClick, OnBoardSlotClick, OnCombineButtonClick, OnHelpButtonClick)
FIELDS(RuneInformationPanel, ActiveScreen, runeImage, runeNameText, runeDescriptionText, setButton)
CALLS(RuneInformationPanel, OnBackButtonClick, OnSetButtonClick)

constexpr int highestGrade = 6;
constexpr int firstKind = 747;  // the lowest attack rune. The kinds of a group follow each other, and so do the groups
static int LowestKindOf(int group) { return firstKind + group * highestGrade; }
static int HighestKindOf(int group) { return LowestKindOf(group) + highestGrade - 1; }
static const std::map<int, std::string> refusals{{-400, "Insufficient Item."},
                                                 {-402, "It is rated lower than the rune fitted."},
                                                 {-403, "The run can no longer be reinforced or replaced."},
                                                 {-405, "Can be reinforced with runes of the same grade."}};

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static int KindOf(const Thing& rune) { return rune.materialItemData->material_EquipmentID; }
static Sprite Look(const char* name) { return Sprites::Find("renewuiresource", name); }
static bool IsLineFull(const CompanionRuneScreen::Board& board, int line) {
    auto& places = CompanionRuneScreen::lines[line];
    return std::all_of(std::begin(places), std::end(places),
                       [&](int place) { return !board[std::size_t(place)].runeName.empty(); });
}

// --- The companions that can have runes

List<Thing> CompanionRuneScreen::CompanionsThatCanHaveRunes() {
    List<Thing> bearers;
    for (auto& pet : PetInventoryDataHandler::Instance().petInventorySlotArray)
        if (pet->itemID && pet->petGrade >= PetItem::PetGrade::FIVESTAR) bearers.Add(Thing::Of(pet));
    return bearers;
}

bool CompanionRuneScreen::PickUpRune(const Thing& rune) {
    if (busy) return false;
    chosen = KindOf(rune);
    needsRedraw = true;
    return true;
}

void CompanionRuneScreen::ClearSelection() {
    chosen = 0;
    needsRedraw = true;
}

void CompanionRuneScreen::OnCreated() {
    using enum ItemSlotForDim::DimType;
    runeList->cellPattern->Add<RuneInventorySlot>();
    runeList->onTap = [this](const Thing& rune) { OnRuneTap(rune); };
    runeList->dimTypeOf = [this](const Thing& rune) { return KindOf(rune) == chosen ? SELECT : NONE; };
    bearerList->onTap = [this](const Thing& pet) { OnBearerTap(pet); };
    bearerList->dimTypeOf = [this](const Thing& pet) {
        if (pet.Id() == id) return SELECT;
        return pet.IsWorn() ? EQUIP : NONE;
    };
}

void CompanionRuneScreen::OnRuneTap(const Thing& rune) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    bool isChosen = chosen == KindOf(rune);
    chosen = isChosen ? 0 : KindOf(rune);
    needsRedraw = true;
}

void CompanionRuneScreen::OnBearerTap(const Thing& pet) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    id = pet.Id();
    needsRedraw = true;
}

void CompanionRuneScreen::OnFirstFrame() {
    CompanionBench::OnFirstFrame();
    if (auto bearers = CompanionsThatCanHaveRunes(); !id && !bearers.empty()) id = bearers[0].Id();
    needsRedraw = true;
    StartTask(Work(Load()));
}

void CompanionRuneScreen::OnHelpButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Manager().Show("CompanionRuneHelpPanel");
}

void CompanionRuneScreen::OnRuneTypeButtonClick(int type) {
    SoundManager::PlayButtonTapSFX();
    if (busy) return;
    group = type;
    chosen = 0;
    needsRedraw = true;
}

// --- Dragging runes

static CompanionRuneScreen& ScreenOf(Component& slot) { return *slot.node->GetInParents<CompanionRuneScreen>(); }

void RuneInventorySlot::OnDragBegin(Pointer&) {
    auto& screen = ScreenOf(*this);
    auto rune = node->Get<ItemSlot>()->thing;
    hasLeftCell = false;
    if (!screen.PickUpRune(rune)) return;
    screen.draggingImage->sprite = Sprites::Find("materialbundle", rune.Name());
    screen.draggingImage->node->SetActive(true);
}
void RuneInventorySlot::OnDrag(Pointer& pointer) {
    Vec2 at = ToLocal(pointer.screen);
    hasLeftCell |= at.Length() > node->Size().x;
    ScreenOf(*this).draggingImage->node->SetPosition(node->ToWorld({at.x, at.y, 0}));
}
void RuneInventorySlot::OnDragEnd(Pointer&) {
    auto& screen = ScreenOf(*this);
    screen.draggingImage->node->SetActive(false);
    screen.ClearSelection();
}

void RuneInventorySlot::OnDrop(Pointer& pointer) {
    auto dragged = pointer.dragged ? pointer.dragged->Get<RuneInventorySlot>() : Ref<RuneInventorySlot>();
    if (dragged && dragged->hasLeftCell) ScreenOf(*this).CombineRuneWith(node->Get<ItemSlot>()->thing);
}

void EquippedRuneSlot::OnDrop(Pointer& pointer) {
    if (pointer.dragged && pointer.dragged->Get<RuneInventorySlot>()) ScreenOf(*this).SetChosenRune(place);
}

// --- Loading the boards

CompanionRuneScreen::Board CompanionRuneScreen::ReadBoard(const JSONNode& row) {
    constexpr int locked = -1;
    Board board;
    for (int place = 0; place < int(board.size()); place++) {
        JSONNode rune = row[place];
        if (int kind = rune["runeEquipment_Id"].AsInt(); kind == locked)
            board[std::size_t(place)].isLock = true;
        else if (kind)
            board[std::size_t(place)] = {.runeName = rune["runeName"].AsText(),
                                         .runeDescription = rune["optionDesc"].AsText(),
                                         .runeGrade = rune["grade"].AsInt()};
    }
    return board;
}

Task CompanionRuneScreen::Load() {
    Answer answer = co_await Ask({.script = "Rune/Companion_GetRuneInfo", .root = nullptr});
    if (!answer) co_return;
    ReadPrices(answer.data["runeUnlockDia"]);
    ReadLineBonuses(answer.data);
    ReadBoards(answer.data["list"]);
}

void CompanionRuneScreen::ReadPrices(const JSONNode& diamonds) {
    placeUnlockPrices.clear();
    for (int i = 0; i < diamonds.Count(); i++) placeUnlockPrices.Add(diamonds[i].AsInt());
}

void CompanionRuneScreen::ReadLineBonuses(const JSONNode& data) {
    // In the order of `Group`.
    constexpr const char* keys[] = {"Line_Attack_Info", "Line_Defense_Info", "Line_Hp_Info"};
    for (std::size_t g = 0; g < std::size(keys); g++) {
        JSONNode percents = data[keys[g]];
        lineBonusPercents[g].clear();
        for (int i = 0; i < percents.Count(); i++) lineBonusPercents[g].Add(percents[i].AsDouble());
    }
}

void CompanionRuneScreen::ReadBoards(const JSONNode& bearers) {
    constexpr const char* keys[] = {"Rune_Attack", "Rune_Defense", "Rune_HP"};  // in the order of `Group`
    boards.clear();
    for (int i = 0; i < bearers.Count(); i++) {
        auto& ofBearer = boards[bearers[i]["inventory_Companion_ItemID"].AsInt()];
        for (std::size_t g = 0; g < std::size(keys); g++) ofBearer[g] = ReadBoard(bearers[i][keys[g]]);
    }
}

// --- Drawing

Thing CompanionRuneScreen::Chosen() const {
    if (!chosen) return {};
    for (auto& rune : InventoryDataHandler::Instance().Things(ItemSlot::Material))
        if (KindOf(rune) == chosen) return rune;
    return {};
}

const CompanionRuneScreen::Board& CompanionRuneScreen::Shown() const {
    static const Board unknown = [] {  // for a companion whose board is not loaded
        Board board;
        for (auto& rune : board) rune.isLock = true;
        return board;
    }();
    auto known = boards.find(id);
    return known == boards.end() ? unknown : known->second[std::size_t(group)];
}

void CompanionRuneScreen::Redraw() {
    auto bearer = Main();
    bool fights = !bearer || bearer->petType != "SupportBuff";
    runeTypeButtonImages[Attack]->node->SetActive(fights);
    if (!fights && group == Attack) {
        group = Defense;
        chosen = 0;
    }
    List<Thing> bearers = CompanionsThatCanHaveRunes();
    DrawLists(bearers);
    DrawChosenRune(bearers.empty() ? "" : "Tap a rune, then a slot.");
    CompanionBench::Redraw();
}

void CompanionRuneScreen::DrawLists(const List<Thing>& bearers) {
    nobody->SetActive(bearers.empty());
    bearerList->node->SetActive(!bearers.empty());
    bearerList->Show({{.title = "", .things = bearers}});
    for (int i = 0; i < runeTypeButtonImages.Count(); i++)
        runeTypeButtonImages[i]->node->Get<Image>()->sprite =
            Look(i == group ? "button_Selected" : "button_SkyBlueEdge");
    auto isOfGroup = [lowest = LowestKindOf(group), highest = HighestKindOf(group)](const Thing& rune) {
        return KindOf(rune) >= lowest && KindOf(rune) <= highest;
    };
    runeList->Show({{.title = "",
                     .things = InventoryDataHandler::Instance().Things(ItemSlot::Material),
                     .fits = isOfGroup,
                     .isBefore = [](const Thing& one, const Thing& other) { return KindOf(one) > KindOf(other); }}});
}

void CompanionRuneScreen::DrawChosenRune(const char* hint) {
    Thing rune = Chosen();
    if (!rune) draggingImage->node->SetActive(false);  // a second finger may have set the rune that the first one drags
    runeName->text = rune ? NameWithCount(rune.Name(), rune.Count()) : "";
    runeName->node->SetActive(bool(rune));
    runeDescription->text = Localization::Localize(rune ? rune.materialItemData->materialDescription : hint);
    bool canGrow = rune && chosen < HighestKindOf(group);
    bool hasSecond = rune.Count() > 1;
    combineButton->node->SetActive(canGrow);
    combineButton->interactable = hasSecond;
    if (canGrow && hasSecond)
        runeDescription->text += "\n" + Localization::Localize("If combining fails, you lose one rune.");
}

void CompanionRuneScreen::DrawBoard() {
    const Board& board = Shown();
    for (int i = 0; i < normalRuneSlots.Count(); i++) {
        EquippedRuneSlot& slot = *normalRuneSlots[i];
        const RuneEquipment& rune = board[std::size_t(i)];
        bool isFilled = !rune.runeName.empty();
        slot.lockImage->SetActive(rune.isLock);
        slot.runeItemImage->node->SetActive(isFilled);
        slot.runeItemImage->sprite = Sprites::Find("materialbundle", rune.runeName);
        slot.backgroundImage->sprite = Look(isFilled ? "window_EquippedRuneSlot" : "window_EmptyRuneSlot");
        slot.gradeText->text = isFilled ? std::to_string(rune.runeGrade) : "";
    }
}

void CompanionRuneScreen::Draw(const PetItem& pet) {
    constexpr bool isColored = true;
    auto big = [](double value) { return GameFormulas::DetailWindowDamageViewType(value, isColored); };
    auto named = [](const char* name, const std::string& value) { return Localization::Localize(name) + " " + value; };
    stats->text =
        pet.petType == "SupportBuff" ? "" : named("Damage", big(pet.AttackMin()) + " ~ " + big(pet.AttackMax())) + "\n";
    stats->text += named("Defense", big(pet.Defense())) + "   " + named("HP", big(pet.MaxHP()));
    DrawBoard();
    DrawLineBonuses();
    DrawGains(pet);
}

void CompanionRuneScreen::DrawLineBonuses() {
    int fullLines = 0;
    for (int line = 0; line < int(std::size(lines)); line++) {
        bool isFull = IsLineFull(Shown(), line);
        bingoLine[line]->SetActive(isFull);
        if (isFull) fullLines++;
    }
    auto& percents = lineBonusPercents[std::size_t(group)];
    for (int i = 0; i < lineBonusValues.Count(); i++) {
        int lineCount = i + 1;
        lineBonusSlots[i]->color = lineCount == fullLines ? White : Clear;
        lineBonusValues[i]->text = i < percents.Count() ? Format("{0}: +{1}%", lineCount, percents[i]) : "";
    }
}

static std::string GainText(const char* name, float percent) {
    constexpr bool isColored = true;
    return Localization::Localize(name) + " : <color=#9BE08A>+" +
           GameFormulas::DetailWindowDamageViewType(percent, isColored) + "%</color>";
}

void CompanionRuneScreen::DrawGains(const PetItem& pet) {
    // By group, in percent.
    float gainsOfRunes[] = {pet.petRuneAttack1, pet.petRuneDefense1, pet.petRuneHP1};
    float gainsOfLines[] = {pet.petRuneAttack2, pet.petRuneDefense2, pet.petRuneHP2};
    float ofRunes = gainsOfRunes[group], ofLines = gainsOfLines[group];
    float together = ((1 + ofRunes * .01f) * (1 + ofLines * .01f) - 1) * 100;
    descriptionText->text = GainText("Sum of Rune Placed", ofRunes) + "     " + GainText("Line Bonus", ofLines) +
                            "     " + GainText("Final Results", together);
}

// --- Tapping places, opening them, and setting and combining runes

void CompanionRuneScreen::UsePlace(int place, bool mayReplaceRune) {
    if (busy || !Main() || !boards.contains(id)) return;
    SoundManager::PlayButtonTapSFX();
    bool isFilled = !RuneAt(place).runeName.empty();
    if (RuneAt(place).isLock)
        OfferToUnlock(place);
    else if (Chosen() && (!isFilled || mayReplaceRune))
        StartTask(Work(Insert(place)));
    else if (isFilled)
        ShowRuneInfo(place);
}

void CompanionRuneScreen::OfferToUnlock(int place) {
    constexpr int alwaysOpen = 4;
    const Board& board = Shown();
    int open = int(std::count_if(board.begin(), board.end(), [](auto& rune) { return !rune.isLock; }));
    int price = placeUnlockPrices[std::clamp(open - alwaysOpen, 0, placeUnlockPrices.Count() - 1)];
    Ref<CompanionRuneScreen> screen(this);
    DynamicYesNoConfirmationScreen::Ask(
        Format(Localization::Localize("Are you sure you want to use the {0} Diamond to release the rune slot?"), price),
        [screen, place, price, asked = id, inGroup = group, rune = chosen] {
            if (!screen || screen->id != asked || screen->group != inGroup) return;
            if (GameInformation::PlayerGem() < price) return ServerFunction::Error::DiamondErrorPopup();
            screen->chosen = rune;  // dropping a dragged rune has cleared it meanwhile
            screen->StartTask(screen->Work(screen->Unlock(place)));
        });
}

void CompanionRuneScreen::ShowRuneInfo(int place) {
    const RuneEquipment& rune = RuneAt(place);
    auto panel = Manager().Show("RuneInformationPanel").As<RuneInformationPanel>();
    if (!panel) return;
    panel->runeImage->sprite = Sprites::Find("materialbundle", rune.runeName);
    panel->runeNameText->text = Localization::Localize(rune.runeName);
    panel->runeDescriptionText->text = Localization::Localize(rune.runeDescription);
    Thing replacement = Chosen();
    bool canBeReplaced = replacement && rune.runeGrade < highestGrade;
    if (canBeReplaced && replacement.Name() == rune.runeName)
        panel->runeDescriptionText->text +=
            "\n" + Localization::Localize("Uses up the rune you chose. With luck, this one gets better.");
    panel->setButton->SetActive(canBeReplaced);
    panel->onSet = [screen = Ref<CompanionRuneScreen>(this), place] {
        if (screen) screen->SetChosenRune(place);
    };
}

// Opens a locked place for diamonds. A chosen rune goes there at once.
Task CompanionRuneScreen::Unlock(int place) {
    Answer answer = co_await Ask({.script = "Rune/Companion_RuneUnlockSlot",
                                  .root = nullptr,
                                  .form = {{"inventory_Companion_Id", std::to_string(id)},
                                           {"runeGroup", std::to_string(group + 1)},
                                           {"slot", std::to_string(place + 1)}}});
    if (!answer) co_return;
    GameInformation::SetPlayerGem(answer.data["dia"].AsInt());
    boards[id][std::size_t(group)][std::size_t(place)].isLock = false;
    if (Chosen()) co_await Insert(place);
}

static TaskOf<bool> ConfirmForEver(const Thing& rune) {
    std::string question = Localization::Localize("{0} can't be taken out again. Use it anyway?");
    return DynamicYesNoConfirmationScreen::AskYesNo(Format(question, Localization::Localize(rune.Name())));
}

Request CompanionRuneScreen::InsertRequest(const Thing& rune, int place) const {
    return {.script = "Rune/Companion_InsertRune",
            .root = nullptr,
            .form = {{"inventory_Companion_Id", std::to_string(id)},
                     {"inventory_Material_Id", std::to_string(rune.Id())},
                     {"slot", std::to_string(place + 1)}},
            .bags = renewInventory::Materials | InventoryDataHandler::companions,
            .words = refusals};
}

Task CompanionRuneScreen::Insert(int place) {
    // Kept here, because dropping a dragged rune clears `chosen` while the question is open.
    Thing rune = Chosen();
    bool staysForEver = chosen == HighestKindOf(group) && RuneAt(place).runeGrade < highestGrade;
    if (staysForEver && !co_await ConfirmForEver(rune)) co_return;
    Answer answer = co_await Ask(InsertRequest(rune, place));
    if (!answer) co_return;
    BuffManager::CallPower();  // the combat power can have changed
    chosen = 0;
    co_await ShowOutcome(answer.data, place);
}

Task CompanionRuneScreen::ShowOutcome(JSONNode data, int place) {
    enum { Failed, Placed, Reinforced };  // Reinforced: the equal rune that was there has got better
    const int outcome = data["successOrFail"].AsInt();
    if (outcome == Failed) {
        SoundManager::PlaySFX("RuneFail");
        co_return PlayEffect(*normalRuneSlots[place]->node, "RuneFailed");
    }
    JSONNode changed = data["list"];
    Board& board = boards[changed["inventory_Companion_ItemID"].AsInt()][std::size_t(group)];
    Board before = board;
    board = ReadBoard(changed["runeInfo"]);
    DrawBoard();
    if (outcome == Placed) co_return co_await PlayLineEffects(before, place);
    SoundManager::PlaySFX("RuneSuccess");
    PlayEffect(*normalRuneSlots[place]->node, "RuneSuccess");
}

void CompanionRuneScreen::PlayEffect(Node& at, const char* clip) {
    runeEquipmentEffect->node->SetPosition(SceneView::MiddleInWorld(at));
    if (!runeEquipmentEffect->HasClip(clip)) runeEquipmentEffect->AddClip(clip, Clips::Find(clip));
    runeEquipmentEffect->Play(clip);
}

Task CompanionRuneScreen::PlayLineEffects(Board before, int place) {
    constexpr float untilNext = .3f;
    const Board now = boards[id][std::size_t(group)];
    List<int> places;
    constexpr int firstRow = 3, falling = 6, rising = 7;  // indices in `lines`; its first three are the columns
    int column = place % 3, row = firstRow + place / 3;
    for (int line : {row, column, falling, rising})
        if (!IsLineFull(before, line) && IsLineFull(now, line))
            places.insert(places.end(), std::begin(lines[line]), std::end(lines[line]));
    if (places.empty()) places.Add(place);
    for (int at : places) {
        SoundManager::PlaySFX("RuneEquip");
        PlayEffect(*normalRuneSlots[at]->node, "RuneBlast");
        if (places.Count() > 1) co_await Seconds(untilNext);
    }
}

void CompanionRuneScreen::CombineRuneWith(const Thing& other) {
    if (!other || !Chosen()) return;
    if (KindOf(other) == chosen) return OnCombineButtonClick();
    DynamicErrorScreen::Say("Can be reinforced with runes of the same grade.");
}

void CompanionRuneScreen::OnCombineButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!busy && Chosen().Count() > 1) StartTask(Work(Combine()));
}

Task CompanionRuneScreen::Combine() {
    std::string rune = std::to_string(Chosen().Id());
    Ref<ItemSlotForDim> cell = runeList->Find(Chosen());
    Answer answer = co_await Ask({.script = "Rune/Companion_UpgradeRuneInventory",
                                  .root = nullptr,
                                  .form = {{"inventory_Material_Id_1", rune}, {"inventory_Material_Id_2", rune}},
                                  .bags = renewInventory::Materials,
                                  .words = refusals});
    if (!answer) co_return;
    bool success = answer.data["successOrFail"].AsInt() == 1;
    SoundManager::PlaySFX(success ? "RuneSuccess" : "RuneFail");
    if (cell) PlayEffect(*cell->node, success ? "RuneSuccess" : "RuneFailed");
}

void RuneInformationPanel::OnSetButtonClick() {
    auto set = std::exchange(onSet, nullptr);
    OnBack();
    if (set) set();
}
void RuneInformationPanel::OnBackButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
