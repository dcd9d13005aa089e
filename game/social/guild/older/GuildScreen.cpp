#include "game/social/guild/older/GuildScreen.h"

#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/draw/Picture.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/sound/AudioNames.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/items/rewards/Reward.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/guild/GuildRecords.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Area = Guild_Instance;
using Question = DynamicYesNoConfirmationScreen;

FIELDS(GuildScreenParent, ListScreen, searchField)
CALLS(GuildScreenParent, OnSearchButtonClick, OpenPanel)
FIELDS(GuildScreenController, GuildScreenParent, nameText, factsText, warText, mainText, joinText, emblemImage,
       GuildAttendanceButtonImage, introductionField, ownButtons, modeButtons, m_BuffForgrounds)
CALLS(GuildScreenController, SetButtonState, OnMainButtonClick, OnLeaveButtonClick, OnIntroduce, OnJoinButtonClick,
      OnAttendanceCompensationButtonClick, OnGuildFundButtonClick, SomebodyWasPutOut)
FIELDS(GuildMatching, Component)

static Area& Guilds() { return ServerFunction::Guild(); }
static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static std::string Words(std::string_view key) { return Localization::Localize(key); }
static void Say(std::string_view key) { DynamicErrorScreen::Say(key); }
static std::string Joining(bool isFree) { return Words("Join") + ": " + Words(isFree ? "Free (joining)" : "Limit"); }

bool GuildAuthority::IsItPossible(GuildEvent guildEvent, int guildPosition) {
    static constexpr int lowest[] = {10, 10, 10, 8, 9, 10, 8, 9, 9};
    bool may = guildPosition >= lowest[guildEvent];
    if (!may) Say("You do not have access to the feature.");
    return may;
}

// --- This phone stores on which day of the month the character last did something, such as attending; 0: never

static std::string StoredDayKey(const char* what) { return std::to_string(CharacterPlayer) + what; }
static constexpr const char *attendance = "AttendanceButton", *firstAttendanceKey = "First attendance";
static int Today() { return ServerNow().Day(); }

static void ShowFirstAttendance() {
    int day = Settings::GetInt(StoredDayKey(firstAttendanceKey));
    if (!day || day == Today()) return;
    Say("Attended.");
    Settings::SetInt(StoredDayKey(firstAttendanceKey), Today());
}

// --- The guild

OlderGuild OlderGuild::Read(const JSONNode& row) {
    return {.name = row["Guild_Name"].AsText(),
            .emblem = row["Guild_Binary_Data"].AsText(),
            .master = row["Guild_Master_Name"].AsText(),
            .introduction = row["Guild_Introduce"].AsText(),
            .gold = row["Guild_Gold"].AsLong(),
            .people = row["Guild_Player"].AsInt(),
            .points = row["Guild_Score"].AsInt(),
            .level = row["Guild_Level"].AsInt(),
            .rank = row["Guild_Rank"].AsInt(),
            .wins = row["Guild_Total_Win"].AsInt(),
            .draws = row["Guild_Total_Tie"].AsInt(),
            .losses = row["Guild_Total_Lost"].AsInt(),
            .attended = row["Today_Attendance_Player"].AsInt(),
            .attendeesYesterday = row["Yesterday_Attendance_Player"].AsInt(),
            .buffs = row["Guild_Buff_ID"].AsInt(),
            .isOpenToAll = row["Join_Way"].AsInt() == 1};
}
std::string OlderGuild::Record() const {
    return Format("{0} {1} {2} {3} {4} {5}", wins, Words("wins"), draws, Words("draw"), losses, Words("lose"));
}
bool OlderGuild::IsOwnGuild() const { return !name.empty() && name == GuildNames; }

