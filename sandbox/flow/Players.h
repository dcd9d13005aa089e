// Who plays: accounts with their two characters, as every script finds them.
#pragma once
#include "sandbox/GameServer.h"
#include "sandbox/Store.h"

namespace sandbox {

struct Account {
    std::string id;  // how the phone signs in
    int number = 0;  // its short name
    std::string address, key;
    int server = 1;                // where it plays; its characters on the others wait there
    int place = 0;                 // the character in play: 0 the man, 1 the woman
    int logins = 0, stopCode = 0;  // a stopped account tells its code
    std::string uuid, lastUuid;    // what its requests carry now, and carried before the last renewal
};

struct Session {  // by unique id
    std::string account;
    bool isOther = false;  // changes with each sign-in, so that two phones differ
};

struct Worn {
    int type = 0, id = 0;
    std::string name;
    bool costume = false;
    double strength = 0;
};

// What gems, accessories, costumes and options add, as shares.
enum class Gain {
    Attack,
    Armor,
    Hp,
    Mp,
    HitRate,
    CriticalRate,
    CriticalDamage,
    SkillDamage,
    Stun,
    Freeze,
    Poison,
    Dodge,
    Reflect,
    Gold,
    Experience,
    BossDamage,
    HpRegeneration,
    MpRegeneration,
    StageExperience,  // of clears alone
    FinalAttack,      // multiplies it last
    Size
};

struct Character {
    std::string name;
    int number = 0, place = 0, hair = 0, face = 0, level = 1, playTime = 0, intro = 0;
    bool made = false;  // its data, not only its name
    std::vector<Worn> worn;
    std::vector<double> gains;
    std::vector<int> guildBuffs;  // that its guild has bought, by their ids in the game's table
    std::int64_t experience = 0, gold = 0, staminaAt = 0;  // when its stamina was last counted
    int gems = 0, stamina = 0, skillPoints = 0, days = 0;
    int eventItems = 0;                // of the great event
    int stage = 0;                     // the highest one that is open; they count from 0
    std::string lastDay, seenDay;      // of attendance, and what the clock said last: it can be wrong for a while
    std::vector<int> stars;            // of the stages that were won
    std::string location;              // "Lobby", or "" when it is offline
    std::vector<int> reinforced;       // levels bought for its stats, grade by grade
    int reinforceFailures = 0;         // attempts in a row
    bool secondReinforcement = false;  // is open
};

struct NameOwner {  // by name: no two characters share one
    std::string character;
};

std::string ToLowerCase(std::string text);  // to find a name however it is written

struct Players {
    static Account& Of(ScriptCall& call);  // of the request's "uuid"; refuses an unknown one
    static std::string NewUuid(Store& store, Account& account, bool isRenewed = false);  // else it signs in
    // Whether that character belongs to whoever has signed in under this number; nobody has under an empty one.
    static bool OwnsCharacter(Store& store, std::string_view uuid, std::string_view character);
    static int RequestedServer(ScriptCall& call, std::string_view field);  // refuses any other
    static std::string Key(const Account& account, int place) {
        return account.id + (account.server > 1 ? "/" + std::to_string(account.server) : "") + "/" +
               std::to_string(place);
    }
    static std::optional<Character> Find(Store& store, const Account& account, int place) {
        return store.Get<Character>(Key(account, place));
    }
    static Character CharacterInPlay(ScriptCall& call, const Account& account);  // refuses if there is none
    static std::optional<Character> FindByName(Store& store, std::string_view name);
    // Whoever was remembered under both: none once it was deleted, though another may bear the name.
    static std::optional<Character> FindByNameAndNumber(Store& store, std::string_view name, int number);
    static std::string AccountIdOf(Store& store, const Character& character);  // its id; none: a villager
    // Of the request's "name", else of its account number and the place in `placeField`, else the own one. Refuses whom
    // it doesn't know.
    static Character RequestedCharacter(ScriptCall& call, std::string_view placeField);
    // Whose name was lost with a damaged block would get no letters, and join no party.
    static void Name(Store& store, const Character& character, const std::string& key) {
        if (!store.Get<NameOwner>(character.name)) store.Put(character.name, NameOwner{key});
    }
    static void RestoreNameOwners(Store& store);
    static void Save(Store& store, const Account& account) { store.Put(account.id, account); }
    static void Save(Store& store, const Account& account, const Character& character) {
        store.Put(Key(account, character.place), character);
    }
};

}  // namespace sandbox
