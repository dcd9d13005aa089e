#include "game/items/growth/CompanionPicture.h"

#include "game/items/companions/CompanionFigure.h"

void ShowInPicture(Node& spawner, const std::string& petName, const char* templateSuffix, float heightShare) {
    auto figure = CompanionFigure::Show(spawner, petName, templateSuffix);
    if (!figure || !figure->State()) return;
    SkeletonState still(figure->State()->data);  // one that doesn't move
    Box edges = still.PictureEdges();            // seen from the feet
    float left = edges.left, right = std::max(edges.right, 1.f), top = std::max(edges.top, 1.f);
    constexpr float widthShare = .8f, largestScale = 2.4f;
    Vec2 feet = spawner.AnchoredPosition(), room = spawner.Parent()->Size();
    float scaleForWidth = room.x * widthShare / (right - left);
    float scaleForHeight = (room.y - feet.y) * heightShare / top;
    float scale = std::min({scaleForWidth, scaleForHeight, largestScale});
    float middle = (left + right) / 2 * scale;
    spawner.SetLocalScale({scale, scale, 1});
    spawner.SetAnchoredPosition({figure->flipX ? middle : -middle, feet.y});
}
