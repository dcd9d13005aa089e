// Direct trades between two players: invitation, offers, both ready, both sure, exchange. The players' games only send
// the ids of things. The server describes each thing to both games, and exchanges it only if it is still as described.
#include <algorithm>

#include "engine/text/PlayerText.h"
#include "sandbox/economy/TradeRules.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/ItemDetails.h"
#include "sandbox/multiplayer/Parties.h"

namespace sandbox {

constexpr double invitationSeconds = 15, checkSeconds = 20;
// A player can change his offer ten times at once, then once each tenth of a second: no hand is faster.
constexpr double secondsPerChange = .1, maxChangesAtOnce = 10;

namespace {
enum Type { Weapon = 1, Armor, Potion = 4, Material };  // the numbers that these events use
struct OfferedThing {
    int type = 0, id = 0, count = 1, slot = 0;
    std::string description;  // as both games were told it
};
enum Readiness { NotReady, Ready, Sure };
struct Side {
    std::string name;
    std::int64_t gold = 0;
    std::vector<OfferedThing> things;
    int ready = NotReady;
    bool checked = false;  // this player's game agrees with the last list of what is exchanged
    double busyUntil = 0;  // when his changes so far would be done, at the greatest speed allowed
};
struct Trade {
    int number = 0;
    Side sides[2];  // the side of the player who invited comes first
    bool isOpen = false;
    double ends = 0;  // when the invitation, or the wait for the last checks, runs out; 0: neither runs
    int IndexOf(const std::string& name) const {  // the index of the player's side; -1: he does not take part
        if (sides[0].name == name) return 0;
        return sides[1].name == name ? 1 : -1;
    }
};
struct LastMessage {
    std::string event, answer;
    int link = 0;       // the link on which it was sent last
    double before = 0;  // when that link last brought anything before this message was sent
};
struct Trades {
    explicit Trades(EventServer& server) : server(server) {}
    static Trades& Of(EventServer& server) { return server.FeatureData<Trades>(); }
    Trade* FindTradeOf(const std::string& name) {
        for (auto& trade : all)
            if (trade.IndexOf(name) >= 0) return &trade;
        return nullptr;
    }
    void SendEvent(const std::string& name, const char* event, Json answer) {
        if (!answer.Has("retCode")) answer["retCode"] = 1;
        if (auto* guest = server.FindGuest(name)) guest->Emit(event, answer);
    }
    // For messages that end a trade: they are sent again until they have arrived.
    void SendFinalEvent(const std::string& name, const char* event, Json answer) {
        if (!answer.Has("retCode")) answer["retCode"] = 1;
        lastMessages[name] = {event, answer.Text()};
        SendLastMessage(name);
    }
    // A player whose link was lost gets his last message again when he reconnects. Links also die unnoticed, so a
    // message counts as received only when something comes from the link afterwards: the ping asks for that.
    void SendLastMessage(const std::string& name) {
        auto found = lastMessages.find(name);
        auto* guest = server.FindGuest(name);
        if (found == lastMessages.end() || !guest) return;
        auto& [event, answer, link, before] = found->second;
        link = guest->id;
        before = guest->lastMessageTime;
        guest->Emit(event, Json::Raw(answer));
        constexpr const char* ping = "2";
        guest->link->Send(ping);
    }
    void RemoveReceivedMessages() {
        std::erase_if(lastMessages, [&](auto& message) {
            auto guest = server.guests.find(message.second.link);
            return guest != server.guests.end() && guest->second.lastMessageTime != message.second.before;
        });
    }
    void SendToBoth(const Trade& trade, const char* event, const Json& answer) {
        for (auto& side : trade.sides) SendEvent(side.name, event, answer);
    }
    void Forget(int number) {
        std::erase_if(all, [&](auto& trade) { return trade.number == number; });
    }
    enum ExitReason { OwnChoice, LostLink };
    void Exit(Trade trade, const std::string& who, ExitReason reason) {  // ends an open trade
        Json answer;
        answer["target"] = who;
        answer["photon"] = reason == LostLink ? 1 : 0;
        Forget(trade.number);
        for (auto& side : trade.sides) SendFinalEvent(side.name, "TRADE_EXIT", answer);
    }
    enum CancelReason { Declined, LeftVillage };
    void Cancel(Trade trade, const std::string& who, CancelReason reason) {  // ends an invitation
        Json answer;
        answer["leave"] = reason == LeftVillage ? 1 : 0;
        answer["who"] = who;
        Forget(trade.number);
        // This message must arrive: otherwise the player who invited could never invite anybody again.
        for (auto& side : trade.sides) SendFinalEvent(side.name, "TRADE_INVITE_CANCEL", answer);
    }

