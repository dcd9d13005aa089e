#include "game/core/records/IAPInformation.h"

#include "engine/data/Format.h"
#include "game/core/state/Offers.h"
#include "game/core/text/Localization.h"

using namespace SHOP;

static bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// --- Records

// The server names packs of diamonds by how many they hold. The "OPEN" ones, for events, hold some more.
struct Diamonds {
    const char *name, *picture;
    int count, more = 0;
};
static constexpr Diamonds diamonds[] = {{"120 Dia", "Gem 02a", 120},
                                        {"200 Dia", "Gem 02a", 200},
                                        {"400 Dia", "Gem 02b", 400},
                                        {"1200 Dia", "Gem 02b", 1200},
                                        {"2000 Dia", "Gem 02c", 2000},
                                        {"4000 Dia", "Gem 02c", 4000},
                                        {"OPEN 120 Dia", "Gem 02a", 120, 10},
                                        {"OPEN 200 Dia", "Gem 02a", 200, 20},
                                        {"OPEN 400 Dia", "Gem 02b", 400, 100},
                                        {"OPEN 1200 Dia", "Gem 02b", 1200, 350},
                                        {"OPEN 2000 Dia", "Gem 02c", 2000, 800},
                                        {"OPEN 4000 Dia", "Gem 02c", 4000, 2000}};

static std::string TitleOf(const Diamonds& pack) {
    if (pack.more) return Format(Localization::Localize("Event {0} + {1} Dia"), pack.count, pack.more);
    return Format(Localization::Localize("{0} Diamond"), pack.count);
}

// If it is a pack of diamonds, it gets the pack's title and picture.
static void SetTitleAndPictureIfDiamonds(ShopItem& item) {
    auto pack = std::ranges::find_if(diamonds, [&](auto& one) { return item.SpriteName == one.name; });
    if (pack == std::end(diamonds)) return;
    item.SpriteName = pack->picture;
    item.TitleName = TitleOf(*pack);
}

ShopItem ShopItem::Of(const JSONNode& entry) {
    ShopItem item{.itemIndex = entry["ItemIndex"].AsInt(),
                  .itemID = entry["ID"].AsText(),
                  .SpriteName = entry["SpriteName"].AsText(),
                  .Explanation = Localization::Localize(entry["Explanation"].AsText()),
                  .MaxCount = entry["PossBuyCount"].AsInt(),
                  .CurCount = entry["CharacterBuyCount"].AsInt(),
                  .canBuy = entry["isCanBuy"].AsInt() == 1,
                  .Price = entry["Price"].AsFloat()};
    item.TitleName = Localization::Localize(item.SpriteName);
    SetTitleAndPictureIfDiamonds(item);
    JSONNode items = entry["Items"];
    for (int i = 0; i < items.Count(); i++)
        item.ItemList.Add({.Name = items[i]["ItemName"].AsText(),
                           .Type = items[i]["ItemType"].AsText(),
                           .Count = items[i]["ItemCount"].AsInt(),
                           .optionValue1 = items[i]["stat1"].AsDouble(),
                           .optionValue2 = items[i]["stat2"].AsDouble()});
    const bool showsDiamonds =
        std::ranges::any_of(diamonds, [&](auto& pack) { return item.SpriteName == pack.picture; });
    if (item.Explanation.empty() && !showsDiamonds) item.Explanation = item.Contents();
    return item;
}
std::string ShopItem::Contents() const {
    std::string words;
    for (auto& part : ItemList)
        words +=
            Format("{0}{1} x{2}", words.empty() ? "" : ", ", Localization::LocalizeItemName(part.Name), part.Count);
    return words;
}
std::string ShopItem::PuchaseCountString() const {
    return Format("{0} ({1}/{2})", Localization::Localize("Number of purchases"), CurCount, MaxCount);
}

static bool IsSoldOut(const ShopItem& item) { return item.CurCount && item.CurCount >= item.MaxCount; }

// "openFrom" ends with the number of the product that must be bought first.
IAPDiaProduct IAPDiaProduct::Of(const JSONNode& entry) {
    auto from = Split(entry["openFrom"].AsText(), '.');
    ShopItem item = ShopItem::Of(entry);
    bool isSold = IsSoldOut(item);
    return {.prodId = entry["ID"].AsText(),
            .spriteName = entry["SpriteName"].AsText(),
            .possibleBuy = entry["isCanBuy"].AsInt() != 0,
            .limitLevel = from.size() > 2 && !isSold ? std::atoi(std::string(from[2]).c_str()) : 0,
            .price = item.Price,
            .contents = item.Contents()};
}

using PartItem = CostumeItem::PartItem;
using PART_TYPE = CostumeItem::PART_TYPE;

