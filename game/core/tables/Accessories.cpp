#include "game/core/tables/Accessories.h"

#include "game/core/tables/TableReader.h"

using Grade = AccessoryItem::AccessoryGrade;
using Options = AccessoryItem::ItemOptions;

using Ultimate = DictionaryAccUltimateInfo;
constexpr AnswerField<Ultimate> ultimate[] = {
    {"Success", &Ultimate::percent}, {"Stat_Value", &Ultimate::stat}, {"UpgradeGold", &Ultimate::price}};

constexpr AnswerField<OptionData> optionRangeFields[] = {{"Min", &OptionData::min}, {"Max", &OptionData::max}};

constexpr std::pair<std::string_view, Options> optionsByKey[] = {{"0", Options::ATK},
                                                                 {"Armor", Options::DEF},
                                                                 {"1", Options::HP},
                                                                 {"2", Options::MP},
                                                                 {"CriticalRate", Options::Critical},
                                                                 {"CriticalDamage", Options::CriticalATK},
                                                                 {"SkillDamage", Options::SkillATK},
                                                                 {"HitRate", Options::HitRate},
                                                                 {"Stun", Options::Stun},
                                                                 {"Freeze", Options::Freezing},
                                                                 {"Poison", Options::Poison},
                                                                 {"GoldBonus", Options::GoldBonus},
                                                                 {"ExpBonus", Options::ExperienceBonus},
                                                                 {"Dodge", Options::Dodge},
                                                                 {"ReturnDamage", Options::DamageReflex},
                                                                 {"BossATK", Options::DamageToBoss},
                                                                 {"ATK", Options::ATK}};

static Options OptionOf(const std::string& word) {
    for (auto& [known, option] : optionsByKey)
        if (known == word) return option;
    return Options::None;
}

static Grade GradeOfRank(const JSONNode& rank) { return Grade(rank.AsInt() + 1); }

static void ReadPuzzle(const JSONNode& row) {
    PuzzleMaterialData puzzle{.puzzleId = row["id"].AsInt()};
    puzzle.Reset(row["puzzlePieceCount"].AsInt());
    JSONNode items = row["itemList"];
    for (int i = 0; i < items.Count(); i++)
        if (items[i]["isOutput"].AsInt() == 0) {
            puzzle.grade = items[i]["starGrade"].AsInt();
            break;
        }
    GameDictionary::puzzleNeedMaterials.Set(puzzle.puzzleId, puzzle);
}

static void ReadOptionPrices(TableReader& tables) {
    using namespace GameDictionary;
    for (auto [kind, prices] : {std::pair("1", &accOptionPriceList), std::pair("2", &accUnlimitedOptionPriceList)}) {
        prices->Clear();
        for (int rank = 0; rank < int(Grade::Epic); rank++)
            tables.Each(std::string("AccessoryOptionChangeUseGold/") + kind + "/" + std::to_string(rank),
                        [&](const JSONNode& row) { prices->GetOrAdd(Grade(rank + 1)).Add(row["UseGold"].AsLong()); });
    }
}

static void ReadOptionRanges(TableReader& tables) {
    using namespace GameDictionary;
    List<OptionData>* ranges[] = {&charAccOptionDatas, &companionAccOptionDatas, &charAccUnlimitedOptionDatas};
    for (int kind = 0; kind < int(std::size(ranges)); kind++) {
        bool areImprints = ranges[kind] == &charAccUnlimitedOptionDatas;
        ranges[kind]->clear();
        tables.Each("accessoryOptionInfoList/" + std::to_string(kind), [&](const JSONNode& row) {
            auto option = TableReader::Record(row, optionRangeFields);
            option.grade = areImprints ? Grade(row["Grade"].AsInt()) : GradeOfRank(row["Accessory_Rank"]);
            option.option = OptionOf(row["Accessory_Option_Type_Name"].ToString());
            ranges[kind]->Add(option);
        });
    }
}

void GameDictionary::ReadAccessories(TableReader& tables) {
    accUltimateInfoList = {{Grade::Legendary, {}}, {Grade::Myth, {}}, {Grade::Transcendent, {}}, {Grade::Epic, {}}};
    tables.Each("accessoryEventualityReinforceInfo", [](const JSONNode& row) {
        if (auto* steps = accUltimateInfoList.Find(GradeOfRank(row["Rank"])))
            steps->Add(TableReader::Record(row, ultimate));
    });

    accExpList.Clear();
    tables.Each("accessoryUpgradeExp", [](const JSONNode& row) {
        Grade grade = GradeOfRank(row["Rank"]);
        if (grade >= Grade::Normal && grade <= Grade::Epic) accExpList.Set(grade, row["Exp"].AsInt());
    });

    ReadOptionPrices(tables);
    ReadOptionRanges(tables);
    puzzleNeedMaterials.Clear();
    tables.Each("puzzleData", ReadPuzzle);
}

void PuzzleMaterialData::Reset(int pieceCount) {
    puzzlePieceCount = pieceCount;
    materialCounts.assign(std::size_t(pieceCount), 0);
}
void PuzzleMaterialData::SetPieceCount(const JSONNode& piece) {
    if (int number = piece["pieceNum"].AsInt(); number >= 1 && number <= materialCounts.Count())
        materialCounts[number - 1] = piece["pieceCount"].AsInt();
}
bool PuzzleMaterialData::IsCompletePuzzle() const {
    return std::ranges::all_of(materialCounts, [](int count) { return count > 0; });
}
