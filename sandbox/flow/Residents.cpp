#include "sandbox/flow/Residents.h"

#include "engine/data/Digest.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Belongings.h"

namespace sandbox {

static void Rich(Store& store, Character& character) {  // has played for a year
    character.level = 112, character.hair = 1, character.face = 2, character.playTime = 400 * 3600;
    character.gold = 3'000'000'000, character.gems = 250'000, character.skillPoints = 60, character.days = 365;
    character.stage = Progress::stages - 1;
    for (int stage = 0; stage < character.stage; stage++) character.stars.push_back(stage % 7 ? 3 : 2);
    Belongings own = Belongings::Much(store);
    own.Dress(character);
    own.Save(store, character);
    constexpr int blessedGoldPotion = 350;
    Buffs::Give(store, character, blessedGoldPotion, 3600);
    Counters counters = Counters::Of(store, character);
    counters["tower"] = 14, counters["charged"] = 120, counters["gems used"] = 900;
    counters.Save(store, character);
}

static void Recruit(Store& store, Character& character) {  // the guide waits
    Belongings own = Belongings::Of(store, character);
    GuideNewcomer(store, character, own);
    own.Save(store, character);
}
static void Student(Store& store, Character& character) {  // and her first later lesson
    character.level = 10;
    Counters counters = Counters::Of(store, character);
    counters["guide/14"] = 0, counters["guide/offered"] = 1;
    counters.Save(store, character);
}

const std::vector<Resident>& Residents::All() {
    static const std::vector<Resident> all = {{"newcomer", "Fledgling", [](Store&, Character&) {}},
                                              {"rich", "Goldfinch", Rich},
                                              {"second", "Nuthatch", Rich},
                                              {"recruit", "Sparrow", Recruit},
                                              {"student", "Robin", Student}};
    return all;
}

static auto& Furnishings() {
    static std::vector<std::pair<std::string, void (*)(Store&, Character&)>> all;
    return all;
}
bool Residents::AlsoFurnish(std::string_view resident, void (*furnish)(Store&, Character&)) {
    return Furnishings().push_back({std::string(resident), furnish}), true;
}

std::string Residents::PhoneOf(std::string name) {
    constexpr std::size_t length = 32;
    name.resize(length, '0');
    return name;
}

std::optional<Account> Residents::Arrive(Store& store, const std::string& phone) {
    for (auto& resident : All()) {
        if (phone != PhoneOf(resident.name)) continue;
        Account account{.id = phone, .number = int(store.NextNumber("account")), .key = engine::RandomHex(16)};
        Character character{.name = resident.character, .number = int(store.NextNumber("character")), .intro = 1};
        Begin(store, character);
        Counters counters = Counters::Of(store, character);
        for (const char* lesson : {"guide/13", "guide/14", "guide/17"}) counters[lesson] = 1;
        counters.Save(store, character);
        resident.furnish(store, character);
        store.Put(character.name, NameOwner{Players::Key(account, character.place)});
        Players::Save(store, account);
        Players::Save(store, account, character);
        for (auto& [name, furnish] : Furnishings())
            if (name == resident.name || (name == "rich" && resident.furnish == Rich)) furnish(store, character);
        Players::Save(store, account, character);
        return account;
    }
    return {};
}

}  // namespace sandbox
