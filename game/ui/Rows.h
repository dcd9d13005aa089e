// A list of records, each drawn by one function into a copy of the pattern. Only rows that are seen exist, all as high
// as the pattern. The first is called "Row0", so guide, tour and tests say "Row2/Accept".
//
//   rows->Show(FriendData::Of(tab), [this](ListRow& row, const Friend& one) {
//       row.Say("Name", one.name), row.Say("Level", Localization::Level(one.level));
//       row.OnTap("Accept", [this, one] { StartTask(Work(Accept(one))); });
//   });
//
// Rows serve one record after the other: what is said nothing of is as in the pattern again. They are drawn anew each
// second, for what counts down there.
#pragma once
#include <map>
#include <memory>

#include "engine/core/Node.h"
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class ListRow : public Component {  // its widgets go by their names, itself by ""
public:
    Ref<Node> Widget(std::string_view name) const;             // a cell: Widget("Cell")->Get<ItemSlot>()
    void Say(std::string_view label, std::string_view words);  // as they are: nothing in them is a tag or a key
    void Picture(std::string_view image, Sprite sprite);
    void Show(std::string_view widget, bool on);
    void Fill(std::string_view slider, int value, int max);  // with "3 / 10" on it, if it has a text
    // The only one; none: grey. A tap does what the row said when the finger went down.
    void OnTap(std::string_view button, std::function<void()> action);

private:
    friend class Rows;
    enum Property { Words = 1, Face = 2, Visibility = 4, Bar = 8, Tap = 16 };
    struct Part {
        Ref<Node> widget, original;  // here, and in the pattern
        int said = 0, before = 0;    // in this drawing, and in the last
    };
    Node& Touch(std::string_view name, Property property);
    void Forget(Part& part, int properties);  // as in the pattern
    void Draw(int record, const std::function<void(ListRow&, int)>& draw);
    Ref<Node> pattern;
    std::map<std::string, Part, std::less<>> parts;
    int index = -1;  // of its record
};

class Rows : public Component {  // beside a ScrollView; columns follow from its width
public:
    Ref<Node> pattern, emptyText;           // emptyText is hidden until the first answer
    std::function<void()> onPulledPastEnd;  // pulled past the last one: the next page
    bool waits = false;                     // for that first answer: an empty list says nothing yet

    template <class T, class Draw>
    void Show(List<T> all, Draw draw) {  // draw(ListRow&, const T&); stays where it was
        auto records = std::make_shared<const List<T>>(std::move(all));
        Set(records->Count(), [records, draw](ListRow& row, int index) { draw(row, (*records)[index]); });
    }
    void ScrollToTop();      // by itself with another tab
    void Reveal(int index);  // scrolls there
    int Count() const { return count; }
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void Set(int recordCount, std::function<void(ListRow&, int)> drawOne);
    void Draw(bool all);
    void ScrollTo(float top);
    int FirstVisibleLine() const;
    Ref<Node> Content() const;
    std::function<void(ListRow&, int)> draw;
    List<Ref<ListRow>> rows;
    int count = 0, columns = 1, first = 0;
    float secondsSinceDraw = 0;  // seconds since all were drawn
};

void MarkChosenButton(const List<Ref<Button>>& buttons, int chosenIndex);  // one of several that exclude each other
