// Places children in a row, a column or a grid. Hidden children take no room.
#pragma once
#include "engine/core/Node.h"

namespace engine {

class LayoutGroup : public Component {
public:
    float gap = 0, pad = 0;
    bool fit = false;      // its own size follows from the children's
    bool stretch = false;  // children fill it across
    enum class Place { Start, Middle, End } from = Place::Start;

    void OnEnabled() override;
    void OnDisabled() override;
    void Rebuild();  // at once; otherwise it happens before drawing and touching
    static void UpdateAll();

protected:
    List<Node*> Shown() const;
    virtual void Arrange() = 0;
    void Put(Node& child, Vec2 corner, Vec2 size) const;  // from the upper left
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

}  // namespace engine
