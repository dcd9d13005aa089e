// Direct trades between two players: invitation, offers, both ready, both sure, exchange. The players' games only send
// the ids of things. The server describes each thing to both games, and exchanges it only if it is still as described.
#include <algorithm>

#include "engine/text/PlayerText.h"
#include "sandbox/economy/TradeRules.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Look.h"
#include "sandbox/multiplayer/Parties.h"

namespace sandbox {

constexpr double invitationSeconds = 15, checkSeconds = 20;
// A player can change his offer ten times at once, then once each tenth of a second: no hand is faster.
constexpr double secondsPerChange = .1, maxChangesAtOnce = 10;

namespace {
enum Type { Weapon = 1, Armor, Potion = 4, Material };  // the numbers that these events use
struct OfferedThing {
    int type = 0, id = 0, count = 1, slot = 0;
    std::string told;  // the description that both games were told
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
    int Of(const std::string& name) const {  // the index of the player's side; -1: he does not take part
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
    Trade* With(const std::string& name) {
        for (auto& trade : all)
            if (trade.Of(name) >= 0) return &trade;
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

static Json PieceToJson(const OwnedPiece& piece, const PieceKind& kind) {
    constexpr const char* words[] = {"One", "Two", "Three", "Four", "Five", "Six"};
    constexpr int minTierItemLevel = 75;
    Look look = Look::Of(piece);
    Json told;
    if (kind.IsWeapon()) {
        told["attackMinValue"] = std::to_string(look.least);
        told["attackMaxValue"] = std::to_string(look.most);
    } else
        told["defValue"] = std::to_string(look.least);
    told["equipmentType"] = kind.place;
    int lines = 0;
    for (auto& line : piece.lines) {
        std::string n = std::to_string(lines);
        lines++;
        told["tierName" + n] = Catalogue::OptionName(line.kind, line.type);
        told["tierIndex" + n] = line.number;
        told["tierLevel" + n] = line.level;
        told["tierTypes" + n] = line.type;
        told["tierAtt" + n] = line.value;
        told["tierKind" + n] = line.kind;
    }
    told["tierOptionCount"] = lines;
    told["itemName"] = look.name;
    told["itemGrade"] = look.stars;
    told["itemUpgradeLevel"] = look.upgrade;
    told["itemMaxUpgradeLevel"] = look.maxUpgrades;
    told["maxGemstoneSlot"] = look.sockets;
    told["currentGemstoneSlot"] = int(look.gems.size());
    for (std::size_t k = 0; k < std::min(look.gems.size(), std::size(words)); k++) {
        const Look::GemSocket& gem = look.gems[k];
        std::string word = words[k];
        told["gemstoneID_" + word] = gem.id;
        told["gemstoneUpgradeValue_" + word] = gem.level;
        told["gemstoneAttrbID_" + word] = gem.bonus;
        told["gemstoneAttrbStat_" + word] = gem.gain;
        told["gemstoneStatus_" + word] = gem.kind ? "FULL" : "OPENED";
        told["gemstoneUpgradeCount_" + word] = gem.level;
        if (gem.kind) told["gemstoneName_" + word] = gem.name;
    }
    told["requiredLevel"] = look.level;
    told["itemLevel"] = look.level;
    told["displayType"] = look.isRaidPiece ? 1 : 0;
    if (look.level >= minTierItemLevel) {
        told["currentExp"] = look.experience;
        told["requiredExp"] = look.requiredExperience;
    }
    return told;
}

// Moves the thing into the parcel and returns its description, or nothing if the character cannot give it.
static std::optional<std::string> TakeAndDescribe(Parcel& parcel, Belongings& own, const OfferedThing& thing) {
    Json told;
    if (thing.type == Weapon || thing.type == Armor) {
        auto piece = std::ranges::find(own.pieces, thing.id, &OwnedPiece::id);
        auto* kind = piece == own.pieces.end() ? nullptr : Catalogue::Find(Catalogue::Pieces(), piece->kind);
        if (!kind || kind->IsWeapon() != (thing.type == Weapon)) return {};
        told = PieceToJson(*piece, *kind);
    } else if (thing.type == Potion || thing.type == Material) {
        auto stack = std::ranges::find(own.materials, thing.id, &Owned::id);
        int kind = 0;
        if (thing.type == Potion)
            kind = thing.id;  // potions are named by their kind
        else if (stack != own.materials.end())
            kind = stack->kind;
        Look look = Look::Of(Amount{kind});
        told["itemName"] = look.name;
        told["ItemDescription"] = look.text;
    } else
        return {};
    if (TradeRules::Take(parcel, own, BagOf(thing.type), thing.id, thing.count) != Parcel::success) return {};
    told["inventoryType"] = thing.type;
    told["itemID"] = thing.id;
    told["itemCount"] = thing.count;
    told["SlotIndex"] = thing.slot;
    return told.Text();
}
// Moves all that the side offers into the parcel. Returns false if something is gone, or is no longer as it was
// described.
static bool GatherOffer(Parcel& parcel, Belongings& own, const Side& side) {
    return std::ranges::all_of(side.things,
                               [&](auto& thing) { return TakeAndDescribe(parcel, own, thing) == thing.told; });
}

static Json OfferToJson(const Side& side) {
    Json all = Json::Array();
    for (auto& thing : side.things) all.Add(Json::Raw(thing.told));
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
static void ResetReady(Trades& trades, Trade& trade) {  // after any change both players must decide again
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
struct Full {
    std::string name;
    int code;
};
struct Trader {
    Character character;
    Belongings own;
    Parcel gives;
};
}  // namespace

constexpr int changed = -10;

// Takes what the side offers from its character. Refuses if something is gone, or is no longer as it was described.
static Trader TakeOffer(Store& store, const Side& side) {
    auto character = Players::FindByName(store, side.name);
    if (!character || character->gold < side.gold) throw Refusal{changed};
    Trader trader{*character, Belongings::Of(store, *character), {}};
    TradeRules::AddSellableKeys(trader.character, trader.own);
    if (!GatherOffer(trader.gives, trader.own, side)) throw Refusal{changed};
    TradeRules::RemoveSellableKeys(trader.character, trader.own, trader.gives);
    trader.character.gold -= side.gold;
    if (side.gold) trader.gives.amounts.push_back({Gold, side.gold});
    return trader;
}

static void GiveAndSave(Store& store, Trader& to, const Parcel& parcel) {
    if (int code = parcel.Open(store, to.character, to.own); code != Parcel::success)
        throw Full{to.character.name, code};
    RegenerateStamina(to.character);
    to.own.Dress(to.character);
    to.own.Save(store, to.character);
    store.Put(store.Get<NameOwner>(to.character.name)->character, to.character);
}

static void Exchange(Sandbox& world, Trades& trades, Trade trade) {
    Trader traders[2];
    int code = Parcel::success;
    std::string full;
    try {
        world.store.Together([&] {
            for (int i : {0, 1}) traders[i] = TakeOffer(world.store, trade.sides[i]);
            for (int i : {0, 1}) GiveAndSave(world.store, traders[i], traders[1 - i].gives);
        });
    } catch (const Refusal& refusal) {
        code = refusal.code;
    } catch (const Full& bag) {
        code = bag.code;
        full = bag.name;
    }
    trades.Forget(trade.number);
    for (int i : {0, 1}) {
        Json answer;
        answer["retCode"] = code;
        answer["errorTarget"] = full;
        if (code == changed) answer["why"] = "Part of the offer is gone, so nothing has changed hands.";
        if (code == Parcel::success) {
            answer["stamina"] = traders[i].character.stamina;
            answer["gold"] = std::to_string(traders[i].character.gold);
        }
        trades.SendFinalEvent(trade.sides[i].name, "TRADE_LASTCHECK", answer);
    }
}

// --- Invitations

static void Begin(const EventCall& call, Trades& trades, Trade& trade) {
    trade.isOpen = true;
    trade.ends = 0;
    Json answer;
    for (auto [key, side] : {std::pair("inviteGender", 0), {"targetGender", 1}})
        if (auto character = Players::FindByName(call.world.store, trade.sides[side].name))
            answer[key] = character->place;
    trades.SendToBoth(trade, "TRADE_INVITE_ACCEPT", answer);
}

EVENT("TRADE_INVITE") {
    constexpr int trading = -101, otherTrades = -102, notNow = -103;
    Trades& trades = Trades::Of(call.server);
    std::string asker = call.from.name, target = call.data["target"].AsText();
    auto refuse = [&](int code, const char* why = "") {
        Json answer;
        answer["retCode"] = code;
        answer["invite"] = asker;
        answer["target"] = target;
        answer["why"] = why;
        trades.SendEvent(asker, "TRADE_INVITE", answer);
    };
    auto own = Players::FindByName(call.world.store, asker), other = Players::FindByName(call.world.store, target);
    EventGuest* guest = call.server.FindGuest(target);
    if (!own || !other || !guest || target == asker) return refuse(notNow, "Player not available for trade.");
    if (Trade* trade = trades.With(asker)) {
        bool haveAskedEachOther = !trade->isOpen && trade->sides[0].name == target;
        return haveAskedEachOther ? Begin(call, trades, *trade) : refuse(trading);
    }
    if (trades.With(target)) return refuse(otherTrades);
    if (own->level < TradeRules::minLevel) return refuse(notNow, TradeRules::levelTooLowText);
    if (other->level < TradeRules::minLevel) return refuse(notNow, "The other player needs to be level 20 to trade.");
    std::string scene = guest->notes.contains("scene") ? guest->notes["scene"] : "";
    if (!scene.empty() && scene != "Lobby") return refuse(notNow, "Player not available for trade.");
    trades.lastNumber++;
    Trade& trade =
        trades.all.emplace_back(Trade{.number = trades.lastNumber, .ends = Parties::Now() + invitationSeconds});
    trade.sides[0].name = asker;
    trade.sides[1].name = target;
    Json answer;
    answer["inviteGender"] = own->place;
    answer["tradeId"] = trade.number;
    answer["invite"] = asker;
    answer["target"] = target;
    trades.SendToBoth(trade, "TRADE_INVITE", answer);
}

static void SendTradeOver(EventCall& call) {
    Json answer;
    answer["target"] = call.from.name;
    answer["photon"] = 1;
    Trades::Of(call.server).SendEvent(call.from.name, "TRADE_EXIT", answer);
}

EVENT("TRADE_INVITE_ACCEPT") {
    Trades& trades = Trades::Of(call.server);
    Trade* trade = trades.With(call.from.name);
    if (!trade) return SendTradeOver(call);  // the server was restarted meanwhile
    if (trade->isOpen || trade->Of(call.from.name) != 1) return;
    Begin(call, trades, *trade);
}
EVENT("TRADE_INVITE_CANCEL") {
    Trades& trades = Trades::Of(call.server);
    Trade* trade = trades.With(call.from.name);
    bool hasLeft = call.data["leave"].AsInt() == 1;
    if (trade && !trade->isOpen)
        trades.Cancel(*trade, call.from.name, hasLeft ? Trades::LeftVillage : Trades::Declined);
}

// --- In an open trade

// Returns the player's open trade. If it is over, tells the player's game so and returns null.
static Trade* Open(EventCall& call) {
    Trades& trades = Trades::Of(call.server);
    Trade* trade = trades.With(call.from.name);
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
static Belongings Left(const EventCall& call, const Side& side) {  // what the character has besides the offer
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
    if (Trade* trade = Open(call))
        Trades::Of(call.server).Exit(*trade, call.from.name, wasLinkLost ? Trades::LostLink : Trades::OwnChoice);
}

EVENT("TRADE_GOLD") {
    Trade* trade = Open(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side& side = trade->sides[trade->Of(call.from.name)];
    if (!TryUseChangeAllowance(side)) return;
    std::string digits = call.data["gold"].AsText();
    constexpr std::size_t maxDigits = 18;  // more could be too large for `std::stoll`
    bool isNumber =
        !digits.empty() && digits.size() <= maxDigits && digits.find_first_not_of("0123456789") == digits.npos;
    auto character = Players::FindByName(call.world.store, side.name);
    std::int64_t gold = isNumber ? std::stoll(digits) : -1;
    if (!character || gold < 0 || gold > character->gold)
        return trades.Exit(*trade, call.from.name, Trades::OwnChoice);  // an unchanged game never offers that
    side.gold = gold;
    Json answer;
    answer["gold"] = std::to_string(gold);
    answer["target"] = side.name;
    trades.SendToBoth(*trade, "TRADE_GOLD", answer);
    ResetReady(trades, *trade);
}

EVENT("TRADE_ADDITEM") {
    constexpr std::size_t places = 10;
    Trade* trade = Open(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side& side = trade->sides[trade->Of(call.from.name)];
    if (!TryUseChangeAllowance(side) || side.things.size() >= places) return;
    OfferedThing thing{call.data["inventoryType"].AsInt(), call.data["itemID"].AsInt(), call.data["itemCount"].AsInt(),
                       call.data["SlotIndex"].AsInt()};
    Belongings own = Left(call, side);
    Parcel parcel;
    auto told = TakeAndDescribe(parcel, own, thing);
    if (!told || (thing.type == Armor && !HaveSameGender(call, *trade)))
        return trades.Exit(*trade, call.from.name, Trades::OwnChoice);  // an unchanged game never offers such a thing
    thing.told = *told;
    side.things.push_back(thing);
    Json answer;
    answer["target"] = side.name;
    answer["itemData"] = Json::Raw(*told);
    trades.SendToBoth(*trade, "TRADE_ADDITEM", answer);
    ResetReady(trades, *trade);
}

// The same stack may be offered in several parts. Returns the smallest part that has at least `minCount`, or the end.
static auto FindOffered(Side& side, int type, int id, int minCount) {
    auto found = side.things.end();
    for (auto one = side.things.begin(); one != side.things.end(); ++one) {
        bool fits = one->type == type && one->id == id && one->count >= minCount;
        if (fits && (found == side.things.end() || one->count < found->count)) found = one;
    }
    return found;
}

EVENT("TRADE_DELETEITEM") {
    Trade* trade = Open(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side& side = trade->sides[trade->Of(call.from.name)];
    int type = call.data["inventoryType"].AsInt(), id = call.data["itemID"].AsInt(),
        count = call.data["itemCount"].AsInt();
    if (!TryUseChangeAllowance(side)) return;
    const int partCount = call.data["partCount"].AsInt();  // how many there are in the part that is meant
    auto thing = FindOffered(side, type, id, std::max(count, partCount));
    if (thing == side.things.end() || count < 1) return;
    OfferedThing rest = *thing;
    rest.count -= count;
    auto place = side.things.erase(thing);
    if (rest.count > 0) {
        Belongings own = Left(call, side);
        Parcel parcel;
        rest.told = TakeAndDescribe(parcel, own, rest).value_or("");
        side.things.insert(place, rest);
    }
    Json answer, gone;
    gone["inventoryType"] = type;
    gone["itemID"] = id;
    gone["itemCount"] = count;
    answer["target"] = side.name;
    answer["itemData"] = std::move(gone);
    answer["itemList"] = OfferToJson(side);
    answer["itemsLength"] = int(side.things.size());
    trades.SendToBoth(*trade, "TRADE_DELETEITEM", answer);
    ResetReady(trades, *trade);
}

EVENT("TRADE_SETREADY") {
    Trade* trade = Open(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    int who = trade->Of(call.from.name), readiness = std::min<int>(call.data["ready"].AsInt(), Sure);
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
    Trade* trade = Open(call);
    if (!trade) return;
    Trades& trades = Trades::Of(call.server);
    Side &side = trade->sides[trade->Of(call.from.name)], &other = trade->sides[1 - trade->Of(call.from.name)];
    if (side.ready != Sure || other.ready != Sure) return;
    bool agrees = call.data["check"].AsInt() == 1;
    if (!agrees) return trades.Exit(*trade, call.from.name, Trades::OwnChoice);
    side.checked = true;
    if (other.checked) Exchange(call.world, trades, *trade);
}

EVENT("TRADE_CHAT") {
    Trade* trade = Trades::Of(call.server).With(call.from.name);
    if (!trade || !trade->isOpen || !EventServer::TryUseChatAllowance(call.from)) return;
    Json answer;
    answer["user"] = call.from.name;
    answer["msg"] = engine::ToCleanSingleLine(call.data["msg"].AsText());
    Trades::Of(call.server).SendEvent(trade->sides[1 - trade->Of(call.from.name)].name, "TRADE_CHAT", answer);
}

// --- Lost links, and waits that run out

static void SendMissedMessage(EventServer& server, EventGuest& guest) {
    Trades::Of(server).SendLastMessage(guest.name);
}

static void EndTradeOf(EventServer& server, const EventGuest& guest) {
    if (guest.name.empty() || server.FindGuest(guest.name)) return;  // nobody, or somebody who is back already
    Trades& trades = Trades::Of(server);
    Trade* trade = trades.With(guest.name);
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
