// Founding, joining, leading and leaving a guild.
#include <algorithm>

#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "sandbox/Sandbox.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/economy/TradeRules.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Others.h"

using namespace sandbox;

namespace {

enum Code {
    WrongRequest = -10,
    BelowLevel = -37,
    AlreadyAttended = -59,
    AlreadyInGuild = -600,
    NameTaken = -601,
    NotInGuild = -602,
    GuildNotFound = -603,
    LeftLately = -604,
    NotAllowed = -610,
    HighestLevel = -611,
    AlreadyApplied = -612,
    GuildFull = -614,
    TooFewPoints = -616,
    TooFewDiamonds = -617,
    InOtherGuild = -618,
    NoFreeSubMasterPlace = -619,
    NotAMember = -620,
    HasOtherMembers = -621,
    InvalidName = -622
};
// A player who has left a guild must wait so long before he may join another.
constexpr int daysBetweenGuilds = 7;
constexpr std::size_t newsPerPage = 10;

struct LeftGuild {  // stored by the character's number
    std::int64_t at = 0;
};
RECORD(LeftGuild, at)

// Makes the games of all members except `except` show the guild anew.
void SendToMembers(ScriptCall& call, const Guild& guild, const std::string& except, const Json& news = Json()) {
    for (auto& member : Guilds::MembersOf(call.store, guild)) {
        auto* guest = call.world.events.FindGuest(member.name);
        if (guest && member.name != except) guest->Emit("GUILD_CHANGED", news);
    }
}

// The guild of the player who sends the request. Refuses players without a guild, or with too low a role.
struct OwnGuild {
    Character character;
    Guild guild;
    GuildMember member;
    explicit OwnGuild(ScriptCall& call, int lowestRole = Guilds::Member)
        : character(Players::CharacterInPlay(call, Players::Of(call))) {
        auto found = Guilds::Of(call.store, character);
        if (!found) call.Refuse(NotInGuild);
        guild = found->first;
        member = found->second;
        if (member.role > lowestRole) call.Refuse(NotAllowed);
    }
    void Save(ScriptCall& call) {
        Guilds::Save(call.store, guild);
        call.store.Put(std::to_string(character.number), member);
        SendToMembers(call, guild, character.name);
    }
};

Guild RequestedGuild(ScriptCall& call, const char* field) {
    auto guild = call.store.Get<Guild>(call.Field(field));
    if (!guild) call.Refuse(GuildNotFound);
    return *guild;
}

// Refuses texts of more than `most` bytes. Tags do no harm, as games show them as text.
std::string RequestedText(ScriptCall& call, const char* field, std::size_t most) {
    std::string text = call.Field(field);
    if (text.size() > most) call.Refuse(WrongRequest);
    return text;
}
std::string Notice(ScriptCall& call) {  // as one line, since more would run over the whole panel
    constexpr int most = 600;
    return engine::ToCleanSingleLine(RequestedText(call, "introduce", most), most);
}

// --- Buffs

struct BuffKind {
    const char *icon, *comment;
    int type;  // type of its effect in the game's table
};
constexpr BuffKind buffKinds[] = {{"buff_attack", "Guild attack", 101},
                                  {"buff_defense", "Guild defense", 201},
                                  {"buff_gold", "Guild gold", 301},
                                  {"buff_experience", "Guild experience", 501},
                                  {"buff_health", "Guild health", 1401}};
constexpr int maxBuffLevel = 5, idsPerBuff = 10000, diamondsPerLevel = 500, pointsPerLevel = 100,
              successPercents[] = {100, 90, 80, 70, 60};  // by the level before

double BuffValue(int id, const BuffKind& kind, int level) {  // as a share; level 0: the guild has not bought it
    return level ? Buffs::Effect(id * idsPerBuff + level, kind.type) / 100 : 0;
}
Json BuffToJson(int id, int level) {
    const BuffKind& kind = buffKinds[id - 1];
    const int next = std::min(level + 1, maxBuffLevel);
    Json buff;
    buff["iconSpriteName"] = kind.icon;
    buff["id"] = id;
    buff["comment"] = kind.comment;
    buff["level"] = level;
    buff["nextLevel"] = next;
    buff["chance"] = successPercents[next - 1];
    buff["dia_price"] = diamondsPerLevel * next;
    buff["point_price"] = pointsPerLevel * next;
    buff["value"] = BuffValue(id, kind, level);
    buff["nextValue"] = BuffValue(id, kind, next);
    buff["isMultiply"] = 0;
    return buff;
}
Json BuffsToJson(const Guild& guild) {
    Json all = Json::Array();
    for (int id = 1; id <= int(std::size(buffKinds)); id++) all.Add(BuffToJson(id, guild.buffs[std::size_t(id) - 1]));
    return all;
}

// --- What players see of a guild

// A guild that is open to all has no applicants: whoever applied earlier can simply join.
bool HasApplied(const Guild& guild, const Character& character) {
    return guild.joinType != 1 && std::ranges::count(guild.waiting, character.name, &Applicant::name);
}

void AnswerWithSummary(Json& told, const Guild& guild, const std::vector<GuildMember>& members) {
    told["level"] = guild.level;
    told["emblem"] = guild.emblem;
    told["name"] = guild.name;
    told["masterName"] = members.empty() ? "" : members[0].name;
    told["playersCount"] = int(members.size());
    told["maxPlayers"] = guild.Places();
}

double PowerOf(Store& store, const Guild& guild) {
    double power = 0;
    for (auto& member : Guilds::MembersOf(store, guild))
        if (auto one = Players::FindByName(store, member.name)) power += Others::PowerOf(*one);
    return power;
}

std::string LastSeen(const Character& one) {  // "{0} days ago@3": the game puts the number into the text
    engine::DateTime last;
    if (!engine::DateTime::TryParse(one.lastDay, last)) return "Offline";
    int days = int((engine::DateTime::Now() - last).TotalDays());
    return days < 1 ? "Offline" : "{0} days ago@" + std::to_string(days);
}

// The points and experience that a guild gets for a member's attendance. On his first day it gets none: otherwise
// characters that are made, attend and are deleted again would pay for its buffs.
int AttendanceGain(const Character& member) { return member.days > 1 ? 10 : 0; }
constexpr int attendanceStamina = 5, attendanceContribution = 10;  // what the member gets, beside gold

void AnswerWithAttendanceReward(ScriptCall& call, const Character& character) {
    constexpr int gold = 0;  // not told here, as it depends on the level
    const int toGuild = AttendanceGain(character), experience = toGuild, points = toGuild;
    for (int count : {gold, attendanceStamina, experience, points, attendanceContribution}) {
        Json gain;
        gain["count"] = count;
        call.answer["attendanceReward"].Add(std::move(gain));
    }
}

void AnswerWithMembers(ScriptCall& call, const std::vector<GuildMember>& members) {
    for (auto& member : members) {
        auto one = Players::FindByName(call.store, member.name);
        if (!one) continue;
        Json row;
        row["PlayerCharacterName"] = member.name;
        row["PlayerLevel"] = one->level;
        row["role"] = member.role;
        row["State"] = call.world.events.FindGuest(member.name) ? "ACTIVE NOW" : LastSeen(*one);
        row["charId"] = Others::AccountNumberOf(call.store, *one);
        row["charGen"] = one->place;
        call.answer["playersInfo"].Add(std::move(row));
    }
}

struct GuildRanks {
    int byLevel = 1, byPower = 1;
};
GuildRanks RanksOf(Store& store, const Guild& guild) {
    const double power = PowerOf(store, guild);
    GuildRanks ranks;
    for (auto& other : store.All<Guild>()) {
        if (other.level > guild.level) ranks.byLevel++;
        if (other.id != guild.id && PowerOf(store, other) > power) ranks.byPower++;
    }
    return ranks;
}

void AnswerWithGuild(ScriptCall& call, const Guild& guild) {
    const auto members = Guilds::MembersOf(call.store, guild);
    const GuildRanks ranks = RanksOf(call.store, guild);
    const Character asker = Players::CharacterInPlay(call, Players::Of(call));
    Json& info = call.answer["info"];
    AnswerWithSummary(info, guild, members);
    info["id"] = guild.id;
    info["point"] = guild.points;
    info["dia"] = guild.diamonds;
    info["introduce"] = guild.introduce;
    info["joinType"] = guild.joinType;
    info["levelRank"] = ranks.byLevel;
    info["powerRank"] = ranks.byPower;
    info["exp"] = guild.experience;
    info["requiedExp"] = 100 * guild.level;
    info["hasApplied"] = HasApplied(guild, asker) ? 1 : 0;
    AnswerWithAttendanceReward(call, asker);
    AnswerWithMembers(call, members);
    call.answer["buff"] = BuffsToJson(guild);
}

void AnswerWithStats(ScriptCall& call) {  // answers with the player's new stats, as his guild's buffs have changed
    Deal deal(call);
    deal.SaveAndAnswer();
}

// --- Joining

bool HasLeftLately(Store& store, const Character& character) {
    constexpr std::int64_t secondsPerDay = 86400, wait = daysBetweenGuilds * secondsPerDay;
    auto left = store.Get<LeftGuild>(std::to_string(character.number));
    // If the clock was ahead when he left, the wait is over.
    return left && CorrectFutureTime(left->at + wait, wait) > ServerTime();
}
void RefuseUnlessMayJoin(ScriptCall& call, const Character& character, const Guild& guild) {
    if (Guilds::Of(call.store, character)) call.Refuse(AlreadyInGuild);
    if (HasLeftLately(call.store, character)) call.Refuse(LeftLately);
    if (int(Guilds::MembersOf(call.store, guild).size()) >= guild.Places()) call.Refuse(GuildFull);
}
void AddMember(ScriptCall& call, Guild guild, const Character& character) {
    std::erase_if(guild.waiting, [&](const Applicant& one) { return one.name == character.name; });
    std::erase(guild.invited, character.name);
    Guilds::AddNews(guild, "New member", "{0} has joined the guild.", character.name);
    Guilds::Save(call.store, guild);
    Json news;
    news["joined"] = character.name;
    SendToMembers(call, guild, character.name, news);
    Guilds::Join(call.store, guild, character);
}

// Tells a player's game that an officer has changed his role or membership in a guild.
void SendMemberChange(ScriptCall& call, const std::string& name) {
    if (auto* guest = call.world.events.FindGuest(name)) guest->Emit("GUILD_MEMBER", Json());
}

// Tells `to` that his request or invitation was refused by `by`.
void SendRefusal(ScriptCall& call, const std::string& to, const std::string& by) {
    Json told;
    told["name"] = by;
    if (auto* guest = call.world.events.FindGuest(to)) guest->Emit("GUILD_REFUSED", told);
}

// Returns the character whom the request names by account number and place, and sets `member` to his membership.
// Refuses if he is not in this guild.
Character RequestedMember(ScriptCall& call, const Guild& guild, GuildMember& member) {
    for (auto& one : Guilds::MembersOf(call.store, guild)) {
        auto character = Players::FindByName(call.store, one.name);
        if (!character || character->place != call.Number("targetGen") ||
            Others::AccountNumberOf(call.store, *character) != call.Number("targetId"))
            continue;
        member = one;
        return *character;
    }
    call.Refuse(NotAMember);
}

}  // namespace

