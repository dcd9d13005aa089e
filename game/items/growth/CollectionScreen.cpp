#include "game/items/growth/CollectionScreen.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/growth/CompanionSkillPreview.h"
#include "game/items/slots/ItemSlot.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BookCard, Component, companionParent, companionSelectAnim, dimmed, companionType, companionName,
       companionAmountLabel, companionGrade)
FIELDS(BookRing, Control, width)
FIELDS(DictionaryCompanionScreen, Component, petSpawner, petNameLabel, skillNameLabel, skillDescriptionLabel,
       dropDescriptionLabel, skillIconSprite, petGradeIconList, statNames, statValues)
FIELDS(CollectionScreen, ActiveScreen, onlyStore, cards, starButtons, totalCompObtained, companionReqArea, plusImage,
       equalImage, requirement, material, required, stone, result, requiredCount, stoneCount, bottomEvolveDesc,
       goButton, previewButton, dictionaryCompanionScreen)
CALLS(CollectionScreen, Turn, SelectStarButtonClick, OnCardClick, OnRequirementClick, OnStoneClick, OnGoButtonClick,
      OnShowCompanionInfoScreen, CloseInfoScreen, OnPremiumButtonClick, OnCollectionButtonClick,
      OnPremiumCompanionSkillPreview, OnPlayerSkillDemoClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static const char* TypeName(int type) {
    constexpr const char* types[] = {"",        "Assassin", "Tanker",       "Archer", "SupportBuff",
                                     "Fighter", "Mage",     "SupportDeBuff"};
    return type > 0 && type < int(std::size(types)) ? types[type] : "";
}
static bool Fights(int type) { return type != 4 && type != 7; }

// --- What the book tells

List<BookCompanion> CollectionScreen::Read(const JSONNode& answer) {
    auto column = [&](const char* key) { return Split(answer[key].AsText(), ','); };
    auto names = column("Pet_Name"), grades = column("Pet_Grade"), stages = column("Value");
    auto ways = column("Navigation"), types = column("Pet_type");
    auto into = column("Main"), from = column("Required"), stones = column("Gemstone");
    auto counts = column("Required_EvoStone_Count");
    auto at = [](auto& words, int i) { return i < words.Count() ? std::string(words[i]) : std::string(); };
    List<BookCompanion> book;
    for (int i = 0; i < names.Count(); i++) {
        BookCompanion one{.name = std::string(names[i]),
                          .grade = ToIntOr0(at(grades, i)),
                          .type = ToIntOr0(at(types, i)),
                          .way = ToIntOr0(at(ways, i))};
        if (one.grade < 1 || one.grade > BookCompanion::greatest) continue;
        if (int stage = ToIntOr0(at(stages, i))) one.stages.Add(stage);
        for (int k = 0; k < into.Count() && one.required == "None"; k++)
            if (into[k] == one.name)
                one.required = at(from, k), one.stone = at(stones, k), one.stones = ToIntOr0(at(counts, k));
        for (auto& pet : PetInventoryDataHandler::Instance().petInventorySlotArray)
            one.owned += pet->itemID && pet->petName == one.name;
        book.Add(one);
    }
    std::stable_sort(book.begin(), book.end(), [](auto& one, auto& other) {
        return std::tuple(one.grade, one.owned > 0) > std::tuple(other.grade, other.owned > 0);
    });
    return book;
}

int CollectionScreen::StageFor(const BookCompanion& companion) {
    int open = 0;
    for (int stage : companion.stages)
        if (stage - 1 <= GameInformation::ChangeStageAvail) open = stage;
    if (open || companion.stages.empty()) return open;
    return *std::min_element(companion.stages.begin(), companion.stages.end());
}

Task CollectionScreen::Load() {
    Answer answer = co_await Ask({.script = "Collectibles/renew_Companion", .root = "companion"});
    if (!answer) co_return;
    book = Read(answer.data);
    if (onlyStore) std::erase_if(book, [](auto& one) { return one.way != BookCompanion::FromStore; });
    int best = 0;
    for (auto& one : book)
        if (one.owned) best = std::max(best, one.grade);
    SelectStarButtonClick(best ? best : BookCompanion::greatest);
}

void CollectionScreen::OnFirstFrame() { StartTask(Load()); }

// --- Turning the pages

const BookCompanion* CollectionScreen::Selected() const { return selected < book.Count() ? &book[selected] : nullptr; }

int CollectionScreen::Place(const std::string& name) const {
    for (int i = 0; i < book.Count(); i++)
        if (book[i].name == name) return i;
    return -1;
}

void CollectionScreen::Turn(int by) {
    SoundManager::PlayButtonTapSFX();
    if (book.empty()) return;
    shownFirst = (shownFirst + by + book.Count()) % book.Count();
    selected = shownFirst;
    isOld = true;
}

float BookRing::Way(const Pointer& pointer) const { return ToLocal(pointer.screen).x - ToLocal(pointer.start).x; }
void BookRing::OnDrag(Pointer& pointer) {
    node->SetAnchoredPosition({std::clamp(Way(pointer), -width, width), node->AnchoredPosition().y});
}
void BookRing::OnDragEnd(Pointer& pointer) {
    node->SetAnchoredPosition({0, node->AnchoredPosition().y});
    if (int by = int(std::round(Way(pointer) / width))) node->GetInParents<CollectionScreen>()->Turn(-by);
}

void CollectionScreen::SelectStarButtonClick(int star) {
    SoundManager::PlayButtonTapSFX();
    for (int i = 0; i < book.Count(); i++)
        if (book[i].grade <= star) {
            shownFirst = selected = i;
            break;
        }
    isOld = true;
}

void CollectionScreen::OnCardClick(int card) {
    SoundManager::PlayButtonTapSFX();
    if (card >= book.Count()) return;
    selected = (shownFirst + card) % book.Count();
    isOld = true;
}

// --- Drawing

void BookCard::Show(const BookCompanion& companion, bool isSelected) {
    CompanionFigure::Show(*companionParent, companion.owned ? companion.name : "", "Collection");
    dimmed->node->SetActive(!companion.owned);
    dimmed->sprite = Sprites::Find("peticonbundle", companion.name);
    companionSelectAnim->SetActive(isSelected);
    companionType->sprite = CompanionFigure::ClassIcon(TypeName(companion.type));
    companionName->text = Localization::Localize(companion.name);
    companionAmountLabel->text = "X " + std::to_string(companion.owned);
    CompanionFigure::ShowStars(companionGrade, companion.grade);
}

void CollectionScreen::Redraw() {
    int obtained = 0;
    for (auto& one : book) obtained += one.owned > 0;
    totalCompObtained->Get<Text>()->text =
        Format("{0} : {1} / {2}", Localization::Localize("Obtained"), obtained, book.Count());
    for (int i = 0; i < cards.Count(); i++) {
        cards[i]->node->SetActive(i < book.Count());
        if (i >= book.Count()) continue;
        int place = (shownFirst + i) % book.Count();
        cards[i]->Show(book[place], place == selected);
    }
    auto* companion = Selected();
    companionReqArea->SetActive(companion);
    for (int i = 0; i < starButtons.Count(); i++)
        starButtons[i]->node->Get<Image>()->sprite = Sprites::Find(
            "renewuiresource", companion && companion->grade == i + 1 ? "button_Selected" : "button_SkyBlueEdge");
    if (companion) ShowRequirement(*companion);
}

void CollectionScreen::ShowRequirement(const BookCompanion& one) {
    constexpr int material_ = ItemSlot::Material, withStones = 5;  // and with a skill that is worth a look
    bool isFound = one.grade == 1 || one.way == BookCompanion::FromEvents;
    bool isBought = one.way == BookCompanion::FromStore, isByChance = one.grade == 2;
    bool needsStones = one.grade >= withStones && !isFound && !isBought && one.stones;
    requirement->SetActive(!isFound && !isBought), equalImage->SetActive(!isFound && !isBought);
    material->SetActive(needsStones), plusImage->SetActive(needsStones);
    required->SetItemImage(ItemSlot::Companion, isByChance ? "" : one.required, 0, one.grade - 1);
    requiredCount->text = isByChance ? "? x 2" : "x 2";
    stone->SetItemImage(material_, one.stone, 0, 1);
    stoneCount->text = "x " + std::to_string(one.stones);
    result->SetItemImage(ItemSlot::Companion, one.name, 0, one.grade);
    goButton->node->SetActive(StageFor(one) > 0);
    previewButton->SetActive(one.grade >= withStones);
    bottomEvolveDesc->text = Localization::Localize(
        one.way == BookCompanion::FromEvents ? "It can be obtained through events."
        : isBought                           ? "Can be obtained through a companion purchase at the store."
        : one.grade == 1                     ? "Can be obtained on an adventure stage"
        : isByChance
            ? "if You can evolve (combine) the same colleague, you can acquire a second-star colleague randomly"
            : "by same companion Can be obtained through evolution (synthesis)");
}

// --- The ways on

void CollectionScreen::OnRequirementClick() {
    SoundManager::PlayButtonTapSFX();
    auto* one = Selected();
    if (!one) return;
    if (int place = Place(one->required); place >= 0 && one->grade > 2) {
        shownFirst = selected = place;
        isOld = true;
    } else
        ShowCompanionSources(one->name, one->grade, one->way == BookCompanion::FromStore);
}

void CollectionScreen::OnStoneClick() {
    if (auto* one = Selected()) ShowSources(one->stone);
}

void CollectionScreen::OnGoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto* one = Selected();
    if (one && StageFor(*one)) Source{Source::Stage, StageFor(*one)}.Go(one->name);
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
    auto preview = one ? Manager().Show("CompanionSkillPreviewPanel").As<CollectionCompanionSkillPreview>()
                       : Ref<CollectionCompanionSkillPreview>();
    if (preview) preview->SetCompanion(one->name, Fights(one->type), one->grade);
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
    ActiveScreen::OnBack();
    Manager().Show("PlayerSkillPreviewPanel");
}
void CollectionScreen::OnCollectionButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!onlyStore) return;
    ActiveScreen::OnBack();
    Manager().Show("CollectionPanel");
}

