// Upgrading costumes with a stone, and changing the bonuses of auras with a scroll.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Numbers.h"
#include "game/items/buying/Need.h"
#include "game/items/costumes/CostumeBench.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithCostumeUpgradeScreen, CostumeBench)
CALLS(BlacksmithCostumeUpgradeScreen, OnclickStoneChange, OnMaterialBuyButtonClick)
FIELDS(BlackSmithAuraOptionChangeScreen, CostumeBench)
CALLS(BlackSmithAuraOptionChangeScreen, OnClickMaterialChangeButton, OnPlusBuyButtonClick)

constexpr int bagsChanged = renewInventory::Costumes | renewInventory::Materials;

static bool IsForSale(const Charm& charm) { return Need{charm.kind}.ShopProductId(); }
static void Buy(const Charm& charm, std::function<void()> onBought = {}) {
    OfferMissingMaterials({{charm.kind, 1}}, std::move(onBought));
}

// --- Upgrading

constexpr Charm ordinary{885, "Costume Enhancement Stone"}, perfect{1135, "Perfect Costume Enhancement Stone"},
    dark{1136, "Dark Costume Enhancement Stone"};

static bool IsDark(const Thing& costume) { return costume.Name().find("Dark") != std::string::npos; }

Charm BlacksmithCostumeUpgradeScreen::Stone(const List<Thing>& pieces) const {
    if (usesPerfectStone) return perfect;
    return !pieces.empty() && IsDark(pieces[0]) ? dark : ordinary;
}

const char* BlacksmithCostumeUpgradeScreen::WhyCannotUpgrade(const ArmorItem& costume) {
    bool canRise = costume.isCostumeUpgrade && costume.itemUpgradeLevel < costume.itemMaxUpgradeLevel;
    return canRise ? nullptr : "Upgrade is already at its highest.";
}

static float ChanceWithUsualStone(const Thing& costume) {
    static constexpr float darkChances[] = {1, 1, .9f, .8f, .5f, .4f, .3f, .2f, .1f, .05f};
    if (!IsDark(costume)) return costume.armorItemData->costumeUpgradeChance;
    int level = costume.armorItemData->itemUpgradeLevel;
    return level >= 0 && level < int(std::size(darkChances)) ? darkChances[level] : 0;
}

void BlacksmithCostumeUpgradeScreen::Draw(const List<Thing>& pieces) {
    if (pieces.empty()) {
        usesPerfectStone = false;  // the next costume begins with its usual stone
        return;
    }
    auto& costume = *pieces[0].armorItemData;
    Charm stone = Stone(pieces);
    float chance = usesPerfectStone ? 1 : ChanceWithUsualStone(pieces[0]);
    charmSlot->Need(stone.kind, stone.name, 1);
    buyButton->node->SetActive(IsForSale(stone) && !charmSlot->HasEnough());
    nowText->text = Bonuses(costume);
    if (const char* why = WhyCannotUpgrade(costume)) {
        chanceText->text = Localization::Localize(why);
        return;
    }
    constexpr bool atNextLevel = true;
    nextText->text = Bonuses(costume, atNextLevel);
    chanceText->text = Format(Localization::Localize("Strengthening Success Chance : {0:0}%"), chance * 100);
}

void BlacksmithCostumeUpgradeScreen::OnclickStoneChange() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    usesPerfectStone = !usesPerfectStone;
    needsRedraw = true;
}
void BlacksmithCostumeUpgradeScreen::OnMaterialBuyButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (Charm stone = Stone(Chosen()); IsForSale(stone) && !busy) Buy(stone);
}

Task BlacksmithCostumeUpgradeScreen::CarryOutWork(List<Thing> pieces) {
    Thing before = pieces[0].Copy();
    Answer answer =
        co_await Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/costumeUpgrade",
                      .root = "costumeUpgrade",
                      .form = Numbers({{"itemId", before.Id()}, {"charmId", OwnedCharmId(Stone(pieces).kind)}}),
                      .bags = bagsChanged});
    if (!answer) co_return;
    Thing after = Thing::Find(before.Kind(), before.Id());
    co_await ShowResult("CostumeResultPanel", {.success = answer.data["sof"].AsInt() == 1,
                                               .before = before,
                                               .after = after,
                                               .beforeText = Bonuses(*before.armorItemData),
                                               .afterText = after ? Bonuses(*after.armorItemData) : ""});
}

// --- Changing an aura's bonuses

constexpr Charm high{871, "High aura change scroll"}, low{872, "Low aura change scroll"};

