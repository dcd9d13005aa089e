// Small records of raids: teams, damage, rewards.
#pragma once
#include <string>

#include "game/core/Game.h"

struct TeamMainData {
    int MasterViewID = 0;
    std::string TitleName;
    int BossType = 0, LevelSetting = 0;
};
struct TeamMemberData {
    std::string name;
    // r_id: the number of the player's account. p_id: the id of his character's NetworkView in the room.
    int r_id = 0, p_id = 0, gender = 0, level = 0;
};
struct PlayerDamageData {
    double totaldamage = 0;
    std::string name, guildName;
    int id = 0, characterPlayer = 0;
};
struct BossRaidPlayerEquipmentData {
    std::string equipmentStr;
    int gender = 0, viewID = 0;
};
struct BoxRewardInfo {
    bool isFailed = false;
    int count = 0, boxGetRank = 0;
    List<int> itemType;
    std::string boxName;
    List<std::string> itemImage, itemCountStr;
};
