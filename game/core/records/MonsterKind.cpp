#include "game/core/records/MonsterKind.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/net/rooms/RoomWire.h"

using K = MonsterKind;

constexpr bool needed = true, joinedByPlus = true;
namespace {
struct Column {
    const char *stageAnswerKey, *alone;  // the column's keys in the answers on a stage and on a single monster
    std::variant<int K::*, double K::*, float K::*> number;
    // If the server's value is missing or no number: with isRequired the stage cannot begin, otherwise it becomes 0.
    bool isRequired = false;
    bool mayHavePlus = false;  // between the kinds' values, in place of commas
};
}  // namespace
// In the order in which players' games send these values to each other.
constexpr Column columns[] = {{"Monster_Level", "Monster_Level", &K::level},
                              {"Monster_HP", "HP", &K::health},
                              {"Monster_AttackMIN", "Attack_Min", &K::attackMin},
                              {"Monster_AttackMAX", "Attack_Max", &K::attackMax},
                              {"Monster_DEF", "DEF", &K::defence},
                              {"Monster_CritRate", "CRIT_Rate", &K::criticalRate},
                              {"Monster_CritDamage", "CRIT_DMG", &K::criticalDamage},
                              {"Monster_MovementSpeed", "Monster_MovementSpeed", &K::speed, needed},
                              {"MS_TimeScale", "MS_TimeScale", &K::walkTimescale, needed},
                              {"ASPD_TimeScale", "ASPD_TimeScale", &K::attackTimescale, needed},
                              {"Last_Wave", "Last_Wave", &K::isInLastWave},
                              {"Event_Points", "Points", &K::points, needed, joinedByPlus},
                              {"Bonus_Exp", "Bonus_Exp", &K::experience, needed, joinedByPlus}};
static_assert(std::size(columns) == K::numbers);

// --- To and from other players' games

std::vector<Value> MonsterKind::Data() const {
    std::vector<Value> data;
    for (auto& column : columns) std::visit([&](auto number) { data.push_back(this->*number); }, column.number);
    return data;
}

MonsterKind MonsterKind::Of(const std::vector<Value>& data) {
    MonsterKind kind;
    for (std::size_t i = 0; i < numbers; i++)
        std::visit([&]<class T>(T K::*number) { kind.*number = ConvertExactly<T>(data.at(i)); }, columns[i].number);
    return kind;
}

// --- From the server

static double ToNumber(const Column& column, const std::string& cell) try {
    return ParseDouble(cell);
} catch (const std::exception&) {
    if (column.isRequired) Fail(std::string("a monster's ") + column.stageAnswerKey + " is \"" + cell + '"');
    return 0;
}
static void Read(MonsterKind& kind, const Column& column, const std::string& cell) {
    double received = ToNumber(column, cell);
    std::visit(
        [&]<class T>(T K::*number) {
            if constexpr (std::same_as<T, int>)
                kind.*number = received == std::trunc(received) ? ToInt(received) : 0;
            else
                kind.*number = T(received);
        },
        column.number);
}

MonsterKind MonsterKind::Alone(const JSONNode& monster) {
    MonsterKind kind{.name = monster["Monster_Name"].AsText()};
    for (auto& column : columns) Read(kind, column, monster[column.alone].Value());
    return kind;
}

// Returns the value as a text with commas between its parts. The answer has either a list or such a text.
static std::string TextWithCommas(const JSONNode& told) {
    std::string text = told.ToString();
    std::erase_if(text, [](char c) { return c == '[' || c == ']'; });
    return text;
}

// "15,35/0" has two waves: two monsters in the first, one in the second.
static List<List<int>> ReadPlaces(const std::string& text) {
    List<List<int>> places;
    for (auto& wave : Split(text, '/')) {
        places.Add({});
        for (auto& place : Split(wave, ',')) places.back().Add(ToIntOr0(place));
    }
    return places;
}

// The answer has a list, or one text with "+" or commas between the kinds.
static List<std::string> PlacesByKind(const JSONNode& told) {
    List<std::string> places;
    for (int i = 0; i < told.Count(); i++) places.Add(TextWithCommas(told[i]));
    if (!places.empty()) return places;
    const std::string text = TextWithCommas(told);
    return Split(text, text.find('+') == text.npos ? ',' : '+');
}

List<MonsterKind> MonsterKind::ReadStageMonsters(const JSONNode& answer) {
    List<MonsterKind> kinds;
    for (auto& name : Split(TextWithCommas(answer["Monster_Name"]), ',')) kinds.Add({.name = name});
    for (auto& column : columns) {
        if (!column.isRequired && !answer.HasKey(column.stageAnswerKey)) continue;
        std::string text = TextWithCommas(answer[column.stageAnswerKey]);
        if (column.mayHavePlus) std::ranges::replace(text, '+', ',');
        List<std::string> cells = Split(text, ',');
        if (cells.Count() != kinds.Count()) Fail(std::string("not every monster has its ") + column.stageAnswerKey);
        for (int i = 0; i < kinds.Count(); i++) Read(kinds[i], column, cells[i]);
    }
    const List<std::string> places = PlacesByKind(answer["Postion"]);
    for (int i = 0; i < std::min(kinds.Count(), places.Count()); i++) kinds[i].places = ReadPlaces(places[i]);
    return kinds;
}

List<List<int>> MonsterKind::Waves(const JSONNode& countsByWave) {
    List<List<int>> waves;
    for (auto& wave : Split(TextWithCommas(countsByWave), '+')) {
        waves.Add({});
        for (auto& count : Split(wave, ',')) waves.back().Add(ParseInt(count));
    }
    return waves;
}
