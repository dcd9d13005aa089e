#include "game/economy/costumeshop/CostumStore.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/economy/store/IAP.h"
#include "game/items/equipment/WornLook.h"
#include "game/ui/Rows.h"

FIELDS(CostumStore, ActiveScreen, PreviewMale, PreviewFeMale, Menu, Slot, costumPreviews, pageText, Left, Right)
CALLS(CostumStore, MenuButton, OnClickLeftCostume, OnClickRightCostume, ChangePreview, OnClickResetPreview)

using SHOP::CostumeItem;

constexpr int noCard = -1;

void CostumStore::Show() {
    GameInformation::CostumStoreLoading = true;  // the next loading window lies above the figures
    ActiveScreen::Show();
    bool isMan = !GameInformation::CharacterPlayer;
    PreviewMale->node->SetActive(isMan);
    PreviewFeMale->node->SetActive(!isMan);
    OnClickResetPreview();  // shows what he wears
    MenuButton(int(CostumeMenu::Set));
    StartTask(AnimationLoop());
    StartTask(Load());
}

// --- What is sold

Task CostumStore::Load() {
    co_await ServerFunction::IAP().LoadProducts();
    needsRedraw = true;
}

void CostumStore::MenuButton(int number) {
    if (CostumeMenu(number) == menu) return;
    menu = CostumeMenu(number);
    page = 0;
    MarkChosenTab(Menu, number);
    ChangeSolt(noCard);
    needsRedraw = true;
}

void CostumStore::Redraw() {  // also runs after a purchase, because the card then shows that the costume is owned
    products.clear();
    for (auto& item : IAPInformation::RenewCostumeList)
        if (IsSoldInMenu(menu, item)) products.Add(item);
    SetCostumePreviews();
}

void CostumStore::SetCostumePreviews() {
    int cards = costumPreviews.Count(), pages = std::max(1, (products.Count() + cards - 1) / cards);
    page = std::clamp(page, 0, pages - 1);  // the list may have become shorter
    for (int i = 0; i < cards; i++) {
        int product = page * cards + i;
        costumPreviews[i]->node->SetActive(product < products.Count());
        if (product < products.Count())
            costumPreviews[i]->SetCostumeItem(!GameInformation::CharacterPlayer, products[product], menu);
    }
    pageText->text = Format("{0}/{1}", page + 1, pages);
    Left->interactable = page > 0;
    Right->interactable = page + 1 < pages;
}
void CostumStore::Turn(int pageStep) {
    SoundManager::PlayButtonTapSFX();
    page += pageStep;
    ChangeSolt(noCard);
    SetCostumePreviews();
}

// --- Trying on

Ref<SkeletonAnimation> CostumStore::Figure() const {
    return GameInformation::CharacterPlayer ? PreviewFeMale : PreviewMale;
}

void CostumStore::ChangeSolt(int card) {  // marks this card as the one that is tried on
    for (int i = 0; i < Slot.Count(); i++)
        Slot[i]->sprite = Sprites::Find("renewuiresource", i == card ? "window_BlueEdge" : "window_GrayEdge");
}

void CostumStore::ChangePreview(int card) {
    int product = page * costumPreviews.Count() + card;
    if (product >= products.Count()) return;
    SoundManager::PlayButtonTapSFX();
    ChangeSolt(card);
    const CostumeItem& item = products[product];
    // The shirt and the trousers that were tried on last stay on while he tries other things.
    if (item.Part(CostumeItem::PART_TYPE::SHIRT)) upper = item;
    if (item.Part(CostumeItem::PART_TYPE::SHORT)) lower = item;
    Outfit look = OutfitWithoutCostumes();
    AddProductToOutfit(look, lower, CostumeMenu::Pants);
    AddProductToOutfit(look, upper, CostumeMenu::Shirt);
    AddProductToOutfit(look, item, menu);
    look.Wear(Figure());
}

void CostumStore::OnClickResetPreview() {
    upper = lower = {};
    constexpr bool ofOtherPlayer = false;
    Outfit look = WornOutfit(ofOtherPlayer);
    look.title.clear();
    look.Wear(Figure());
}

Task CostumStore::AnimationLoop() {
    constexpr int idles = 5;
    for (;;) {
        co_await Until([this] { return Figure()->Ended(); });
        Figure()->loop = false;
        Figure()->SetAnimationName("");  // so that the same animation can begin again
        Figure()->SetAnimationName("[Normal] Idle" + std::to_string(Random(1, idles)));
        co_await NextFrame();
    }
}

// --- Ids of products

std::string CostumStore::GetProductID(std::string key) const {
    static constexpr const char* menus[] = {"set", "hair", "shirt", "pants", "weapon", "back", "none"};
    std::transform(key.begin(), key.end(), key.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return Format("kelvarune.{0}.{1}_{2}", key, GameInformation::CharacterPlayer ? "female" : "male", menus[int(menu)]);
}

static bool IsSold(const std::string& id) {
    return std::ranges::any_of(IAPInformation::RenewCostumeList, [&](auto& item) { return item.ProdId == id; });
}
static std::string IdOfPart(std::string setId, const std::string& part) {  // "...male_set" becomes "...male_shirt"
    const std::string set = "set";
    for (auto at = setId.find(set); at != setId.npos; at = setId.find(set, at)) setId.replace(at, set.size(), part);
    return setId;
}
// Returns `NoPart` for what is sold, `existence` for what isn't, and `Another_already_exists` for a set that lacks a
// part.
CostumStore::FunctionError CostumStore::isCostumChechk(const std::string& key, bool isSet) const {
    std::string id = GetProductID(key);
    if (!IsSold(id)) return FunctionError::existence;
    bool lacksPart = !IsSold(IdOfPart(id, "shirt")) || !IsSold(IdOfPart(id, "pants"));
    return isSet && lacksPart ? FunctionError::Another_already_exists : FunctionError::NoPart;
}
