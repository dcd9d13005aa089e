// Hands quads that lie on the same page to the painter together, which is much cheaper than one by one.
#pragma once
#include "engine/draw/Painter.h"

namespace engine {

class QuadRun {
public:
    explicit QuadRun(Painter& painter) : painter(painter) {}
    QuadRun(const QuadRun&) = delete;
    ~QuadRun() { Flush(); }
    Painter::Vertex* Next(int wanted) {  // the four corners of one more
        if (wanted != page || count == most) Flush();
        page = wanted;
        return vertices + 4 * count++;
    }
    void Flush();  // before anything else is drawn

private:
    static constexpr int most = 32;
    Painter& painter;
    int page = -1, count = 0;
    Painter::Vertex vertices[4 * most];
};

}  // namespace engine