static PartItem ReadCostumePart(const JSONNode& row) {
    static const std::map<std::string, PART_TYPE, std::less<>> types{{"PANTS", PART_TYPE::SHORT},
                                                                     {"SHIRT", PART_TYPE::SHIRT},
                                                                     {"HEAD", PART_TYPE::HEAD},
                                                                     {"WEAPON", PART_TYPE::WEAPON},
                                                                     {"BACK", PART_TYPE::BACK}};
    // the types of options in the answer, and where their values go
    static constexpr std::pair<int, float PartItem::*> options[] = {
        {3, &PartItem::Option_Hp}, {4, &PartItem::Option_Mp}, {11, &PartItem::Option_Atk}, {12, &PartItem::Option_Def}};
    PartItem part{.PartName = row["name"].AsText()};
    if (auto type = types.find(row["parts"].AsText()); type != types.end()) part.PartType = type->second;
    for (int i = 0; i < row["option"].Count(); i++)
        for (auto& [type, field] : options)
            if (row["option"][i]["type"].AsInt() == type) part.*field = row["option"][i]["value"].AsFloat();
    return part;
}

CostumeItem CostumeItem::Of(const JSONNode& entry) {
    CostumeItem item{.ProdId = entry["id"].AsText(),
                     .ProdPrice = entry["price"].AsInt(),
                     .IsExist = entry["buyCount"].AsInt() > 0,
                     .IsRecommand = entry["recommand"].AsInt() == 1};
    for (int i = 0; i < entry["item"].Count(); i++) item.PartList.Add(ReadCostumePart(entry["item"][i]));
    return item;
}

// --- The lists

ShopItem* IAPInformation::IDToFind(std::string_view id) {
    for (auto& [key, item] : m_shopItemList)
        if (key == id) return &item;
    return nullptr;
}
const ShopItem* IAPInformation::NameToFind(std::string_view title) {
    std::string translated = Localization::Localize(title);
    for (auto* list : {&m_shopItemList, &shopItemList2})
        for (auto& [key, item] : *list)
            if (Localization::Localize(item.TitleName) == translated) return &item;
    return nullptr;
}

namespace {
struct Steps {  // products that are sold one after another: `item` is on sale, `next` is announced
    std::string name, id, next;
    ShopItem item;
    bool Add(const std::string& product, const JSONNode& entry) {  // returns whether it is the one on sale
        ShopItem step = ShopItem::Of(entry);
        if (IsSoldOut(step)) return false;  // not every server leaves out what was bought
        bool isFirst = name.empty();
        if (isFirst) {
            id = product;
            name = entry["SpriteName"].AsText();
            item = step;
        } else if (next.empty())
            next = entry["SpriteName"].AsText();
        return isFirst;
    }
};

struct Packages {
    IAPInformation::Products gems, packs, buffs;
    List<IAPDiaProduct> gemSteps;
    List<ShopItem> special;
    Dict<int, std::string> popUps;
    Steps steps, buffSteps;
    JSONNode templePackage;
    int templePackageCount = 0;

    bool Add(const std::string& key, const std::string& id, const JSONNode& entry);
    void AddSpecialOffer(const std::string& key, const std::string& id, const JSONNode& entry);
    bool AddTemplePackage(const JSONNode& entry);
};
}  // namespace

static std::string CleanProductId(std::string id) {  // removes quotes and line ends that some servers send
    for (std::string_view mark : {"\"", "\r\n", "\\r", "\\n"})
        for (auto at = id.find(mark); at != id.npos; at = id.find(mark)) id.erase(at, mark.size());
    return id;
}

// Puts the product into the shop's list for its kind. Returns whether the product is on sale.
bool Packages::Add(const std::string& key, const std::string& id, const JSONNode& entry) {
    constexpr bool isOnSale = true;
    const bool isCostumeSet = entry["Items"][0]["ItemType"].AsText() == "costumeset";
    if (isCostumeSet) return isOnSale;  // the server lists it once more in "costumeList", with its contents
    if (Contains(id, ".sp."))
        AddSpecialOffer(key, id, entry);
    else if (Contains(id, "special"))
        special.Add(ShopItem::Of(entry));
    else if (Contains(id, "gem") && Contains(id, "99999"))
        return isOnSale;  // but no panel lists it
    else if (Contains(id, "gem"))
        gems.Set(id, ShopItem::Of(entry));
    else if (Contains(id, "pack"))
        packs.Set(id, ShopItem::Of(entry));
    else if (Contains(id, "cooperative"))
        return AddTemplePackage(entry);
    else if (Contains(id, "buff"))
        buffs.Set(id, ShopItem::Of(entry));
    else if (Contains(id, "stepup2"))
        return buffSteps.Add(id, entry);
    else if (Contains(id, "stepup"))
        return steps.Add(id, entry);
    else
        return false;  // a kind that the shop doesn't know
    return isOnSale;
}

