// Checks that each thing can be got somewhere, has a use, and has one price. Tries whatever can be bought, made or
// exchanged with the things got so far, until nothing new comes. New rows of tables are tried without a change here; a
// new script needs a line in `scripts`.
#include <functional>
#include <regex>
#include <set>
#include <sstream>

#include "engine/data/Format.h"
#include "sandbox/CallScript.h"
#include "sandbox/World_test.h"
#include "sandbox/battle/stage/Loot.h"
#include "sandbox/core/Tables.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;
using engine::JSONNode;

// Each line has the last word of a script's path, how often it must bring something ("x30"), and the fields of its
// requests. "3..7" and "3/5" stand for several values: there is one request for each value, and if several fields have
// such values, they change together. 10041 is a thing of kind 41, 20041 another one; the id of a stack is its kind.
constexpr const char* scripts = R"(
renew_Craft2 equipmentId=711..716
renew_GetMakingMaterial count=1&materialid=357..359
ItemResultExtraction equipmentType=1/2
renew_Dismantle_InventoryItems data=10041:1@10042:2
renew_PotionManufacture_Manufacturing x30
renew_Create_Gemstone fragID=272..288&sandID=603 fragID=272&sandID=604/605
renew_Unlock_Equipment_GemstoneSlot itemid=10071&slot=3
renew_Insert_Gemstone itemid=10071&gemslot=2&matid=511..518 itemid=10072&gemslot=2&matid=519..527
renew_Remove_Gemstone itemid=10071&gemItemId=1
renew_Fuse_Equipment inventoryIDs=10091..10195,686,0
renew_Fuse_Equipment x5 inventoryIDs=10041,682..686,310
bossRaidItemExchange mainItemId=10101/10102/10103/10104/10105/10111/10112/10113/10114/10115&exchangePairId=1/2/4/6/8/10/11/13/15/17
renew_GetMakingAccessories count=1&rank=0..2
renew_GetAdvancementAccessory targetid=10201..10234
renew_GetAccessoryEventualityReinforce targetId=10205&charmId=563/823/886&shield=1
renew_GetGivingOptionsAccessories targetid=10205/10213&optionscroll=564/565
HighOptionChange itemId=10204&charmId=834
puzzleInsertProcess puzzleId=2&inventoryType=5&itemId=931
costumeUpgrade itemId=11101/11101/11141&charmId=885/1135/1136
costumeOptionChange itemId=11125&charmId=871/872
costumeCombine combineId=1/3/8/9/10&items=11121,21121/11161,21161/10875,11137/10876,11137/10933,11137
renew_Evolving_Companion2 main_inventID=10401..10441&recipe_inventID=20401..20441
BoxOpenReward Inventory_Item_ItemID=651/765/873/1044&count=1
OpenItemBox materialId=1045
renew_Character_Claim_RandomFragReward matinventid=317
renew_Character_Claim_SelectFragReward matinventid=578&selstoneid=269
DayDungen_UseTicket x2
useItemAndMonsterInfo x2 stage=1
equipmentDungeonUseItem idx=1
GetQuestReward rewardIdx=3
bossRaidMarketBuyItem itemId=1..7
EventExecute EventID=93&ExecuteID=1 EventID=94&ExecuteID=1..10 EventID=95&ExecuteID=951/952
EventPlayRoulette x60 count=1
GachaPoolReward x20 pool=1&count=1
renew_Update_TutorialDone tutorial_ID=2
)";
constexpr int twins = 10000;  // the first thing of a kind has the id 10000 + kind, the second 20000 + kind

static std::vector<std::string> Several(const std::string& value) {
    static const std::regex range(R"((.*?)(\d+)\.\.(\d+)(.*))");
    std::vector<std::string> all;
    for (auto& part : engine::Split(value, '/')) {
        std::smatch found;
        if (!std::regex_match(part, found, range)) {
            all.push_back(part);
            continue;
        }
        for (int i = std::stoi(found[2]); i <= std::stoi(found[3]); i++)
            all.push_back(found[1].str() + std::to_string(i) + found[4].str());
    }
    return all;
}

struct Attempt {
    std::string name;
    std::function<void(ScriptCall&)> ask;
    std::vector<int> things;  // ids of the things that it needs, besides potions and materials
    int times = 1;            // how often it must bring something; more than once for draws
    bool worked = false;
};

struct Sources : WithAnn {
    using Counts = std::map<int, std::int64_t>;  // counts of things, by kind or by `Money`
    std::map<int, std::string> names;
    // Kinds of things: those got so far, those that attempts have given and taken, and those with two prices.
    std::set<int> had, given, taken, dear;
    std::vector<Attempt> attempts;
    struct Price {
        std::string where;
        std::vector<double> each;
    };
    std::map<std::vector<std::int64_t>, Price> prices;  // by the kind that is given and the kinds that it costs

