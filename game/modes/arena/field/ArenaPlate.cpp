// The plate over a fighter's head: name and health, in the colour of its side. Plates that would overlap lie above each
// other. A fallen fighter has none.
#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/battle/effects/DrawnApart.h"
#include "game/battle/player/PhotonControl.h"
#include "game/modes/arena/field/ArenaField.h"

class ArenaPlate : public Component {
public:
    Ref<Text> name;

    void OnEnabled() override {
        if (!All().Contains(this)) All().Add(this);
    }
    void OnDisabled() override { All().Remove(this); }

    void OnFrame() override {
        constexpr float above = 5.7f, rises = 8;  // height above the fighter; speed of rising, in units a second
        auto fighter = node->Parent()->GetInChildren<PhotonControl>(true);
        auto own = PlayerControllerParent::GetController();
        if (!fighter || !own) return;
        stands = fighter->Hp() >= 1;
        for (int i = 0; i < node->ChildCount(); i++) node->Child(i)->SetActive(stands);
        name->color = ArenaField::ColourOf(fighter->side);
        Vec3 at = node->Parent()->Position();
        if (auto drawn = node->Parent()->Get<DrawnApart>()) at.x = drawn->DrawnX();
        place = {at.x, at.y + above, at.z};
        while (const ArenaPlate* other = FindOverlapped()) place.y = other->place.y + height;
        const float step = rises * Time::delta, goal = place.y - at.y;
        const bool isFirstFrame = lift == 0;
        lift = isFirstFrame ? goal : lift + std::clamp(goal - lift, -step, step);
        node->SetPosition({node->Position().x, at.y + lift, at.z});
    }

private:
    static List<ArenaPlate*>& All() {
        static auto& all = *new List<ArenaPlate*>;
        return all;
    }
    // An older plate that this one would overlap; null: there is none.
    const ArenaPlate* FindOverlapped() const {
        constexpr float width = 3.4f;
        for (auto* other : All()) {
            if (other == this) break;
            Vec3 off = other->place - place;
            if (other->stands && std::abs(off.x) < width && std::abs(off.y) < height - .01f) return other;
        }
        return nullptr;
    }

    static constexpr float height = .95f;
    Vec3 place;      // where the plate is moving to
    float lift = 0;  // how far the plate is above its fighter now
    bool stands = false;
};
FIELDS(ArenaPlate, Component, name)
