// Accounts and their characters, and how scripts find them.
#pragma once
#include "sandbox/GameServer.h"
#include "sandbox/Store.h"

namespace sandbox {

struct Account {
    std::string id;  // what the phone signs in with
    int number = 0;  // a short id, by which requests refer to the account
    std::string address, key;
    int server = 1;  // the game server it plays on; characters on other servers stay there
    int place = 0;   // the character in play: 0 the man, 1 the woman
    // `stopCode`: the reason why the account is blocked; 0: it is not blocked.
    int logins = 0, stopCode = 0;
    std::string uuid, lastUuid;  // the "uuid" of its requests now, and the one before that
};

struct Session {  // stored by the "uuid" that requests carry
    std::string account;
    bool isOther = false;  // changes with each sign-in, to tell an account's phones apart
};

struct Worn {
    int type = 0, id = 0;
    std::string name;
    bool costume = false;
    double strength = 0;
};

// What gems, accessories, costumes and options add, as shares: 0.1 is 10 %.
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
    StageExperience,  // only for clearing a stage
    FinalAttack,      // multiplies the finished attack
    Size
};

struct Character {
    std::string name;
    int number = 0, place = 0, hair = 0, face = 0, level = 1, playTime = 0, intro = 0;
    bool made = false;  // whether `Begin` has given it its first things
    std::vector<Worn> worn;
    std::vector<double> gains;
    std::vector<int> guildBuffs;  // ids of the buffs that its guild has bought
    // staminaAt: when its stamina was last counted, in seconds since 1970
    std::int64_t experience = 0, gold = 0, staminaAt = 0;
    int gems = 0, stamina = 0, skillPoints = 0, days = 0;
    int eventItems = 0;  // for the event of the witches' chests
    int stage = 0;       // the highest open stage, counted from 0
    // lastDay: the last day that counted as attendance; seenDay: the date at the last check. Both are needed because
    // the clock can be wrong for a while.
    std::string lastDay, seenDay;
    std::vector<int> stars;            // for each won stage, 1 to 3
    std::string location;              // "Lobby", or "" when it is offline
    std::vector<int> reinforced;       // levels bought for its stats, grade by grade
    int reinforceFailures = 0;         // how many attempts have failed in a row
    bool secondReinforcement = false;  // whether the second grade is open
};

struct NameOwner {  // stored by the character's name, so that no two have the same
    std::string character;
};

std::string ToLowerCase(std::string text);  // changes only the letters A to Z; to compare names

struct Players {
    static Account& Of(ScriptCall& call);  // the account that sends this request; refuses an unknown "uuid"
    static void RefuseUnlessSignedIn(ScriptCall& call) { Of(call); }
    // Gives the account a new "uuid" and returns it. `isRenewed`: for the phone that plays already, not for a new
    // sign-in.
    static std::string NewUuid(Store& store, Account& account, bool isRenewed = false);
    // Whether the account that signed in with this "uuid" owns that character; false for an empty "uuid".
    static bool OwnsCharacter(Store& store, std::string_view uuid, std::string_view character);
    static int RequestedServer(ScriptCall& call, std::string_view field);  // refuses a server that does not exist
    static std::string Key(const Account& account, int place) {
        return account.id + (account.server > 1 ? "/" + std::to_string(account.server) : "") + "/" +
               std::to_string(place);
    }
    static std::optional<Character> Find(Store& store, const Account& account, int place) {
        return store.Get<Character>(Key(account, place));
    }
    static Character CharacterInPlay(ScriptCall& call, const Account& account);  // refuses if there is none
    static std::optional<Character> FindByName(Store& store, std::string_view name);
    // Finds the character to which a stored reference belongs. Returns nothing if it was deleted, even if a new
    // character has its name.
    static std::optional<Character> FindByNameAndNumber(Store& store, std::string_view name, int number);
    static std::string AccountIdOf(Store& store, const Character& character);  // returns "" if the servers invented it
    // Returns the character that the request names by "name", or by the account's number "idnum" and the character's
    // place in `placeField`; without them the player's own. Refuses an unknown one.
    static Character RequestedCharacter(ScriptCall& call, std::string_view placeField);
    // Stores again which character has this name, if that record was lost because the stored data was damaged. Without
    // the record, a character gets no letters and joins no party.
    static void RestoreNameOwner(Store& store, const Character& character, const std::string& key) {
        if (!store.Get<NameOwner>(character.name)) store.Put(character.name, NameOwner{key});
    }
    static void RestoreNameOwners(Store& store);
    static void Save(Store& store, const Account& account) { store.Put(account.id, account); }
    static void Save(Store& store, const Account& account, const Character& character) {
        store.Put(Key(account, character.place), character);
    }
};

}  // namespace sandbox
