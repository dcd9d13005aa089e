#include "game/items/growth/CollectionScreen.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/items/growth/CompanionSkillPreview.h"
#include "game/items/slots/ItemSlot.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/net/Ask.h"
#include "game/net/OlderRequest.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ReadOnlyValue.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BookCard, Component, companionParent, companionSelectAnim, dimmed, companionType, companionName,
       companionAmountLabel, companionGrade)
FIELDS(BookRing, Control, width)
FIELDS(CollectionScreen, ActiveScreen, onlyStore, cards, starButtons, totalCompObtained, companionReqArea, plusImage,
       equalImage, requirement, material, required, stone, result, stoneCount, bottomEvolveDesc, goButton,
       previewButton, dictionaryCompanionScreen, skill, skillIcon, skillName, skillWords)
CALLS(CollectionScreen, Turn, SelectStarButtonClick, OnCardClick, OnRequirementClick, OnStoneClick, OnGoButtonClick,
      OnShowCompanionInfoScreen, CloseInfoScreen, OnPremiumButtonClick, OnCollectionButtonClick,
      OnPremiumCompanionSkillPreview, OnPlayerSkillDemoClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static const char* TypeName(int type) {
    constexpr const char* types[] = {"",        "Assassin", "Tanker",       "Archer", "SupportBuff",
                                     "Fighter", "Mage",     "SupportDeBuff"};
    return type > 0 && type < int(std::size(types)) ? types[type] : "";
}

// --- Reading the book

static int Owned(const std::string& name) {
    auto& all = PetInventoryDataHandler::Instance().petInventorySlotArray;
    return int(std::count_if(all.begin(), all.end(), [&](auto& pet) { return pet->itemID && pet->petName == name; }));
}

using Columns = std::map<std::string_view, List<std::string>>;

static std::string CellOf(Columns& columns, std::string_view column, int row) {  // "" if the column has fewer rows
    auto& cells = columns[column];
    return row < cells.Count() ? cells[row] : "";
}

static List<int> ReadStages(const std::string& text) {
    List<int> stages;
    for (auto& word : Split(text, ','))
        if (int stage = ToIntOr0(word)) stages.Add(stage);
    return stages;
}

static CompanionBookEntry ReadEntry(Columns& columns, int row) {
    std::string name = CellOf(columns, "Pet_Name", row);
    return {.name = name,
            .grade = ToIntOr0(CellOf(columns, "Pet_Grade", row)),
            .type = ToIntOr0(CellOf(columns, "Pet_type", row)),
            .way = ToIntOr0(CellOf(columns, "Navigation", row)),
            .owned = Owned(name),
            .stages = ReadStages(CellOf(columns, "Value", row))};
}

// These columns have a row for each companion that evolves from another one.
static void ReadEvolution(CompanionBookEntry& companion, Columns& columns) {
    int row = columns["Main"].IndexOf(companion.name);
    if (row < 0) return;
    companion.required = CellOf(columns, "Required", row);
    companion.stone = CellOf(columns, "Gemstone", row);
    companion.stones = ToIntOr0(CellOf(columns, "Required_EvoStone_Count", row));
}

static List<CompanionBookEntry> EntriesFrom(Columns columns) {
    List<CompanionBookEntry> book;
    for (int row = 0; row < columns["Pet_Name"].Count(); row++) {
        CompanionBookEntry companion = ReadEntry(columns, row);
        if (companion.grade < 1 || companion.grade > CompanionBookEntry::maxGrade) continue;
        ReadEvolution(companion, columns);
        book.Add(companion);
    }
    std::stable_sort(book.begin(), book.end(), [](auto& one, auto& other) {
        return std::tuple(one.grade, one.owned > 0) > std::tuple(other.grade, other.owned > 0);
    });
    return book;
}

List<CompanionBookEntry> CollectionScreen::Read(const JSONNode& answer) {
    Columns columns;
    for (int i = 0; i < answer.Count(); i++) columns[answer.Key(i)] = Split(answer[i].AsText(), ',');
    return EntriesFrom(std::move(columns));
}

// Reads the book as older servers send it: the same data in plain text.
List<CompanionBookEntry> CollectionScreen::ReadOlderFormat(const std::string& answer) {
    struct Column {
        const char* name;
        char separator;
    };
    constexpr Column order[] = {
        {"Pet_Name", ','}, {"Pet_Grade", ','}, {"Value", '.'},    {"Navigation", '.'},
        {"Main", ','},     {"Required", ','},  {"Gemstone", ','}, {"Required_EvoStone_Count", ','},
        {"Stage", '.'},    {"Pet_type", '.'}};
    auto parts = Split(answer, '+');
    if (parts.Count() != int(std::size(order))) Fail("the book of companions cannot be read");
    Columns columns;
    for (int i = 0; i < parts.Count(); i++) columns[order[i].name] = Split(parts[i], order[i].separator);
    return EntriesFrom(std::move(columns));
}

// Reads a text like "A,B+5,6+12,15.0": names, stars, and the stages of each companion. The last companion in the text
// comes first in the book.
List<CompanionBookEntry> CollectionScreen::ReadPremiumCompanions(const std::string& answer) {
    auto sections = Split(answer, '+');
    if (sections.Count() != 3) Fail("the premium companions cannot be read");
    auto names = Split(sections[0], ','), stars = Split(sections[1], ','), stages = Split(sections[2], '.');
    List<CompanionBookEntry> book;
    for (int i = std::min({names.Count(), stars.Count(), stages.Count()}) - 1; i >= 0; i--) {
        CompanionBookEntry one{
            .name = std::string(names[i]), .grade = ParseInt(stars[i]), .way = CompanionBookEntry::FromStore};
        if (auto* info = GameDictionary::FindCompanion(one.name)) one.type = info->Companion_Type_ID;
        for (auto& stage : Split(stages[i], ','))
            if (int number = ParseInt(stage)) one.stages.Add(number);
        one.owned = Owned(one.name);
        book.Add(one);
    }
    std::stable_partition(book.begin(), book.end(), [](auto& one) { return one.owned > 0; });
    return book;
}

int CollectionScreen::StageWhereFound(const CompanionBookEntry& companion) {
    int lastOpen = 0;
    for (int stage : companion.stages)
        if (stage <= GameInformation::ChangeStageAvail) lastOpen = stage;
    if (lastOpen || companion.stages.empty()) return lastOpen;
    return *std::min_element(companion.stages.begin(), companion.stages.end());
}

static TaskOf<std::string> RequestOlderList(std::string script) {
    Connecting covers;
    auto text = std::make_shared<std::string>();
    co_await OlderRequest::Post("Collectibles/" + script, {}, [text](const std::string& answer) { *text = answer; });
    co_return *text;
}

Task CollectionScreen::Load() {
    bool isPlainText = onlyStore || !ReadOnlyValue::LocalServer;  // the premium list has no newer format
    if (isPlainText) {
        std::string text = co_await RequestOlderList(onlyStore ? "CompanionPremium" : "Companion");
        if (text.empty() || text == "err")
            co_return void(DynamicErrorScreen::Say(onlyStore ? "Error" : "Error Loading Collection"));
        book = onlyStore ? ReadPremiumCompanions(text) : ReadOlderFormat(text);
    } else {
        Answer answer = co_await Ask({.script = "Collectibles/renew_Companion", .root = "companion"});
        if (!answer) co_return;
        book = Read(answer.data);
    }
    needsRedraw = true;
    // The premium book stays at its beginning, where the companions are that the player owns.
    if (onlyStore) co_return;
    int best = 0;
    for (auto& one : book)
        if (one.owned) best = std::max(best, one.grade);
    TurnToGrade(best ? best : CompanionBookEntry::maxGrade);
}

void CollectionScreen::OnFirstFrame() { StartTask(Load()); }

// --- Turning the pages

const CompanionBookEntry* CollectionScreen::Selected() const {
    return selected < book.Count() ? &book[selected] : nullptr;
}

int CollectionScreen::Place(const std::string& name) const {
    for (int i = 0; i < book.Count(); i++)
        if (book[i].name == name) return i;
    return -1;
}

void CollectionScreen::Turn(int steps) {
    SoundManager::PlayButtonTapSFX();
    if (book.empty()) return;
    firstVisible = (firstVisible + steps + book.Count()) % book.Count();
    selected = firstVisible;
    needsRedraw = true;
}

float BookRing::DraggedWidth(const Pointer& pointer) const {
    return ToLocal(pointer.screen).x - ToLocal(pointer.start).x;
}
void BookRing::OnDrag(Pointer& pointer) {
    node->SetAnchoredPosition({std::clamp(DraggedWidth(pointer), -width, width), node->AnchoredPosition().y});
}
void BookRing::OnDragEnd(Pointer& pointer) {
    node->SetAnchoredPosition({0, node->AnchoredPosition().y});
    int cardsToTheRight = int(std::round(DraggedWidth(pointer) / width));
    if (cardsToTheRight) node->GetInParents<CollectionScreen>()->Turn(-cardsToTheRight);
}

void CollectionScreen::SelectStarButtonClick(int star) {
    SoundManager::PlayButtonTapSFX();
    TurnToGrade(star);
}

// Turns to the first companion of the grade. Without one, the premium book stays where it is, and the other turns to
// the next lower grade.
void CollectionScreen::TurnToGrade(int grade) {
    auto first = std::find_if(book.begin(), book.end(),
                              [&](auto& one) { return onlyStore ? one.grade == grade : one.grade <= grade; });
    if (first != book.end()) firstVisible = selected = int(first - book.begin());
    needsRedraw = true;
}

void CollectionScreen::OnCardClick(int card) {
    SoundManager::PlayButtonTapSFX();
    if (card >= book.Count()) return;
    selected = (firstVisible + card) % book.Count();
    needsRedraw = true;
}

// --- Drawing

void BookCard::Show(const CompanionBookEntry& companion, bool isSelected) {
    constexpr float heightBelowSigns = .66f;
    ShowInPicture(*companionParent, companion.owned ? companion.name : "", "Collection", heightBelowSigns);
    dimmed->node->SetActive(!companion.owned);
    dimmed->sprite = Sprites::Find("peticonbundle", companion.name);
    companionSelectAnim->SetActive(isSelected);
    companionType->sprite = CompanionFigure::ClassIcon(TypeName(companion.type));
    companionName->text = Localization::Localize(companion.name);
    companionAmountLabel->text = "X " + std::to_string(companion.owned);
    CompanionFigure::ShowStars(companionGrade, companion.grade);
}

void CollectionScreen::Redraw() {
    auto obtained = std::ranges::count_if(book, [](auto& one) { return one.owned > 0; });
    totalCompObtained->Get<Text>()->text =
        Format("{0} : {1} / {2}", Localization::Localize("Obtained"), obtained, book.Count());
    DrawCards();
    auto* companion = Selected();
    companionReqArea->SetActive(companion);
    DrawStarButtons(companion ? companion->grade : 0);
    if (companion) ShowRequirement(*companion);
}

void CollectionScreen::DrawCards() {
    for (int i = 0; i < cards.Count(); i++) {
        bool isUsed = i < book.Count();
        cards[i]->node->SetActive(isUsed);
        if (!isUsed) continue;
        int place = (firstVisible + i) % book.Count();  // after the last companion comes the first again
        cards[i]->Show(book[place], place == selected);
    }
}

void CollectionScreen::DrawStarButtons(int shownGrade) {
    constexpr int highestInStore = 6;
    for (int i = 0; i < starButtons.Count(); i++) {
        int grade = i + 1;
        auto& button = starButtons[i];
        button->node->SetActive(!onlyStore || grade <= highestInStore);
        button->interactable = !onlyStore || std::ranges::count(book, grade, &CompanionBookEntry::grade);
        button->node->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", grade == shownGrade ? "button_Selected" : "button_SkyBlueEdge");
    }
}

static bool CanEnterStage() {
    return EquipmentDataHandlerVer2::Instance().weaponSlot.Worn() && !GameInformation::InBattleArea;
}

constexpr int randomGrade = 2;  // any two equal companions of one star become a random one of this grade

static bool IsFoundOnStages(const CompanionBookEntry& companion) {
    if (companion.grade <= randomGrade) return companion.grade == 1;  // all of grade 1, none of grade 2
    bool evolvesFromAnother = companion.required != "None";
    return !evolvesFromAnother && !companion.stages.empty();
}

static bool IsMadeFromOthers(const CompanionBookEntry& companion) {
    return !IsFoundOnStages(companion) && companion.way != CompanionBookEntry::FromEvents &&
           companion.way != CompanionBookEntry::FromStore;
}

static const char* WayText(const CompanionBookEntry& companion) {
    if (companion.way == CompanionBookEntry::FromEvents) return "It can be obtained through events.";
    if (companion.way == CompanionBookEntry::FromStore)
        return "Can be obtained through a companion purchase at the store.";
    if (IsFoundOnStages(companion)) return "Can be obtained on an adventure stage";
    if (companion.grade == randomGrade)
        return "if You can evolve (combine) the same colleague, you can acquire a second-star colleague randomly";
    return "by same companion Can be obtained through evolution (synthesis)";
}

constexpr int anyGender = 0;

void CollectionScreen::DrawRequiredCompanion(const CompanionBookEntry& made) {
    if (made.grade == randomGrade) {
        required->SetItemImage(ItemSlot::Companion, "", anyGender, made.grade - 1);  // the frame alone
        required->SetItemImage(Sprites::Find("collectionbundle", "collection requirement none"));
    } else
        required->SetItemImage(ItemSlot::Companion, made.required, anyGender, made.grade - 1);
}

void CollectionScreen::DrawRequiredStones(const CompanionBookEntry& made) {
    constexpr int firstGradeWithStones = 5, stoneGrade = 1;
    bool needsStones = IsMadeFromOthers(made) && made.grade >= firstGradeWithStones && made.stones;
    material->SetActive(needsStones);
    plusImage->SetActive(needsStones);
    stone->SetItemImage(ItemSlot::Material, made.stone, anyGender, stoneGrade);
    stoneCount->text = "x " + std::to_string(made.stones);
}

// Shows what the companion is made from: another companion + stones = this one.
void CollectionScreen::DrawRecipe(const CompanionBookEntry& made, bool isShown) {
    requirement->SetActive(isShown);
    equalImage->SetActive(isShown);
    result->node->Parent()->SetActive(isShown);
    DrawRequiredCompanion(made);
    DrawRequiredStones(made);
    result->SetItemImage(ItemSlot::Companion, made.name, anyGender, made.grade);
}

void CollectionScreen::DrawSkill(const std::string& companion, bool isShown) {
    auto* known = GameDictionary::FindCompanion(companion);
    skill->SetActive(known && isShown);
    auto info = known ? *known : DictionaryCompanionInfo();
    skillIcon->sprite = Sprites::Find("petskill1bundle", info.Skill_Name);
    skillName->text = Localization::Localize(info.Skill_Name);
    skillWords->text = Localization::Localize(info.Skill_Desc);
}

void CollectionScreen::DrawButtons(const CompanionBookEntry& companion) {
    constexpr int firstGradeWithPreview = 5;
    goButton->node->SetActive(StageWhereFound(companion) > 0);
    goButton->interactable = CanEnterStage();
    previewButton->SetActive(companion.grade >= firstGradeWithPreview);
}

void CollectionScreen::ShowRequirement(const CompanionBookEntry& companion) {
    bool isMadeFromOthers = IsMadeFromOthers(companion);
    DrawRecipe(companion, isMadeFromOthers);
    DrawSkill(companion.name, !isMadeFromOthers);  // in the place of the recipe
    DrawButtons(companion);
    bottomEvolveDesc->text = Localization::Localize(WayText(companion));
}

// --- Buttons

void CollectionScreen::OnRequirementClick() {
    SoundManager::PlayButtonTapSFX();
    auto* one = Selected();
    if (!one) return;
    if (int place = Place(one->required); place >= 0 && one->grade > randomGrade) {
        firstVisible = selected = place;
        needsRedraw = true;
    } else
        ShowCompanionSources(one->name, one->grade, one->way == CompanionBookEntry::FromStore);
}

void CollectionScreen::OnStoneClick() {
    if (auto* one = Selected()) ShowMaterialSources(one->stone);
}

void CollectionScreen::OnGoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto* one = Selected();
    int stage = one ? StageWhereFound(*one) : 0;
    if (!stage || !CanEnterStage()) return;
    int highestReachable = GameInformation::ChangeStageAvail + 1;
    if (stage > highestReachable)
        return void(DynamicErrorScreen::Say(onlyStore ? "Your level is insufficient for the stage required"
                                                      : "Your haven't unlocked the dungeon required yet"));
    Source{Source::Stage, stage}.Go(one->name);
}