    EventServer& server;
    std::vector<Trade> all;
    std::map<std::string, LastMessage> lastMessages;
    int lastNumber = 0;
};
}  // namespace

// --- Offers

static BagBit BagOf(int type) {
    switch (type) {
        case Weapon:
            return WeaponBag;
        case Armor:
            return ArmorBag;
        case Potion:
            return PotionBag;
        default:
            return MaterialBag;
    }
}

static void StrengthToJson(Json& row, const ItemDetails& details, const PieceKind& kind) {
    if (kind.IsWeapon()) {
        row["attackMinValue"] = std::to_string(details.least);
        row["attackMaxValue"] = std::to_string(details.most);
    } else
        row["defValue"] = std::to_string(details.least);
}
static void OptionsToJson(Json& row, const std::vector<Line>& options) {
    int count = 0;
    for (auto& option : options) {
        std::string number = std::to_string(count);  // from 0
        row["tierName" + number] = Catalogue::OptionName(option.kind, option.type);
        row["tierIndex" + number] = option.number;
        row["tierLevel" + number] = option.level;
        row["tierTypes" + number] = option.type;
        row["tierAtt" + number] = option.value;
        row["tierKind" + number] = option.kind;
        count++;
    }
    row["tierOptionCount"] = count;
}
static void GemsToJson(Json& row, const std::vector<ItemDetails::GemSocket>& gems) {
    constexpr const char* sockets[] = {"One", "Two", "Three", "Four", "Five", "Six"};
    for (std::size_t i = 0; i < std::min(gems.size(), std::size(sockets)); i++) {
        const ItemDetails::GemSocket& gem = gems[i];
        std::string socket = sockets[i];
        row["gemstoneID_" + socket] = gem.id;
        row["gemstoneUpgradeValue_" + socket] = gem.level;
        row["gemstoneAttrbID_" + socket] = gem.bonus;
        row["gemstoneAttrbStat_" + socket] = gem.gain;
        row["gemstoneStatus_" + socket] = gem.kind ? "FULL" : "OPENED";
        row["gemstoneUpgradeCount_" + socket] = gem.level;
        if (gem.kind) row["gemstoneName_" + socket] = gem.name;
    }
}

static Json PieceToJson(const OwnedPiece& piece, const PieceKind& kind) {
    constexpr int minReforgeLevel = 75;
    ItemDetails details = ItemDetails::Of(piece);
    Json row;
    StrengthToJson(row, details, kind);
    OptionsToJson(row, piece.lines);
    row["itemName"] = details.name;
    row["itemGrade"] = details.stars;
    row["itemUpgradeLevel"] = details.upgrade;
    row["itemMaxUpgradeLevel"] = details.maxUpgrades;
    row["maxGemstoneSlot"] = details.sockets;
    row["currentGemstoneSlot"] = int(details.gems.size());
    GemsToJson(row, details.gems);
    row["requiredLevel"] = details.level;
    row["itemLevel"] = details.level;
    row["displayType"] = details.isRaidPiece ? 1 : 0;
    if (details.level >= minReforgeLevel) {
        row["currentExp"] = details.experience;
        row["requiredExp"] = details.requiredExperience;
    }
    return row;
}

static std::optional<Json> DescribePiece(const Belongings& own, const OfferedThing& thing) {
    auto piece = std::ranges::find(own.pieces, thing.id, &OwnedPiece::id);
    if (piece == own.pieces.end()) return {};
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece->kind);
    bool isOfNamedType = kind && kind->IsWeapon() == (thing.type == Weapon);
    if (!isOfNamedType) return {};
    return PieceToJson(*piece, *kind);
}
static Json DescribeStack(const Belongings& own, const OfferedThing& thing) {
    int kind = thing.id;  // potions are named by their kind
    if (thing.type == Material) {
        auto stack = std::ranges::find(own.materials, thing.id, &Owned::id);
        kind = stack == own.materials.end() ? 0 : stack->kind;
    }
    ItemDetails details = ItemDetails::Of(Amount{kind});
    Json row;
    row["itemName"] = details.name;
    row["ItemDescription"] = details.text;
    return row;
}
static std::optional<Json> Describe(const Belongings& own, const OfferedThing& thing) {
    if (thing.type == Weapon || thing.type == Armor) return DescribePiece(own, thing);
    if (thing.type == Potion || thing.type == Material) return DescribeStack(own, thing);
    return {};
}

