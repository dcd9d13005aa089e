#include "game/social/guild/GuildMainScreen.h"

#include <limits>
#include <map>

#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "game/core/figure/Outfit.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Properties.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/flow/hub/DungeonSelectScreen.h"
#include "game/flow/hub/Landmarks.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/items/rewards/Reward.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/social/guild/GuildListScreen.h"
#include "game/social/guild/GuildPopupScreen.h"
#include "game/social/guild/GuildSettingScreen.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Question = DynamicYesNoConfirmationScreen;
using Area = Renew_Guild_Instance;

FIELDS(GuildMainScreen, ListScreen, informationView, ownOnly, guildNameText, masterNameText, levelText, guildPointText,
       guildDiaText, guildmemberCountText, guildRankText, guildExpText, donateCalcText, guildDescriptionText,
       searchText, guildExpSlider, emblemImage, memberRows, buffRows, newsRows, joinRows, questRows, tabRankButton,
       guildJoinButton, guildQuitButton, guildSettingButton, guildDescriptionSettingButton, donateCalcWindow)
CALLS(GuildMainScreen, OnRankButtonClick, OnSearchButtonClick, OnJoinGuildButtonClick, OnQuitGuildButtonClick,
      OnAttendenceButtonClick, OnDonateButtonClick, OnNumpadButtonClick, OnNumCheckButtonClick,
      OnDescriptionCheckButtonClick, OnGuildSettingButtonClick, OnGuildInfoButtonClick, OnAttendenceInfoButtonClick,
      OnGuildBuffDataButtonClick)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static Area& Guilds() { return ServerFunction::Renew_Guild(); }
static Ref<GuildListScreen> FindOpenGuildList() { return Screens().Open<GuildListScreen>("GuildListPanel"); }
static std::string Translated(const char* key) { return Localization::Localize(key); }

static const bool entranceRegistered = PanelEntrances::Add({.panels = {"GuildMainPanel"}});

// --- Loading

void GuildMainScreen::LoadGuildData(int id) {
    Screens().Show("GuildMainPanel");
    auto screen = Screens().Open<GuildMainScreen>("GuildMainPanel");
    if (!screen) return;
    screen->guildId = id == GuildID ? Area::ownGuildId : id;
    screen->Choose(Information);
}

void GuildMainScreen::ShowChanges() {
    const bool readsOlderNews = tab == News && page > 1;  // they would vanish
    if (!readsOlderNews) ReloadInBackground();
}

TaskOf<bool> GuildMainScreen::Load(int wanted) {
    if (wanted == News) return LoadNews(0);
    if (wanted == Applications) return LoadApplicants();
    if (wanted == Quests) return LoadQuests();
    return LoadInformation();
}

TaskOf<bool> GuildMainScreen::LoadApplicants() {
    constexpr int nobody = 0;  // only lists them
    Answer answer = co_await Guilds().GuildJoinAcceptOrList(Area::NONE, nobody);
    if (!answer) co_return false;
    JSONNode list = answer.data["list"];
    applicants.clear();
    for (int i = 0; i < list.Count(); i++)
        applicants.Add({.level = Localization::Level(list[i]["PlayerLevel"].AsText()),
                        .name = list[i]["name"].AsText(),
                        .power = Format(Translated("Power : {0}"), list[i]["power"].AsText()),
                        .waitingNum = list[i]["waitingNum"].AsInt(),
                        .gender = list[i].HasKey("gender") ? list[i]["gender"].AsInt() : 0});
    co_return true;
}

TaskOf<bool> GuildMainScreen::LoadQuests() {
    Answer answer = co_await Guilds().GetGuildQuest();
    if (!answer) co_return false;
    JSONNode list = answer.data["list"];
    quests.clear();
    for (int i = 0; i < list.Count(); i++)
        quests.Add({.name = Translated(list[i]["comment"].AsText().c_str()) + " " + list[i]["questStage"].AsText(),
                    .done = list[i]["completionCount"].AsInt(),
                    .targetCount = list[i]["requiredCount"].AsInt(),
                    .type = list[i]["questType"].AsInt(),
                    .isComplete = list[i]["percent"].AsInt() > 99});
    co_return true;
}