void CollectionScreen::OnBack() {
    if (dictionaryCompanionScreen->node->ActiveSelf()) return CloseInfoScreen();
    SoundManager::PlayButtonTapSFX();
    ActiveScreen::OnBack();
}

// --- A kind in detail

std::string DictionaryCompanionScreen::DropDescription(int kind) {
    constexpr int perMap = 15;
    std::string stages, text;
    for (auto& drop : GameDictionary::stageDropCompInfoList)
        if (drop.Equipment_ID == kind)
            stages += (stages.empty() ? "" : ", ") +
                      Format("{0}-{1}", (drop.Stage_Number - 1) / perMap + 1, (drop.Stage_Number - 1) % perMap + 1);
    if (!stages.empty()) text = " - " + Localization::Localize("Obtain stage") + " : " + stages + "\n";
    for (auto& step : GameDictionary::companionEvolveInfoList) {
        if (step.Pet_Evolve_ID != kind) continue;
        for (auto& from : GameDictionary::companionInfoList)
            if (from.Companion_ID == step.Pet_Evolve_ReqPetID)
                text += " - " + Localization::Localize("Material for evolution") + " : " +
                        Localization::Localize("Max strengthen") + " " + Localization::Localize(from.Companion_Name) +
                        " x 2";
        if (step.Pet_Evolve_ReqItem_Count)
            text += ", " + Localization::Localize(step.Pet_Evolve_ReqItem_Name) + " x " +
                    std::to_string(step.Pet_Evolve_ReqItem_Count);
        break;
    }
    return text;
}