const char* BlackSmithAuraOptionChangeScreen::WhyCannotChangeOptions(const ArmorItem& costume) {
    bool fits = costume.itemType == ArmorItem::ItemType::AURAEFFECT && costume.isCostumeUpgrade;
    return fits ? nullptr : "This item cannot be changed options.";
}

std::string BlackSmithAuraOptionChangeScreen::Lacks() const {
    return usesLowGradeScroll ? "Not enough Low aura change scroll." : "Not enough High aura change scroll.";
}

void BlackSmithAuraOptionChangeScreen::ChooseScroll() {  // a high one if it is owned, otherwise a low one
    auto held = [](const Charm& scroll) {
        return InventoryDataHandler::Instance().OwnedMaterialCount(scroll.kind) > 0;
    };
    if (held(high) || held(low)) usesLowGradeScroll = !held(high);
}
bool BlackSmithAuraOptionChangeScreen::Take(const Thing& thing) {
    if (thing.Kind() != ItemSlot::Costume) return false;
    ChooseScroll();
    if (!chosen.Contains(thing.Id()) && !WhyRefused(*thing.armorItemData)) chosen.clear();  // replaces the chosen one
    return CostumeBench::Take(thing);
}

void BlackSmithAuraOptionChangeScreen::Draw(const List<Thing>& pieces) {
    if (pieces.empty()) return;
    const Charm& scroll = usesLowGradeScroll ? low : high;
    charmSlot->Need(scroll.kind, scroll.name, 1);
    buyButton->node->SetActive(!charmSlot->HasEnough());
    nowText->text = Bonuses(*pieces[0].armorItemData);
    nextText->text = "???";
}

void BlackSmithAuraOptionChangeScreen::OnClickMaterialChangeButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    usesLowGradeScroll = !usesLowGradeScroll;
    needsRedraw = true;
}
void BlackSmithAuraOptionChangeScreen::OnPlusBuyButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (busy) return;
    Buy(usesLowGradeScroll ? low : high, [screen = Ref<BlackSmithAuraOptionChangeScreen>(this)] {
        if (screen) screen->ChooseScroll();
    });
}
Task BlackSmithAuraOptionChangeScreen::CarryOutWork(List<Thing> pieces) {
    if (usesLowGradeScroll && !co_await DynamicYesNoConfirmationScreen::AskYesNo("Swap this for a random new option?"))
        co_return;
    constexpr bool cancel = false;
    co_await StartChangingOption(pieces[0], cancel);
}
Request BlackSmithAuraOptionChangeScreen::ChangeRequest(int aura, bool cancel) const {
    return {.script = "Generate_Items/Blacksmith/Generate_Equipment/costumeOptionChange",
            .root = "costumeOptionChange",
            .form = Numbers({{"itemId", aura}, {"charmId", lastScrollId}, {"cancel", cancel}}),
            .bags = bagsChanged};
}

// `cancel` takes the last change back, with the scroll that made it.
Task BlackSmithAuraOptionChangeScreen::StartChangingOption(Thing aura, bool cancel) {
    Thing before = aura.Copy();
    bool canBeTakenBack = !usesLowGradeScroll;  // a change made with a low scroll is final
    if (!cancel) lastScrollId = OwnedCharmId((usesLowGradeScroll ? low : high).kind);
    Answer answer = co_await Ask(ChangeRequest(before.Id(), cancel));
    if (!answer) co_return;
    ChooseScroll();
    if (cancel) co_return;

    Thing after = Thing::Find(before.Kind(), before.Id());
    std::string newBonuses = after ? Bonuses(*after.armorItemData) : "";
    co_await ShowResult("CostumeResultPanel", {.before = before,
                                               .after = after,
                                               .beforeText = Bonuses(*before.armorItemData),
                                               .afterText = newBonuses,
                                               .workSound = AudioNames::UPGRADE_AND_GIVINGOPTION});
    if (canBeTakenBack) co_await OfferToTakeBack(before, newBonuses);
}

Task BlackSmithAuraOptionChangeScreen::OfferToTakeBack(Thing aura, std::string newBonuses) {
    co_await Until([] { return !UIScreenManager::Instance()->IsVisible("CostumeResultPanel"); });
    std::string question = newBonuses + "\n\n" + Localization::Localize("Do you want to apply it?");
    while (!co_await DynamicYesNoConfirmationScreen::AskYesNo(question)) {
        if (!co_await DynamicYesNoConfirmationScreen::AskYesNo("Are you sure you want to cancel the change?")) continue;
        constexpr bool cancel = true;
        co_await StartChangingOption(Thing::Find(aura.Kind(), aura.Id()), cancel);
        co_return;
    }
}
