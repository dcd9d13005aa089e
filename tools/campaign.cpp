// Plays the first maps with a new character and prints how each stage went:  campaign [LAST [FIRST [PICTURES]]]
// Or plays one map with the character that `tools/world player` describes:  campaign player DESCRIPTION [PICTURES]
// Ends with 1 if a stage could not be won.
#include "tools/Campaign.h"

#include <filesystem>
#include <iostream>

#include "sandbox/flow/Progress.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/items/Catalogue.h"

static JSONNode told;  // describes the character to play; empty for a new one

// Returns the companion of this type and grade, or the most similar one. Kinds in `others` are avoided.
static int KindOf(const std::string& type, int stars, const std::vector<sandbox::OwnedCompanion>& others) {
    auto away = [&](const sandbox::CompanionKind& kind) {
        bool taken = std::ranges::any_of(others, [&](auto& other) { return other.kind == kind.id; });
        return std::abs(kind.grade - stars) + 10 * (kind.type != type) + 2 * taken;
    };
    return std::ranges::min(sandbox::Catalogue::Companions(), {}, away).id;
}

FURNISH(newcomer) {
    using namespace sandbox;
    if (!told) return;
    character.level = told["level"].AsInt();
    character.stage = told["map"].AsInt() * Progress::stagesPerMap - Progress::stagesPerMap;
    character.stars.assign(std::size_t(character.stage), 3);
    Belongings own = Belongings::Of(store, character);
    own.pieces.clear();
    own.companions.clear();
    own.accessories.clear();
    own.potions.clear();
    for (int place = 1; place <= told["pieces"].Count(); place++) {
        JSONNode one = told["pieces"][place - 1];
        auto& kind = Catalogue::BestPieceFor(place, one["level"].AsInt());
        auto& piece = own.pieces.emplace_back(Belongings::New<OwnedPiece>(store, kind.id, place));
        piece.upgrade = one["upgrade"].AsInt();
        piece.strength = one["strength"].AsDouble();
    }
    for (int place = 1; place <= told["companions"].Count(); place++) {
        JSONNode one = told["companions"][place - 1];
        int kind = KindOf(one["kind"].AsText(), one["stars"].AsInt(), own.companions);
        auto& companion = own.companions.emplace_back(Belongings::New<OwnedCompanion>(store, kind, place));
        companion.level = one["level"].AsInt();
        companion.upgrade = one["upgrade"].AsInt();
        companion.position = place;
    }
    // Accessories for attack, defence and health. Their bonuses are the sum of all that strengthens a player, except
    // for reinforcement.
    constexpr int ruby = 203, silver = 202, beads = 211;
    for (int place = 1; int kind : {ruby, silver, beads}) {
        auto& one = own.accessories.emplace_back(Belongings::New<OwnedAccessory>(store, kind, place));
        one.strength = 100 * told["gains"][place - 1].AsDouble();
        one.lines.clear();
        place++;
    }
    constexpr int smallHealthPotion = 253, mediumHealthPotion = 254, fromHealthToMana = 4;
    int health = character.level < 20 ? smallHealthPotion : mediumHealthPotion, mana = health + fromHealthToMana;
    own.potions = {Belongings::New<Owned>(store, health, 1, told["potions"].AsInt() + 1),
                   Belongings::New<Owned>(store, mana, 2, 10)};
    own.skills.clear();
    for (int slot = 1; int skill : {1, 2, 6, 9}) {
        int neededLevel = 5 * (slot - 1);
        if (character.level >= neededLevel) own.skills.push_back({skill, 1 + character.level / 20, slot});
        slot++;
    }
    for (int stat = 0; stat < told["reinforced"].Count(); stat++)
        character.reinforced.push_back(told["reinforced"][stat].AsInt());
    own.Dress(character);
    own.Save(store, character);
}

int main(int count, char** words) {
    int endStage = count > 1 ? std::atoi(words[1]) : 45;  // stages count from 0, and this one is not played any more
    int firstStage = count > 2 ? std::atoi(words[2]) - 1 : 0;
    if (count > 2 && words[1] == std::string_view("player")) {
        told = JSONNode::Parse(words[2]);
        endStage = told["map"].AsInt() * sandbox::Progress::stagesPerMap;
        firstStage = endStage - sandbox::Progress::stagesPerMap;
    }
    SetLogWatcher([](bool isError, std::string_view) { return isError; });  // prints only errors
    char data[] = "/tmp/campaignXXXXXX";
    Files::SetDataFolder(mkdtemp(data));
    GameStart::Prepare();
    sandbox::Sandbox servers("");
    GameStart::UseServers(servers.WebAddress(), servers.rooms.Address());
    int poll = Loop::On(Loop::Phase::Receive, [&] { servers.Poll(); });

    bool isLost = false;
    Campaign campaign(servers);
    if (count > 3) {
        campaign.pictures = words[3];
        std::filesystem::create_directories(campaign.pictures);
    }
    campaign.Begin();
    std::cout << "stage  seconds  boss  lost  falls  health  level       gold  potions\n";
    bool startsAsNewcomer = !told;  // a character that is described has won those stages already
    for (int stage = 0; stage < firstStage && startsAsNewcomer; stage++) campaign.Skip(stage);
    for (int stage = firstStage; stage < endStage && !isLost; stage++) {
        auto fought = campaign.Fight(stage);
        auto character = campaign.Character();
        std::cout << std::setw(2) << stage / 15 + 1 << "-" << std::left << std::setw(2) << stage % 15 + 1 << std::right
                  << std::setw(9) << std::lround(fought.seconds) << std::setw(6) << std::lround(fought.bossSeconds)
                  << std::setw(5) << std::lround(100 * fought.lost) << "%" << std::setw(6) << fought.falls
                  << std::setw(7) << std::lround(100 * fought.health) << "%" << std::setw(7) << character.level
                  << std::setw(11) << character.gold << std::setw(9) << campaign.Potions();
        if (fought.falls)
            std::cout << "   a monster had " << std::lround(100 * fought.strongestMonsterHealth) << "% left";
        std::cout << (fought.won ? "" : ", lost") << std::endl;
        isLost = !fought.won;
    }
    Loop::Off(poll);
    std::filesystem::remove_all(data);
    return isLost;
}
