// The runes of a companion with five or more stars: three boards of nine places, for attack, defence and health. The
// player drags a rune to a place, or taps the rune and then the place. Three runes in a line give a bonus.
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

// A rune in the list. It can be dragged to a place of the board, or onto an equal rune to combine the two. Equal runes
// mostly lie in one stack, so the player can also drag a rune out of its cell and back into it to combine two.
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
    static constexpr int lines[8][3] = {{0, 3, 6}, {1, 4, 7}, {2, 5, 8},  // the columns
                                        {0, 1, 2}, {3, 4, 5}, {6, 7, 8},  // the rows
                                        {0, 4, 8}, {6, 4, 2}};            // the diagonals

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
    void OnBoardSlotClick(int place) { UsePlace(place, false); }  // if it is filled, shows the rune's details
    void SetChosenRune(int place) { UsePlace(place, true); }      // also where another rune is
    bool PickUpRune(const Thing& rune);                           // false: refused, because the panel is busy
    void ClearSelection();
    void CombineRuneWith(const Thing& other);  // the dragged rune was dropped on `other`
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
    static List<Thing> CompanionsThatCanHaveRunes();
    const Board& Shown() const;  // the companion's board in the open group
    void DrawLists(const List<Thing>& bearers);
    void DrawChosenRune(const char* hint);  // `hint`: shown while no rune is chosen
    void DrawBoard();
    void DrawLineBonuses();
    void DrawGains(const PetItem& pet);  // what the runes and the full lines bring together
    void OnRuneTap(const Thing& rune);
    void OnBearerTap(const Thing& pet);
    Thing Chosen() const;
    void UsePlace(int place, bool mayReplaceRune);
    const RuneEquipment& RuneAt(int place) const { return Shown()[std::size_t(place)]; }
    void OfferToUnlock(int place);
    Task Load();
    Task Unlock(int place);
    void ReadPrices(const JSONNode& diamonds);
    void ReadLineBonuses(const JSONNode& data);
    void ReadBoards(const JSONNode& bearers);
    struct Request InsertRequest(const Thing& rune, int place) const;
    Task Insert(int place);
    Task ShowOutcome(JSONNode data, int place);  // of setting a rune in
    void ShowRuneInfo(int place);
    Task Combine();
    void PlayEffect(Node& at, const char* clip);
    Task PlayLineEffects(Board before, int place);  // plays an effect along the lines that the new rune has filled
    static Board ReadBoard(const JSONNode& row);

    std::map<int, std::array<Board, 3>> boards;     // by the companion's id
    List<int> placeUnlockPrices;                    // diamonds for the fifth open place, the sixth...
    std::array<List<double>, 3> lineBonusPercents;  // the bonus for one full line, for two...
    int group = Attack;
    int chosen = 0;  // the selected rune's kind; 0: none
};

class RuneInformationPanel : public ActiveScreen {
public:
    Ref<Image> runeImage;
    Ref<Text> runeNameText, runeDescriptionText;
    Ref<Node> setButton;            // replaces this rune with the chosen one
    std::function<void()> onSet{};  // what `setButton` does
    void OnSetButtonClick();
    void OnBackButtonClick();
};
