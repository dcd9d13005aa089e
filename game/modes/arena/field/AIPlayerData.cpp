#include "game/modes/arena/field/AIPlayerData.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/WornLook.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/net/CharacterData.h"

static const bool loadAiPlayerRegistered = [] {
    ArenaHandler::loadAiPlayer = AIPlayerData::AIInitData;
    return true;
}();

static void ReadCostumes(Outfit& look, const JSONNode& costumes) {
    // Shirts and trousers between these ids have a picture for each gender.
    constexpr int firstPerGender = 937, lastPerGender = 1100;
    for (int i = 0; i < costumes.Count(); i++) {
        std::string name = costumes[i]["Equipment_Name"].AsText(), kind = costumes[i]["EquipmentType"].AsText();
        int id = costumes[i]["Equipment_ID"].AsInt();
        const bool hasPicturePerGender =
            (kind == "SHIRT" || kind == "PANTS") && id >= firstPerGender && id <= lastPerGender;
        if (hasPicturePerGender) name += look.gender ? "_F" : "_M";
        ArmorItem::ItemType type{};
        if (kind == "WEAPON") kind = "WEAPONCOSTUME";
        if (ParseEnum(kind, type)) WearCostume(look, type, name, id);
    }
}

static void PutOnBasicClothes(Outfit& look) {
    const std::string basic = look.gender ? "femaleBasic" : "maleBasic";
    look.weapon = "Training Sword";
    look.shirt = basic + "Shirt";
    look.shorts = basic + "Short";
    look.gloves = basic + "Gloves";
    look.boots = basic + "Boots";
    look.head = "EmptyHeadAtlas";
    look.back = "WingCostume_Blink";  // an empty picture, too
}

static void ReadEquipment(Outfit& look, const JSONNode& worn) {
    const std::pair<std::string_view, std::string&> pieces[] = {{"WEAPON", look.weapon},
                                                                {"SHIRT", look.shirt},
                                                                {"PANTS", look.shorts},
                                                                {"GAUNTLET", look.gloves},
                                                                {"SHOES", look.boots}};
    for (int i = 0; i < worn.Count(); i++)
        for (auto& [type, piece] : pieces)
            if (worn[i]["EquipmentType"].AsText() == type) piece = worn[i]["Equipment_Name"].AsText();
}

static void ReadOutfit(Outfit& look, const JSONNode& answer) {
    PutOnBasicClothes(look);
    ReadEquipment(look, answer["Equipped_Items"]);
    const JSONNode style = answer["EquippedCharacter_Style"];
    look.hair = style["Hair_Style"].AsInt();
    look.face = style["Face_Style"].AsInt();
    ReadCostumes(look, answer["Equipped_Costume_Items"]);  // over the equipment
}

static void ReadStats(AIPlayerData& data, const JSONNode& all) {
    const JSONNode stat = all["CharacterStat"];
    ArenaPlayerData& now = data.aiArenaData;
    now.Level = all["Character_Basic_Stat"]["Char_LEVEL"].AsInt();
    now.MaxHp = now.Hp = stat["HP"].AsDouble();
    now.MaxMp = now.Mp = stat["MP"].AsFloat();
    now.AttackMin = stat["ATKmin"].AsDouble();
    now.AttackMax = stat["ATK"].AsDouble();
    now.Def = stat["DEF"].AsDouble();
    data.defence = stat["DEF2"].AsDouble();
    now.CriticalRate = stat["CRIT_RATE"].AsFloat();
    now.CriticalDamage = stat["CRIT_DMG"].AsFloat();
}

static void ReadSkills(AIPlayerData& data, const JSONNode& all) {
    for (auto& [slot, row] : SkillsDataHandler::ReadChosen(all)) {
        auto known = SkillsDataHandler::Instance().Find(row["skill_name"].AsText());
        if (!known) Fail("there is no skill " + row["skill_name"].AsText());
        data.skills.Add(
            {known->skillName, known->skillID, row["skill_mpCost"].AsInt(), row["skill_cooldown"].AsFloat()});
        data.aiArenaData.EquipSkills.Add(
            {known->skillID, row["skill_level"].AsInt(), row["skill_multiplier"].AsFloat(), known->skillAttackMethod});
    }
}

static void ReadCompanions(AIPlayerData& data, const JSONNode& all) {
    auto& slots = data.petEquipSlotArray;
    for (int i = 0; i < PetPVEEquipmentDataHandler::teamSize; i++)
        slots.Add({.nMySlotIndex = i, .petItemData = Shared<PetItem>::New()});
    CompanionTeam::ReadOpponentTeam(slots, all);
}

void AIPlayerData::Read(const JSONNode& answer, int charGen) {
    look.gender = charGen;
    Guard("an opponent's look", [&] { ReadOutfit(look, answer); });
    Guard("an opponent's values", [&] { ReadStats(*this, answer); });
    Guard("an opponent's skills", [&] { ReadSkills(*this, answer); });
    Guard("an opponent's companions", [&] { ReadCompanions(*this, answer); });
}

// An opponent that only stands there: used in the tutorial's fight, or in place of a player who no longer exists.
constexpr const char* sample =
    R"({"Character_Basic_Stat":{"Char_LEVEL":1},
        "CharacterStat":{"HP":1000,"MP":100,"ATKmin":0,"ATK":0,"DEF":10,"DEF2":10,"CRIT_RATE":1,"CRIT_DMG":1}})";

TaskOf<std::shared_ptr<AIPlayerData>> AIPlayerData::AIInitData(int randID, std::string playerName, int charGen) {
    auto data = std::make_shared<AIPlayerData>();
    data->name = playerName;
    if (!randID) {
        data->Read(JSONNode::Parse(sample), charGen);
        co_return data;
    }
    auto isThere = std::make_shared<bool>();
    co_await CoroutineHandler::Instance()->RunCoroutine(CharacterData::Character_Basic_Info(
        [=](const JSONNode& answer) {
            data->Read(answer, charGen);
            *isThere = true;
        },
        randID, playerName, false));
    // The player may have been deleted after the server had chosen him as an opponent.
    if (!*isThere) data->Read(JSONNode::Parse(sample), charGen);
    co_return data;
}