// --- Founding, finding and joining a guild

constexpr int maxNameLetters = 12;
static bool IsValidName(const std::string& name) {
    constexpr int minNameLetters = 2;
    auto beginsLetter = [](char byte) { return (byte & 0xC0) != 0x80; };  // in UTF-8
    const auto letters = std::ranges::count_if(name, beginsLetter);
    const bool isPlain = engine::ToCleanSingleLine(name) == name && name.find('<') == name.npos;
    return letters >= minNameLetters && letters <= maxNameLetters && isPlain;
}

SCRIPT("Guild/guildCreate", "guildCreate") {
    constexpr int price = 5000, maxBytesPerLetter = 4;
    Deal deal(call);
    const std::string name = RequestedText(call, "guildName", maxNameLetters * maxBytesPerLetter);
    const std::string introduce = Notice(call);
    if (!IsValidName(name) || call.Field("emblem").empty()) call.Refuse(InvalidName);
    if (Guilds::Of(call.store, deal.character)) call.Refuse(AlreadyInGuild);
    const auto others = call.store.All<Guild>();
    if (std::ranges::count(others, name, &Guild::name)) call.Refuse(NameTaken);
    deal.Pay(price);
    Guild guild = Guilds::Found(call.store, name, deal.character);
    guild.introduce = introduce;
    guild.emblem = RequestedText(call, "emblem", 60);
    guild.joinType = call.Number("joinType") == 1;
    Guilds::AddNews(guild, "Founded", "{0} founded the guild.", deal.character.name);
    Guilds::Save(call.store, guild);
    deal.SaveAndAnswer();
    call.answer["guildId"] = guild.id;
    call.answer["gold"] = deal.character.gold;
}