Sprite OlderGuild::Emblem(const std::string& data) {
    constexpr float largest = 512;
    constexpr std::size_t longest = 400'000;  // in characters: a picture of 300 KB as Base64
    auto numbered = [](char number) { return GuildData::Emblem(std::string("guildEmblem_") + number); };
    if (data.empty()) return {};
    if (data.size() == 1 && data[0] >= '0' && data[0] <= '4') return numbered(data[0]);
    if (data.size() > longest) return numbered('0');
    try {
        std::string file = FromBase64(data);
        auto info = std::make_unique<SpriteInfo>();
        info->name = "emblem " + Md5(data);
        info->size = Picture::Size(file);
        if (info->size.x > largest || info->size.y > largest) return numbered('0');
        info->draw = [picture = Picture::Decode(file)] { return picture; };
        return Sprites::Make(std::move(info));
    } catch (const std::exception&) {
        return numbered('0');
    }
}

void GuildScreenParent::Show() {
    ListScreen::Show();
    SoundManager::PlayBGM(AudioNames::BGM_GUILD_LOBBY);
}
void GuildScreenParent::OpenPanel(std::string panel) { PanelEntrances::Press(panel); }
void GuildScreenParent::OnSearchButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!searchField->text.empty()) GuildScreenController::Look(searchField->text);
    searchField->SetText("");
}

void GuildScreenController::Show() {
    requestedGuildName = GuildNames;
    guild = {.name = requestedGuildName};
    GuildScreenParent::Show();
}
void GuildScreenController::Look(std::string name) {
    Screens().Show("GuildPanel");
    requestedGuildName = std::move(name);
    if (auto panel = Screens().Open<GuildScreenController>("GuildPanel")) {
        panel->SetButtonState(Infomation);
        panel->Choose(People);
    }
}
int GuildScreenController::OwnGuildPosition() { return GuildNames.empty() ? 0 : GuildPoition; }

// --- Loading the lists

static std::string Rank(int rank) { return rank < 1 ? Words("Not measurable.") : Format(Words("{0} Rank"), rank); }

TaskOf<bool> GuildScreenController::Load(int tab) {
    bool needsGuild = tab == People || tab == Allies || guild.master.empty();
    if (needsGuild && !co_await LoadGuild()) co_return false;
    bool isForOfficers = tab == Applicants || tab == Requests;
    int position = guild.IsOwnGuild() ? OwnGuildPosition() : 0;
    if (isForOfficers && !GuildAuthority::IsItPossible(GuildAuthority::PublicSign_up, position)) co_return false;
    switch (tab) {
        case People:
            if (!ReadLines(co_await Guilds().GetGuildPlayerData(guild.name), "PlayerList", ReadMember)) co_return false;
            std::ranges::stable_sort(lines, std::greater(), &Line::position);
            co_return true;
        case News:
            co_return ReadLines(co_await Guilds().NewsData(), "arrGuildNoticeLists", ReadNews);
        case Applicants:
            co_return ReadLines(co_await Guilds().SingUpData(), "Limit_PlayerLists", ReadApplicant);
        case Allies:
            co_await LoadGuildsAsLines(guild.allies);
            co_return true;
        case Requests: {
            Answer answer = co_await Guilds().AllianceData();
            if (!answer) co_return false;
            const JSONNode asking = answer.data["Alliance_info"];
            List<std::string> names;
            for (int i = 0; i < asking.Count(); i++) names.Add(asking[i]["Alliance_Name"].AsText());
            co_await LoadGuildsAsLines(names);
            co_return true;
        }
        default:
            co_return ReadLines(co_await Guilds().LoadRankingData(), "Rank", ReadRankedGuild);
    }
}

// Loads the guild that was requested last.
TaskOf<bool> GuildScreenController::LoadGuild() {
    std::string name;
    Answer answer;
    do {
        name = requestedGuildName;
        answer = co_await Guilds().GuildData(name);
    } while (name != requestedGuildName);  // another guild has been asked for meanwhile
    if (!answer) {
        requestedGuildName = guild.name;
        if (guild.master.empty() || name == GuildNames) Screens().ForceHide(ScreenName());
        co_return false;
    }
    guild = OlderGuild::Read(answer.data["guildInformation"]);
    const JSONNode allies = answer.data["guildAllianceInformation"];
    for (int i = 0; i < allies.Count(); i++) guild.allies.Add(allies[i].AsText());
    ShowFirstAttendance();
    co_return true;
}