void CollectionScreen::OnShowCompanionInfoScreen() {
    SoundManager::PlayButtonTapSFX();
    auto* one = Selected();
    if (!one) return;
    dictionaryCompanionScreen->node->SetActive(true);
    dictionaryCompanionScreen->ShowInfo(one->name);
}

void CollectionScreen::OnPremiumCompanionSkillPreview() {
    SoundManager::PlayButtonTapSFX();
    auto* one = Selected();
    if (!one) return;
    auto preview = Manager().Show("CompanionSkillPreviewPanel").As<CollectionCompanionSkillPreview>();
    if (!preview) return;
    preview->SetCompanion(one->name, CompanionBookEntry::Fights(one->type), one->grade);
    if (onlyStore) Manager().ForceHide(ScreenName());
}

void CollectionScreen::CloseInfoScreen() {
    SoundManager::PlayButtonTapSFX();
    dictionaryCompanionScreen->node->SetActive(false);
}

void CollectionScreen::OnPremiumButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (onlyStore) return;
    ActiveScreen::OnBack();
    Manager().Show("CollectionPremiumPanel");
}
void CollectionScreen::OnPlayerSkillDemoClick() {
    SoundManager::PlayButtonTapSFX();
    if (onlyStore) ActiveScreen::OnBack();
    Manager().Show("PlayerSkillPreviewPanel");  // above the book
}
void CollectionScreen::OnCollectionButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!onlyStore) return;
    ActiveScreen::OnBack();
    Manager().Show("CollectionPanel");
}
void CollectionScreen::OpenFromPreview(const char* panel) {
    SoundManager::PlayButtonTapSFX();
    for (const char* open : {"PlayerSkillPreviewPanel", "CompanionSkillPreviewPanel", "CollectionPanel"})
        Manager().ForceHide(open);
    Manager().Show(panel);
}

void CollectionScreen::OnBack() {
    if (dictionaryCompanionScreen->node->IsActiveIgnoringParents()) return CloseInfoScreen();
    SoundManager::PlayButtonTapSFX();
    ActiveScreen::OnBack();
}