TaskOf<bool> GuildMainScreen::LoadInformation() {
    Answer answer = co_await Guilds().GetGuildInfo(guildId);
    const bool hasEnded = answer.code == Area::noSuchGuildCode, wasRemoved = answer.code == Area::notInGuildCode;
    if (wasRemoved && guildId == Area::ownGuildId) GuildData::Leave();
    if (hasEnded || wasRemoved) ReturnToList();
    if (answer) ReadGuild(answer.data);
    co_return bool(answer);
}

void GuildMainScreen::ReturnToList() {
    if (auto below = FindOpenGuildList()) below->StartTask(below->Reload());
    Screens().Show("GuildListPanel");
    for (const char* above : {"GuildBuffLevelupPopupPanel", "GuildPopupPanel", "GuildSettingPanel"})
        Screens().ForceHide(above);
    Screens().ForceHide(ScreenName());
}

void GuildMainScreen::ReadGuild(const JSONNode& answer) {
    std::string before = guild.description;
    guild = GuildData::Read(answer);
    // The field is set only if the text has changed on the server, because the player may be writing in it.
    if (guild.description != before) guildDescriptionText->SetText(guild.description);
    if (guildId == Area::ownGuildId || guild.IsOwnGuild()) guild.Enter();
}

// Puts the arguments into the text of a piece of news. Those with an "@" are translated.
static std::string NewsText(const std::string& text, const std::string& argumentList) {
    List<std::string> arguments = Split(argumentList, ',');
    for (auto& argument : arguments)
        if (std::erase(argument, '@')) argument = Translated(argument.c_str());
    return FillPlaceholders(Translated(text.c_str()), arguments);
}

TaskOf<bool> GuildMainScreen::LoadNews(int wantedPage) {
    Answer answer = co_await Guilds().GetGuildNews(wantedPage);
    if (!answer) co_return false;
    if (wantedPage == 0) news.clear();
    const JSONNode list = answer.data["list"];
    for (int i = 0; i < list.Count(); i++)
        news.Add({.subject = list[i]["subject"].AsText(),
                  .date = list[i]["createDate"].AsText(),
                  .text = NewsText(list[i]["comment"].AsText(), list[i]["argument"].AsText())});
    page = wantedPage + 1;
    hasMoreNews = list.Count() > 0;
    co_return true;
}
Task GuildMainScreen::LoadMoreNews() {
    Connecting covers;  // the list could be pulled again, and would load the same page twice
    if (hasMoreNews && co_await LoadNews(page)) needsRedraw = true;
}

// --- Drawing

void GuildMainScreen::Redraw() {
    informationView->SetActive(tab == Information);
    newsRows->node->SetActive(tab == News);
    questRows->node->SetActive(tab == Quests);
    joinRows->node->SetActive(tab == Applications);
    ShowAllowedButtons();
    DrawInformation();
    newsRows->onPulledPastEnd = [this] { StartTask(LoadMoreNews()); };
    newsRows->Show(news, DrawNews);
    joinRows->Show(applicants, [this](ListRow& row, const Applicant& applicant) { DrawApplicant(row, applicant); });
    questRows->Show(quests, [this](ListRow& row, const Quest& quest) { DrawQuest(row, quest); });
}

void GuildMainScreen::ShowAllowedButtons() {
    const bool isOwn = guild.IsOwnGuild();
    const bool leads = isOwn && GuildGrade == GUILD_GRADE::MASTER;
    const bool isOfficer = isOwn && (leads || GuildGrade == GUILD_GRADE::SUBMASTER);
    for (int i = 1; i < tabs.Count(); i++) tabs[i]->node->SetActive(isOwn);  // others see only the first tab
    ownOnly->SetActive(isOwn);
    tabRankButton->node->SetActive(isOwn);
    guildJoinButton->node->SetActive(GuildID == 0 && !guild.hasApplied);
    guildQuitButton->node->SetActive(isOwn);
    guildSettingButton->node->SetActive(isOfficer);
    guildDescriptionSettingButton->node->SetActive(leads);
    guildDescriptionText->interactable = leads;
}

