// Places children in a row, a column or a grid, and fits widgets to what they hold. Hidden children take no room.
#pragma once
#include "engine/core/Node.h"

namespace engine {

class Layout : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void Rebuild();  // at once, with all layouts below; without this call it happens before each frame is drawn
    static void UpdateAll();

protected:
    virtual void Arrange() = 0;
};

class LayoutGroup : public Layout {
public:
    float gap = 0, pad = 0;
    bool fit = false;      // its size follows from its children's; a Fitter on its node does the same
    bool stretch = false;  // children fill a row's height, a column's width
    enum class Place { Start, Middle, End } from = Place::Start;

    bool FitsToChildren() const;

protected:
    List<Node*> Shown() const;
    void PlaceChild(Node& child, Vec2 upperLeft, Vec2 size) const;  // from the group's upper left corner, y down
};

class Row : public LayoutGroup {
    void Arrange() override;
};
class Column : public LayoutGroup {
    void Arrange() override;
};
class Grid : public LayoutGroup {
public:
    Vec2 cell{100, 100};
    int columns = 0;  // 0: as many as fit
private:
    void Arrange() override;
};

// Makes a text as large as its words need, like a speech bubble. A row, column or grid becomes as large as its children
// need.
class Fitter : public Layout {
public:
    bool horizontal = true, vertical = true;
    float maxWidth = 0;  // longer texts are wrapped; 0: no limit

private:
    void Arrange() override;
};

}  // namespace engine
