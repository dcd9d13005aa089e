// A local world with one player, Ann, for tests that send requests as the game does.
#pragma once
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

// Signs in the character with this name as its game would, and creates it if there is none. Returns the "uuid" that its
// requests must carry.
inline std::string SignIn(Store& store, const std::string& name) {
    auto owner = store.Get<NameOwner>(name);
    std::string id = owner ? owner->character.substr(0, owner->character.find('/')) : name;
    Account account = store.Get<Account>(id).value_or(Account{.id = id});
    if (!owner) {
        Character character{.name = name, .number = int(store.NextNumber("character"))};
        Players::Save(store, account, character);
        store.Put(name, NameOwner{Players::Key(account, 0)});
    }
    return Players::NewUuid(store, account);
}

struct OwnFolder {  // a temporary folder for a stored world
    std::string path = std::filesystem::temp_directory_path() / "worldXXXXXX";
    OwnFolder() { mkdtemp(path.data()); }
    ~OwnFolder() { std::filesystem::remove_all(path); }
};

struct FullDisk {  // while it lives, no file can grow beyond `most` bytes
    rlimit before{};
    sighandler_t heard = std::signal(SIGXFSZ, SIG_IGN);
    explicit FullDisk(rlim_t most = 0) {
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit full{most, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, heard);
    }
};

struct TimeZone {  // while it lives, this machine is in the time zone, such as "Summer-1": an hour ahead of UTC
    explicit TimeZone(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }
    ~TimeZone() {
        unsetenv("TZ");
        tzset();
    }
};

struct WithAnn : testing::Test {
    Sandbox world;
    Account account{.id = "ann", .number = 1};

    explicit WithAnn(const std::string& folder = "") : world(folder) {
        Character ann{.name = "Ann", .number = 7};
        Begin(world.store, ann);
        world.store.Put(ann.name, NameOwner{Players::Key(account, 0)});
        Players::NewUuid(world.store, account);
        Players::Save(world.store, account, ann);
    }
    ~WithAnn() override { Deal::forcedLuck = 0; }

    using Form = std::vector<std::pair<std::string, std::string>>;
    engine::JSONNode Ask(const char* script, const char* root, Form form) {
        form.insert(form.begin(), {"uuid", account.uuid});
        return engine::JSONNode::Parse(world.game.Answer({"POST", script, form}).body)[root];
    }
    Character Ann() { return *Players::Find(world.store, account, 0); }
    Belongings Own() { return Belongings::Of(world.store, Ann()); }
    template <class Change>
    void With(Change change) {
        Character ann = Ann();
        Belongings own = Own();
        change(ann, own);
        Players::Save(world.store, account, ann);
        own.Save(world.store, ann);
    }
    std::string Everything() {
        return engine::ToJson(Own()) + engine::ToJson(Ann()) + engine::ToJson(Counters::Of(world.store, Ann()));
    }
};

}  // namespace sandbox
