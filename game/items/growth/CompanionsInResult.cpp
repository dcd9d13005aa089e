// In the result of strengthening, companions stand before a light themselves: their small pictures would be blurred.
#include "engine/ui/Graphics.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"

class CompanionsInResult : public Component {
public:
    void OnFrame() override {
        auto screen = node->Get<ResultScreen>();
        for (auto& cell : {screen->before, screen->after}) Show(*cell);
    }

private:
    static void Show(const UpgradeSlot& cell) {
        bool isCompanion = bool(cell.thing.petItemData);
        cell.itemImage->node->SetActive(!isCompanion);
        Ref<Node> light = cell.backgroundImage->node->Find("Light");
        if (!light && isCompanion) light = AddLight(*cell.backgroundImage->node);
        if (!light) return;
        light->SetActive(isCompanion);
        Node& feet = *light->Parent()->Find("Feet");
        // This runs in each frame, so the figure is only changed when the cell shows another companion.
        std::string name = isCompanion ? cell.thing.petItemData->petName : "";
        std::string figure = feet.ChildCount() ? feet.Child(0)->name : "";  // begins with the companion's name
        bool isShown = name.empty() ? figure.empty() : figure.starts_with(name);
        if (!isShown) ShowInPicture(feet, name);
    }
    static Ref<Node> AddLight(Node& cell) {
        constexpr float aboveTheStars = 34;
        Ref<Node> light = Node::Create("Light", &cell), feet = Node::Create("Feet", &cell);
        light->SetRect({.sizeDelta = cell.Size()});
        light->Add<Image>()->sprite = Sprites::Find("armor_glow");
        feet->SetRect({.anchorMin = {.5f, 0},
                       .anchorMax = {.5f, 0},
                       .anchoredPosition = {0, aboveTheStars},
                       .sizeDelta = {10, 10}});
        return light;
    }
};
FIELDS(CompanionsInResult, Component)