SCRIPT("Guild/guildInfo", "guildInfo") {
    if (!call.Field("guildId").empty()) return AnswerWithGuild(call, RequestedGuild(call, "guildId"));
    OwnGuild own(call);
    AnswerWithGuild(call, own.guild);
    call.answer["info"]["pause"] = own.guild.ofVillagers ? 0 : daysBetweenGuilds;
}

// Sorts the guilds by this number if the player wants it. `order`: 0 no, 1 the lowest first, 2 the highest first.
static void SortIfWanted(std::vector<Guild>& guilds, int order, int Guild::*number) {
    constexpr int unsorted = 0, lowestFirst = 1;
    if (order == unsorted) return;
    if (order == lowestFirst)
        std::ranges::stable_sort(guilds, std::less(), number);
    else
        std::ranges::stable_sort(guilds, std::greater(), number);
}

// Returns the guilds that the player searches: by a part of their name, and only open or closed ones.
static std::vector<Guild> RequestedGuilds(ScriptCall& call) {
    constexpr int open = 1, closed = 2;
    const std::string wantedName = ToLowerCase(call.Field("guildName"));
    const int wantedKind = call.Number("joinPossible");  // 0: all guilds
    auto guilds = call.store.All<Guild>();
    std::erase_if(guilds, [&wantedName, wantedKind](const Guild& guild) {
        const int otherKind = guild.joinType == 1 ? closed : open;
        return wantedKind == otherKind || ToLowerCase(guild.name).find(wantedName) == std::string::npos;
    });
    SortIfWanted(guilds, call.Number("levelSort"), &Guild::level);
    SortIfWanted(guilds, call.Number("createDateSort"), &Guild::id);
    return guilds;
}

