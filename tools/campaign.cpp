// Plays the first maps with a new character and prints how each stage went:  campaign [LAST [FIRST [PICTURES]]]
// Ends with 1 if a stage could not be won.
#include "tools/Campaign.h"

#include <filesystem>
#include <iostream>

int main(int count, char** words) {
    int stages = count > 1 ? std::atoi(words[1]) : 45, first = count > 2 ? std::atoi(words[2]) - 1 : 0;
    SetLogWatcher([](bool isError, std::string_view) { return isError; });
    char data[] = "/tmp/campaignXXXXXX";
    Files::SetDataFolder(mkdtemp(data));
    GameStart::Prepare();
    sandbox::Sandbox servers("");
    GameStart::UseServers(servers.WebAddress(), servers.rooms.Address());
    int poll = Loop::On(Loop::Phase::Deliver, [&] { servers.Poll(); });

    int lost = 0;
    Campaign campaign(servers);
    if (count > 3) std::filesystem::create_directories(campaign.pictures = words[3]);
    campaign.Begin();
    std::cout << "stage  seconds  falls  health  level   gold  potions\n";
    for (int stage = 0; stage < first; stage++) campaign.Skip(stage);
    for (int stage = first; stage < stages && !lost; stage++) {
        auto fought = campaign.Fight(stage);
        auto character = campaign.Character();
        std::cout << std::setw(2) << stage / 15 + 1 << "-" << std::left << std::setw(2) << stage % 15 + 1 << std::right
                  << std::setw(9) << std::lround(fought.seconds) << std::setw(7) << fought.falls << std::setw(7)
                  << std::lround(100 * fought.health) << "%" << std::setw(7) << character.level << std::setw(7)
                  << character.gold << std::setw(9) << campaign.Potions()
                  << (fought.falls ? "   a monster had " + std::to_string(std::lround(100 * fought.foes)) + "% left"
                                   : "")
                  << (fought.won ? "" : ", lost") << std::endl;
        lost += !fought.won;
    }
    Loop::Off(poll);
    std::filesystem::remove_all(data);
    return lost;
}
