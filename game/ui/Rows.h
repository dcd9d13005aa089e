// A list of records, each drawn by one function into a copy of the pattern. Only the rows in view exist, and all are as
// high as the pattern. The first is called "Row0", so the guide, the tour and tests can name a button "Row2/Accept".
//
//   rows->Show(FriendData::Of(tab), [this](ListRow& row, const Friend& one) {
//       row.Say("Name", one.name), row.Say("Level", Localization::Level(one.level));
//       row.OnTap("Accept", [this, one] { StartTask(Work(Accept(one))); });
//   });
//
// A row is used again for other records. A widget that the function does not set then looks as it does in the pattern.
// All rows are drawn again each second, so that countdowns go on. A row that the list's edge cuts off fades out.
#pragma once
#include <map>
#include <memory>

#include "engine/core/Node.h"
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class ListRow : public Component {  // its widgets have the pattern's names; "" is the row itself
public:
    Ref<Node> Widget(std::string_view name) const;             // for an item's cell: Widget("Cell")->Get<ItemSlot>()
    void Say(std::string_view label, std::string_view words);  // shown as they are, without tags or translation
    void Picture(std::string_view image, Sprite sprite);
    void Show(std::string_view widget, bool on);
    void Fill(std::string_view slider, int value, int max);  // with "3 / 10" on it, if it has a text
    // Sets the button's only action; without one the button is grey. A tap runs the action that the button had when the
    // finger went down.
    void OnTap(std::string_view button, std::function<void()> action);

private:
    friend class Rows;
    enum Property { Words = 1, Face = 2, Visibility = 4, Bar = 8, Tap = 16 };
    struct Part {
        Ref<Node> widget, patternWidget;  // the row's widget, and the same one in the pattern
        int setNow = 0, setBefore = 0;    // properties that were set in this drawing, and in the last
    };
    Node& Touch(std::string_view name, Property property);  // the widget, of which this property is being set
    void Forget(Part& part, int properties);                // makes them look as in the pattern
    void Draw(int record, const std::function<void(ListRow&, int)>& draw);
    Ref<Node> pattern;
    std::map<std::string, Part, std::less<>> parts;
    int index = -1;  // index of the record that it shows; -1: none
};

class Rows : public Component {  // on a ScrollView's node; its width decides the number of columns
public:
    Ref<Node> pattern, emptyText;           // emptyText is hidden until the first answer
    std::function<void()> onPulledPastEnd;  // called when the list was pulled past its end: loads the next page
    bool waits = false;                     // the first answer has not come yet, so `emptyText` stays hidden
    float lineAt = 1 / 3.f;                 // where the only line of cards stands: 0 at the top, 1 at the bottom
    bool fitsWindow = false;                // with few records, the list and the window around it are smaller

    template <class T, class Draw>
    void Show(List<T> all, Draw draw) {  // `draw(ListRow&, const T&)` draws a record; the list stays scrolled
        auto records = std::make_shared<const List<T>>(std::move(all));
        Set(records->Count(), [records, draw](ListRow& row, int index) { draw(row, (*records)[index]); });
    }
    void ScrollToTop();      // a ListScreen does so when another tab is chosen
    void Reveal(int index);  // scrolls to that record
    int Count() const { return count; }
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void Set(int recordCount, std::function<void(ListRow&, int record)> howToFillRow);
    enum Which { NewRows, AllRows };  // `NewRows`: those that have come into view since the last drawing
    void Draw(Which rowsToDraw);
    void FindPattern();
    // Rows that show none of these records are free for others. Returns them.
    List<Ref<ListRow>> ReleaseRowsOutside(int firstRecord, int endRecord);
    Ref<ListRow> FindRow(int record) const;  // empty if no row shows it
    Ref<ListRow> TakeOrMakeRow(List<Ref<ListRow>>& free);
    Vec2 PositionOf(int record) const;
    void ScrollTo(float top);
    void FadeCutRows() const;
    void FitWindow();
    int FirstVisibleLine() const;
    Ref<Node> Content() const;
    std::function<void(ListRow&, int record)> fillRow;
    List<Ref<ListRow>> rows;
    int count = 0, columns = 1, firstDrawnLine = 0;
    Vec2 fullSize;               // the list's size in the template
    float secondsSinceDraw = 0;  // time since all rows were drawn
};

void MarkChosenButton(const List<Ref<Button>>& buttons, int chosenIndex);  // shows which one is chosen
void MarkChosenTab(const List<Ref<Image>>& tabs, int chosenIndex);         // the same for a panel's tabs