// Answers with the guilds that the player searches, and with his invitations.
SCRIPT("Guild/guildList", "guildList") {
    const Character character = Players::CharacterInPlay(call, Players::Of(call));
    const auto own = Guilds::Of(call.store, character);
    call.answer["list"] = Json::Array();
    call.answer["inviteList"] = Json::Array();
    for (auto& guild : RequestedGuilds(call)) {
        Json row;
        AnswerWithSummary(row, guild, Guilds::MembersOf(call.store, guild));
        const bool isInvited = std::ranges::count(guild.invited, character.name);
        if (isInvited) {
            Json invitation = row;
            invitation["guildId"] = guild.id;
            call.answer["inviteList"].Add(std::move(invitation));
        }
        row["id"] = guild.id;
        row["introduce"] = guild.introduce;
        row["joinType"] = guild.joinType;
        row["isMyGuild"] = own && own->first.id == guild.id ? 1 : 0;
        row["hasApplied"] = HasApplied(guild, character) ? 1 : 0;
        call.answer["list"].Add(std::move(row));
    }
}

static void Leave(ScriptCall& call) {
    OwnGuild own(call);
    auto members = Guilds::MembersOf(call.store, own.guild);
    if (own.member.role == Guilds::Master && members.size() > 1) call.Refuse(HasOtherMembers);
    Guilds::Leave(call.store, own.character);
    AnswerWithStats(call);
    if (members.size() == 1) return Guilds::Dissolve(call.store, own.guild);
    if (!own.guild.ofVillagers) call.store.Put(std::to_string(own.character.number), LeftGuild{ServerTime()});
    Guilds::AddNews(own.guild, "Left", "{0} has left the guild.", own.character.name);
    SendToMembers(call, own.guild, own.character.name);
    Guilds::Save(call.store, own.guild);
}

