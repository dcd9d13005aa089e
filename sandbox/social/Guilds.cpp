#include "sandbox/social/Guilds.h"

#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Belongings.h"

namespace sandbox {

RECORD(GuildNews, subject, comment, argument, date)
RECORD(Applicant, waitingNum, name)
RECORD(Guild, id, buffLevel, name, emblem, introduce, founded, joinType, level, experience, points, diamonds, gold,
       buffs, news, waiting, invited, week, done, ofVillagers)
RECORD(GuildMember, guild, role, contribution, lastDay, name)
RECORD(GuildAllies, allies, asking)

// --- Founding, joining, leaving

Guild Guilds::Found(Store& store, const std::string& name, const Character& master) {
    Guild guild{.id = int(store.NextNumber("guild")),
                .buffLevel = 1,
                .name = name,
                .founded = Today(),
                .ofVillagers = Villagers::Is(master.number)};
    constexpr int emblems = 12;
    guild.emblem = "guildEmblem_" + std::to_string(guild.id % emblems);
    Save(store, guild);
    Join(store, guild, master, Master);
    return guild;
}
void Guilds::Join(Store& store, const Guild& guild, const Character& character, int role) {
    store.Put(std::to_string(character.number), GuildMember{.guild = guild.id, .role = role, .name = character.name});
    Strengthen(store, character.name);
}
void Guilds::Leave(Store& store, const Character& character) {
    store.Remove<GuildMember>(std::to_string(character.number));
    Strengthen(store, character.name);
}

void Guilds::Dissolve(Store& store, const Guild& guild) {
    for (auto& other : store.All<Guild>())
        if (auto others = store.Get<GuildAllies>(std::to_string(other.id)))
            if (std::erase(others->allies, guild.name) + std::erase(others->asking, guild.name) > 0)
                store.Put(std::to_string(other.id), *others);
    store.Remove<GuildAllies>(std::to_string(guild.id));
    store.Remove<Guild>(std::to_string(guild.id));
}
void Guilds::Forget(Store& store, const Character& character) {
    auto found = Of(store, character);
    Leave(store, character);
    for (auto& guild : store.All<Guild>()) {
        auto hasAsked = [&](const Applicant& one) { return one.name == character.name; };
        if (std::erase_if(guild.waiting, hasAsked) + std::erase(guild.invited, character.name) > 0) Save(store, guild);
    }
    if (!found) return;
    auto left = MembersOf(store, found->first);  // the highest role comes first
    if (left.empty()) return Dissolve(store, found->first);
    GuildMember& highest = left[0];
    if (highest.role == Master) return;
    highest.role = Master;
    if (auto next = Players::FindByName(store, highest.name)) store.Put(std::to_string(next->number), highest);
}

std::optional<std::pair<Guild, GuildMember>> Guilds::Of(Store& store, const Character& character) {
    auto member = store.Get<GuildMember>(std::to_string(character.number));
    auto guild = member ? store.Get<Guild>(std::to_string(member->guild)) : std::nullopt;
    if (!guild) return {};
    engine::DateTime now = engine::DateTime::Now();
    std::string week = now.AddDays(-(now.DayOfWeek() + 6) % 7).ToString("yyyy-MM-dd");  // the date of the last Monday
    if (guild->week != week) {
        guild->week = week;
        guild->done = {0, 0, 0};
    }
    return std::pair(*guild, *member);
}
std::vector<GuildMember> Guilds::MembersOf(Store& store, const Guild& guild) {
    auto all = store.All<GuildMember>();
    std::erase_if(all, [&](const GuildMember& member) { return member.guild != guild.id; });
    std::ranges::stable_sort(all, {}, &GuildMember::role);
    return all;
}

// --- Level, news, weekly quests

void Guilds::AddExperienceAndPoints(Guild& guild, int experience, int points) {
    constexpr int each = 100;  // experience for the first level; the second needs twice as much, and so on
    guild.points += points;
    guild.experience += experience;
    while (guild.experience >= each * guild.level) {
        guild.experience -= each * guild.level;
        guild.level++;
    }
}

void Guilds::AddNews(Guild& guild, std::string subject, std::string comment, std::string argument) {
    constexpr std::size_t remembered = 100;
    guild.news.insert(guild.news.begin(), {std::move(subject), std::move(comment), std::move(argument),
                                           engine::DateTime::Now().ToString("yyyy-MM-dd HH:mm")});
    if (guild.news.size() > remembered) guild.news.resize(remembered);
}

void Guilds::Count(Store& store, const Character& character, Quest quest) {
    auto found = Of(store, character);
    if (!found) return;
    auto& [guild, member] = *found;
    constexpr int wanted[] = {5, 60, 50}, reward = 20, countedStagesPerDay = 10;  // wanted: by `Quest`
    guild.done[quest]++;
    if (guild.done[quest] == wanted[quest]) AddExperienceAndPoints(guild, reward, reward);
    if (quest == Stages) {
        Counters counters = Counters::Of(store, character);
        int& stages = counters["today/for the guild"];
        stages++;
        if (stages <= countedStagesPerDay) {
            AddExperienceAndPoints(guild, 1, 0);
            member.contribution++;
        }
        counters.Save(store, character);
        store.Put(std::to_string(character.number), member);
    }
    Save(store, guild);
}

// --- Buffs, and what games are told of a character's guild

std::vector<int> Guilds::BuffsOf(Store& store, const Character& character) {
    constexpr int idsPerBuff = 10000;
    std::vector<int> buffs;
    if (auto found = Of(store, character))
        for (std::size_t i = 0; i < found->first.buffs.size(); i++)
            if (int level = found->first.buffs[i]) buffs.push_back(int(i + 1) * idsPerBuff + level);
    return buffs;
}

void Guilds::Strengthen(Store& store, const std::string& name) {
    auto owner = store.Get<NameOwner>(name);
    auto character = owner ? store.Get<Character>(owner->character) : std::nullopt;
    if (!character) return;
    Strengthen(store, *character);
    store.Put(owner->character, *character);
}
void Guilds::Strengthen(Store& store, Character& character) {
    character.guildBuffs = BuffsOf(store, character);
    Belongings::Of(store, character).Dress(character);
}

void Guilds::AnswerWithGuildStatus(ScriptCall& call, const Character& character) {
    constexpr int positionBase = 11;  // minus the role, it gives 10, 9 or 8, as older games expect
    auto found = Of(call.store, character);
    if (!found) return;
    auto& [guild, member] = *found;
    call.answer["guildName"] = guild.name;
    call.answer["playerPosition"] = positionBase - member.role;
    call.answer["guildBuffID"] = guild.buffLevel;
    call.answer["chNo"] = character.place;
}

ENTRY_PART {
    Json told;
    if (auto found = Guilds::Of(call.store, character)) {
        auto& [guild, member] = *found;
        Json& info = told["info"];
        info["id"] = guild.id;
        info["name"] = guild.name;
        info["role"] = member.role;
        info["contribution"] = member.contribution;
    }
    call.answer["guildInfo"] = std::move(told);
}

}  // namespace sandbox