Task GuildScreenController::LoadGuildsAsLines(List<std::string> names) {
    List<Line> found;
    for (auto& name : names) {
        Answer answer = co_await Guilds().GuildData(name);
        if (!answer) continue;
        OlderGuild ally = OlderGuild::Read(answer.data["guildInformation"]);
        std::string facts = Format("{0}, {1} {2}, {3}", Rank(ally.rank), ally.points, Words("point"), ally.Record());
        found.Add({ally.emblem, ally.name, facts});
    }
    lines = found;
}

bool GuildScreenController::ReadLines(const Answer& answer, const char* list, Line (*read)(const JSONNode& row)) {
    if (!answer) return false;
    const JSONNode rows = answer.data[list];
    lines.clear();
    for (int i = 0; i < rows.Count(); i++) lines.Add(read(rows[i]));
    return true;
}

GuildScreenController::Line GuildScreenController::ReadPlayer(const JSONNode& row) {
    return {.title = row["Guild_PlayerCharacterName"].AsText(),
            .id = row["Guild_Player_CharID"].AsInt(),
            .gender = row["Guild_Player_CharGen"].AsInt(),
            .position = row["Guild_Player_Position"].AsInt()};
}

GuildScreenController::Line GuildScreenController::ReadApplicant(const JSONNode& row) {
    Line line = ReadPlayer(row);
    line.text = Words("LV") + " " + row["Guild_PlayerLevel"].AsText();
    return line;
}

GuildScreenController::Line GuildScreenController::ReadMember(const JSONNode& row) {
    Line line = ReadPlayer(row);
    std::string date = row["Guild_Player_Active_Date"].AsText(), seen;
    if (row["PlayerStatus"].AsText() == "Online")
        seen = Words("Online");
    else
        seen = date.size() < 2 ? Words("a long time ago") : Area::DateCalculation(date);
    line.text = Words("LV") + " " + row["Guild_Player_Level"].AsText() + "   " + seen;
    if (line.title == FinalUsername && guild.IsOwnGuild()) GuildPoition = line.position;
    return line;
}

GuildScreenController::Line GuildScreenController::ReadNews(const JSONNode& row) {
    constexpr int shared = 4;
    constexpr std::pair<const char*, const char*> news[] = {
        {"Level Up", "{0} has done level up ({1})."},
        {"Left", "{0} has left the guild."},
        {"New member", "{0} has joined the guild."},
        {"New member", "{0} has joined the guild."},
        {"Funds shared", "Total: {0} Gold was shared by {2} guild members {1} Gold."},
        {"Guild expulsion", "{0} has been expelled."}};
    int subject = row["Notice_Subject"].AsInt();
    auto& [title, text] = news[std::clamp(subject, 0, 5)];
    std::string first = row["Notice_Value1"].AsText(), second = row["Notice_Value2"].AsText(), each;
    if (subject == shared) {
        std::int64_t gold = row["Notice_Value1"].AsLong();
        first = ToText(gold, "#,##0");
        each = ToText(gold / std::max(row["Notice_Value2"].AsInt(), 1), "#,##0");
    }
    return {.title = Format("{0}! ({1})", Words(title), row["Notice_Date"].AsText()),
            .text = Format(Words(text), first, second, each)};
}

GuildScreenController::Line GuildScreenController::ReadRankedGuild(const JSONNode& row) {
    OlderGuild one = OlderGuild::Read(row);
    return {one.emblem, one.name, Rank(one.rank) + ", " + one.master};
}