// Moves the thing into the parcel and returns its description, or nothing if the character cannot give it.
static std::optional<std::string> TakeAndDescribe(Parcel& parcel, Belongings& own, const OfferedThing& thing) {
    auto described = Describe(own, thing);
    if (!described) return {};
    if (TradeRules::Take(parcel, own, BagOf(thing.type), thing.id, thing.count) != Parcel::success) return {};
    Json& row = *described;
    row["inventoryType"] = thing.type;
    row["itemID"] = thing.id;
    row["itemCount"] = thing.count;
    row["SlotIndex"] = thing.slot;
    return row.Text();
}
// Moves all that the side offers into the parcel. Returns false if something is gone, or is no longer as it was
// described.
static bool GatherOffer(Parcel& parcel, Belongings& own, const Side& side) {
    return std::ranges::all_of(side.things,
                               [&](auto& thing) { return TakeAndDescribe(parcel, own, thing) == thing.description; });
}

static Json OfferToJson(const Side& side) {
    Json all = Json::Array();
    for (auto& thing : side.things) all.Add(Json::Raw(thing.description));
    return all;
}

// --- Players are ready, or no longer

static void SendReady(Trades& trades, const Trade& trade, int who) {
    for (int i : {0, 1}) {
        auto &own = trade.sides[i], &other = trade.sides[1 - i];
        Json answer;
        answer["target"] = trade.sides[who].name;
        answer["me"] = own.ready;
        answer["other"] = other.ready;
        if (own.ready == Sure && other.ready == Sure) answer["itemList"] = OfferToJson(own);
        trades.SendEvent(own.name, "TRADE_SETREADY", answer);
    }
}
static void ResetReady(Trades& trades, Trade& trade) {  // and tells both games
    bool wasReady[] = {trade.sides[0].ready != NotReady, trade.sides[1].ready != NotReady};
    for (auto& side : trade.sides) {
        side.ready = NotReady;
        side.checked = false;
    }
    trade.ends = 0;
    for (int i : {0, 1})
        if (wasReady[i]) SendReady(trades, trade, i);
}

// --- The exchange: all of it, or nothing

namespace {
struct BagFull {
    std::string name;
    int code;
};
struct Trader {
    Character character;
    Belongings own;
    Parcel gives;
};
using Traders = Trader[2];  // in the order of the trade's sides
}  // namespace

constexpr int offerHasChanged = -10;

// Takes what the side offers from its character. Refuses if something is gone, or is no longer as it was described.
static Trader TakeOffer(Store& store, const Side& side) {
    auto character = Players::FindByName(store, side.name);
    if (!character || character->gold < side.gold) throw Refusal{offerHasChanged};
    Trader trader{*character, Belongings::Of(store, *character), {}};
    TradeRules::AddSellableKeys(trader.character, trader.own);
    if (!GatherOffer(trader.gives, trader.own, side)) throw Refusal{offerHasChanged};
    TradeRules::RemoveSellableKeys(trader.character, trader.own, trader.gives);
    trader.character.gold -= side.gold;
    if (side.gold) trader.gives.amounts.push_back({Gold, side.gold});
    return trader;
}

static void GiveAndSave(Store& store, Trader& to, const Parcel& parcel) {
    if (int code = parcel.Open(store, to.character, to.own); code != Parcel::success)
        throw BagFull{to.character.name, code};
    RegenerateStamina(to.character);
    to.own.Dress(to.character);
    to.own.Save(store, to.character);
    store.Put(store.Get<NameOwner>(to.character.name)->character, to.character);
}

