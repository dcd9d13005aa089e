#include "game/items/detail/ThingWork.h"

#include "engine/ui/Controls.h"
#include "game/core/records/BuildData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/items/accessories/AccessoryDemise.h"
#include "game/items/accessories/AccessoryEvolution.h"
#include "game/items/accessories/AccessoryGivingOptions.h"
#include "game/items/accessories/AccessoryUpgrade.h"
#include "game/items/blacksmith/BlacksmithAdvanceScreen.h"
#include "game/items/blacksmith/BlacksmithUpgradeEquipmentScreen.h"
#include "game/items/costumes/CostumeBench.h"
#include "game/items/reforge/BlacksmithDemiseScreen.h"
#include "game/items/reforge/BlacksmithFusionScreen.h"
#include "game/items/reforge/BlacksmithReforgeScreen.h"
#include "game/items/reforge/BlacksmithTranscendenceScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Grade = AccessoryItem::AccessoryGrade;
using Type = ArmorItem::ItemType;

// --- Kinds of things

static bool IsWeaponOrArmor(const Thing& thing) { return thing.Piece() && !thing.Piece()->isCostume; }
constexpr int firstTierLevel = 75, lastFusionLevel = 69;
static bool IsPieceWithoutTier(const Thing& thing) {
    return IsWeaponOrArmor(thing) && thing.Piece()->displayType == 0 && thing.Piece()->itemLevel < firstTierLevel;
}
static bool IsTierPiece(const Thing& thing) {
    return IsWeaponOrArmor(thing) && thing.Piece()->displayType == 0 && thing.Piece()->itemLevel >= firstTierLevel;
}
template <Type type>
static bool IsCostumeOfType(const Thing& thing) {
    return thing.Kind() == ItemSlot::Costume && thing.armorItemData->itemType == type;
}
static bool CanMerge(const Thing& costume) {
    static const std::set<int> ids{875, 876, 933, 934};
    return ids.contains(costume.armorItemData->equipmentId);
}
static bool IsAccessory(const Thing& thing) { return bool(thing.accessoryData); }
static bool CanInherit(const Thing& thing) {
    return !thing.accessoryData->IsForCompanion() && !AccessoryDemise::WhyCannotInherit(*thing.accessoryData);
}

static bool IsFragment(const Thing& thing) {
    constexpr int first = 272, last = 288;
    return thing.materialItemData && thing.materialItemData->material_EquipmentID >= first &&
           thing.materialItemData->material_EquipmentID <= last;
}

static const char* Never(const Thing&) { return nullptr; }
// `unfit`: the function of the work's own panel that returns why it refuses a thing.
template <auto unfit>
static const char* WhyRefusedBy(const Thing& thing) {
    if constexpr (std::is_invocable_v<decltype(unfit), const AccessoryItem&>)
        return unfit(*thing.accessoryData);
    else if constexpr (std::is_invocable_v<decltype(unfit), const EquipmentItem&>)
        return unfit(*thing.Piece());
    else
        return unfit(*thing.armorItemData);
}

// --- The kinds of work

