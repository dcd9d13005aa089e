#include "game/social/friends/older/FriendList.h"

#include "engine/data/Format.h"
#include "game/core/Settings.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

// Reads "2-Ann,Ben-12,7-…": how many friends, then their names, levels and more. "0" means no friends, and leaves the
// list as it was.
static void Read(const std::string& reply) {
    auto parts = Split(reply, '-');
    if (parts.Count() < 2) return;
    auto names = Split(parts[1], ',');
    friendPlayersList.clear();
    for (int i = 0; i < std::min(ToIntOr0(parts[0]), names.Count()); i++) friendPlayersList.Add(std::string(names[i]));
}

Task FriendList::InitializeFriendsData() {
    std::string number = std::to_string(UserIDRandNumber);
    FormFields form{{"idnum", number},
                    {"getname", FinalUsername},
                    {"codec", Md5Sum(FinalUsername + number + GameSettings::Get("request.passcode"))},
                    {"uuid", userUniqueID}};
    return WWWUtility::Run(WWWUtility::Url("Friends/PlayerFriends"), std::move(form), Read);
}
