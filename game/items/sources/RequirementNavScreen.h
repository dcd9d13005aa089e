// Where something that is missing comes from: a row for each source, with a button that leads there.
#pragma once
#include "game/ui/ActiveScreen.h"

class ItemSlot;

struct Source {
    enum Type {
        Nowhere,
        Stage,
        Blacksmith,
        Merchant,
        ItemMall,
        Companions,
        Inventory,
        Skills,
        Arena,
        Friends,
        Recipe,
        Smelting,
        Dismantling,
        Extraction,
        Raids,
        Tickets
    };  // Smelting makes evolution stones; Dismantling and Extraction take fragments and stones out of old pieces
    int type = Nowhere, stage = 0;  // `stage`: counted from 1 over all maps
    std::string Label() const;
    void Go(const std::string& thing) const;
    bool operator==(const Source&) const = default;
};

class ItemRequirementSlot : public Component {
public:
    Ref<Text> navigationLabel;
    Source source;
    void Show(const Source& source);
    void OnGoButtonClick();
};

class RequirementNavScreen : public ActiveScreen {
public:
    Ref<ItemSlot> requirement;
    Ref<Text> requirementNameLabel, requirementDescLabel;
    Ref<Node> nowhere, Window;
    List<Ref<ItemRequirementSlot>> itemRequirementSlots;

    void InitializeRequirementNavValues(const std::string& material);
    // Shows where to get a companion with so many stars. For 2 and 3 stars these are the sources of all companions with
    // one star less, because two equal ones evolve into a random companion with one star more.
    void InitializeCompanionRequirementNavValues(const std::string& companion, int stars, bool isGachaOnlyCompanion);
    void OnCloseButtonClick();

    const std::string& Thing() const { return thing; }

    struct CompanionSource {              // where to get a companion, as the tables of companions tell it
        std::string name, types, stages;  // types like "1.5" (1 and 5), stages like "3,17"; "-1": no stage
        int stars = 0;
    };
    static inline std::function<List<CompanionSource>()> companionSources;

private:
    void Fill(const List<Source>& sources);
    Task LoadMerchantData(std::string material);
    std::string thing;
};

void ShowMaterialSources(const std::string& material);
void ShowCompanionSources(const std::string& companion, int stars, bool isGachaOnlyCompanion);
