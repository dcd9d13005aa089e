#include "game/economy/costumeshop/CostumPreview.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/Settings.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/economy/store/Store.h"
#include "game/items/equipment/WornLook.h"

FIELDS(CostumPreview, Component, Male, Female, m_Button, m_InfoButton, InfoWindow, Recommand, ExileSprite, ProductName,
       InfoText, priceText)
CALLS(CostumPreview, OnClickBuy, OnClickShowInfo, HideInfo)

using SHOP::CostumeItem;
using Part = CostumeItem::PART_TYPE;
using Type = ArmorItem::ItemType;

struct ShopPart {  // of a costume
    Part part;
    Type type;
    CostumeMenu menu;  // the menu that sells this part alone
    const char* heading;
};
static constexpr ShopPart shopParts[] = {
    {Part::HEAD, Type::HEAD, CostumeMenu::Hair, "costume_shop_hat_tab_text"},
    {Part::SHIRT, Type::SHIRT, CostumeMenu::Shirt, "costume_shop_top_tab_text"},
    {Part::SHORT, Type::PANTS, CostumeMenu::Pants, "costume_shop_pants_tab_text"},
    {Part::WEAPON, Type::WEAPONCOSTUME, CostumeMenu::Weapon, "costume_shop_weapon_tab_text"},
    {Part::BACK, Type::BACK, CostumeMenu::Back, "Back"}};

bool IsSoldInMenu(CostumeMenu menu, const CostumeItem& item) {
    if (menu == CostumeMenu::Set) return item.PartList.Count() > 1;
    for (auto& shopPart : shopParts)
        if (shopPart.menu == menu) return item.PartList.Count() == 1 && item.PartList[0].PartType == shopPart.part;
    return false;
}

// --- Dressing

Outfit OutfitWithoutCostumes() {
    using namespace GameInformation;
    Outfit outfit = Outfit::Basic(CharacterPlayer);
    const bool isWoman = CharacterPlayer;
    outfit.hair = isWoman ? FemaleHair : MaleHair;
    outfit.face = isWoman ? FemaleFace : MaleFace;
    outfit.head = "EmptyHeadAtlas";
    outfit.back = "WingCostume_Blink";  // an empty picture, too
    return outfit;
}

void AddProductToOutfit(Outfit& outfit, const CostumeItem& item, CostumeMenu menu) {
    for (auto& shopPart : shopParts) {
        auto* part = item.Part(shopPart.part);
        if (!part || (menu != CostumeMenu::Set && menu != shopPart.menu)) continue;
        int equipmentId = 0;
        for (auto& info : GameDictionary::equipmentInfoList)
            if (info.Equipment_Name == part->PartName) equipmentId = info.Equipment_ID;
        WearCostume(outfit, shopPart.type, part->PartName, equipmentId);
    }
}

// --- The card

// A set has its shirt's name. If the shirt is drawn as a costume skin, only the first word of that name is used.
std::string CostumPreview::ProductNameKey(const CostumeItem& item, CostumeMenu menu, const Outfit& outfit) {
    if (item.PartList.empty()) return "";
    if (menu != CostumeMenu::Set) return item.PartList[0].PartName;
    auto* shirt = item.Part(Part::SHIRT);
    std::string name = shirt ? shirt->PartName : "";
    bool isDrawnAsSkin = outfit.shirt != name;
    if (isDrawnAsSkin) name = SkinMerge::Of(name);
    return name + (outfit.gender ? " Female Set" : " Male Set");
}

Ref<SkeletonAnimation> CostumPreview::Skeleton() const { return GameInformation::CharacterPlayer ? Female : Male; }

static std::string PriceText(const CostumeItem& item) {
    bool isOwned = item.IsExist;
    if (!isOwned) return Format("{0:n0} {1}", item.ProdPrice, GameManager::ReturnMoneyCode());
    bool isAmerican = GameSettings::Get("server.game").find("us") != std::string::npos;
    return isAmerican ? "Exist" : Localization::Localize("Purchase completed.");
}

void CostumPreview::SetCostumeItem(bool isMan, const CostumeItem& item, CostumeMenu menu) {
    curCostumeItem = item;
    bool isOwned = item.IsExist;
    m_Button->interactable = !isOwned;
    priceText->text = PriceText(item);
    Recommand->SetActive(item.IsRecommand);
    Male->node->SetActive(isMan);
    Female->node->SetActive(!isMan);
    Outfit look = OutfitWithoutCostumes();
    AddProductToOutfit(look, item, menu);
    look.Wear(isMan ? Male : Female);
    ProductName->text = Localization::Localize(ProductNameKey(item, menu, look));
    InfoText->text = Options(item);
    HideInfo();
}

std::string CostumPreview::Options(const CostumeItem& item) {
    std::string text;
    for (auto& shopPart : shopParts) {
        auto* part = item.Part(shopPart.part);
        if (!part || !(part->Option_Atk || part->Option_Def || part->Option_Hp || part->Option_Mp)) continue;
        text += (text.empty() ? "" : "\n\n") + Localization::Localize(shopPart.heading);
        auto add = [&](const char* name, float value) {
            if (value) text += Format("\n{0} + {1:0.##}%", Localization::Localize(name), value * 100);
        };
        add("ATK", part->Option_Atk);
        add("DEF", part->Option_Def);
        add("HP", part->Option_Hp);
        add("MP", part->Option_Mp);
    }
    return text;
}

static Task Buy(std::string product) { co_await Store::Buy(product); }
void CostumPreview::OnClickBuy() {
    SoundManager::PlayButtonTapSFX();
    CoroutineHandler::Instance()->RunCoroutine(Buy(curCostumeItem.ProdId));
}
void CostumPreview::OnClickShowInfo() {
    SoundManager::PlayButtonTapSFX();
    m_InfoButton->interactable = false;
    InfoWindow->SetActive(true);
}
void CostumPreview::HideInfo() {
    m_InfoButton->interactable = true;
    InfoWindow->SetActive(false);
}

// --- Sets

void CostumPreview::Init(const std::string& setName, bool onlySet) {
    set = setName;
    OnlySetItem = onlySet;
    ExileSprite->SetActive(false);
}
void CostumPreview::ChangeView(CostumeMenu menu) {
    bool isPartOfSet = menu == CostumeMenu::Shirt || menu == CostumeMenu::Pants;
    bool isOffered = !(OnlySetItem && isPartOfSet);
    Skeleton()->node->SetActive(isOffered);
    ExileSprite->SetActive(!isOffered);
    m_Button->interactable = isOffered;
}