void Packages::AddSpecialOffer(const std::string& key, const std::string& id, const JSONNode& entry) {
    constexpr int firstPopUp = 39, lastPopUp = 41;
    int index = entry["ItemIndex"].AsInt();
    if (index >= firstPopUp && index <= lastPopUp) popUps.Set(index, key);
    if (Contains(id, "stepupgem")) gemSteps.Add(IAPDiaProduct::Of(entry));
}

// Of the packages for the temple, only the first that can be bought now is sold. Returns whether it is this one.
bool Packages::AddTemplePackage(const JSONNode& entry) {
    templePackageCount++;
    bool opensLater = !entry["openFrom"].AsText().empty(), isMarked = entry["isCanBuy"].AsInt() == 1;
    bool canBuy = opensLater ? isMarked : !isMarked;  // for the first package, the mark means that it is sold out
    bool isOnSale = templePackage.IsMissing() && canBuy;
    if (isOnSale) templePackage = entry;
    return isOnSale;
}

static void SetTemplePackage(const Packages& read) {
    using Shop = IAPInformation;
    constexpr int lastTemplePackage = 5;
    constexpr const char* allBought = "06";
    bool isOffered = !read.templePackage.IsMissing();
    Shop::curCooperativeProductName = isOffered ? read.templePackage["SpriteName"].AsText()
                                      : read.templePackageCount >= lastTemplePackage ? allBought
                                                                                     : "";
    Shop::curCooperativeProductID = isOffered ? read.templePackage["ID"].AsText() : "";
    Shop::curCooperativeProductPrice = isOffered ? read.templePackage["Price"].ToString() : "";
}

static void SetStepUpOffers(const Packages& read) {
    using Shop = IAPInformation;
    Shop::curStepUpProductName = read.steps.name;
    Shop::curStepUpProductID = read.steps.id;
    Shop::nextStepUpProductName = read.steps.next;
    Shop::stepUpProduct = read.steps.item;
    Shop::curStepUpBuffProductName = read.buffSteps.name;
    Shop::curStepUpBuffProductID = read.buffSteps.id;
    Shop::nextStepUpBuffProductName = read.buffSteps.next;
    Shop::stepUpBuffProduct = read.buffSteps.item;
}

List<std::string> IAPInformation::ReadPackages(const JSONNode& answer) {
    Packages read;
    List<std::string> ids;
    currency = answer["currency"].AsText();
    JSONNode all = answer["IAP_PackList"];
    for (int i = 0; i < all.Count(); i++) {
        std::string key(all.Key(i)), id = CleanProductId(key);
        const bool isOnSale = read.Add(key, id, all[i]);
        if (isOnSale) ids.Add(id);
    }
    List<CostumeItem> costumes;
    for (int i = 0; i < answer["costumeList"].Count(); i++) costumes.Add(CostumeItem::Of(answer["costumeList"][i]));

    // everything could be read, so the shop changes now
    SetStepUpOffers(read);
    SetTemplePackage(read);
    GemItemList = std::move(read.gems);
    m_shopItemList = std::move(read.packs);
    m_BuffList = std::move(read.buffs);
    GemVIPItemList = std::move(read.gemSteps);
    specialProdList = std::move(read.special);
    popUpShopItem = std::move(read.popUps);
    RenewCostumeList = std::move(costumes);
    return ids;
}

static IAPInformation::Products ReadProducts(const JSONNode& entries) {
    IAPInformation::Products products;
    for (int i = 0; i < entries.Count(); i++) {
        ShopItem item = ShopItem::Of(entries[i]);
        products.Set(item.itemID, item);
    }
    return products;
}

List<std::string> IAPInformation::ReadFixedTermProducts(const JSONNode& answer) {
    static constexpr std::pair<const char*, Products*> lists[] = {{"fixedTermList", &shopItemList2},
                                                                  {"dailyList", &dailyItemList},
                                                                  {"classPackage", &classItemList},
                                                                  {"everydayPackage", &everydayItemList},
                                                                  {"eventList", &eventItemList}};
    List<std::string> ids;
    std::vector<Products> read;
    for (auto& [key, products] : lists) {
        read.push_back(ReadProducts(answer[key]));
        for (int i = 0; i < answer[key].Count(); i++) ids.Add(answer[key][i]["ID"].AsText());
    }
    for (std::size_t i = 0; i < read.size(); i++) *lists[i].second = std::move(read[i]);
    DateTime::TryParse(answer["fixedTermStartDate"].AsText(), GameInformation::PackgeItem_StartTime);
    DateTime::TryParse(answer["fixedTermEndDate"].AsText(), GameInformation::PackgeItem_EndTime);
    return ids;
}
