#include "game/core/older/MonsterData.h"

#include "engine/data/Format.h"
#include "engine/net/Http.h"

FIELDS(MonsterDataHandler, Component, MONSTER_NAME_URL_STRING, MONSTER_LEVEL_URL_STRING,
       MONSTER_ATTACK_TRAIT_URL_STRING, MONSTER_SPEED_TRAIT_URL_STRING, MONSTER_HP_TRAIT_URL_STRING)
FIELDS(WeaponDataHandler, Component)

template <class T>
static T& TheOne() {
    static T instance;
    return instance;
}
MonsterData& MonsterData::Instance() { return TheOne<MonsterData>(); }
WeaponData& WeaponData::Instance() { return TheOne<WeaponData>(); }
StageExpData& StageExpData::Instance() { return TheOne<StageExpData>(); }

static TaskOf<List<std::string>> Fetch(std::string url) {  // returns an empty list if the request fails
    auto request = Http::Get(url);
    co_await request;
    auto& answer = request->Answer();
    if (!answer.error.empty() || answer.body.empty()) co_return List<std::string>();
    co_return Split(answer.body, ',');
}

static List<int> ParseWholeNumbers(const List<std::string>& texts) {  // leaves out texts that are no numbers
    List<int> numbers;
    for (auto& text : texts) try {
            numbers.Add(ParseInt(text));
        } catch (const Failure&) {
        }
    return numbers;
}

Task MonsterDataHandler::CollectMonsterData() {
    MonsterData& data = MonsterData::Instance() = {};
    for (auto& name : co_await Fetch(MONSTER_NAME_URL_STRING)) {
        if (name.empty()) continue;
        data.MonsterNameList.Add(name);
        data.MonsterNameDic.Add(name, name);
    }
    List<int> levels = ParseWholeNumbers(co_await Fetch(MONSTER_LEVEL_URL_STRING));
    for (int i = 0; i < levels.Count(); i++) data.MonsterLevelDic.Add(data.MonsterNameList[i], levels[i]);

    const std::pair<const std::string*, MonsterData::Traits*> traits[] = {
        {&MONSTER_ATTACK_TRAIT_URL_STRING, &data.MonsterAttackTraitDic},
        {&MONSTER_SPEED_TRAIT_URL_STRING, &data.MonsterSpeedTraitDic},
        {&MONSTER_HP_TRAIT_URL_STRING, &data.MonsterHpTraitDic}};
    for (auto& [url, table] : traits) {
        List<std::string> cells = co_await Fetch(*url);
        for (int i = 0; !cells.empty() && i < data.MonsterNameList.Count(); i++)
            table->Add(data.MonsterNameList[i], cells[i]);
    }
}