static void Join(ScriptCall& call) {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Guild guild = RequestedGuild(call, "guildId");
    RefuseUnlessMayJoin(call, character, guild);
    if (guild.joinType != 1) {
        for (auto& one : guild.waiting)
            if (one.name == character.name) call.Refuse(AlreadyApplied);
        guild.waiting.push_back({int(call.store.NextNumber("applicant")), character.name});
        SendToMembers(call, guild, character.name);
        return Guilds::Save(call.store, guild);
    }
    AddMember(call, guild, character);
    AnswerWithStats(call);
    call.answer["guildId"] = guild.id;
    call.answer["buff"] = BuffsToJson(guild);
}

SCRIPT("Guild/guildJoinAndOut", "guildJoinAndOut") {
    if (call.Field("option") == "OUT")
        Leave(call);
    else
        Join(call);
}

SCRIPT("Guild/guildInvitation", "guildInvitation") {  // "invitationChoice" 0 accepts
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Guild guild = RequestedGuild(call, "guildId");
    if (!std::erase(guild.invited, character.name)) call.Refuse(NotAllowed);
    const bool declines = call.Number("invitationChoice") != 0;
    if (declines) {
        Guilds::Save(call.store, guild);
        for (auto& member : Guilds::MembersOf(call.store, guild))
            if (member.role <= Guilds::SubMaster) SendRefusal(call, member.name, character.name);
        return;
    }
    RefuseUnlessMayJoin(call, character, guild);
    AddMember(call, guild, character);
    AnswerWithStats(call);
    call.answer["guildId"] = guild.id;
    call.answer["guildName"] = guild.name;
    call.answer["role"] = int(Guilds::Member);
}

// Answers with the applicants, except those who have joined another guild meanwhile.
static void AnswerWithApplicants(ScriptCall& call) {
    OwnGuild own(call);
    call.answer["list"] = Json::Array();
    for (auto& one : own.guild.waiting) {
        auto character = Players::FindByName(call.store, one.name);
        if (!character || Guilds::Of(call.store, *character) || HasLeftLately(call.store, *character)) continue;
        Json row;
        row["PlayerLevel"] = character->level;
        row["name"] = one.name;
        row["waitingNum"] = one.waitingNum;
        row["power"] = std::int64_t(Others::PowerOf(*character));
        row["gender"] = character->place;
        call.answer["list"].Add(std::move(row));
    }
}