static constexpr const char* extraction = "ItemExtractionPanel";
static const ThingWork works[] = {
    {"Strengthens", "BlacksmithUpgradeEquipmentPanel", IsPieceWithoutTier,
     WhyRefusedBy<BlacksmithUpgradeEquipmentScreen::WhyCannotUpgrade>},
    {"LimitBreak", "BlacksmithAdvancePanel", IsPieceWithoutTier,
     WhyRefusedBy<BlacksmithAdvanceScreen::WhyCannotAddStar>},
    {"Fusion", "BlacksmithFusionSystemPanel",
     [](const Thing& thing) { return IsPieceWithoutTier(thing) && thing.Piece()->itemLevel <= lastFusionLevel; },
     WhyRefusedBy<BlacksmithFusionScreen::WhyCannotFuse>},
    {"Ascension", "BlacksmithAscensionPanel",
     [](const Thing& thing) {
         return (IsPieceWithoutTier(thing) || IsTierPiece(thing)) && thing.Piece()->itemLevel > lastFusionLevel;
     },
     WhyRefusedBy<BlacksmithFusionScreen::WhyCannotAscend>},
    {"Reforge", "BlacksmithReforgePanel", IsTierPiece, WhyRefusedBy<BlacksmithReforgeScreen::WhyCannotReforge>},
    {"Transcendence", "BlacksmithTranscendencePanel", IsTierPiece,
     WhyRefusedBy<BlacksmithTranscendenceScreen::WhyCannotTranscend>},
    {"Reinforce inherit", "BlacksmithDemisePanel",
     [](const Thing& thing) {
         bool isThailand = BuildData::Instance().locate == BuildData::LocateType::Thailand;
         return IsWeaponOrArmor(thing) && thing.Piece()->displayType >= 1 && !isThailand;
     },
     WhyRefusedBy<BlacksmithDemiseScreen::WhyCannotInherit>},
    {"Into stones", extraction, IsWeaponOrArmor,
     [](const Thing& thing) { return thing.IsWorn() ? "Take it off first." : nullptr; }},

    {"Compose", "BlacksmithAuraCombinedPanel", IsCostumeOfType<Type::AURAEFFECT>,
     WhyRefusedBy<BlacksmithAuraCombinedScreen::WhyCannotCombine>},
    {"Option Change", "BlacksmithAuraChangePanel", IsCostumeOfType<Type::AURAEFFECT>,
     WhyRefusedBy<BlackSmithAuraOptionChangeScreen::WhyCannotChangeOptions>},
    {"Compose", "BlacksmithFollowerCombinedPanel", IsCostumeOfType<Type::FOLLOWER>,
     WhyRefusedBy<BlacksmithFollowerCombinedScreen::WhyCannotCombine>},
    {"Upgrade", "BlacksmithCostumeUpgradePanel",
     [](const Thing& thing) {
         bool isCloth = thing.Kind() == ItemSlot::Costume && !IsCostumeOfType<Type::AURAEFFECT>(thing) &&
                        !IsCostumeOfType<Type::FOLLOWER>(thing);
         return isCloth && (thing.armorItemData->isCostumeUpgrade || CanMerge(thing));
     },
     WhyRefusedBy<BlacksmithCostumeUpgradeScreen::WhyCannotUpgrade>},
    {"Compose", "BlacksmithCostumeCombinedPanel",
     [](const Thing& thing) { return thing.Kind() == ItemSlot::Costume && CanMerge(thing); },
     WhyRefusedBy<BlackSmithCostumeCombineScreen::WhyCannotCombine>},

    {"Make a gemstone", "GemStoneCreateSelectPanel", IsFragment, Never},
    {"Exchange", "GemStoneRecyclePanel", IsFragment, Never},

    {"Strengthens", "BlacksmithAccessoryUpgrade", IsAccessory, WhyRefusedBy<AccessoryUpgrade::WhyCannotUpgrade>,
     "If you reinforce, you will not be able to 'reinforce succession'. Would you like to strengthen it anyway?",
     CanInherit},
    {"Add Options", "BlacksmithAccessoryGivingOptions", IsAccessory,
     WhyRefusedBy<AccessoryGivingOptions::WhyCannotAddOptions>},
    {"Evolution", "BlacksmithAccessoryEvolution",
     [](const Thing& thing) { return IsAccessory(thing) && thing.accessoryData->Grade < Grade::Myth; },
     WhyRefusedBy<AccessoryEvolution::WhyCannotEvolve>},
    {"Reinforce inherit", "BlacksmithAccessoryDemise",
     [](const Thing& thing) { return IsAccessory(thing) && !thing.accessoryData->IsForCompanion(); },
     WhyRefusedBy<AccessoryDemise::WhyCannotInherit>}};

List<const ThingWork*> ThingWork::For(const Thing& thing) {
    List<const ThingWork*> suiting;
    for (auto& work : works)
        if (thing && work.appliesTo(thing)) suiting.Add(&work);
    return suiting;
}

List<std::string> ThingWork::PanelsForNextWork(const Thing& thing) {
    List<std::string> panels;
    for (auto* work : For(thing))
        if (!work->whyRefused(thing)) panels.Add(work->panel);
    return panels;
}

void ThingWork::Offer(const List<Ref<Button>>& buttons, const Thing& thing, bool isAfterStage) {
    auto suiting = For(thing);
    if (isAfterStage) std::erase_if(suiting, [](auto* work) { return work->panel != extraction; });
    for (int i = 0; i < buttons.Count(); i++) {
        auto& button = buttons[i];
        button->node->SetActive(i < suiting.Count());
        button->onClick.Clear();
        if (i >= suiting.Count()) continue;
        button->node->GetInChildren<Text>(true)->text = Localization::Localize(suiting[i]->name);
        button->node->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", suiting[i]->whyRefused(thing) ? "button_grey" : "button_Blue");
        button->onClick.Add([work = suiting[i], kind = thing.Kind(), id = thing.Id()] {
            SoundManager::PlayButtonTapSFX();
            if (Thing now = Thing::Find(kind, id)) work->Begin(now);
        });
    }
}

void ThingWork::Begin(const Thing& thing) const {
    if (const char* why = whyRefused(thing)) return void(DynamicErrorScreen::Say(why));
    auto begin = [panel = std::string(panel), kind = thing.Kind(), id = thing.Id()] {
        UIScreenManager::Instance()->ForceHide("ItemDetailWindowPanel");
        BenchScreen::OpenWith(panel, Thing::Find(kind, id));
    };
    if (needsWarning && needsWarning(thing))
        DynamicYesNoConfirmationScreen::Ask(warning, begin);
    else
        begin();
}
