#include "game/items/growth/CompanionPicture.h"

#include "game/items/companions/CompanionFigure.h"

void ShowInPicture(Node& spawner, const std::string& petName, const char* templateSuffix, float high) {
    auto figure = CompanionFigure::Show(spawner, petName, templateSuffix);
    if (!figure || !figure->State()) return;
    SkeletonState still(figure->State()->data);  // one that doesn't move
    float left = 0, right = 1, top = 1;
    for (int i = 0; i < int(still.data->slots.size()); i++) {
        auto part = still.GetAttachment(i);
        if (!part) continue;
        const Flat& bone = still.BoneTransform(still.data->slots[std::size_t(i)].bone);
        for (auto& corner : part->edge) {
            Vec2 at = bone * corner;
            left = std::min(left, at.x), right = std::max(right, at.x), top = std::max(top, at.y);
        }
    }
    constexpr float wide = .8f, largest = 2.4f;
    Vec2 feet = spawner.AnchoredPosition(), room = spawner.Parent()->Size();
    float scale = std::min({room.x * wide / (right - left), (room.y - feet.y) * high / top, largest});
    float middle = (left + right) / 2 * scale;
    spawner.SetLocalScale({scale, scale, 1});
    spawner.SetAnchoredPosition({figure->flipX ? middle : -middle, feet.y});
}