SCRIPT("Guild/guildWaitingListAndAction", "guildWaitingListAndAction") {
    std::string option = call.Field("option");
    if (option.empty()) return AnswerWithApplicants(call);
    OwnGuild own(call, Guilds::SubMaster);
    auto applicant = std::ranges::find(own.guild.waiting, call.Number("waitingNum"), &Applicant::waitingNum);
    if (applicant == own.guild.waiting.end()) call.Refuse(WrongRequest);
    auto character = Players::FindByName(call.store, applicant->name);
    own.guild.waiting.erase(applicant);
    own.Save(call);
    if (!character) return;
    if (option != "JOIN") return SendRefusal(call, character->name, own.guild.name);
    if (Guilds::Of(call.store, *character)) call.Refuse(InOtherGuild);
    RefuseUnlessMayJoin(call, *character, own.guild);
    AddMember(call, own.guild, *character);
    SendMemberChange(call, character->name);
}

// --- Leading a guild

SCRIPT("Guild/guildChangeInfo", "guildChangeInfo") {
    OwnGuild own(call, Guilds::SubMaster);
    own.guild.introduce = Notice(call);
    own.guild.emblem = RequestedText(call, "emblem", 60);
    own.guild.joinType = call.Number("joinType") == 1;
    own.Save(call);
}

SCRIPT("Guild/guildChangeRole", "guildChangeRole") {
    constexpr int maxSubMasters = 3;
    OwnGuild own(call, Guilds::Master);
    GuildMember member;
    Character target = RequestedMember(call, own.guild, member);
    int role = call.Number("role");
    if (target.number == own.character.number || role < Guilds::Master || role > Guilds::Member)
        call.Refuse(WrongRequest);
    auto members = Guilds::MembersOf(call.store, own.guild);
    if (role == Guilds::SubMaster &&
        std::ranges::count(members, int(Guilds::SubMaster), &GuildMember::role) >= maxSubMasters)
        call.Refuse(NoFreeSubMasterPlace);
    if (role == Guilds::Master) own.member.role = Guilds::Member;  // he hands the guild over
    own.Save(call);
    member.role = role;
    call.store.Put(std::to_string(target.number), member);
    SendMemberChange(call, target.name);
}

SCRIPT("Guild/guildSendOutPlayer", "guildSendOutPlayer") {
    OwnGuild own(call, Guilds::SubMaster);
    GuildMember member;
    Character target = RequestedMember(call, own.guild, member);
    if (member.role <= own.member.role) call.Refuse(NotAllowed);
    Guilds::Leave(call.store, target);
    Guilds::AddNews(own.guild, "Guild expulsion", "{0} has been expelled.", target.name);
    own.Save(call);
    SendMemberChange(call, target.name);
}

// Members who are online get the new buff at once.
static void SendGuildBuff(ScriptCall& call, const std::string& name, int kind, int level) {
    auto* guest = call.world.events.FindGuest(name);
    auto member = Players::FindByName(call.store, name);
    if (!guest || !member) return;
    Json buff;
    buff["buffId"] = kind;
    buff["level"] = level;
    buff["stat"] = StatsToJson(StatsOf(*member));
    guest->Emit("GUILD_BUFF_BUY", buff);
}

// Takes the price of this level out of the guild's funds: diamonds or points, as the master has chosen.
static void PayForBuff(ScriptCall& call, Guild& guild, int level) {
    constexpr int withDiamonds = 1;
    const bool inDiamonds = call.Number("type") == withDiamonds;
    int& fund = inDiamonds ? guild.diamonds : guild.points;
    const int price = (inDiamonds ? diamondsPerLevel : pointsPerLevel) * level;
    if (fund < price) call.Refuse(inDiamonds ? TooFewDiamonds : TooFewPoints);
    fund -= price;
}

static void GiveBuffToMembers(ScriptCall& call, const OwnGuild& own, int id, int level) {
    for (auto& member : Guilds::MembersOf(call.store, own.guild)) {
        Guilds::Strengthen(call.store, member.name);
        if (member.name != own.character.name) SendGuildBuff(call, member.name, id, level);
    }
}