void GuildScreenController::Redraw() {
    bool own = guild.IsOwnGuild();
    nameText->text = guild.name;
    emblemImage->sprite = OlderGuild::Emblem(guild.emblem);
    emblemImage->color = emblemImage->sprite ? White : Clear;
    std::string people = std::to_string(guild.people);
    if (g_GuildMemberMaxCount) people += "/" + std::to_string(g_GuildMemberMaxCount);
    factsText->text = Format("{0} {1}   {2}   {3} {4}\n{5} {6}   {7} {8}   {9}", Words("LV"), guild.level, guild.master,
                             people, Words("people"), ToText(guild.gold, "#,##0"), Words("Gold"), guild.points,
                             Words("point"), Rank(guild.rank));
    warText->text = guild.Record() + "   " +
                    Format(Words("Checked in: {0} today, {1} yesterday"), guild.attended, guild.attendeesYesterday);
    for (int i = 0; i < m_BuffForgrounds.Count(); i++)
        m_BuffForgrounds[i]->color = i < guild.buffs ? White : Color::Hex(0x808080);
    for (int i : {News, Applicants, Requests, Allies}) tabs[i]->node->SetActive(own);
    mainText->text = Words(GuildNames.empty() ? "Sign up" : own ? "donate" : "Alliance application");
    joinText->text = Joining(guild.isOpenToAll);
    ownButtons->SetActive(own);
    bool mayAttend = Settings::GetInt(StoredDayKey(attendance)) != Today();
    GuildAttendanceButtonImage->sprite = Sprites::Find("renewuiresource", mayAttend ? "button_green" : "button_grey");
    introductionField->interactable = own && IsPosition(Area::Master);
    if (InputField::FocusedField() != introductionField) introductionField->SetText(guild.introduction);
    for (int i = 0; i < modeButtons.Count(); i++)
        modeButtons[i]->node->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", i == mode ? "button_Selected" : "button_SkyBlueEdge");
    rows->Show(lines, [this](ListRow& row, const Line& line) { Draw(row, line); });
}

void GuildScreenController::Draw(ListRow& row, const Line& line) {
    row.Say("Title", line.title);
    row.Say("Text", line.text);
    row.Show("Emblem", !line.picture.empty());
    if (!line.picture.empty()) row.Picture("Emblem", OlderGuild::Emblem(line.picture));
    auto button = [&](const char* name, const char* words, std::function<void()> action) {
        row.Show(name, true);
        row.Say(std::string(name) + "Text", Words(words));
        row.OnTap(name, std::move(action));
    };
    row.OnTap("", [this, line] {
        if (tab == Allies || tab == Requests || tab == Ranking) Look(line.title);
        if (tab == Applicants) ShowPlayer(line);
    });
    row.Show("First", false);
    row.Show("Second", false);
    std::string name = line.title;
    if (tab == People) return DrawMember(row, line);
    if (tab == Applicants || tab == Requests)
        for (bool accepts : {true, false})
            button(accepts ? "First" : "Second", accepts ? "Accept" : "Reject", [this, accepts, line] {
                if (tab == Applicants)
                    return void(StartTask(
                        Work(Do(Guilds().Accept_And_Refuse(accepts, line.id, line.gender),
                                line.title + " " +
                                    Words(accepts ? "has successfully signed up." : "s rejection was successful.")))));
                StartTask(Work(Do(Guilds().Guild_Alliance(accepts, line.title),
                                  accepts ? "The guild alliance was concluded." : "")));
            });
    if (tab == Allies && guild.IsOwnGuild())
        button("Second", "Release", [this, name] {
            if (!GuildAuthority::IsItPossible(GuildAuthority::PublicSign_up, OwnGuildPosition())) return;
            Question::Ask("Are you sure you want to release the guild alliance?", [self = Ref(this), name] {
                if (!self) return;
                self->StartTask(
                    self->Work(self->Do(Guilds().ReleaseAlliance(name), "We have removed the guild alliance.")));
            });
        });
}

// --- Members

