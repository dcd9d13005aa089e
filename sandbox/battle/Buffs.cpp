#include "sandbox/battle/Buffs.h"

#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

RECORD(TimedBuff, id, seconds)
RECORD(Buffs, all, countedAt)

static Buffs Of(Store& store, const Character& character) {
    return store.Get<Buffs>(std::to_string(character.number)).value_or(Buffs());
}
static void Save(Store& store, const Character& character, const Buffs& buffs) {
    store.Put(std::to_string(character.number), buffs);
}

// While a character is played, its game reports every half minute. Longer times without a report do not count.
constexpr std::int64_t maxReportGap = 40;

static void UpdateRemainingTime(Buffs& buffs) {
    std::int64_t now = ServerTime(), passed = std::clamp<std::int64_t>(now - buffs.countedAt, 0, maxReportGap);
    for (auto& buff : buffs.all) buff.seconds -= double(passed);
    std::erase_if(buffs.all, [](const TimedBuff& buff) { return buff.seconds <= 0; });
    buffs.countedAt = now;
}

// Returns the character's buffs with the time that they still have, and stores it.
static Buffs UpdateStored(Store& store, const Character& character) {
    Buffs buffs = Of(store, character);
    UpdateRemainingTime(buffs);
    Save(store, character, buffs);
    return buffs;
}

double Buffs::Give(Store& store, const Character& character, int id, double seconds) {
    Buffs buffs = Of(store, character);
    UpdateRemainingTime(buffs);  // before the new seconds are added, as none of them has passed yet
    auto buff = std::ranges::find(buffs.all, id, &TimedBuff::id);
    if (buff == buffs.all.end()) buff = buffs.all.insert(buff, TimedBuff{id});
    buff->seconds += seconds;
    double left = buff->seconds;
    Save(store, character, buffs);
    return left;
}

bool Buffs::Runs(Store& store, const Character& character, int id) {
    Buffs buffs = Of(store, character);
    UpdateRemainingTime(buffs);  // counts the time since the game's last report
    return std::ranges::count(buffs.all, id, &TimedBuff::id);
}

enum BuffColumn { BuffId, BuffEffectId, Description, Duration };  // of "BuffInfo"
enum EffectColumn { EffectId, EffectType, EffectValue };          // of "BuffDataInfo"

// Calls `tell` for each effect of the buff, with the buff's row in "BuffInfo" and the effect's row in "BuffDataInfo".
template <class Tell>
static void ForEachEffect(const TimedBuff& buff, Tell tell) {
    static const auto table = ReadTopicTables("buffs");
    engine::JSONNode kinds = table["BuffData"]["BuffInfo"], effects = table["BuffData"]["BuffDataInfo"];
    for (int i = 1; i < kinds.Count(); i++) {  // the first row names the columns
        if (kinds[i][BuffId].AsInt() != buff.id) continue;
        int effectId = kinds[i][BuffEffectId].AsInt();
        for (int j = 1; j < effects.Count(); j++)
            if (effects[j][EffectId].AsInt() == effectId) tell(kinds[i], effects[j]);
    }
}

double Buffs::Effect(int id, int type) {
    double value = 0;
    ForEachEffect({id}, [&](auto, auto effect) {
        if (effect[EffectType].AsInt() == type) value += effect[EffectValue].AsDouble();
    });
    return value;
}
double Buffs::Value(Store& store, const Character& character, int type) {
    double value = Effect(ActiveSharedBuff(store).id, type);
    // Time is counted here, too. Otherwise a game that reports none would have endless buffs.
    Buffs own = UpdateStored(store, character);
    for (auto& buff : own.all) value += Effect(buff.id, type);
    for (int id : character.guildBuffs) value += Effect(id, type);
    return value;
}

SCRIPT("Buff/UpdateBuffRemainTime", "updateBuffRemainTime") {
    UpdateStored(call.store, Players::CharacterInPlay(call, Players::Of(call)));
}

// Drinks a potion that gives the character a buff for some time.
SCRIPT("LoadPlayerData_SP/Player_Buff/renew_UseBlessedPotion", "UsePotion") {
    Deal deal(call);
    int kind = call.Number("Item_ID");
    // other items can have the same number as a buff
    if (!Catalogue::Find(Catalogue::Potions(), kind)) call.Refuse(-10);
    double seconds = 0;
    ForEachEffect({kind}, [&](auto info, auto effect) {
        Json& buff = call.answer["Buff"];
        buff["buffDataId"] = effect[EffectId].AsInt();
        buff["buffValue"] = effect[EffectValue].AsDouble();
        buff["buffDescription"] = info[Description].AsText();
        seconds = info[Duration].AsInt();
    });
    if (seconds <= 0) call.Refuse(-10);
    deal.Use(kind, 1);
    call.answer["Buff"]["remainSecond"] = Buffs::Give(call.store, deal.character, kind, seconds);
    deal.SaveAndAnswer(PotionBag);
}

// Returns whether the player was away since the last report of his game. In a fight that he has paid for he was not:
// there he could otherwise sign in again before each report, and one potion would last for ever. A lost fight stays
// paid, so ten minutes without a report mean that he has given it up.
static bool WasAway(Store& store, const Character& character, const Buffs& buffs) {
    constexpr std::int64_t longestFight = 600;
    std::int64_t silentSeconds = ServerTime() - buffs.countedAt;
    bool isInFight = silentSeconds < longestFight && store.Get<PaidStage>(std::to_string(character.number));
    return silentSeconds > maxReportGap && !isInFight;
}
// Writes a row for each effect of the buff.
static void AddEffects(Json& list, const TimedBuff& buff) {
    ForEachEffect(buff, [&list, &buff](auto info, auto effect) {
        Json row;
        row["buffDataId"] = effect[EffectId].AsInt();
        row["buffType"] = effect[EffectType].AsInt();
        row["buffValue"] = effect[EffectValue].AsDouble();
        row["buffId"] = buff.id;
        row["buffDescription"] = info[Description].AsText();
        row["remainSecond"] = buff.seconds;
        list.Add(std::move(row));
    });
}

ENTRY_PART {
    Buffs buffs = Of(call.store, character);
    if (WasAway(call.store, character, buffs)) buffs.countedAt = ServerTime();  // so that this time does not count
    UpdateRemainingTime(buffs);
    Save(call.store, character, buffs);
    Json list = Json::Array();
    for (auto& buff : buffs.all) AddEffects(list, buff);
    for (int guildBuff : character.guildBuffs) AddEffects(list, {guildBuff});
    TimedBuff feast = Buffs::ActiveSharedBuff(call.store);  // its id is 0 if there is none
    if (feast.id) AddEffects(list, feast);
    call.answer["Buff"] = std::move(list);
}

}  // namespace sandbox
