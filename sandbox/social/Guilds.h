// Guilds, who belongs to them, and what they give their members.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct GuildNews {
    // `subject` and `comment` are keys of the game's texts. So is what follows an "@" in `argument`.
    std::string subject, comment, argument, date;
};
struct Applicant {
    int waitingNum = 0;
    std::string name;
};
struct Guild {
    int id = 0, buffLevel = 0;  // buffLevel: only for older games
    std::string name, emblem = "guildEmblem_0", introduce, founded;
    int joinType = 1, level = 1, experience = 0, points = 0, diamonds = 0;  // joinType 1: anybody may join at once
    std::int64_t gold = 0;
    std::vector<int> buffs = {0, 0, 0, 0, 0};  // the level of each buff; 0: not bought
    std::vector<GuildNews> news;               // the newest first
    std::vector<Applicant> waiting;
    std::vector<std::string> invited;
    std::string week;
    std::vector<int> done = {0, 0, 0};  // progress of the week's quests, by `Quest`
    // The guild was founded by an invented character (villager). Whoever leaves it may join another guild at once.
    bool ofVillagers = false;

    int Places() const { return std::min(50, 20 + 2 * level); }
};
struct GuildMember {  // stored by the character's number
    int guild = 0, role = 0, contribution = 0;
    std::string lastDay;  // of his last attendance
    std::string name;
};

struct GuildAllies {  // names of other guilds; stored by the guild's number
    std::vector<std::string> allies, asking;
};

struct Guilds {
    enum Role { Master = 1, SubMaster, Member };
    enum Quest { Attendances, Finds, Stages };
    // Name of a counter. It is 1 once the character has attended today, for any guild.
    static constexpr const char* attended = "today/attended for a guild";

    static Guild Found(Store& store, const std::string& name, const Character& master);
    static void Join(Store& store, const Guild& guild, const Character& character, int role = Member);
    static void Leave(Store& store, const Character& character);
    static void Dissolve(Store& store, const Guild& guild);  // deletes a guild that has no members left
    // removes a deleted character from all guilds; if he was a master, another member becomes it
    static void Forget(Store& store, const Character& character);
    static std::optional<std::pair<Guild, GuildMember>> Of(Store& store, const Character& character);
    static std::vector<GuildMember> MembersOf(Store& store, const Guild& guild);  // the master first
    static void Save(Store& store, const Guild& guild) { store.Put(std::to_string(guild.id), guild); }
    // Answers with the character's guild and role, with the numbers that older panels use.
    static void AnswerWithGuildStatus(ScriptCall& call, const Character& character);
    static std::vector<int> BuffsOf(Store& store, const Character& character);  // ids in the game's table of buffs
    // Updates the stats of the character with this name after its guild's buffs have changed.
    static void Strengthen(Store& store, const std::string& name);
    static void Strengthen(Store& store, Character& character);

    // Counts what a member has done for one of the guild's weekly quests. Stages also bring the guild experience.
    static void Count(Store& store, const Character& character, Quest quest);
    static void AddExperienceAndPoints(Guild& guild, int experience, int points);
    static void AddNews(Guild& guild, std::string subject, std::string comment, std::string argument);
};

}  // namespace sandbox
