// The game servers that players can choose from. In the local world they only keep characters apart.
#include "sandbox/flow/Players.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

static constexpr struct {
    int id;
    const char *name, *state;
    bool isNew;
} servers[] = {{1, "Lantern Hill", "Small Crowd", false},
               {2, "Fern Hollow", "Small Crowd", true},
               {3, "Amber Coast", "Crowded", false}};

int Players::RequestedServer(ScriptCall& call, std::string_view field) {
    constexpr int badRequest = -10;
    int asked = call.Number(field);
    for (auto& server : servers)
        if (server.id == asked) return asked;
    call.Refuse(badRequest);
}

static std::vector<Character> CharactersOn(ScriptCall& call, Account account, int server) {
    account.server = server;
    std::vector<Character> all;
    for (int place : {0, 1})
        if (auto character = Players::Find(call.store, account, place)) all.push_back(*character);
    return all;
}

void Players::RestoreNameOwners(Store& store) {
    for (auto& account : store.All<Account>())
        for (auto& server : servers)
            for (int place : {0, 1}) {
                account.server = server.id;
                if (auto one = Find(store, account, place)) RestoreNameOwner(store, *one, Key(account, place));
            }
}

SCRIPT("Login/ServerList", "ServerList") {
    Account& account = Players::Of(call);
    for (auto& server : servers) {
        int count = int(CharactersOn(call, account, server.id).size());
        Json entry;
        entry["serverId"] = server.id;
        entry["activeServerId"] = server.id;
        entry["serverName"] = server.name;
        entry["maxPlayer"] = 1000;
        entry["onlinePlayer"] = 1;
        entry["serverState"] = server.state;
        entry["charCount"] = count;
        entry["isMine"] = int(count && server.id == account.server);
        entry["isNew"] = int(server.isNew);
        call.answer["serverList"].Add(std::move(entry));
    }
}

// No character may be in a guild, or find another one in its place on the new server.
static void RefuseUnlessMayMove(ScriptCall& call, const std::vector<Character>& moving, const Account& account,
                                int target) {
    constexpr int sameGender = -690, inGuild = -691;
    for (auto& character : moving) {
        if (call.store.Get<GuildMember>(std::to_string(character.number))) call.Refuse(inGuild);
        for (auto& there : CharactersOn(call, account, target))
            if (there.place == character.place) call.Refuse(sameGender);
    }
}

static void MoveCharacters(Store& store, const std::vector<Character>& moving, Account& account, int target) {
    for (auto& character : moving) store.Remove<Character>(Players::Key(account, character.place));
    account.server = target;
    Players::Save(store, account);
    for (auto& character : moving) {
        Players::Save(store, account, character);
        store.Put(character.name, NameOwner{Players::Key(account, character.place)});
    }
}

// Moves all characters of the account to another server, for a ticket.
SCRIPT("Login/ChangeServer", "ChangeServer") {
    constexpr int noTicket = -692, ticket = 1054;
    Account& account = Players::Of(call);
    const int target = Players::RequestedServer(call, "targetServer");
    const Character playing = Players::CharacterInPlay(call, account);
    Belongings belongings = Belongings::Of(call.store, playing);
    if (!Belongings::Take(belongings.potions, ticket, 1)) call.Refuse(noTicket);
    const auto moving = CharactersOn(call, account, account.server);
    RefuseUnlessMayMove(call, moving, account, target);
    belongings.Save(call.store, playing);
    MoveCharacters(call.store, moving, account, target);
}

}  // namespace sandbox
