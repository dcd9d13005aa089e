// Guild scripts for older versions of the game, which name a guild by its name instead of its id, and use the numbers 8
// to 10 for roles. Most of these scripts call a newer one, which makes the change. Only the guild's gold and its allies
// are changed here.
#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/CallScript.h"
#include "sandbox/Sandbox.h"
#include "sandbox/economy/TradeRules.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Mails.h"
#include "sandbox/social/Others.h"

using namespace sandbox;

namespace {

enum Code {
    WrongRequest = -10,
    BelowLevel = -37,
    AlreadyInGuild = -77,
    AlreadyApplied = -78,
    LeftLately = -79,
    NameTaken = -80,
    Unknown = -81,
    NoAccess = -88,
    TooManyAllies = -89,
    NotEnoughGold = -90,
    AlreadyRewarded = -99
};
// Older games use the numbers 10, 9 and 8 for the roles 1, 2 and 3: `positionBase` minus the role.
constexpr int positionBase = 11;

struct TestPicture {  // the last picture that a developer has sent
    std::string text;
};
RECORD(TestPicture, text)

GuildAllies AlliesOf(Store& store, const Guild& guild) {
    return store.Get<GuildAllies>(std::to_string(guild.id)).value_or(GuildAllies());
}
void Save(Store& store, const Guild& guild, const GuildAllies& allies) { store.Put(std::to_string(guild.id), allies); }

// Calls a newer script. If that refuses, this script refuses, too, but with the code that older games know.
Json CallNewerScript(ScriptCall& call, const char* script, std::vector<std::pair<std::string, std::string>> fields) {
    constexpr std::pair<int, Code> codes[] = {{-600, AlreadyInGuild}, {-601, NameTaken},     {-603, Unknown},
                                              {-604, LeftLately},     {-610, NoAccess},      {-612, AlreadyApplied},
                                              {-602, NoAccess},       {-59, AlreadyRewarded}};
    try {
        return CallScript(call, script, std::move(fields));
    } catch (const Refusal& refusal) {
        for (auto& [newer, older] : codes)
            if (refusal.code == newer) call.Refuse(older);
        throw;
    }
}

Guild RequestedGuild(ScriptCall& call, const char* field = "guild_Name") {
    for (auto& guild : call.store.All<Guild>())
        if (guild.name == call.Field(field)) return guild;
    call.Refuse(Unknown);
}

// The character of the player who has sent the request, and his guild. Refuses players without a guild, or with too low
// a role.
struct Own {
    Character character;
    Guild guild;
    GuildMember member;
    explicit Own(ScriptCall& call, int lowestRole = Guilds::Member)
        : character(Players::CharacterInPlay(call, Players::Of(call))) {
        auto found = Guilds::Of(call.store, character);
        if (!found || found->second.role > lowestRole) call.Refuse(NoAccess);
        guild = found->first;
        member = found->second;
    }
};

// Older games have only five emblems, with the numbers 0 to 4: "guildEmblem_3" is their "3".
std::string EmblemOf(const Guild& guild) {
    auto number = guild.emblem.find_last_of('_');
    return std::to_string(engine::ToIntOr0(guild.emblem.substr(number == guild.emblem.npos ? 0 : number + 1)) % 5);
}

int RankOf(Store& store, const Guild& guild) {
    auto all = store.All<Guild>();
    return 1 + int(std::ranges::count_if(all, [&](auto& other) { return other.level > guild.level; }));
}

Json GuildToJson(Store& store, const Guild& guild) {
    Json row;
    auto members = Guilds::MembersOf(store, guild);
    row["Guild_Name"] = guild.name;
    row["Guild_Binary_Data"] = EmblemOf(guild);
    row["Guild_Image_Width"] = 0;
    row["Guild_Image_Height"] = 0;
    row["Guild_Image_Format"] = 0;
    row["Guild_Master_Name"] = members.empty() ? "" : members[0].name;
    row["Guild_Player"] = int(members.size());
    row["Guild_Introduce"] = guild.introduce;
    row["Join_Way"] = guild.joinType == 1 ? 1 : 0;
    row["Guild_Rank"] = RankOf(store, guild);
    return row;
}

void AnswerWithPerson(Json& row, Store& store, const Character& one) {
    row["Guild_Player_CharID"] = Others::AccountNumberOf(store, one);
    row["Guild_Player_CharGen"] = one.place;
    row["Guild_PlayerCharacterName"] = one.name;
}

}  // namespace

// --- A guild's data, rankings, founding and changing