// The guild's master buys the next level of a buff, which may fail.
SCRIPT("Guild/guildBuyBuff", "guildBuyBuff") {
    OwnGuild own(call, Guilds::Master);
    const int id = call.Number("id");
    if (id < 1 || id > int(std::size(buffKinds))) call.Refuse(WrongRequest);
    int& level = own.guild.buffs[std::size_t(id) - 1];
    if (level >= maxBuffLevel) call.Refuse(HighestLevel);
    const int levelBefore = level, next = level + 1;
    PayForBuff(call, own.guild, next);  // also if it fails
    const bool success = Deal(call).Luck(successPercents[next - 1] / 100.);
    if (success) level = next;
    own.Save(call);
    if (success) {
        GiveBuffToMembers(call, own, id, next);
        AnswerWithStats(call);
    }
    call.answer["guildPoint"] = std::to_string(own.guild.points);
    call.answer["guildDia"] = std::to_string(own.guild.diamonds);
    call.answer["success"] = success ? 1 : 0;
    call.answer["iconSpriteName"] = buffKinds[id - 1].icon;
    call.answer["buffId"] = id;
    call.answer["level"] = levelBefore;
    call.answer["nextLevel"] = next;
    call.answer["info"] = BuffsToJson(own.guild);
}

// --- Attendance, donations, news, quests

static void CountAttendance(ScriptCall& call, OwnGuild& own) {
    Counters counters = Counters::Of(call.store, own.character);
    if (counters[Guilds::attended]) call.Refuse(AlreadyAttended);
    counters[Guilds::attended]++;
    counters.Save(call.store, own.character);
    own.member.lastDay = Today();
    own.member.contribution += attendanceContribution;
    const int gain = AttendanceGain(own.character);
    Guilds::AddExperienceAndPoints(own.guild, gain, gain);
    own.Save(call);
    Guilds::Count(call.store, own.character, Guilds::Attendances);
}

SCRIPT("Guild/guildAttendance", "guildAttendance") {
    OwnGuild own(call);
    CountAttendance(call, own);
    Deal deal(call);
    deal.GiveAll({{Clears(1), {Stamina, attendanceStamina}}});
    deal.SaveAndAnswer();
    const Guild guild = Guilds::Of(call.store, own.character)->first;  // its quest may have brought more points
    call.answer["gold"] = deal.character.gold;
    call.answer["stamina"] = deal.character.stamina;
    call.answer["contribution"] = own.member.contribution;
    call.answer["guildPoint"] = std::to_string(guild.points);
    call.answer["guildLevel"] = std::to_string(guild.level);
}

SCRIPT("Guild/guildDiaDonation", "guildDiaDonation") {
    OwnGuild own(call);
    // What exceeds the limit of the guild's funds stays with the player.
    int diamonds = std::min(call.Number("dia"), maxMoney<int> - own.guild.diamonds);
    if (diamonds < 1) call.Refuse(WrongRequest);
    if (own.character.level < TradeRules::minLevel) call.Refuse(BelowLevel);
    Deal deal(call);
    deal.PayDiamonds(diamonds);
    own.guild.diamonds += diamonds;
    Guilds::AddNews(own.guild, "Donation", "{0} donated {1} diamonds.",
                    own.character.name + "," + std::to_string(diamonds));
    own.Save(call);
    deal.SaveAndAnswer();
    call.answer["dia"] = deal.character.gems;
    call.answer["guildDia"] = own.guild.diamonds;
}

SCRIPT("Guild/guildNewsList", "guildNewsList") {
    OwnGuild own(call);
    std::size_t from = std::size_t(std::max(0, call.Number("page"))) * newsPerPage;
    for (std::size_t i = from; i < std::min(own.guild.news.size(), from + newsPerPage); i++) {
        auto& one = own.guild.news[i];
        Json row;
        row["subject"] = one.subject;
        row["comment"] = one.comment;
        row["argument"] = one.argument;
        row["createDate"] = one.date;
        call.answer["list"].Add(std::move(row));
    }
}

