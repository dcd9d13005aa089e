#include "game/core/tables/Companions.h"

#include "game/core/tables/Items.h"
#include "game/core/tables/TableReader.h"

using GameDictionary::companionInfoList, TableReader::Severity::Fatal;

constexpr AnswerField<DictionaryCollectioninfo> collection[] = {
    {"Equipment_CompanionID", &DictionaryCollectioninfo::Equipment_ID},
    {"StarGrade_ID", &DictionaryCollectioninfo::StarGrade_ID}};

using Companion = DictionaryCompanionInfo;
constexpr AnswerField<Companion> companionStat[] = {
    {"Companion_ID", &Companion::Companion_ID},
    {"Companion_Grade_ID", &Companion::Companion_Grade_ID},
    {"Attack_Min_Min", &Companion::Attack_Min_Min},
    {"Attack_Min_Max", &Companion::Attack_Min_Max},
    {"HP_Min", &Companion::HP_Min},
    {"HP_Max", &Companion::HP_Max},
    {"DEF_Min", &Companion::DEF_Min},
    {"DEF_Max", &Companion::DEF_Max},
    {"CRIT_Rate_Min", &Companion::CRIT_Rate_Min},
    {"CRIT_Rate_Max", &Companion::CRIT_Rate_Max},
    {"MaxStrengthen_UpgradeLevel", &Companion::MaxStrengthen_UpgradeLevel},
    {"Companion_Type_ID", &Companion::Companion_Type_ID}};

// Fields of a companion that come from further tables.
constexpr AnswerField<Companion> companionType[] = {{"Companion_TypeID", &Companion::Companion_Type_ID},
                                                    {"Companion_KindID", &Companion::Companion_KindID}};
constexpr AnswerField<Companion> companionDetailFields[] = {{"Companion_Skill_ID", &Companion::Skill_ID}};
constexpr AnswerField<Companion> companionNavigation[] = {{"Navigation_ID", &Companion::Navigation_ID}};

using Skill = DictionaryCompanionSkillInfo;
constexpr AnswerField<Skill> companionSkillFields[] = {
    {"Skill_ID", &Skill::Skill_ID}, {"Skill_Name", &Skill::Skill_Name}, {"Skill_Desc", &Skill::Skill_Desc}};

using Evolve = DictionaryCompanionEvolveInfo;
constexpr AnswerField<Evolve> evolutionFields[] = {{"Pet_Evolve_ID", &Evolve::Pet_Evolve_ID},
                                                   {"Pet_Evolve_Grade", &Evolve::Pet_Evolve_Grade},
                                                   {"Pet_Evolve_ReqPetID", &Evolve::Pet_Evolve_ReqPetID},
                                                   {"Pet_Evolve_ReqPet_Grade", &Evolve::Pet_Evolve_ReqPet_Grade},
                                                   {"Equipment_Name", &Evolve::Pet_Evolve_ReqItem_Name},
                                                   {"Required_EvoStone_Count", &Evolve::Pet_Evolve_ReqItem_Count},
                                                   {"prodId", &Evolve::Pet_Evolve_ProdID}};

using Drop = DictionaryStageDropComp;
constexpr AnswerField<Drop> stageDropFields[] = {{"Equipment_ID", &Drop::Equipment_ID},
                                                 {"Stage_Number", &Drop::Stage_Number},
                                                 {"StarGrade_ID", &Drop::StarGrade_ID}};

// Keeps each companion once, in one of the grades that the collection book shows: the one with the most health.
static void AddCompanion(const JSONNode& row) {
    auto companion = TableReader::Record(row, companionStat);
    if (auto* item = GameDictionary::FindEquipment(companion.Companion_ID))
        companion.Companion_Name = item->Equipment_Name;
    bool inBook = std::ranges::any_of(GameDictionary::collectionInfoList, [&](auto& entry) {
        return entry.Equipment_ID == companion.Companion_ID && entry.StarGrade_ID == companion.Companion_Grade_ID;
    });
    if (!inBook) return;
    auto known = std::ranges::find(companionInfoList, companion.Companion_ID, &Companion::Companion_ID);
    if (known == companionInfoList.end())
        companionInfoList.Add(companion);
    else if (companion.HP_Max > known->HP_Max)
        *known = companion;
}

// Reads further fields of the companions that are known already. `idKey`: where a row says whose they are.
template <class Fields>
static void AddFields(TableReader& tables, const char* table, const char* idKey, const Fields& fields) {
    auto read = [&](const JSONNode& row) {
        const int id = row[idKey].AsInt();
        for (auto& companion : companionInfoList)
            if (companion.Companion_ID == id) ReadFields<allowMissing>(companion, row, fields);
    };
    tables.Each(table, read, Fatal);
}

static void AddSkillTexts() {
    for (auto& skill : GameDictionary::companionSkillInfoList)
        for (auto& companion : companionInfoList) {
            if (companion.Skill_ID != skill.Skill_ID) continue;
            companion.Skill_Name = skill.Skill_Name;
            companion.Skill_Desc = skill.Skill_Desc;
        }
}

void GameDictionary::ReadCompanions(TableReader& tables) {
    tables.Fill(collectionInfoList, "Companion_Collection", collection, Fatal);
    companionInfoList.clear();
    tables.Each("Comapnion_Stat", AddCompanion, Fatal);
    AddFields(tables, "Companion_TypeData", "Companion_EquipmentID", companionType);
    AddFields(tables, "Companion_Detail", "Companion_ID", companionDetailFields);
    tables.Fill(companionSkillInfoList, "Companion_Skills", companionSkillFields, Fatal);
    AddSkillTexts();
    tables.Fill(companionEvolveInfoList, "Companion_EvolveHighGrade", evolutionFields, Fatal);
    companionEvolveGoldPrice.clear();
    auto addPrice = [](const JSONNode& row) { companionEvolveGoldPrice.Add(row["gold"].AsInt()); };
    tables.Each("Companion_EvolveGoldInfo", addPrice, Fatal);
    AddFields(tables, "Companion_NavigationData", "Companion_EquipmentID", companionNavigation);
    tables.Fill(stageDropCompInfoList, "Stage_Drop", stageDropFields, Fatal);
}

const Companion* GameDictionary::FindCompanion(const std::string& name) {
    auto found = std::ranges::find(companionInfoList, name, &Companion::Companion_Name);
    return found == companionInfoList.end() ? nullptr : &*found;
}

const DictionaryCompanionEvolveInfo* GameDictionary::FindEvolution(const std::string& companionName) {
    auto* from = FindCompanion(companionName);
    if (!from) return nullptr;
    auto found = std::ranges::find(companionEvolveInfoList, from->Companion_ID,
                                   &DictionaryCompanionEvolveInfo::Pet_Evolve_ReqPetID);
    return found == companionEvolveInfoList.end() ? nullptr : &*found;
}

std::string GameDictionary::GetEvolutionStoneNameFromType(int companionType, int grade) {
    constexpr int highest = 6;
    constexpr const char* kinds[] = {"", "Assassin", "Tank", "Archer", "Support", "Fighter", "Mage", "Support"};
    if (companionType < 1 || companionType >= int(std::size(kinds))) return {};
    return std::string(grade == highest ? "UnCommon " : "") + kinds[companionType] + " Evolution Stone";
}