void GuildMainScreen::DrawNews(ListRow& row, const NewsItem& item) {
    static const std::map<std::string, const char*> signs = {{"New member", "icon_Member"},
                                                             {"Left", "icon_Member"},
                                                             {"Guild expulsion", "icon_Member"},
                                                             {"Donation", "dia"},
                                                             {"Funds shared", "gold"}};
    if (auto sign = signs.find(item.subject); sign != signs.end())
        row.Picture("Sign", Sprites::Find("renewuiresource", sign->second));
    row.Say("Title", Translated(item.subject.c_str()));
    row.Say("Date", item.date);
    row.Say("Text", item.text);
}

void GuildMainScreen::DrawApplicant(ListRow& row, const Applicant& applicant) {
    row.Picture("Face", Outfit::PortraitOf(applicant.name, applicant.gender));
    row.Say("Level", applicant.level);
    row.Say("Name", applicant.name);
    row.Say("Power", applicant.power);
    for (bool accepts : {true, false})
        row.OnTap(accepts ? "Accept" : "Reject", [this, applicant, accepts] {
            const char* question = accepts ? "Do you want to accept?" : "Do you want to refuse?";
            Question::Ask(EscapeTags(applicant.name) + "\n" + Localization::Localize(question),
                          [self = Ref(this), applicant, accepts] {
                              if (self)
                                  self->StartTask(self->Work(self->AnswerApplication(applicant.waitingNum, accepts)));
                          });
        });
}

void GuildMainScreen::DrawQuest(ListRow& row, const Quest& quest) {
    // By the kind of quest, as in `Go`.
    static constexpr const char* signs[] = {"quest", "portal", "pick", "tree", "time", "map"};
    if (quest.type > 0 && quest.type < int(std::size(signs)))
        row.Picture("Sign", Sprites::Find("renewuiresource", signs[quest.type]));
    row.Say("Name", quest.name);
    row.Fill("Progress", quest.done, quest.targetCount);
    row.Show("Complete", quest.isComplete);
    row.OnTap("Go", [this, type = quest.type] { Go(type); });
}

void GuildMainScreen::DrawInformation() {
    guildNameText->text = guild.guildName;
    masterNameText->text = guild.masterName;
    levelText->text = Localization::Level(guild.level);
    guildPointText->text = Format(Translated("{0} Point"), guild.points);
    guildDiaText->text = Format(Translated("{0} Diamond"), guild.diamonds);
    guildmemberCountText->text = WithUnit(guild.Members(), "people");
    guildRankText->text = Translated("Level") + " " + RemoteCopies::RankText(guild.levelRank) + ", " +
                          Translated("Power") + " " + RemoteCopies::RankText(guild.powerRank);
    guildExpText->text = std::to_string(guild.exp) + " / " + std::to_string(guild.requiredExp);
    guildExpSlider->max = float(std::max(1, guild.requiredExp));
    guildExpSlider->value = float(guild.exp);
    emblemImage->sprite = GuildData::Emblem(guild.emblemName);
    DrawMembersAndBuffs();
}

void GuildMainScreen::DrawMembersAndBuffs() {
    memberRows->Show(guild.members, [](ListRow& row, const GuildMemberData& member) {
        constexpr bool isEditable = false;
        DrawMember(row, member, isEditable);
    });
    List<GuildBuffData> bought = guild.buffs;
    std::erase_if(bought, [](auto& buff) { return buff.level == 0; });
    buffRows->Show(bought, [](ListRow& row, const GuildBuffData& buff) {
        row.Picture("Icon", Sprites::Find("iconbundle", buff.spriteName));
        row.Say("Text", buff.Words(buff.value));
    });
}

