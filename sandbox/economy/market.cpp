// The market, where players sell things to each other. Bought things, earned gold and unsold things come by letter.
#include "sandbox/economy/Market.h"

#include <algorithm>

#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/economy/TradeRules.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/ItemDetails.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

namespace {
enum Type { Weapon = 1, Armor, Companion, Potion, Material, Accessory = 7, Keys };  // the numbers that requests use
struct Duration {
    int seconds, fee;
};
}  // namespace
constexpr Duration durations[] = {{1800, 5000}, {3600, 10'000}, {86'400, 15'000}, {172'800, 20'000}, {259'200, 25'000}};
constexpr int freeListingsPerDay = 3, diamondsPerFurtherListing = 50;
constexpr const char* listingsToday = "today/listings";  // the counter of the listings that a player has made today
constexpr std::int64_t maxPrice = 9'999'999'999'999'999;
constexpr int badRequest = -10, levelTooLow = -37, notForSale = -73, alreadySold = -120;

std::string Listing::Key(int id) {  // with leading zeros, so that keys sort like numbers
    std::string number = std::to_string(id);
    return all + std::string(9 - std::min<std::size_t>(9, number.size()), '0') + number;
}

// --- Listings

static BagBit BagOf(int type) {
    constexpr BagBit bags[] = {BagBit(0),   WeaponBag, ArmorBag,     CompanionBag, PotionBag,
                               MaterialBag, BagBit(0), AccessoryBag, MaterialBag};
    return type > 0 && type < int(std::size(bags)) ? bags[type] : BagBit(0);
}
static int KindOf(const Listing& listing) {
    const Belongings& things = listing.parcel.things;
    auto first = [](auto& bag) { return bag.empty() ? 0 : bag[0].kind; };
    return first(things.pieces) + first(things.companions) + first(things.accessories) + first(things.potions) +
           first(things.materials);  // only one of these is not 0
}
static const PieceKind* PieceOf(const Listing& listing) {
    return Catalogue::Find(Catalogue::Pieces(), KindOf(listing));
}
static ItemDetails DetailsOf(const Listing& listing) {
    auto details = ItemDetails::Of(listing.parcel, Character());
    return details.empty() ? ItemDetails() : details[0];
}
static std::string NameOf(const Listing& listing) {
    ItemDetails details = DetailsOf(listing);
    return details.upgrade ? details.name + "+" + std::to_string(details.upgrade) : details.name;
}

// --- Characters that the servers invented (villagers) buy and sell, too

static std::int64_t GoldOfClears(int level, double clears) {
    Character at;
    at.level = level;
    return Clears(clears).For(at).count;
}

static Listing NewVillagerListing(Store& store, const Character& villager) {
    constexpr int piecePlaces = 5, priceInClears = 4, days = 3, secondsPerDay = 86'400;
    int id = int(store.NextNumber("listing"));
    int place = id % piecePlaces + 1;  // weapons, shirts and so on in turn
    auto& kind = Catalogue::BestPieceFor(place, villager.level);
    Listing listing{.id = id, .seller = villager.number, .by = villager.name, .type = kind.IsWeapon() ? Weapon : Armor};
    listing.parcel.things.pieces.push_back(Belongings::New<OwnedPiece>(store, kind.id));
    listing.gold = GoldOfClears(kind.level, priceInClears);
    listing.since = ServerTime();
    listing.until = listing.since + days * secondsPerDay;
    return listing;
}
// Lets villagers offer pieces, one each, until there are enough.
static void AddVillagerListings(Store& store, std::vector<Listing>& listings) {
    constexpr int maxListings = 12;
    auto offered = std::ranges::count_if(listings, [](auto& listing) { return Villagers::Is(listing.seller); });
    for (auto& villager : Villagers::All(store)) {
        if (offered >= maxListings) return;
        bool isSelling = std::ranges::count(listings, villager.number, &Listing::seller);
        if (isSelling || villager.level < TradeRules::minLevel) continue;
        listings.push_back(NewVillagerListing(store, villager));
        store.Put(Listing::Key(listings.back().id), listings.back());
        offered++;
    }
}

static std::optional<Character> SellerOf(Store& store, const Listing& listing) {
    return Villagers::Is(listing.seller) ? std::nullopt
                                         : Players::FindByNameAndNumber(store, listing.by, listing.seller);
}
static void PaySeller(ScriptCall& call, const Listing& listing, int count, std::int64_t gold) {
    auto seller = SellerOf(call.store, listing);
    if (!seller) return;
    std::string text = engine::Format(
        "The item you listed for trade has been purchased. ({0}) has been purchased for {1} Gold. Your item was "
        "purchased in Market. Purchase amount can be claimed from this mail.",
        NameOf(listing) + (count > 1 ? engine::Format("({0})", count) : ""), gold);
    Mails::Send(call.store, *seller,
                {.title = "Item listed has been purchased", .text = text, .parcel = {{{Gold, gold}}}});
    if (auto* guest = call.world.events.FindGuest(seller->name)) guest->Emit("MARKET_SOLD", Json());
}

// Lets a character invented by the servers buy this listing, and counts that. Such characters buy only pieces at a fair
// price, ten minutes after these were listed, and only three a day from each seller. Returns false if none buys it.
static bool SellToVillager(Store& store, const Listing& listing) {
    constexpr int secondsToWait = 600, maxSalesPerDay = 3, priceInClears = 2;
    auto* kind = PieceOf(listing);
    if (!kind || listing.since + secondsToWait > ServerTime()) return false;
    auto seller = SellerOf(store, listing);
    auto duration = std::ranges::find(durations, int(listing.until - listing.since), &Duration::seconds);
    int paidFee = duration == std::end(durations) ? 0 : duration->fee;
    std::int64_t fairPrice = GoldOfClears(kind->level, priceInClears) + paidFee;  // the seller gets his fee back
    if (!seller || listing.gold > fairPrice) return false;
    Counters counters = Counters::Of(store, *seller);
    if (counters["today/villagers"] >= maxSalesPerDay) return false;
    counters["today/villagers"]++;
    counters.Save(store, *seller);
    return true;
}

static void CorrectTimes(Store& store, Listing& listing) {  // if the machine's clock was ahead when it was listed
    std::int64_t since = CorrectFutureTime(listing.since), ahead = listing.since - since;
    if (!ahead) return;
    listing.since = since;
    listing.until -= ahead;
    store.Put(Listing::Key(listing.id), listing);
}

// Removes the listing if it has expired, or if a character invented by the servers buys it. Then sends the letter about
// it. Returns false if it stays.
static bool CloseIfEnded(ScriptCall& call, const Listing& listing) {
    Store& store = call.store;
    bool isSold = SellToVillager(store, listing);
    if (!isSold && listing.until > ServerTime()) return false;
    store.Remove<Listing>(Listing::Key(listing.id));
    if (isSold)
        PaySeller(call, listing, listing.count, listing.gold);
    else if (auto seller = SellerOf(store, listing))
        Mails::Send(store, *seller,
                    {.title = "expiry",  // the game shows a text of its own for this title
                     .text = engine::Format("Nobody has bought it. ({0}) lies in this mail.", NameOf(listing)),
                     .parcel = listing.parcel});
    return true;
}

// Closes the listings that have ended, and returns the others, the newest first.
static std::vector<Listing> UpdateListings(ScriptCall& call) {
    auto all = call.store.All<Listing>(Listing::all);
    for (auto& listing : all) CorrectTimes(call.store, listing);
    std::vector<Listing> open;
    for (auto& listing : all)
        if (!CloseIfEnded(call, listing)) open.push_back(listing);
    AddVillagerListings(call.store, open);
    std::ranges::sort(open, std::greater(), &Listing::id);
    return open;
}
void CloseEndedListings(ScriptCall& call) { UpdateListings(call); }
ENTRY_PART {
    if (character.level >= TradeRules::minLevel) CloseEndedListings(call);  // so that the letters about them are there
}

// --- Requests

static Character TradingCharacter(ScriptCall& call) {  // refuses one whose level is too low
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    if (character.level < TradeRules::minLevel) call.Refuse(levelTooLow);
    return character;
}
static void RefuseUnlessMayTrade(ScriptCall& call) { TradingCharacter(call); }
static Listing RequestedListing(ScriptCall& call) {
    auto listing = call.store.Get<Listing>(Listing::Key(call.Number("market_id")));
    if (!listing || listing->until <= ServerTime()) call.Refuse(alreadySold);
    return *listing;
}

// Returns the number that the market's list uses for this type of things.
static int TypeInList(const Listing& listing, const ItemDetails& details) {
    constexpr int ofPieces[] = {0, 1, 2, 4, 3, 5};  // by the place where they are worn
    constexpr int companion = 6, material = 7, potion = 8, accessory = 9;
    if (auto* piece = PieceOf(listing)) return ofPieces[piece->place];
    if (details.bag == CompanionBag) return companion;
    if (details.bag == AccessoryBag) return accessory;
    return details.bag == MaterialBag ? material : potion;
}
static Json ListingToJson(const Listing& listing, const Character& reader) {
    ItemDetails details = DetailsOf(listing);
    Json row;
    row["Market_ID"] = listing.id;
    row["Equipment_Name"] = details.name;
    row["Star_GradeID"] = details.stars;
    row["Upgrade_Level"] = details.upgrade;
    row["itemType"] = details.isRaidPiece ? 1 : 0;
    row["Gold_Price"] = listing.gold;
    row["Diamond_Price"] = 0;
    row["Much"] = listing.count;
    row["Expiration"] = listing.until - ServerTime();
    row["isOwn"] = listing.seller == reader.number ? 1 : 0;
    row["Item_Type"] = TypeInList(listing, details);
    return row;
}

SCRIPT("Market/renew_Item_List", "itemList") {
    Character character = TradingCharacter(call);
    call.answer["AddCount"] = Counters::Of(call.store, character)[listingsToday];
    call.answer["item_list"] = Json::Array();
    for (auto& listing : UpdateListings(call)) call.answer["item_list"].Add(ListingToJson(listing, character));
}

static Duration RequestedDuration(ScriptCall& call) {
    int number = call.Number("dur_type");  // from 1
    if (number < 1 || number > int(std::size(durations))) call.Refuse(notForSale);
    return durations[number - 1];
}
// Moves what is for sale from the player's bag to the listing.
static void TakeForSale(ScriptCall& call, Deal& deal, Listing& listing) {
    if (listing.type == Keys) TradeRules::AddSellableKeys(deal.character, deal.own);
    int code =
        TradeRules::Take(listing.parcel, deal.own, BagOf(listing.type), call.Number("inventoryID"), listing.count);
    TradeRules::RemoveSellableKeys(deal.character, deal.own, listing.parcel);
    if (code != Parcel::success) call.Refuse(code == TradeRules::banned ? code : notForSale);
}

// Takes a thing out of the player's bag and puts it up for sale, for a fee.
SCRIPT("Market/renew_Add_Item", "addItem") {
    RefuseUnlessMayTrade(call);
    Deal deal(call);
    int type = call.Number("inventoryType"), count = call.Number("count");
    std::int64_t price = std::atoll(call.Field("priceG").c_str());
    bool canBeSold = BagOf(type) != 0;
    if (!canBeSold) call.Refuse(notForSale);  // ends the script
    Duration duration = RequestedDuration(call);
    if (price < 1 || price > maxPrice || count < 1) call.Refuse(badRequest);
    int numberToday = ++deal.counters[listingsToday];  // of this listing
    int diamonds = numberToday > freeListingsPerDay ? diamondsPerFurtherListing : 0;
    deal.Pay(duration.fee, diamonds);
    call.answer["AddCount"] = numberToday;
    Listing listing{.id = int(call.store.NextNumber("listing")), .seller = deal.character.number};
    listing.by = deal.character.name;
    listing.type = type;
    listing.count = count;
    listing.gold = price;
    listing.since = ServerTime();
    listing.until = listing.since + duration.seconds;
    TakeForSale(call, deal, listing);  // refuses if the player can't give it
    call.store.Put(Listing::Key(listing.id), listing);
    deal.SaveAndAnswer(BagOf(type));
    call.answer["Gold"] = deal.character.gold;
    call.answer["Dia"] = deal.character.gems;
}

static void SetCount(Parcel& parcel, int count) {  // of the stack that is for sale; gear does not stack
    for (auto* stacks : {&parcel.things.potions, &parcel.things.materials})
        if (!stacks->empty()) stacks->front().count = count;
    for (auto& keys : parcel.amounts) keys.count = count;
}

// Each piece of a stack has the same price. The last part costs what is left of the whole price.
static std::int64_t PriceOf(const Listing& listing, int count) {
    return count == listing.count ? listing.gold : listing.gold / listing.count * count;
}
static void SendPurchase(Store& store, const Character& buyer, const Listing& listing, int count) {
    Parcel bought = listing.parcel;
    SetCount(bought, count);
    Mails::Send(store, buyer,
                {.title = "Item Purchase",
                 .text = engine::Format("You have purchased ({0}) for {1} Gold successfully.", NameOf(listing),
                                        PriceOf(listing, count)),
                 .parcel = bought});
}
static void RemoveSoldPart(Store& store, Listing listing, int count) {
    listing.gold -= PriceOf(listing, count);
    listing.count -= count;
    SetCount(listing.parcel, listing.count);
    if (listing.count)
        store.Put(Listing::Key(listing.id), listing);
    else
        store.Remove<Listing>(Listing::Key(listing.id));
}

// Buys a stack or a part of it.
SCRIPT("Market/renew_Buy_Item", "buyItem") {
    constexpr int withGold = 1;
    RefuseUnlessMayTrade(call);
    Deal deal(call);
    Listing listing = RequestedListing(call);
    int count = call.Number("count");
    bool isOwn = listing.seller == deal.character.number;
    if (call.Number("currency") != withGold || count < 1 || isOwn) call.Refuse(badRequest);
    if (count > listing.count) call.Refuse(alreadySold);
    std::int64_t price = PriceOf(listing, count);
    if (price < 1) call.Refuse(badRequest);
    deal.Pay(price);
    SendPurchase(call.store, deal.character, listing, count);
    PaySeller(call, listing, count, price);
    RemoveSoldPart(call.store, listing, count);
    deal.SaveAndAnswer();
    call.answer["Gold"] = deal.character.gold;
}

SCRIPT("Market/renew_Edit_Price", "editPrice") {
    constexpr int inGold = 1;
    Character character = TradingCharacter(call);
    Listing listing = RequestedListing(call);
    std::int64_t price = std::atoll(call.Field("amount").c_str());
    if (listing.seller != character.number || call.Number("currency") != inGold || price < 1 || price > maxPrice)
        call.Refuse(badRequest);
    call.store.Remove<Listing>(Listing::Key(listing.id));
    // A new id, so that a player who saw the old price cannot buy at the new one.
    listing.id = int(call.store.NextNumber("listing"));
    listing.gold = price;
    call.store.Put(Listing::Key(listing.id), listing);
    call.answer["Amount"] = price;
}

// --- Details of a listing

static void GemsToJson(Json& answer, const ItemDetails& details) {
    std::string names, bonuses, values, sockets, levels;  // each holds a value for each socket, with "+" between them
    int socket = 0;
    for (auto& gem : details.gems) {
        const char* separator = socket == 0 ? "" : "+";
        socket++;
        names += separator + std::string(gem.kind ? gem.name : " ");
        sockets += separator + std::to_string(socket);
        bonuses += separator + std::to_string(gem.bonus);
        levels += separator + std::to_string(gem.level);
        values += separator + engine::ToText(gem.gain);
    }
    answer["gem_name"] = names;
    answer["gem_desc"] = bonuses;
    answer["gem_val"] = values;
    answer["gem_Slot"] = sockets;
    answer["gem_level"] = levels;
}
static Json OptionToJson(const Line& line) {
    Json option;
    option["Option_Name"] = Catalogue::OptionName(line.kind, line.type);
    option["Option_No"] = line.number;
    option["Option_Level"] = line.level;
    option["Option_Type"] = line.type;
    option["Option_Amount"] = line.value;
    option["Option_Kind"] = line.kind;
    return option;
}
static void StrengthToJson(Json& answer, const ItemDetails& details, const PieceKind& kind) {
    if (kind.IsWeapon()) {
        answer["atk_min"] = details.least;
        answer["atk_max"] = details.most;
    } else {
        answer["def"] = details.least;
        answer["atk"] = 0;
        answer["equipment_Type_ID"] = kind.place;
    }
}

static void DetailsToJson(Json& answer, const OwnedPiece& piece, const PieceKind& kind) {
    ItemDetails details = ItemDetails::Of(piece);
    answer["name"] = details.name;
    answer["up_level"] = details.upgrade;
    answer["max_up_level"] = details.maxUpgrades;
    answer["req_Level"] = details.level;
    answer["Equipment_Level"] = details.level;
    answer["grade"] = details.stars;
    answer["max_Count"] = details.sockets;
    answer["cur_SlotCount"] = int(details.gems.size());
    answer["itemType"] = details.isRaidPiece ? 1 : 0;
    answer["item_id"] = piece.id;
    answer["current_exp"] = details.experience;
    answer["required_exp"] = details.requiredExperience;
    StrengthToJson(answer, details, kind);
    GemsToJson(answer, details);
    answer["optionData"] = Json::Array();
    for (auto& line : piece.lines) answer["optionData"].Add(OptionToJson(line));
}
static void DetailsToJson(Json& answer, const OwnedCompanion& companion, const CompanionKind& kind) {
    ItemDetails details = ItemDetails::Of(companion);
    CompanionPower power = Belongings::PowerOf(companion);
    answer["name"] = details.name;
    answer["skill"] = kind.skill;
    answer["grade"] = details.stars;
    answer["str_level"] = details.upgrade;
    answer["max_str_level"] = details.maxUpgrades;
    answer["hp"] = power.hp;
    answer["def"] = power.defense;
    answer["crit"] = power.critical;
    answer["atk_min"] = details.least;
    answer["atk_max"] = details.most;
}
static void DetailsToJson(Json& answer, const OwnedAccessory& accessory, const AccessoryKind& kind) {
    answer["name"] = kind.name;
    answer["rank"] = kind.grade;
    answer["type"] = kind.type;
    answer["upgradeLevel"] = accessory.upgrade;
    answer["Required_Level"] = kind.Level();
    answer["highGrade"] = ImprintGradeOf(accessory);
    answer["default_type"] = Belongings::MainOption(accessory);
    answer["default_Amount"] = accessory.strength;
    answer["SubOption_Count"] = int(accessory.lines.size());
    for (auto& line : accessory.lines) {
        answer[engine::Format("Option{0}_Type", line.number)] = line.type;
        answer[engine::Format("Option{0}_Amount", line.number)] = line.value;
    }
    answer["highOption"] = ImprintsToJson(accessory);
}

SCRIPT("Market/renew_Item_View", "itemList") {
    RefuseUnlessMayTrade(call);
    Listing listing = RequestedListing(call);
    const Belongings& things = listing.parcel.things;
    int kind = KindOf(listing);
    call.answer["inventory_type"] = listing.type == Keys ? int(Material) : listing.type;
    if (auto* piece = PieceOf(listing)) return DetailsToJson(call.answer, things.pieces[0], *piece);
    if (auto* pet = Catalogue::Find(Catalogue::Companions(), kind))
        return DetailsToJson(call.answer, things.companions[0], *pet);
    if (auto* jewel = Catalogue::Find(Catalogue::Accessories(), kind))
        return DetailsToJson(call.answer, things.accessories[0], *jewel);
    ItemDetails details = DetailsOf(listing);
    call.answer["name"] = details.name;
    call.answer["desc"] = details.text;
    call.answer["Item_Count"] = listing.count;
}

// Answers with the details of one of the player's own companions.
SCRIPT("Trade/renew_View_TradeItem", "view_tradeItem") {
    Deal deal(call);
    OwnedCompanion& companion = deal.Companion("itemID");
    call.answer["inventory_type"] = int(Companion);
    DetailsToJson(call.answer, companion, *Catalogue::Find(Catalogue::Companions(), companion.kind));
}

}  // namespace sandbox