namespace {
struct Outcome {
    int code = Parcel::success;
    std::string whoHasNoRoom;  // the name of the player whose bag is full
};
}  // namespace

// Exchanges the offers, or changes nothing. `traders` then holds what both players own.
static Outcome TryExchange(Store& store, const Trade& trade, Traders& traders) {
    try {
        store.Together([&store, &trade, &traders] {
            for (int i : {0, 1}) traders[i] = TakeOffer(store, trade.sides[i]);
            for (int i : {0, 1}) GiveAndSave(store, traders[i], traders[1 - i].gives);
        });
    } catch (const Refusal& refusal) {
        return {.code = refusal.code};
    } catch (const BagFull& bag) {
        return {.code = bag.code, .whoHasNoRoom = bag.name};
    }
    return {};
}

// Ends the trade with an exchange, and tells both players what came of it.
static void Exchange(Sandbox& world, Trades& trades, Trade trade) {
    Traders traders;
    Outcome outcome = TryExchange(world.store, trade, traders);
    trades.Forget(trade.number);
    for (int i : {0, 1}) {
        Json answer;
        answer["retCode"] = outcome.code;
        answer["errorTarget"] = outcome.whoHasNoRoom;
        if (outcome.code == Parcel::success) {
            answer["stamina"] = traders[i].character.stamina;
            answer["gold"] = std::to_string(traders[i].character.gold);
        }
        trades.SendFinalEvent(trade.sides[i].name, "TRADE_LASTCHECK", answer);
    }
}

// --- Invitations

static void OpenTrade(const EventCall& call, Trades& trades, Trade& trade) {
    trade.isOpen = true;
    trade.ends = 0;
    Json answer;
    for (auto [key, side] : {std::pair("inviteGender", 0), {"targetGender", 1}})
        if (auto character = Players::FindByName(call.world.store, trade.sides[side].name))
            answer[key] = character->place;
    trades.SendToBoth(trade, "TRADE_INVITE_ACCEPT", answer);
}

namespace {
struct Invitation {
    std::string asker, target;
};
struct InviteRefusal {
    int code;
    const char* why = "";
};
}  // namespace
constexpr int cannotTradeNow = -103;
constexpr InviteRefusal notAvailable{cannotTradeNow, "Player not available for trade."};

static void Refuse(Trades& trades, const Invitation& invitation, const InviteRefusal& refusal) {
    Json answer;
    answer["retCode"] = refusal.code;
    answer["invite"] = invitation.asker;
    answer["target"] = invitation.target;
    answer["why"] = refusal.why;
    trades.SendEvent(invitation.asker, "TRADE_INVITE", answer);
}

static bool IsInVillage(EventGuest& guest) {
    std::string scene = guest.notes.contains("scene") ? guest.notes["scene"] : "";
    return scene.empty() || scene == "Lobby";
}
// Returns why these two players cannot trade now, or nothing if they can.
static std::optional<InviteRefusal> WhyNotTrade(Trades& trades, const Character& asker, const Character& target,
                                                EventGuest& targetGuest) {
    constexpr int targetTrades = -102;
    if (trades.FindTradeOf(targetGuest.name)) return InviteRefusal{targetTrades};
    if (asker.level < TradeRules::minLevel) return InviteRefusal{cannotTradeNow, TradeRules::levelTooLowText};
    if (target.level < TradeRules::minLevel)
        return InviteRefusal{cannotTradeNow, "The other player needs to be level 20 to trade."};
    if (!IsInVillage(targetGuest)) return notAvailable;
    return {};
}

static void Invite(Trades& trades, const Invitation& invitation, const Character& asker) {
    trades.lastNumber++;
    Trade& trade =
        trades.all.emplace_back(Trade{.number = trades.lastNumber, .ends = Parties::Now() + invitationSeconds});
    trade.sides[0].name = invitation.asker;
    trade.sides[1].name = invitation.target;
    Json answer;
    answer["inviteGender"] = asker.place;
    answer["tradeId"] = trade.number;
    answer["invite"] = invitation.asker;
    answer["target"] = invitation.target;
    trades.SendToBoth(trade, "TRADE_INVITE", answer);
}