void DrawMember(ListRow& row, const GuildMemberData& member, bool isEditable) {
    row.Picture("Face", Outfit::PortraitOf(member.name, member.gender));
    const char* grade = member.grade == GUILD_GRADE::MASTER      ? "icon_CrownGold"
                        : member.grade == GUILD_GRADE::SUBMASTER ? "icon_CrownSilver"
                                                                 : "icon_Member";
    row.Picture("Grade", Sprites::Find("renewuiresource", grade));
    row.Show("Grade", member.grade != GUILD_GRADE::NONE);
    row.Say("Level", Localization::Level(member.level));
    row.Say("Name", member.name);
    row.Say("Date", member.connectDate);
    row.OnTap("", [member, isEditable] {
        LobbyPlayerScreen::ViewInfo({std::to_string(member.id), std::to_string(member.gender), member.name});
        ViewedPlayer::otherPlayerSetGuildMember = isEditable && !member.IsOwnCharacter();
        ViewedPlayer::otherPlayerGuildGrade = int(member.grade);
    });
}

// --- Joining and leaving

void GuildMainScreen::OnJoinGuildButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Question::Ask(
        guild.isOpenToAll ? "Would you like to join this guild?" : "Would you like to apply to join the guild?",
        [self = Ref(this)] {
            if (self) self->StartTask(self->Work(self->Join()));
        });
}
Task GuildMainScreen::Join() {
    Answer answer = co_await Guilds().JoinOrQuitGuild(Area::JOIN, guild.id);
    const bool isMember = answer && answer.data["guildId"].AsInt();
    if (isMember) {
        guildId = Area::ownGuildId;
        co_await Reload();
        co_return;
    }
    const bool hasApplied = answer || answer.code == Area::alreadyAppliedCode;
    if (auto list = FindOpenGuildList(); list && hasApplied) list->StartTask(list->Reload());
    // Shows the application, or that the guild has ended meanwhile.
    if (hasApplied || answer.code == Area::noSuchGuildCode) ReloadInBackground();
    if (answer) DynamicErrorScreen::Say("Applied for a registration.");
}

void GuildMainScreen::OnQuitGuildButtonClick() {
    SoundManager::PlayButtonTapSFX();
    std::string question = Translated("Are you sure you want to leave?");
    if (guild.memberCount == 1)
        question += "\n" + Translated("You're the last member, so the guild will close.");
    else if (guild.pause)
        question += "\n" + Format(Translated("You can't join another guild for {0} days."), guild.pause);
    Question::Ask(question, [self = Ref(this)] {
        if (self) self->StartTask(self->Work(self->Quit()));
    });
}
Task GuildMainScreen::Quit() {
    if (!co_await Guilds().JoinOrQuitGuild(Area::OUT, 0)) co_return;
    GuildData::Leave();
    DynamicErrorScreen::Say("You have left the guild.");
    for (auto panel : {std::string("GuildListPanel"), ScreenName()}) Screens().ForceHide(panel);
}

// --- What members do

void GuildMainScreen::OnAttendenceButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Attend()));
}
Task GuildMainScreen::Attend() {
    std::int64_t gold = PlayerGold(), stamina = PlayerStamina;
    Answer answer = co_await Guilds().GuildAttendence();
    if (!answer) co_return;
    List<Reward> rewards({{.kind = Reward::Gold, .count = answer.data["gold"].AsLong() - gold},
                          {.kind = Reward::Stamina, .count = answer.data["stamina"].AsLong() - stamina},
                          {.kind = Reward::Contribution, .count = guild.attendanceContribution},
                          {.kind = Reward::Picture, .name = "icon_Point", .count = guild.attendancePoints},
                          {.kind = Reward::Picture, .name = "icon_E", .count = guild.attendanceExp}});
    std::erase_if(rewards, [](const Reward& reward) { return !reward.count; });
    co_await ShowRewards(std::move(rewards));
    co_await Reload();
}