    void SetUp() override {
        Deal::forcedLuck = Deal::repeatableLuckMode;
        auto name = [&](auto& kinds) {
            for (auto& kind : kinds) names[kind.id] = kind.name;
        };
        name(Catalogue::Pieces());
        name(Catalogue::Accessories());
        name(Catalogue::Potions());
        name(Catalogue::Materials());
        name(Catalogue::Costumes());
        name(Catalogue::Companions());
        for (auto& [kind, count] : Count()) had.insert(kind);
        With([](Character& ann, Belongings&) {
            ann.level = 125;
            ann.days = 7;
            ann.gold = 1'000'000'000'000'000;
            ann.gems = ann.stamina = ann.eventItems = 1'000'000'000;
        });
        Counters counters = Counters::Of(world.store, Ann());
        for (const char* one : {"today/points", "clears", "taken apart/1", "taken apart/2"}) counters[one] = 10000;
        counters["guide/steps left"] = 1;
        counters.Save(world.store, Ann());

        for (int stage = 0; stage < Progress::stages; stage++)
            for (auto& prize : Loot::Of(stage)) had.insert(prize.kind);
        for (auto& event : RunningEvent::For(Ann()))
            for (auto& [kind, chance] : event.stageDrops) had.insert(kind);
        Read("shop", "AttendanceCompensation", 1, had);
        Hear(ReadTopicTables("dungeons"));
        Hear(ReadTopicTables("accessories")["puzzleData"]);
        Hear(Ask("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack", "ItemMall_IAP_Pack", {}));
        Read("dungeons", "cooperativeMission", 7, taken);
        Read("smith", "Equipment_Smelting", 4, taken);
        Read("smith", "Option_Material", 2, taken);
        AddGoods();
        AddScripts();
    }
    static void Read(const char* topic, const char* list, int column, std::set<int>& into) {
        auto rows = ReadTopicTables(topic)[list];
        for (int i = 1; i < rows.Count(); i++) into.insert(rows[i][column].AsInt());
    }
    void Hear(const JSONNode& told) {  // adds all things that are named in `told` to `had`
        for (auto& [kind, name] : names)
            if (name == told.Value()) had.insert(kind);
        for (int i = 0; i < told.Count(); i++) Hear(told[i]);
    }

    // --- What can be tried

    void AddGoods() {
        constexpr int oldBroom = twins + 1115, dina = twins + 439, draws = 12;
        constexpr std::pair<Good::Shelf, const char*> shelves[] = {{Good::Mall, "the mall's "},
                                                                   {Good::Draws, "draw "},
                                                                   {Good::Merchant, "the merchant's "},
                                                                   {Good::Exchanges, "exchange "}};
        for (auto [shelf, name] : shelves)
            for (auto& good : Goods::On(shelf)) {
                auto buy = [shelf, id = good.id](ScriptCall& call) {
                    Deal deal(call);
                    deal.GiveAll(Goods::Buy(deal, shelf, id));
                    deal.SaveAndAnswer();
                };
                attempts.push_back({name + std::to_string(good.id), buy, {oldBroom, dina}, good.onBought ? draws : 1});
            }
    }
    void AddScripts() {
        std::istringstream lines(scripts);
        for (std::string line, script, form; std::getline(lines, line);) {
            std::istringstream words(line);
            if (!(words >> script)) continue;
            auto paths = GameServer::Paths();
            auto path = std::ranges::find_if(paths, [&](auto& one) { return one.ends_with("/" + script); });
            ASSERT_NE(path, paths.end()) << script;
            int times = 1;
            bool hasForms = false;
            while (words >> form)
                if (form[0] == 'x')
                    times = std::stoi(form.substr(1));
                else {
                    AddForms(*path, script, form, times);
                    hasForms = true;
                }
            if (!hasForms) AddForms(*path, script, "", times);
        }
    }
    void AddForms(const std::string& path, const std::string& script, const std::string& form, int times) {
        std::size_t forms = 1;
        std::vector<std::pair<std::string, std::vector<std::string>>> fields;
        for (auto& field : engine::Split(form, '&')) {
            auto parts = engine::Split(field + "=", '=');
            fields.push_back({parts[0], Several(parts[1])});
            forms = std::max(forms, fields.back().second.size());
        }
        for (std::size_t i = 0; i < forms; i++) {
            Attempt one{.name = script, .times = times};
            Form own;
            for (auto& [field, values] : fields) {
                std::string value = values[std::min(i, values.size() - 1)];
                static const std::regex number("\\d+");
                for (std::sregex_iterator found(value.begin(), value.end(), number), end; found != end; ++found)
                    if (int id = std::stoi(found->str()); id > twins) one.things.push_back(id);
                one.name += " " + value;
                own.push_back({field, std::move(value)});
            }
            one.ask = [path, own](ScriptCall& call) { CallScript(call, path, own); };
            attempts.push_back(std::move(one));
        }
    }

    // --- Trying the attempts

    Counts Count() {
        Character ann = Ann();
        Belongings own = Own();
        Counts all{{Gold, ann.gold}, {Gems, ann.gems}, {Stamina, ann.stamina}, {EventItems, ann.eventItems}};
        auto count = [&](auto& bag) {
            for (auto& thing : bag) all[thing.kind] += thing.count;
        };
        count(own.pieces);
        count(own.accessories);
        count(own.potions);
        count(own.materials);
        count(own.costumes);
        count(own.companions);
        return all;
    }