// A player invites another one to trade.
EVENT("TRADE_INVITE") {
    constexpr int askerTrades = -101;
    Trades& trades = Trades::Of(call.server);
    Invitation invitation{.asker = call.from.name, .target = call.data["target"].AsText()};
    auto asker = Players::FindByName(call.world.store, invitation.asker);
    auto target = Players::FindByName(call.world.store, invitation.target);
    EventGuest* targetGuest = call.server.FindGuest(invitation.target);  // null if he is not playing
    if (!asker || !target || !targetGuest || invitation.asker == invitation.target)
        return Refuse(trades, invitation, notAvailable);
    if (Trade* trade = trades.FindTradeOf(invitation.asker)) {
        bool haveAskedEachOther = !trade->isOpen && trade->sides[0].name == invitation.target;
        return haveAskedEachOther ? OpenTrade(call, trades, *trade) : Refuse(trades, invitation, {askerTrades});
    }
    if (auto refusal = WhyNotTrade(trades, *asker, *target, *targetGuest)) return Refuse(trades, invitation, *refusal);
    Invite(trades, invitation, *asker);
}

static void SendTradeOver(EventCall& call) {
    Json answer;
    answer["target"] = call.from.name;
    answer["photon"] = 1;
    Trades::Of(call.server).SendEvent(call.from.name, "TRADE_EXIT", answer);
}

EVENT("TRADE_INVITE_ACCEPT") {
    Trades& trades = Trades::Of(call.server);
    Trade* trade = trades.FindTradeOf(call.from.name);
    if (!trade) return SendTradeOver(call);  // the server was restarted meanwhile
    if (trade->isOpen || trade->IndexOf(call.from.name) != 1) return;
    OpenTrade(call, trades, *trade);
}
EVENT("TRADE_INVITE_CANCEL") {
    Trades& trades = Trades::Of(call.server);
    Trade* trade = trades.FindTradeOf(call.from.name);
    bool hasLeft = call.data["leave"].AsInt() == 1;
    if (trade && !trade->isOpen)
        trades.Cancel(*trade, call.from.name, hasLeft ? Trades::LeftVillage : Trades::Declined);
}

// --- In an open trade

// Returns the player's open trade. If it is over, tells the player's game so and returns null.
static Trade* FindOpenTrade(EventCall& call) {
    Trades& trades = Trades::Of(call.server);
    Trade* trade = trades.FindTradeOf(call.from.name);
    if (trade && trade->isOpen && trade->number == call.data["tradeId"].AsInt()) return trade;
    SendTradeOver(call);
    return nullptr;
}
// Counts a change of the offer. Returns false if the player changes it faster than any hand can.
static bool TryUseChangeAllowance(Side& side) {
    double now = Parties::Now(), until = std::max(side.busyUntil, now) + secondsPerChange;
    if (until > now + secondsPerChange * maxChangesAtOnce) return false;
    side.busyUntil = until;
    return true;
}
static Belongings BelongingsNotOffered(const EventCall& call,
                                       const Side& side) {  // what the character has besides the offer
    auto character = Players::FindByName(call.world.store, side.name);
    Belongings own = character ? Belongings::Of(call.world.store, *character) : Belongings();
    if (character) TradeRules::AddSellableKeys(*character, own);
    Parcel offered;
    GatherOffer(offered, own, side);
    return own;
}
static bool HaveSameGender(const EventCall& call, const Trade& trade) {
    auto first = Players::FindByName(call.world.store, trade.sides[0].name);
    auto second = Players::FindByName(call.world.store, trade.sides[1].name);
    return first && second && first->place == second->place;
}

EVENT("TRADE_EXIT") {
    bool wasLinkLost = call.data["photon"].AsInt() == 1;
    if (Trade* trade = FindOpenTrade(call))
        Trades::Of(call.server).Exit(*trade, call.from.name, wasLinkLost ? Trades::LostLink : Trades::OwnChoice);
}

// Returns the number, or -1 if the text is none.
static std::int64_t ReadGold(const std::string& digits) {
    constexpr std::size_t maxDigits = 18;  // more could be too large for `std::stoll`
    bool isNumber =
        !digits.empty() && digits.size() <= maxDigits && digits.find_first_not_of("0123456789") == digits.npos;
    return isNumber ? std::stoll(digits) : -1;
}

