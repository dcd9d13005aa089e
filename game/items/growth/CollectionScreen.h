// The book of all companions shows five at a time: the highest grade first, and in each grade those that the player
// owns first. The screen also says what the chosen companion evolves from and where it is found; a button leads there.
#pragma once
#include "engine/ui/Control.h"
#include "game/ui/ActiveScreen.h"

class ItemSlot;
struct DictionaryCompanionInfo;

struct CompanionBookEntry {
    std::string name;
    int grade = 0, type = 0, way = 0, owned = 0;
    List<int> stages;  // their numbers, from 1 on
    std::string required = "None", stone = "None";
    int stones = 0;

    enum Way { FromStore = 4, FromEvents = 10 };  // other ways follow from the grade
    static constexpr int maxGrade = 7;
    static bool Fights(int type) { return type != 4 && type != 7; }  // types 4 and 7 support
};

class BookCard : public Component {
public:
    Ref<Node> companionParent, companionSelectAnim;
    Ref<Image> dimmed, companionType;
    Ref<Text> companionName, companionAmountLabel;
    List<Ref<Node>> companionGrade;
    void Show(const CompanionBookEntry& companion, bool isSelected);
};

// The row of cards, which a finger can drag.
class BookRing : public Control {
public:
    float width = 222;  // the width of a card
    int HandledEvents() const override { return Drag; }
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

private:
    float DraggedWidth(const Pointer& pointer) const;  // above 0: to the right
};

// Details of a companion, shown over the book.
class DictionaryCompanionScreen : public Component {
public:
    Ref<Node> petSpawner;
    Ref<Text> petNameLabel, skillNameLabel, skillDescriptionLabel, dropDescriptionLabel;
    Ref<Image> skillIconSprite;
    List<Ref<Node>> petGradeIconList;
    List<Ref<Text>> statNames, statValues;
    void ShowInfo(const std::string& name);
    static std::string DropDescription(const DictionaryCompanionInfo& companion);
};

class CollectionScreen : public ActiveScreen {
public:
    bool onlyStore = false;  // true: the book of premium companions
    List<Ref<BookCard>> cards;
    List<Ref<Button>> starButtons;
    Ref<Node> totalCompObtained, companionReqArea, plusImage, equalImage, requirement, material, previewButton;
    Ref<ItemSlot> required, stone, result;
    Ref<Text> stoneCount, bottomEvolveDesc, skillName, skillWords;
    Ref<Node> skill;  // shown for a companion that isn't made from others
    Ref<Image> skillIcon;
    Ref<Button> goButton;
    Ref<DictionaryCompanionScreen> dictionaryCompanionScreen;

    void Turn(int steps);
    void SelectStarButtonClick(int star);
    void OnCardClick(int card);
    void OnRequirementClick();  // leads to the companion that this one evolves from, or to its sources
    void OnStoneClick();
    void OnGoButtonClick();
    void OnShowCompanionInfoScreen();
    void OnPremiumCompanionSkillPreview();
    void CloseInfoScreen();
    void OnPremiumButtonClick();
    void OnCollectionButtonClick();
    void OnPlayerSkillDemoClick();

    void OnFirstFrame() override;
    void Redraw() override;
    void OnBack() override;

    static void OpenFromPreview(const char* panel);  // opens a book and closes the previews above the old one
    static List<CompanionBookEntry> Read(const JSONNode& answer);  // the result is in the order of the book
    static List<CompanionBookEntry> ReadOlderFormat(const std::string& answer);
    static List<CompanionBookEntry> ReadPremiumCompanions(const std::string& answer);
    // Returns the last open stage where the companion is found; if none is open, the first one; 0 if it is found on no
    // stage.
    static int StageWhereFound(const CompanionBookEntry& companion);

private:
    Task Load();
    void TurnToGrade(int grade);
    const CompanionBookEntry* Selected() const;
    void DrawCards();
    void DrawStarButtons(int shownGrade);
    void ShowRequirement(const CompanionBookEntry& companion);
    void DrawRequiredCompanion(const CompanionBookEntry& made);
    void DrawRequiredStones(const CompanionBookEntry& made);
    void DrawRecipe(const CompanionBookEntry& made, bool isShown);
    void DrawSkill(const std::string& companion, bool isShown);
    void DrawButtons(const CompanionBookEntry& companion);
    int Place(const std::string& name) const;
    List<CompanionBookEntry> book;
    int firstVisible = 0, selected = 0;  // indices in `book`
};
