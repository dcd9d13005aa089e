#include "game/net/CharacterData.h"

#include <map>

#include "engine/core/Time.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/state/Account.h"
#include "game/core/state/Offers.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

// The sections are read in this order, because later ones use what earlier ones have filled.
static constexpr const char* sections[] = {"Character_Basic_Stat",
                                           "CharacterStat",
                                           "Equipped_Items",
                                           "EquippedItems_Accessory",
                                           "Equipped_Gemstons",
                                           "EquippedPotions",
                                           "Character_BlockLists",
                                           "EquippedCharacter_Style",
                                           "Equipped_Battle_Skills",
                                           "Passive_Battle_Skills",
                                           "Make_Skills",
                                           "Stage_Clear_Stars",
                                           "Achievement_Notification",
                                           "Equipped_Costume_Items",
                                           "EventInfoList",
                                           "EventInfoUser",
                                           "EventBannerInfo",
                                           "eventItemInventory",
                                           "TotalRewardCheck",
                                           "Inventory",
                                           "getCharacterUpgrade",
                                           "EquippedCompanions",
                                           "companionUpgradeStatData",
                                           "companionRuneApplycationStat",
                                           "EquippedCompanions_Accssorys",
                                           "guildInfo",
                                           "gachaLevel",
                                           "bossRaidMarket",
                                           "collectionUserInfo",
                                           "puzzleUserState",
                                           "surveyInfo",
                                           "cooperativeMissionUserInfo",
                                           "getPoint",
                                           "DespairTowerCurStage",
                                           "Buff",
                                           "newBieCheck"};

static auto& Readers() {
    static auto& readers = *new std::multimap<std::string, CharacterData::Reader, std::less<>>;
    return readers;
}

bool CharacterData::Add(const char* section, Reader reader) {
    if (std::find(std::begin(sections), std::end(sections), std::string_view(section)) == std::end(sections))
        LogError(std::string("the character's data have no section ") + section);
    Readers().emplace(section, std::move(reader));
    return true;
}

void CharacterData::Read(const std::string& section, const JSONNode& all) {
    auto [first, last] = Readers().equal_range(section);
    // A section that is null counts as missing, except for "guildInfo": there, null says that the character is in no
    // guild.
    bool isTold = all.HasKey(section) || section == "guildInfo";
    JSONNode content = all[isTold ? section : "none"];
    for (auto reader = first; reader != last; ++reader) try {
            reader->second(content, all);
        } catch (const std::exception& failure) {
            Fail(section + ": " + failure.what());
        }
}

static bool IsNeededForTutorial(std::string_view section) {
    static const List<std::string_view> notNeeded{"EventInfoList",
                                                  "getCharacterUpgrade",
                                                  "companionUpgradeStatData",
                                                  "companionRuneApplycationStat",
                                                  "puzzleUserState",
                                                  "getPoint",
                                                  "DespairTowerCurStage",
                                                  "Buff"};
    return !notNeeded.Contains(section);
}

Task CharacterData::Load(std::function<void(float)> progress, bool forTutorial) {
    wasLoadedForTutorial = forTutorial;
    auto all = std::make_shared<JSONNode>();
    constexpr bool isMine = true;
    co_await Character_Basic_Info([all](const JSONNode& answer) { *all = answer; }, UserIDRandNumber, FinalUsername,
                                  isMine);
    float step = 0;
    for (std::string_view name : sections) {
        step++;
        progress(step / float(std::size(sections)));
        const bool isNeeded = !forTutorial || IsNeededForTutorial(name);
        if (isNeeded) Read(std::string(name), *all);
        if (name == "getCharacterUpgrade")
            for (auto& load : tasksAfterInventoryLoad) co_await load();
        co_await NextFrame();
    }
    isComplete = true;
}

static FormFields CharacterForm(int randID, const std::string& playerName, bool isMine) {
    FormFields form{{"idnum", std::to_string(randID)},
                    {"chargen", std::to_string(CharacterPlayer)},
                    {"uuid", userUniqueID},
                    {"isMine", isMine ? "1" : "0"}};
    if (!isMine) form.push_back({"name", playerName});
    return form;
}

Task CharacterData::Character_Basic_Info(std::function<void(const JSONNode&)> action, int randID,
                                         std::string playerName, bool isMine) {
    const FormFields form = CharacterForm(randID, playerName, isMine);
    constexpr const char* script = "LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info";
    enum Result { NoAnswer, Refused, Received };
    auto result = std::make_shared<Result>();
    for (;;) {
        *result = NoAnswer;
        co_await WWWUtility::Post(script, form, [=](const std::string& text) {
            *result = Refused;  // stays so if `Open` throws
            JSONNode answer = WWWUtility::Open(text, "Character_Basic_Info");
            *result = Received;
            action(answer);
            if (isMine) ReadLevelOffers(answer["IAPLevelPopupList"]);
        });
        if (*result == Received) co_return;
        if (*result == Refused && !isMine) co_return;  // another player's character may have been deleted
        const bool isGivenUp = *result == NoAnswer && !CustomUtility::g_setURL.count(WWWUtility::Url(script));
        if (isGivenUp) co_await Until([] { return false; });  // waits for ever: the player is being led out of play
        Log("the character's data did not come; asking again");
        co_await Seconds(1.5f);
    }
}