SCRIPT("Guild/guildWeeklyQuestList", "guildWeeklyQuestList") {
    struct {
        const char* comment;
        int quest, wanted, type;
    } constexpr quests[] = {{"Win stages", Guilds::Stages, 50, 5},
                            {"Find items in the mine", Guilds::Finds, 60, 2},
                            {"Attend", Guilds::Attendances, 5, 4}};
    OwnGuild own(call);
    for (auto& quest : quests) {
        int done = std::min(own.guild.done[std::size_t(quest.quest)], quest.wanted);
        Json row;
        row["comment"] = quest.comment;
        row["questStage"] = "";
        row["completionCount"] = done;
        row["requiredCount"] = quest.wanted;
        row["percent"] = 100 * done / quest.wanted;
        row["questType"] = quest.type;
        call.answer["list"].Add(std::move(row));
    }
}

// --- Inviting

EVENT("GUILD_INVITE") {
    Store& store = call.world.store;
    auto own = Players::FindByName(store, call.from.name),
         target = Players::FindByName(store, call.data["targetName"].AsText());
    auto found = own ? Guilds::Of(store, *own) : std::nullopt;
    if (!found || !target || found->second.role > Guilds::SubMaster || Guilds::Of(store, *target)) return;
    Guild& guild = found->first;
    if (std::ranges::find(guild.invited, target->name) == guild.invited.end()) guild.invited.push_back(target->name);
    Guilds::Save(store, guild);
    auto* guest = call.server.FindGuest(target->name);
    if (!guest || IsPlayingNewcomerGuide(store, target->name)) return;  // he finds the invitation in his list
    Json told;
    told["retCode"] = 1;
    told["inviteName"] = own->name;
    told["guildName"] = guild.name;
    guest->Emit("GUILD_INVITE", told);
}
EVENT("GUILD_INVITE_CANCEL") {}  // the game has closed the popup; the invitation stays in the list

static std::vector<Character> VillagersWhoCanLeave(Store& store) {  // masters stay in their own guilds
    auto villagers = Villagers::All(store);
    std::erase_if(villagers, [&store](const Character& one) {
        auto own = Guilds::Of(store, one);
        return own && own->second.role == Guilds::Master;
    });
    return villagers;
}

static Guild FoundTreetops(Store& store, const char* name, const Character& master) {
    Guild guild = Guilds::Found(store, name, master);
    guild.introduce = "We meet at the mill on Saturdays.";
    guild.level = 6;
    guild.experience = 250;
    guild.diamonds = 20'000;
    guild.points = 5'000;
    guild.buffs = {2, 1, 0, 1, 0};
    guild.joinType = 0;
    Guilds::AddNews(guild, "Founded", "{0} founded the guild.", master.name);
    return guild;
}

// Puts the character into a guild with villagers, who are invented characters. The first one founds it.
static void JoinTreetops(Store& store, const Character& character) {
    constexpr const char* name = "Treetops";
    constexpr std::size_t villagersInGuild = 4;
    for (auto& guild : store.All<Guild>())
        if (guild.name == name) return Guilds::Join(store, guild, character, Guilds::SubMaster);
    const auto villagers = VillagersWhoCanLeave(store);
    Guild guild = FoundTreetops(store, name, character);
    for (std::size_t i = 0; i < villagersInGuild; i++) {
        const Character& member = villagers[villagers.size() - 1 - i];  // the strongest first
        Guilds::Join(store, guild, member);
        Guilds::AddNews(guild, "New member", "{0} has joined the guild.", member.name);
    }
    const Character& applicant = villagers[villagers.size() / 2];
    Guilds::Leave(store, applicant);
    guild.waiting = {{int(store.NextNumber("applicant")), applicant.name}};
    Guilds::Save(store, guild);
}
FURNISH(rich) {
    JoinTreetops(store, character);
    Guilds::Strengthen(store, character);
}