void GuildScreenController::DrawMember(ListRow& row, const Line& line) {
    constexpr const char* labels[] = {"Information", "Delegation", "appointment", "exile"};
    constexpr const char* marks[] = {"", "icon_CrownSilver", "icon_CrownGold"};
    row.Show("Emblem", line.position > Area::Member);
    if (line.position > Area::Member)
        row.Picture("Emblem", Sprites::Find("renewuiresource", marks[std::min(line.position, 10) - Area::Member]));
    row.Show("First", true);
    row.Say("FirstText", Words(labels[mode]));
    row.OnTap("First", [this, line] { ConfirmMemberAction(line); });
}

bool GuildScreenController::IsMemberActionAllowed(int state) {
    constexpr GuildAuthority::GuildEvent needs[] = {GuildAuthority::User_information, GuildAuthority::Guild_Delegation,
                                                    GuildAuthority::Guild_Appointment, GuildAuthority::exile};
    return state == Infomation ||
           GuildAuthority::IsItPossible(needs[state], guild.IsOwnGuild() ? OwnGuildPosition() : 0);
}
void GuildScreenController::SetButtonState(int state) {
    if (state < Infomation || state > Exile || !IsMemberActionAllowed(state)) return;
    mode = ButtonState(state);
    UIScreenManager::Redraw();
}

void GuildScreenController::ShowPlayer(const Line& line) {
    LobbyPlayerScreen::ViewInfo({std::to_string(line.id), std::to_string(line.gender), line.title});
}

static TaskOf<Answer> KickMember(int id, int gender, std::string name) {
    Answer done = co_await Guilds().ExitPlayer(id, gender);
    auto& here = RoomClient::Game().Players();
    if (done && std::ranges::any_of(here, [&](auto& player) { return player.name == name; }))
        ChatUI::C_GuildMessage(GuildNames, "It's been kicked out.");
    co_return done;
}

void GuildScreenController::ConfirmMemberAction(const Line& line) {
    SoundManager::PlayButtonTapSFX();
    bool isSelf = line.id == UserIDRandNumber && line.gender == CharacterPlayer;
    auto ask = [&](const char* question, std::function<TaskOf<Answer>()> answer, std::string message = {}) {
        Question::Ask(Format(Words(question), line.title), [self = Ref(this), answer, message] {
            if (self) self->StartTask(self->Work(self->Do(answer(), message)));
        });
    };
    auto change = [&](int position) {
        return [=] { return Guilds().SetDelegationAndAppointment(position, line.id, line.gender); };
    };
    if (mode == Infomation) return ShowPlayer(line);
    if (!IsMemberActionAllowed(mode)) return;
    if (mode == Delegation)
        return isSelf ? Say("You can not delegate to yourself.")
                      : ask("Would you like to delegate guild to {0}?", change(Area::Master));
    if (mode == Appointment) {
        auto officers = std::ranges::count(lines, int(Area::SubMaster), &Line::position);
        constexpr int mostInFull = 3;
        bool isFull = guild.people == g_GuildMemberMaxCount;
        // A guild of more than ten members has one officer for every ten.
        if ((guild.people > 10 && officers >= guild.people / 10) || (isFull && officers > mostInFull))
            return Say("The position of the sub-guild master is full.");
        return line.position > Area::Member
                   ? Say(line.title + " " + Words("is already a sub-guild master."))
                   : ask("Would you like to nominate {0} to be a Fighting Guild Master?", change(Area::SubMaster),
                         Format(Words("{0} is now an officer."), line.title));
    }
    if (isSelf) return Say("You can not kick yourself out.");
    if (line.position >= OwnGuildPosition()) return Say("My position is low and I can not expel it.");
    if (line.position == Area::SubMaster)
        return ask("{0} Would you demote a user to a normal memeber?", change(Area::Member));
    ask(
        "Are you sure you want to retire {0} members?", [line] { return KickMember(line.id, line.gender, line.title); },
        Format(Words("{0} has been expelled."), line.title));
}