SCRIPT("Guild/Management/renew_Get_Guild_Information", "getGuildInfo") {
    Players::RefuseUnlessSignedIn(call);
    Guild guild = RequestedGuild(call);
    Json& info = call.answer["guildInformation"] = GuildToJson(call.store, guild);
    auto members = Guilds::MembersOf(call.store, guild);
    std::string today = Today(), yesterday = engine::DateTime::Now().AddDays(-1).ToString("yyyy-MM-dd");
    info["Guild_Gold"] = guild.gold;
    info["Guild_Score"] = guild.points;
    info["Guild_Exp"] = guild.experience;
    for (const char* war : {"Guild_Total_Win", "Guild_Total_Lost", "Guild_Total_Tie"}) info[war] = 0;
    info["Guild_Buff_ID"] = guild.buffLevel;
    info["Guild_Level"] = guild.level;
    info["Wars_Status"] = 1;
    info["Siege_Status"] = 1;
    info["Today_Attendance_Player"] = int(std::ranges::count(members, today, &GuildMember::lastDay));
    info["Yesterday_Attendance_Player"] = int(std::ranges::count(members, yesterday, &GuildMember::lastDay));
    Json& allies = call.answer["guildAllianceInformation"] = Json::Array();
    for (auto& ally : AlliesOf(call.store, guild).allies) allies.Add(ally);
}

SCRIPT("Guild/Management/renew_Get_Guild_PlayerList", "guildPlayerList") {
    Players::RefuseUnlessSignedIn(call);
    Json& list = call.answer["PlayerList"] = Json::Array();
    for (auto& member : Guilds::MembersOf(call.store, RequestedGuild(call)))
        if (auto one = Players::FindByName(call.store, member.name)) {
            Json row;
            AnswerWithPerson(row, call.store, *one);
            row["Guild_Player_Position"] = positionBase - member.role;
            row["Guild_Player_Level"] = one->level;
            row["Guild_Attendance_Check"] = member.lastDay == Today() ? 1 : 0;
            row["Guild_Join_Check"] = 1;
            row["PlayerStatus"] = call.world.events.FindGuest(member.name) ? "Online" : "Offline";
            row["Guild_Player_Active_Date"] = member.lastDay.empty() ? "" : member.lastDay + " 00:00:00";
            list.Add(std::move(row));
        }
}

SCRIPT("Guild/Management/renew_Get_Ranking_Guild", "getRankingGuild") {
    Players::RefuseUnlessSignedIn(call);
    auto all = call.store.All<Guild>();
    std::ranges::stable_sort(all, std::greater(), &Guild::level);
    Json& list = call.answer["Rank"] = Json::Array();
    for (int i = std::max(1, call.Number("min")); i <= std::min(call.Number("max"), int(all.size())); i++)
        list.Add(GuildToJson(call.store, all[std::size_t(i) - 1]));
}

SCRIPT("Guild/Management/renew_Random_Guild_List", "randomGuildList") {
    constexpr std::size_t most = 5;
    Deal deal(call);
    auto all = call.store.All<Guild>();
    Json& list = call.answer["randomGuildList"] = Json::Array();
    for (std::size_t i = 0; i < most && !all.empty(); i++) {
        auto one = all.begin() + deal.Pick(int(all.size()));
        list.Add(GuildToJson(call.store, *one));
        all.erase(one);
    }
}

static std::string Emblem(ScriptCall& call) {
    return "guildEmblem_" + std::to_string(std::clamp(call.Number("binaryData"), 0, 4));
}

SCRIPT("Guild/Management/renew_Make_New_Guild", "makeGuild") {
    CallNewerScript(call, "Guild/guildCreate",
                    {{"guildName", call.Field("guild_Name")},
                     {"introduce", call.Field("guild_introduce")},
                     {"emblem", Emblem(call)},
                     {"joinType", call.Field("join_way")}});
}
SCRIPT("Guild/Management/Modify_Guild_Information", "modifyGuild") {
    const Guild guild = Own(call).guild;
    // If the game sends back the emblem that it was shown, the guild keeps its own one, which older games may not have.
    bool isSame = call.Field("binaryData") == EmblemOf(guild);
    CallNewerScript(call, "Guild/guildChangeInfo",
                    {{"introduce", call.Field("Guild_Introduce")},
                     {"emblem", isSame ? guild.emblem : Emblem(call)},
                     {"joinType", call.Field("join_way")}});
}

// --- Joining, leaving, roles

SCRIPT("Guild/Management/renew_Join_Guild_Player", "joinGuild") {
    constexpr int atOnce = 2, applied = 3;
    Guild guild = RequestedGuild(call);
    CallNewerScript(call, "Guild/guildJoinAndOut", {{"option", "JOIN"}, {"guildId", std::to_string(guild.id)}});
    call.answer["retCode"] = guild.joinType == 1 ? atOnce : applied;
}
SCRIPT("Guild/Management/renew_Out_Player_Guild", "outPlayerGuild") {
    CallNewerScript(call, "Guild/guildJoinAndOut", {{"option", "OUT"}});
}