    Belongings Bags(const std::vector<int>& things) {  // bags with everything that was got so far
        constexpr int enough = 100'000;
        constexpr int places = 1000;
        constexpr int full = 700;
        constexpr int gemOfArmor = 519;
        constexpr int gemOfWeapons = 511;
        Belongings own;
        own.places.fill(places);
        auto add = [](auto& bag, int id, int kind) -> auto& {
            auto& thing = bag.emplace_back();
            thing.id = id;
            thing.kind = kind;
            Belongings::Fill(thing);
            return thing;
        };
        for (int kind : had) {
            if (Catalogue::Find(Catalogue::Potions(), kind)) add(own.potions, kind, kind).count = enough;
            if (Catalogue::Find(Catalogue::Materials(), kind)) add(own.materials, kind, kind).count = enough;
        }
        for (int id : things) {
            int kind = id % twins;
            BagBit bag = had.contains(kind) ? Amount{kind}.Bag() : BagBit();
            if (bag & PieceBags) {
                auto& piece = add(own.pieces, id, kind);
                piece.upgrade = Belongings::MaxUpgrades(piece);
                piece.experience = full;
                piece.gems = {{1, bag == WeaponBag ? gemOfArmor : gemOfWeapons, GemKind::whole}, {}};
            }
            if (bag == AccessoryBag) add(own.accessories, id, kind).upgrade = 15;
            if (bag == CostumeBag) add(own.costumes, id, kind);
            if (bag == CompanionBag) add(own.companions, id, kind).upgrade = Belongings::maxCompanionUpgrades;
        }
        return own;
    }

    void Try(Attempt& one) {
        struct Undone {};
        constexpr int mostFailures = 20;
        try {
            world.store.Together([&] {
                for (int left = one.times, failures = 0; left && failures < mostFailures;) {
                    Bags(one.things).Save(world.store, Ann());
                    Counts before = Count();
                    Deal::tried = 1;
                    WebRequest request{"POST", "", {{"uuid", account.uuid}}};
                    ScriptCall call{world, world.store, request};
                    one.ask(call);
                    OpenLetters();
                    one.worked = true;
                    bool hasSucceeded = Note(one, before, Count()) || Deal::tried == 1;
                    if (hasSucceeded)
                        left--;
                    else
                        failures++;
                }
                throw Undone();
            });
        } catch (const Undone&) {
        } catch (const Refusal&) {  // the attempt is not possible yet, or not a second time
        }
    }
    void OpenLetters() {
        for (auto& letter : Mails::In(world.store, Ann(), false)) {
            With([&](Character& ann, Belongings& own) { letter.parcel.Open(world.store, ann, own); });
            Mails::Remove(world.store, Ann(), letter);
        }
    }

    // Returns whether the attempt brought something.
    bool Note(const Attempt& one, Counts& before, const Counts& after) {
        Counts gains, costs;
        for (auto& [kind, count] : after) before[kind] -= count;
        for (auto& [kind, lost] : before) {
            if (lost < 0) gains[kind] = -lost;
            if (lost > 0) costs[kind] = lost;
            if (kind > 0 && lost < 0) {
                given.insert(kind);
                had.insert(kind);
            }
            if (kind > 0 && lost > 0) taken.insert(kind);
        }
        if (one.times == 1 && gains.size() == 1 && gains.begin()->first > 0) Compare(one, *gains.begin(), costs);
        return !gains.empty();
    }
    void Compare(const Attempt& one, const Counts::value_type& gain, const Counts& costs) {
        auto [kind, count] = gain;
        Price price{.where = one.name};
        std::vector<std::int64_t> key{kind};
        for (auto& [cost, much] : costs) {
            key.push_back(cost);
            // Many things bought at once for money may be cheaper, so their count is part of the key.
            if (cost < 0) key.push_back(count);
            price.each.push_back(double(much) / double(count) / Deal::tried);
        }
        const Price& other = prices.emplace(key, price).first->second;
        for (std::size_t i = 0; i < price.each.size(); i++)
            if (std::abs(price.each[i] / other.each[i] - 1) > .001 && dear.insert(kind).second)
                ADD_FAILURE() << names[kind] << " has two prices: " << other.where << ", " << one.name;
    }
};

TEST_F(Sources, EachThingHasASourceAUseAndOnePrice) {
    for (std::size_t before = 0; before != had.size();) {
        before = had.size();
        for (auto& one : attempts)
            if (!one.worked) Try(one);
    }
    for (auto& [kind, name] : names) EXPECT_TRUE(had.contains(kind)) << name << " comes from nowhere";
    for (auto& kind : Catalogue::Materials())  // those that only stages drop need no use, as they can be sold
        EXPECT_TRUE(!given.contains(kind.id) || taken.contains(kind.id)) << kind.name << " is good for nothing";
}