void GuildMainScreen::OnDonateButtonClick(bool show) {
    SoundManager::PlayButtonTapSFX();
    donateCalcText->text.clear();
    donateCalcWindow->SetActive(show);
}
constexpr int leastDonation = 100;  // the player types how many hundreds of diamonds he gives
void GuildMainScreen::OnNumpadButtonClick(int digit) {
    SoundManager::PlayButtonTapSFX();
    if (digit < 0) return donateCalcText->text.clear();
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    std::string next = donateCalcText->text + std::to_string(digit);
    if (ParseLong(next) * leastDonation > most) return void(DynamicErrorScreen::Say("You cannot enter any more."));
    donateCalcText->text = next;
}
void GuildMainScreen::OnNumCheckButtonClick() {
    SoundManager::PlayButtonTapSFX();
    int diamonds = leastDonation * ToIntOr0(donateCalcText->text);
    donateCalcWindow->SetActive(false);
    if (diamonds)
        Question::Ask(Format(Translated("Do you want to sponsor {0} diamonds to the guild?"), diamonds),
                      [self = Ref(this), diamonds] {
                          if (self) self->StartTask(self->Work(self->Donate(diamonds)));
                      });
}
Task GuildMainScreen::Donate(int diamonds) {
    if (!co_await Guilds().GuildDonate(diamonds)) co_return;
    DynamicErrorScreen::Say("sponsored it.");
    co_await Reload();
}

void GuildMainScreen::OnDescriptionCheckButtonClick() {
    if (!busy) StartTask(Work(SaveDescription()));
}
Task GuildMainScreen::SaveDescription() {
    std::string text = guildDescriptionText->text;
    if (!co_await Guilds().EditOwnGuild([text](GuildData& now) { now.description = text; })) co_return;
    guild.description = text;
    DynamicErrorScreen::Say("It's been modified.");
}

Task GuildMainScreen::AnswerApplication(int waitingNum, bool accepts) {
    if (!co_await Guilds().GuildJoinAcceptOrList(accepts ? Area::JOIN : Area::OUT, waitingNum))
        co_return ReloadInBackground();  // the application may no longer be there
    DynamicErrorScreen::Say(accepts ? "It's been accepted." : "You refused.");
    co_await Reload();
}

// --- Buttons that lead to other panels

static void GoToDungeons() {
    PanelEntrances::Press("DungeonSelectPanel", [] {
        constexpr int adventure = 2, temple = 3;  // places in the row of dungeons
        if (auto choice = Screens().Open<DungeonSelectScreen>("DungeonSelectPanel"))
            choice->SetButtonIndex({adventure, temple});
    });
}
// `choice`: the function that the panel calls for the chosen one.
static void GoThroughPortal(const char* choice) {
    PanelEntrances::Press("PortalPanel", [choice] {
        Screens().CallScreen("PortalPanel", choice);
        Screens().ForceHide("PortalPanel");  // also if the player may not go there
    });
}

void GuildMainScreen::Go(int questType) {
    enum { Dungeons = 1, Mine, Jungle, Attendance, Map };
    if (questType == Attendance) return Choose(Information);
    if (questType == Map) return void(GoTo(Landmark::WorldMap));
    if (questType < Dungeons || questType > Jungle) return;
    Screens().AllBack();  // closes this panel, too
    if (questType == Dungeons) GoToDungeons();
    if (questType == Mine) GoThroughPortal("OnMiningButtonClick");
    if (questType == Jungle) GoThroughPortal("OnForestButtonClick");
}

void GuildMainScreen::OnRankButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!DynamicErrorScreen::RequirePanel("LeaderboardPanel")) return;
    Screens().Show("LeaderboardPanel");
    Screens().CallScreen("LeaderboardPanel", "OnGuildsButtonClick");
}
void GuildMainScreen::OnSearchButtonClick() {
    SoundManager::PlayButtonTapSFX();
    GuildListScreen::Search(searchText->text);
}
void GuildMainScreen::OnGuildSettingButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Screens().Show("GuildSettingPanel");
}
void GuildMainScreen::OnGuildInfoButtonClick() { GuildPopupScreen::Open(GuildPopupScreen::Guide); }
void GuildMainScreen::OnAttendenceInfoButtonClick() { GuildPopupScreen::Open(GuildPopupScreen::Attendance); }
void GuildMainScreen::OnGuildBuffDataButtonClick() {
    if (guild.IsOwnGuild()) GuildPopupScreen::Open(GuildPopupScreen::Buffs);
}