SCRIPT("Guild/Management/renew_Get_Guild_Limit_PlayerList", "getGuildLimit") {
    Json& list = call.answer["Limit_PlayerLists"] = Json::Array();
    for (auto& applicant : Own(call, Guilds::SubMaster).guild.waiting)
        if (auto one = Players::FindByName(call.store, applicant.name)) {
            Json row;
            AnswerWithPerson(row, call.store, *one);
            row["Guild_PlayerLevel"] = one->level;
            list.Add(std::move(row));
        }
}
SCRIPT("Guild/Management/renew_Join_Limit_Accept_Guild_Player", "joinLimitGuild") {
    for (auto& applicant : Own(call, Guilds::SubMaster).guild.waiting) {
        auto one = Players::FindByName(call.store, applicant.name);
        if (one && one->place == call.Number("guild_delayPlayerChargen") &&
            Others::AccountNumberOf(call.store, *one) == call.Number("guild_delayPlayerIdnum"))
            return void(CallNewerScript(call, "Guild/guildWaitingListAndAction",
                                        {{"option", call.Number("guild_accept") == 1 ? "JOIN" : "OUT"},
                                         {"waitingNum", std::to_string(applicant.waitingNum)}}));
    }
    call.Refuse(AlreadyInGuild);
}

SCRIPT("Guild/Management/renew_Change_Guild_Position", "changeGuildPosition") {
    CallNewerScript(call, "Guild/guildChangeRole",
                    {{"targetId", call.Field("guild_delayPlayerIdnum")},
                     {"targetGen", call.Field("guild_delayPlayerChargen")},
                     {"role", std::to_string(positionBase - call.Number("guild_Position"))}});
}
SCRIPT("Guild/Management/renew_Forced_Withdrawal_Guild", "forcedWithdrawalGuild") {
    CallNewerScript(
        call, "Guild/guildSendOutPlayer",
        {{"targetId", call.Field("guild_outPlayerIdnum")}, {"targetGen", call.Field("guild_outPlayerChargen")}});
}

// --- News, attendance, the guild's gold

SCRIPT("Guild/Management/renew_Load_New_Guild_Notice", "guildNotice") {
    constexpr std::pair<const char*, int> kinds[] = {
        {"Left", 1}, {"New member", 2}, {"Funds shared", 4}, {"Guild expulsion", 5}};
    Json& list = call.answer["arrGuildNoticeLists"] = Json::Array();
    for (auto& news : Own(call).guild.news)
        for (auto& [subject, number] : kinds)
            if (news.subject == subject) {
                auto values = engine::Split(news.argument, ',');
                Json row;
                row["Notice_Subject"] = number;
                row["Notice_Date"] = news.date;
                row["Notice_Value1"] = values[0];
                row["Notice_Value2"] = values.Count() > 1 ? values[1] : "";
                list.Add(std::move(row));
            }
}

SCRIPT("Guild/Management/renew_Reward_Attendance_Guild", "reward_attendance_guild") {
    Own before(call);
    RegenerateStamina(before.character);
    CallNewerScript(call, "Guild/guildAttendance", {});
    Own after(call);
    call.answer["Player_Gold"] = after.character.gold - before.character.gold;
    call.answer["Player_Stamina"] = std::max(0, after.character.stamina - before.character.stamina);
    call.answer["Guild_Score"] = after.member.contribution - before.member.contribution;
    call.answer["Gold"] = after.character.gold;
    call.answer["Stamina"] = after.character.stamina;
}

// Names of the counters for the gold that a character has given to his guild, and got from it.
constexpr const char *given = "guild gold given", *got = "guild gold got";

SCRIPT("Guild/PublicGold/renew_Get_Guild_Have_Gold", "getGuildHaveGold") {
    Own own(call);
    Counters counters = Counters::Of(call.store, own.character);
    call.answer["Donate_Gold"] = counters[given];
    call.answer["Divide_Gold"] = counters[got];
}

SCRIPT("Guild/PublicGold/renew_Donate_Guild_Gold", "donateGuildGold") {
    Own own(call);
    Deal deal(call);
    int gold = call.Number("target_Gold");
    if (gold < 1) call.Refuse(WrongRequest);
    if (deal.character.level < TradeRules::minLevel) call.Refuse(BelowLevel);
    deal.Pay(gold);
    AddMoney(deal.counters[given], gold);
    own.guild.gold += gold;
    Guilds::Save(call.store, own.guild);
    deal.SaveAndAnswer();
}

