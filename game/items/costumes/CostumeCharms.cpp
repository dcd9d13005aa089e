// Costumes made better with a stone, and auras given other bonuses with a scroll.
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

static bool IsSold(const Charm& charm) { return Need{charm.kind}.Product(); }
static void Buy(const Charm& charm, std::function<void()> onBought = {}) {
    OfferMissing({{charm.kind, 1}}, std::move(onBought));
}

// --- Upgrading

constexpr Charm ordinary{885, "Costume Enhancement Stone"}, perfect{1135, "Perfect Costume Enhancement Stone"},
    dark{1136, "Dark Costume Enhancement Stone"};

static bool IsDark(const Thing& costume) { return costume.Name().find("Dark") != std::string::npos; }

Charm BlacksmithCostumeUpgradeScreen::Stone(const List<Thing>& pieces) const {
    return usesPerfect ? perfect : !pieces.empty() && IsDark(pieces[0]) ? dark : ordinary;
}

const char* BlacksmithCostumeUpgradeScreen::Unfit(const ArmorItem& costume) {
    bool canRise = costume.isCostumeUpgrade && costume.itemUpgradeLevel < costume.itemMaxUpgradeLevel;
    return canRise ? nullptr : "Upgrade is already at its highest.";
}

void BlacksmithCostumeUpgradeScreen::Draw(const List<Thing>& pieces) {
    if (pieces.empty()) return void(usesPerfect = false);
    static constexpr float darkChances[] = {1, 1, .9f, .8f, .5f, .4f, .3f, .2f, .1f, .05f};
    auto& costume = *pieces[0].armorItemData;
    Charm stone = Stone(pieces);
    int level = costume.itemUpgradeLevel;
    float chance = usesPerfect         ? 1
                   : IsDark(pieces[0]) ? (level >= 0 && level < 10 ? darkChances[level] : 0)
                                       : costume.costumeUpgradeChance;
    charmSlot->Need(stone.kind, stone.name, 1);
    buyButton->node->SetActive(IsSold(stone) && !charmSlot->Enough());
    nowText->text = Bonuses(costume);
    if (const char* why = Unfit(costume)) return void(chanceText->text = Localization::Localize(why));
    nextText->text = Bonuses(costume, true);
    chanceText->text = Format(Localization::Localize("Strengthening Success Chance : {0:0}%"), chance * 100);
}

void BlacksmithCostumeUpgradeScreen::OnclickStoneChange() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    usesPerfect = !usesPerfect;
    isOld = true;
}
void BlacksmithCostumeUpgradeScreen::OnMaterialBuyButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (Charm stone = Stone(Chosen()); IsSold(stone) && !busy) Buy(stone);
}

Task BlacksmithCostumeUpgradeScreen::Carry(List<Thing> pieces) {
    Thing before = pieces[0].Copy();
    Answer answer = co_await Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/costumeUpgrade",
                                  .root = "costumeUpgrade",
                                  .form = Numbers({{"itemId", before.Id()}, {"charmId", CharmId(Stone(pieces).kind)}}),
                                  .bags = bagsChanged});
    if (!answer) co_return;
    Thing after = Thing::Find(before.Kind(), before.Id());
    co_await ShowResult("CostumeResultPanel", {.success = answer.data["sof"].AsInt() == 1,
                                               .before = before,
                                               .after = after,
                                               .beforeText = Bonuses(*before.armorItemData),
                                               .afterText = after ? Bonuses(*after.armorItemData) : ""});
}

// --- Other bonuses

constexpr Charm high{871, "High aura change scroll"}, low{872, "Low aura change scroll"};

const char* BlackSmithAuraOptionChangeScreen::Unfit(const ArmorItem& costume) {
    bool fits = costume.itemType == ArmorItem::ItemType::AURAEFFECT && costume.isCostumeUpgrade;
    return fits ? nullptr : "This item cannot be changed options.";
}

std::string BlackSmithAuraOptionChangeScreen::Lacks() const {
    return usesLow ? "Not enough Low aura change scroll." : "Not enough High aura change scroll.";
}

void BlackSmithAuraOptionChangeScreen::ChooseScroll() {  // one that is owned, rather the high one
    auto held = [](const Charm& scroll) { return InventoryDataHandler::Instance().Held(scroll.kind) > 0; };
    if (held(high) || held(low)) usesLow = !held(high);
}
bool BlackSmithAuraOptionChangeScreen::Take(const Thing& thing) {
    if (thing.Kind() != ItemSlot::Costume) return false;
    ChooseScroll();
    if (!chosen.Contains(thing.Id()) && !Refusal(*thing.armorItemData)) chosen.clear();  // it takes that one's place
    return CostumeBench::Take(thing);
}

void BlackSmithAuraOptionChangeScreen::Draw(const List<Thing>& pieces) {
    if (pieces.empty()) return;
    const Charm& scroll = usesLow ? low : high;
    charmSlot->Need(scroll.kind, scroll.name, 1);
    buyButton->node->SetActive(!charmSlot->Enough());
    nowText->text = Bonuses(*pieces[0].armorItemData), nextText->text = "???";
}

void BlackSmithAuraOptionChangeScreen::OnClickMaterialChangeButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    usesLow = !usesLow;
    isOld = true;
}
void BlackSmithAuraOptionChangeScreen::OnPlusBuyButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (busy) return;
    Buy(usesLow ? low : high, [screen = Ref<BlackSmithAuraOptionChangeScreen>(this)] {
        if (screen) screen->ChooseScroll();
    });
}
Task BlackSmithAuraOptionChangeScreen::Carry(List<Thing> pieces) {
    if (usesLow && !co_await DynamicYesNoConfirmationScreen::Agrees("Are you sure change item option?")) co_return;
    co_await StartChangingOption(pieces[0], false);
}
Task BlackSmithAuraOptionChangeScreen::StartChangingOption(Thing aura, bool cancel) {
    Thing before = aura.Copy();
    bool canReturn = !usesLow && !cancel;  // what a low scroll changes is final
    if (!cancel) changedWith = CharmId((usesLow ? low : high).kind);
    Answer answer =
        co_await Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/costumeOptionChange",
                      .root = "costumeOptionChange",
                      .form = Numbers({{"itemId", before.Id()}, {"charmId", changedWith}, {"cancel", cancel}}),
                      .bags = bagsChanged});
    if (!answer) co_return;
    ChooseScroll();
    if (cancel) co_return;
    Thing after = Thing::Find(before.Kind(), before.Id());
    std::string changed = after ? Bonuses(*after.armorItemData) : "";
    co_await ShowResult("CostumeResultPanel", {.before = before,
                                               .after = after,
                                               .beforeText = Bonuses(*before.armorItemData),
                                               .afterText = changed,
                                               .workSound = AudioNames::UPGRADE_AND_GIVINGOPTION});
    if (!canReturn) co_return;
    co_await Until([] { return !UIScreenManager::Instance()->IsVisible("CostumeResultPanel"); });
    std::string question = changed + "\n\n" + Localization::Localize("Do you want to apply it?");
    if (!co_await DynamicYesNoConfirmationScreen::Agrees(question) &&
        co_await DynamicYesNoConfirmationScreen::Agrees("Are you sure you want to cancel the change?"))
        co_await StartChangingOption(Thing::Find(before.Kind(), before.Id()), true);
}
