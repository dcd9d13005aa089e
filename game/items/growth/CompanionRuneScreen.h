// The runes of a great companion: a board of nine places for attack, one for defence, one for health. A rune is dragged
// to its place, or tapped, and then the place. Three in a line give more.
#pragma once
#include "engine/ui/Control.h"
#include "engine/world/ClipPlayer.h"
#include "game/items/growth/CompanionBench.h"

class ItemViewer;

class EquippedRuneSlot : public Control {  // a place of the board
public:
    int place = 0;
    int HandledEvents() const override { return Drop; }
    void OnDrop(Pointer&) override;
    Ref<Image> backgroundImage, runeItemImage;
    Ref<Node> lockImage;
    Ref<Text> gradeText;
};

// A rune of the list: it can also be dragged to its place, or onto its like. Those lie in one stack mostly: it goes
// out and comes back.
class RuneInventorySlot : public Control {
public:
    int HandledEvents() const override { return Drag | Drop; }
    void OnDrop(Pointer& pointer) override;
    void OnDragBegin(Pointer&) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer&) override;

private:
    bool hasLeftCell = false;
};

class CompanionRuneScreen : public CompanionBench {
public:
    enum Group { Attack, Defense, HP };
    struct RuneEquipment {
        std::string runeName, runeDescription;
        int runeGrade = 0;
        bool isLock = false;
    };
    using Board = std::array<RuneEquipment, 9>;
    static constexpr int lines[8][3] = {{0, 3, 6}, {1, 4, 7}, {2, 5, 8}, {0, 1, 2},
                                        {3, 4, 5}, {6, 7, 8}, {0, 4, 8}, {6, 4, 2}};

    List<Ref<Button>> runeTypeButtonImages;
    List<Ref<EquippedRuneSlot>> normalRuneSlots;
    List<Ref<Node>> bingoLine;
    List<Ref<Image>> lineBonusSlots;
    List<Ref<Text>> lineBonusValues;
    Ref<Text> descriptionText, stats, runeName, runeDescription;
    Ref<ItemViewer> runeList, bearerList;
    Ref<Button> combineButton;
    Ref<ClipPlayer> runeEquipmentEffect;
    Ref<Image> draggingImage;
    Ref<Node> nobody;

    void OnRuneTypeButtonClick(int type);
    void OnBoardSlotClick(int place) { Touch(place, false); }  // a filled one is explained
    void Touch(int place, bool dropped);
    bool PickUpRune(const Thing& rune);  // not while at work
    void ClearSelection();
    void CombineWith(const Thing& other);  // the lifted one is let go over it
    void OnCombineButtonClick();
    void OnHelpButtonClick();

    void OnCreated() override;
    void OnFirstFrame() override;
    void Redraw() override;

protected:
    void ToggleMaterial(const PetItem&) override {}
    bool IsMaterial(int) const override { return false; }
    void Draw(const PetItem& pet) override;

private:
    static List<Thing> RuneBearers();
    const Board& Shown() const;  // of the companion, in the group that is open
    void DrawBoard();
    Thing Chosen() const;
    Task Load();
    Task Unlock(int place);
    Task Insert(int place);
    void ShowRuneInfo(int place);
    Task Combine();
    void PlayEffect(Node& at, const char* clip);
    Task PlayLineEffects(Board before, int place);  // the lines that are full now
    static Board ReadBoard(const JSONNode& row);

    std::map<int, std::array<Board, 3>> boards;     // by companion
    List<int> unlockPrices;                         // from the fifth open place on
    std::array<List<double>, 3> lineBonusPercents;  // for one full line, two...
    int group = Attack, chosen = 0;                 // its kind
};

class RuneInformationPanel : public ActiveScreen {
public:
    Ref<Image> runeImage;
    Ref<Text> runeNameText, runeDescriptionText;
    Ref<Node> setButton;            // puts the chosen rune there instead
    std::function<void()> onSet{};  // none: none is chosen
    void OnSetButtonClick();
    void OnBackButtonClick();
};