// Gives each member `each` gold of the guild's funds. The player who has asked for it gets his share at once, the
// others get theirs by letter.
static void DivideGold(ScriptCall& call, int each) {
    Own own(call, Guilds::SubMaster);
    auto members = Guilds::MembersOf(call.store, own.guild);
    std::int64_t sum = std::int64_t(each) * int(members.size());
    if (each < 1) call.Refuse(WrongRequest);
    if (sum > own.guild.gold) call.Refuse(NotEnoughGold);
    own.guild.gold -= sum;
    Guilds::AddNews(own.guild, "Funds shared", "{0} gold shared among {1} members.",
                    std::to_string(sum) + "," + std::to_string(members.size()));
    Guilds::Save(call.store, own.guild);
    for (auto& member : members) {
        auto one = Players::FindByName(call.store, member.name);
        if (one && member.name != own.character.name)
            Mails::Send(call.store, *one, {.title = "From the guild's funds", .parcel = {{{Gold, each}}}});
    }
    Deal deal(call);
    AddMoney(deal.character.gold, each);
    AddMoney(deal.counters[got], each);
    deal.SaveAndAnswer();
}
SCRIPT("Guild/PublicGold/renew_Divide_Guild_Gold", "getGuildHaveGold") { DivideGold(call, call.Number("target_Gold")); }
// The same for still older games, which expect only a number as the answer.
SCRIPT("Guild/PublicGold/Divide_Guild_Gold", "") {
    try {
        DivideGold(call, call.Number("target_Gold"));
        call.plain = "0";
    } catch (const Refusal& refusal) {
        call.plain = "-1";
        if (refusal.code == NotEnoughGold) call.plain = "3";
        if (refusal.code == NoAccess) call.plain = "4";
    }
}

// --- Allies

constexpr std::size_t maxAllies = 4;

SCRIPT("Guild/Alliance_Condition/renew_Join_Guild_Alliance", "joinGuildAlliance") {
    Own own(call, Guilds::Master);
    Guild other = RequestedGuild(call, "other_guild_Name");
    GuildAllies theirs = AlliesOf(call.store, other);
    auto has = [&](auto& names) { return std::ranges::find(names, own.guild.name) != names.end(); };
    if (other.id == own.guild.id || has(theirs.allies)) call.Refuse(NoAccess);
    if (!has(theirs.asking)) theirs.asking.push_back(own.guild.name);
    Save(call.store, other, theirs);
}

SCRIPT("Guild/Alliance_Condition/renew_Request_Guild_Alliance", "requestGuildAlliance") {
    Json& list = call.answer["Alliance_info"] = Json::Array();
    auto all = call.store.All<Guild>();
    for (auto& name : AlliesOf(call.store, Own(call, Guilds::SubMaster).guild).asking)
        for (auto& guild : all)
            if (guild.name == name) {
                Json row;
                row["Alliance_Name"] = name;
                row["Alliance_Rank"] = RankOf(call.store, guild);
                list.Add(std::move(row));
            }
}

SCRIPT("Guild/Alliance_Condition/renew_Accept_Guild_Alliance", "acceptGuildAlliance") {
    Own own(call, Guilds::SubMaster);
    Guild other = RequestedGuild(call, "other_guild_Name");
    GuildAllies ours = AlliesOf(call.store, own.guild), theirs = AlliesOf(call.store, other);
    bool accepts = call.Number("guild_Alliance_Status") == 1;
    if (accepts && std::max(ours.allies.size(), theirs.allies.size()) >= maxAllies) call.Refuse(TooManyAllies);
    if (!std::erase(ours.asking, other.name)) call.Refuse(NoAccess);
    if (accepts) {
        ours.allies.push_back(other.name);
        theirs.allies.push_back(own.guild.name);
    }
    Save(call.store, own.guild, ours);
    Save(call.store, other, theirs);
}

SCRIPT("Guild/Alliance_Condition/renew_Release_Guild_Alliance", "releaseGuildAlliance") {
    Own own(call, Guilds::SubMaster);
    Guild other = RequestedGuild(call, "other_guild_Name");
    GuildAllies ours = AlliesOf(call.store, own.guild), theirs = AlliesOf(call.store, other);
    if (!std::erase(ours.allies, other.name)) call.Refuse(NoAccess);
    std::erase(theirs.allies, own.guild.name);
    Save(call.store, own.guild, ours);
    Save(call.store, other, theirs);
}

// --- Developers can send a picture and read it back

SCRIPT("Guild/Management/BinaryImageTest", "") {
    std::string text;
    for (const char* field : {"binaryData", "width", "height", "format"})
        text += (text.empty() ? "" : ",") + call.Field(field);
    call.store.Put("test", TestPicture{text});
    call.plain = "0";
}
SCRIPT("Guild/Management/GetBinaryImageTest", "") {
    auto last = call.store.Get<TestPicture>("test");
    call.plain = last ? last->text : "none";
}