// A player changes how much gold he offers.
EVENT("TRADE_GOLD") {
    Trade* trade = FindOpenTrade(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side& side = trade->sides[trade->IndexOf(call.from.name)];
    if (!TryUseChangeAllowance(side)) return;  // he changes it faster than any hand can
    auto character = Players::FindByName(call.world.store, side.name);
    std::int64_t gold = ReadGold(call.data["gold"].AsText());
    if (!character || gold < 0 || gold > character->gold)
        return trades.Exit(*trade, call.from.name, Trades::OwnChoice);  // an unchanged game never offers that
    side.gold = gold;
    Json answer;
    answer["gold"] = std::to_string(gold);
    answer["target"] = side.name;
    trades.SendToBoth(*trade, "TRADE_GOLD", answer);
    ResetReady(trades, *trade);  // both players must agree again
}

// Describes the thing if the player can offer it besides what he offers already. Otherwise returns nothing.
static std::optional<std::string> DescribeNewOffer(const EventCall& call, const Trade& trade, const Side& side,
                                                   const OfferedThing& thing) {
    if (thing.type == Armor && !HaveSameGender(call, trade)) return {};
    Belongings own = BelongingsNotOffered(call, side);
    Parcel parcel;
    return TakeAndDescribe(parcel, own, thing);
}

// A player adds a thing to his offer.
EVENT("TRADE_ADDITEM") {
    constexpr std::size_t maxThings = 10;
    Trade* trade = FindOpenTrade(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side& side = trade->sides[trade->IndexOf(call.from.name)];
    if (!TryUseChangeAllowance(side)) return;  // he changes it faster than any hand can
    if (side.things.size() >= maxThings) return;
    OfferedThing thing{.type = call.data["inventoryType"].AsInt(),
                       .id = call.data["itemID"].AsInt(),
                       .count = call.data["itemCount"].AsInt(),
                       .slot = call.data["SlotIndex"].AsInt()};
    auto description = DescribeNewOffer(call, *trade, side, thing);
    if (!description)
        return trades.Exit(*trade, call.from.name, Trades::OwnChoice);  // an unchanged game never offers such a thing
    thing.description = *description;
    side.things.push_back(thing);
    Json answer;
    answer["target"] = side.name;
    answer["itemData"] = Json::Raw(thing.description);
    trades.SendToBoth(*trade, "TRADE_ADDITEM", answer);
    ResetReady(trades, *trade);  // both players must agree again
}

// Returns the smallest offered part of this stack that has at least `minCount`, or the end.
static auto FindSmallestOfferedPart(Side& side, int type, int id, int minCount) {
    auto smallest = side.things.end();
    for (auto part = side.things.begin(); part != side.things.end(); ++part) {
        bool fits = part->type == type && part->id == id && part->count >= minCount;
        if (fits && (smallest == side.things.end() || part->count < smallest->count)) smallest = part;
    }
    return smallest;
}

// Takes so many out of this part of the offer. What is left of the part keeps its place, and is described anew.
static void ReduceOffer(const EventCall& call, Side& side, std::vector<OfferedThing>::iterator part, int count) {
    OfferedThing rest = *part;
    rest.count -= count;
    auto place = side.things.erase(part);
    if (rest.count <= 0) return;
    Belongings own = BelongingsNotOffered(call, side);
    Parcel parcel;
    rest.description = TakeAndDescribe(parcel, own, rest).value_or("");
    side.things.insert(place, rest);
}

// A player takes a thing, or some of a stack, out of his offer.
EVENT("TRADE_DELETEITEM") {
    Trade* trade = FindOpenTrade(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side& side = trade->sides[trade->IndexOf(call.from.name)];
    if (!TryUseChangeAllowance(side)) return;  // he changes it faster than any hand can
    const int type = call.data["inventoryType"].AsInt(), id = call.data["itemID"].AsInt();
    const int count = call.data["itemCount"].AsInt();
    // One stack can be offered in several parts, of which he has tapped one. Older games don't say how large that part
    // is: then the smallest one that has enough will do.
    int minPartSize = count;
    const int tappedPartSize = call.data["partCount"].AsInt();  // 0: an older game
    if (tappedPartSize > count) minPartSize = tappedPartSize;   // the smallest such part is the tapped one
    auto part = FindSmallestOfferedPart(side, type, id, minPartSize);
    if (part == side.things.end() || count < 1) return;
    ReduceOffer(call, side, part, count);
    Json answer;
    answer["target"] = side.name;
    answer["itemData"]["inventoryType"] = type;
    answer["itemData"]["itemID"] = id;
    answer["itemData"]["itemCount"] = count;
    answer["itemList"] = OfferToJson(side);
    answer["itemsLength"] = int(side.things.size());
    trades.SendToBoth(*trade, "TRADE_DELETEITEM", answer);
    ResetReady(trades, *trade);  // both players must agree again
}

// A player is ready, is sure, or wants to change something again.
EVENT("TRADE_SETREADY") {
    Trade* trade = FindOpenTrade(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    int who = trade->IndexOf(call.from.name), readiness = std::min<int>(call.data["ready"].AsInt(), Sure);
    Side &side = trade->sides[who], &other = trade->sides[1 - who];
    if (readiness <= NotReady) return ResetReady(trades, *trade);
    bool isAnyNotReady = side.ready == NotReady || other.ready == NotReady;
    if (readiness == Sure && isAnyNotReady) return;
    side.ready = readiness;
    SendReady(trades, *trade, who);
    bool isNothingOffered = side.things.empty() && other.things.empty() && !side.gold && !other.gold;
    if (side.ready == Ready && other.ready == Ready && isNothingOffered) ResetReady(trades, *trade);
    if (side.ready == Sure && other.ready == Sure) trade->ends = Parties::Now() + checkSeconds;
}

EVENT("TRADE_LASTCHECK") {
    Trade* trade = FindOpenTrade(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side &side = trade->sides[trade->IndexOf(call.from.name)],
         &other = trade->sides[1 - trade->IndexOf(call.from.name)];
    if (side.ready != Sure || other.ready != Sure) return;
    bool agrees = call.data["check"].AsInt() == 1;
    if (!agrees) return trades.Exit(*trade, call.from.name, Trades::OwnChoice);
    side.checked = true;
    if (other.checked) Exchange(call.world, trades, *trade);
}

EVENT("TRADE_CHAT") {
    Trade* trade = Trades::Of(call.server).FindTradeOf(call.from.name);
    if (!trade || !trade->isOpen || !EventServer::TryUseChatAllowance(call.from)) return;
    Json answer;
    answer["user"] = call.from.name;
    answer["msg"] = engine::ToCleanSingleLine(call.data["msg"].AsText());
    Trades::Of(call.server).SendEvent(trade->sides[1 - trade->IndexOf(call.from.name)].name, "TRADE_CHAT", answer);
}

// --- Lost links, and waits that run out

static void SendMissedMessage(EventServer& server, EventGuest& guest) {
    Trades::Of(server).SendLastMessage(guest.name);
}

static void EndTradeOf(EventServer& server, const EventGuest& guest) {
    if (guest.name.empty() || server.FindGuest(guest.name)) return;  // nobody, or somebody who is back already
    Trades& trades = Trades::Of(server);
    Trade* trade = trades.FindTradeOf(guest.name);
    if (!trade) return;
    if (trade->isOpen)
        trades.Exit(*trade, guest.name, Trades::LostLink);
    else
        trades.Cancel(*trade, guest.name, Trades::LeftVillage);
}

static void EndLateTrades(EventServer& server) {
    Trades& trades = Trades::Of(server);
    trades.RemoveReceivedMessages();
    for (auto& trade : std::vector<Trade>(trades.all)) {
        bool isLate = trade.ends && trade.ends < Parties::Now();
        if (!isLate) continue;
        if (trade.isOpen)
            trades.Exit(trade, "", Trades::LostLink);
        else
            trades.Cancel(trade, trade.sides[1].name, Trades::Declined);
    }
}

static const bool watcherRegistered = [] {
    EventServer::Watchers().push_back({.named = SendMissedMessage, .gone = EndTradeOf, .polled = EndLateTrades});
    return true;
}();

}  // namespace sandbox