Task GuildScreenController::Do(TaskOf<Answer> asked, std::string message) {
    Answer answer = co_await std::move(asked);
    if (answer && !message.empty()) Say(message);
    co_await Reload();
}

// --- The guild's buttons

static Task Enter() {  // gives the guild's data to the newer panels, and its buffs to the character
    Answer own = co_await ServerFunction::Renew_Guild().GetGuildInfo(Renew_Guild_Instance::ownGuildId);
    if (own) ::GuildData::Read(own.data).Enter();
}

static Task Join(std::string name) {
    Answer answer = co_await Guilds().JoinGuild(name);
    if (answer.code == Area::Applied) Say("[ " + name + " ] " + Words("I applied for a guild membership."));
    if (answer.code != Area::AtOnce) co_return;
    co_await Enter();
    Screens().AllBack();
    GuildNames = name;
    GuildPoition = Area::Member;
    GuildScreenController::Look(name);
    Say("Your guild subscription is complete.");
}

void GuildScreenController::OnMainButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (GuildNames.empty()) return void(StartTask(Work(Join(guild.name))));
    if (guild.IsOwnGuild()) return void(Screens().Show("GuildFundDonate"));
    if (GuildAuthority::IsItPossible(GuildAuthority::Guild_Delegation, OwnGuildPosition()))
        StartTask(Work(Do(Guilds().OtherGuildAlliance(guild.name), "You have completed your guild alliance.")));
}

static void Forget() {
    ::GuildData::Leave();
    GuildPoition = GuildBuff = 0;
    for (const char* what : {attendance, firstAttendanceKey}) Settings::SetInt(StoredDayKey(what), 0);
}

// The chat message about a member who was put out names nobody, so this asks the server whether it was this player.
static Task CloseIfKicked(Ref<GuildScreenController> panel) {
    using Newer = Renew_Guild_Instance;
    Answer own = co_await ServerFunction::Renew_Guild().GetGuildInfo(Newer::ownGuildId);
    if (own.code != Newer::notInGuildCode) co_return;
    Forget();
    if (panel) panel->OnBack();
}
void GuildScreenController::SomebodyWasPutOut() { StartTask(CloseIfKicked(Ref(this))); }

static Task Leave() {
    if (!co_await Guilds().GuildLeave()) co_return;
    Forget();
    Screens().AllBack();
    Screens().Show("NoGuildPanel");
    Say("I left the guild.");
}
void GuildScreenController::OnLeaveButtonClick() {
    Question::Ask("Would you like to leave the guild?", [self = Ref(this)] {
        if (self) self->StartTask(self->Work(Leave()));
    });
}

void GuildScreenController::OnIntroduce() {
    if (GuildAuthority::IsItPossible(GuildAuthority::Guild_Introduction, OwnGuildPosition()))
        StartTask(Work(Do(Guilds().OnModifyData(guild.emblem, guild.isOpenToAll, introductionField->text))));
}
void GuildScreenController::OnJoinButtonClick() {
    if (GuildAuthority::IsItPossible(GuildAuthority::FreeSign_upSign_up_Limited, OwnGuildPosition()))
        StartTask(Work(Do(Guilds().OnModifyData(guild.emblem, !guild.isOpenToAll, guild.introduction))));
}

Task GuildScreenController::ClaimAttendanceReward() {
    constexpr int hadToday = -99;
    Answer answer = co_await Guilds().GuildCompensation();
    if (answer || answer.code == hadToday) Settings::SetInt(StoredDayKey(attendance), Today());
    UIScreenManager::Redraw();
    if (!answer) co_return;
    List<Reward> got = {{.kind = Reward::Contribution, .count = answer.data["Guild_Score"].AsInt()},
                        {.kind = Reward::Stamina, .count = answer.data["Player_Stamina"].AsInt()},
                        {.kind = Reward::Gold, .count = answer.data["Player_Gold"].AsLong()}};
    if (std::ranges::count(got, 0, &Reward::count))
        Say("There are no attendance yesterday.");
    else
        ShowRewards(got, "RewardPanel",
                    Format("{0} : {1} / {2}", Words("Today attendance"), guild.attendeesYesterday, guild.people));
    co_await Reload();
}
void GuildScreenController::OnAttendanceCompensationButtonClick() { StartTask(Work(ClaimAttendanceReward())); }