void DictionaryCompanionScreen::ShowInfo(const std::string& name) {
    auto* info = GameDictionary::FindCompanion(name);
    if (!info) return;
    CompanionFigure::Show(*petSpawner, name);
    petNameLabel->text = Localization::Localize(name);
    CompanionFigure::ShowStars(petGradeIconList, info->Companion_Grade_ID);
    skillNameLabel->text = Localization::Localize(info->Skill_Name);
    skillDescriptionLabel->text = Localization::Localize(info->Skill_Desc);
    Sprite skill = Sprites::Find("petskill1bundle", info->Skill_Name);
    skillIconSprite->sprite = skill ? skill : Sprites::Find("petskill1bundle", "Razor Claw");
    dropDescriptionLabel->text = DropDescription(info->Companion_ID);

    constexpr float least = .8f;
    auto range = [](double from, double to) {
        return GameFormulas::DetailWindowDamageViewType(from, true) + " ~ " +
               GameFormulas::DetailWindowDamageViewType(to, true);
    };
    List<std::pair<const char*, std::string>> lines;
    bool fights = Fights(info->Companion_Type_ID);
    if (fights) lines.Add({"Damage", range(info->Attack_Min_Min * least, info->Attack_Min_Max)});
    lines.Add({"HP", range(info->HP_Min, info->HP_Max)});
    lines.Add({"Defense", range(info->DEF_Min, info->DEF_Max)});
    if (fights) lines.Add({"Critical rate", Format("{0}% ~ {1}%", info->CRIT_Rate_Min, info->CRIT_Rate_Max)});
    if (name.starts_with("Dina")) {
        const char* more = name == "Dina" ? "10%" : "50%";
        lines.Add({"Bonus Exp Up", more}), lines.Add({"Gold Drop Count UP", more});
    }
    for (int i = 0; i < statNames.Count(); i++) {
        statNames[i]->text = i < lines.Count() ? Localization::Localize(lines[i].first) : "";
        statValues[i]->text = i < lines.Count() ? lines[i].second : "";
    }
}

// --- For whoever asks where a companion comes from

static List<RequirementNavScreen::CompanionSource> CompanionSources() {
    List<RequirementNavScreen::CompanionSource> all;
    for (auto& info : GameDictionary::companionInfoList) {
        std::string types, stages;
        for (auto& drop : GameDictionary::stageDropCompInfoList)
            if (drop.Equipment_ID == info.Companion_ID)
                stages += (stages.empty() ? "" : ",") + std::to_string(drop.Stage_Number);
        if (!stages.empty()) types = std::to_string(Source::Stage);
        auto add = [&](int type) { types += (types.empty() ? "" : ".") + std::to_string(type); };
        if (info.Navigation_ID == BookCompanion::FromStore) add(Source::ItemMall);
        for (auto& step : GameDictionary::companionEvolveInfoList)
            if (step.Pet_Evolve_ID == info.Companion_ID) {
                add(Source::Companions);
                break;
            }
        all.Add({.name = info.Companion_Name,
                 .types = types,
                 .stages = stages.empty() ? "-1" : stages,
                 .stars = info.Companion_Grade_ID});
    }
    return all;
}
static const bool known = (RequirementNavScreen::companionSources = CompanionSources, true);
