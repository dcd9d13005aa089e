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
    };  // the last six of our own: recipes, evolution stones, gems and other stones of old pieces, raids, tickets
    int type = Nowhere, stage = 0;  // from 1 on, over all maps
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
    Ref<Node> nowhere;
    List<Ref<ItemRequirementSlot>> itemRequirementSlots;

    void InitializeRequirementNavValues(const std::string& material);
    // Of another companion, or of any that two of fewer stars may become.
    void InitializeCompanionRequirementNavValues(const std::string& companion, int stars, bool isGachaOnlyCompanion);
    void OnCloseButtonClick();

    const std::string& Thing() const { return thing; }

    struct CompanionSource {              // as the book of companions has them
        std::string name, types, stages;  // "1.5", "3,17"; "-1": none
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