void GuildScreenController::OnGuildFundButtonClick() {
    if (GuildAuthority::IsItPossible(GuildAuthority::Distribution, OwnGuildPosition()))
        Screens().Show("GuildFundDistribution");
}

// If another guild is shown, leads back to the player's own guild. Otherwise closes the panel.
void GuildScreenController::OnBack() {
    if (busy) return;
    if (!GuildNames.empty() && !guild.IsOwnGuild()) return Look(GuildNames);
    if (!Screens().IsVisible("NoGuildPanel")) SoundManager::PlayBGM("BGM2Lobby");
    ListScreen::OnBack();
}

// --- The panel for players without a guild

FIELDS(NoGuildScreen, GuildScreenParent, createView, m_GuildNameField, m_GuildIntroductionField, m_GuildImage, joinText,
       m_ImageName)
CALLS(NoGuildScreen, PickEmblem, OnJoinStatus, CreateGuildPHP)

void NoGuildScreen::OnBack() {
    if (busy) return;
    if (tab == Create) return Choose(Recruitment);
    SoundManager::PlayBGM("BGM2Lobby");
    ListScreen::OnBack();
}

TaskOf<bool> NoGuildScreen::Load(int tab) {
    if (tab == Create) co_return true;
    bool random = tab == Recruitment;
    Answer answer = co_await (random ? Guilds().RandomGuildData() : Guilds().LoadRankingData());
    if (!answer) co_return false;
    const JSONNode list = answer.data[random ? "randomGuildList" : "Rank"];
    guilds.clear();
    for (int i = 0; i < list.Count(); i++) guilds.Add(OlderGuild::Read(list[i]));
    co_return true;
}

void NoGuildScreen::Redraw() {
    createView->SetActive(tab == Create);
    rows->node->SetActive(tab != Create);
    m_GuildImage->sprite = OlderGuild::Emblem(std::to_string(BasicEmblem));
    m_ImageName->text = Words("Guild image") + (BasicEmblem ? " " + std::to_string(BasicEmblem) : "");
    joinText->text = Joining(FreeJoin);
    rows->Show(guilds, [this](ListRow& row, const OlderGuild& one) {
        row.Picture("Emblem", OlderGuild::Emblem(one.emblem));
        row.Say("Title", one.name);
        row.Say("Text", Format("{0}, {1}, {2}/50  {3}", Rank(one.rank), one.master, one.people, one.introduction));
        row.Show("First", true);
        row.Say("FirstText", Words(one.isOpenToAll ? "SingUp" : "SingUpApply"));
        row.OnTap("First", [this, name = one.name] { StartTask(Work(Join(name))); });
        row.OnTap("", [name = one.name] { GuildScreenController::Look(name); });
    });
}

void NoGuildScreen::PickEmblem(int by) {
    constexpr int emblems = 5;
    BasicEmblem = (BasicEmblem + by + emblems) % emblems;
    Redraw();
}
void NoGuildScreen::OnJoinStatus() {
    FreeJoin = !FreeJoin;
    Redraw();
}
void NoGuildScreen::CreateGuildPHP() { StartTask(Work(Found())); }
Task NoGuildScreen::Found() {
    std::string name = m_GuildNameField->text;
    if (!co_await Guilds().CreateGuildPHP(name, FreeJoin, m_GuildIntroductionField->text, std::to_string(BasicEmblem)))
        co_return;
    co_await Enter();
    Screens().AllBack();
    GuildNames = name;
    GuildPoition = Area::Master;
    GuildScreenController::Look(name);
    Say("We have created a new guild of Orvane.");
}
