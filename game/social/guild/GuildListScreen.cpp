#include "game/social/guild/GuildListScreen.h"

#include "engine/text/PlayerText.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/GuildPopupScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using Area = Renew_Guild_Instance;
using namespace GameInformation;

FIELDS(GuildListScreen, ListScreen, searchText, createButton, sortButtons)
CALLS(GuildListScreen, OnSortButtonClick, OnSearchButtonClick, OnCreateGuildButtonClick, OnGuildInfoButtonClick)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

void GuildListScreen::Search(std::string name) {
    Screens().Show("GuildListPanel");
    auto list = Screens().Open<GuildListScreen>("GuildListPanel");
    if (!list) return;
    list->searchText->SetText(name);
    list->searchKeyward = ToCleanSingleLine(name);
    list->Choose(All);
}

static List<GuildData> ReadList(const JSONNode& list) {
    List<GuildData> all;
    for (int i = 0; i < list.Count(); i++) all.Add(GuildData::ReadListRow(list[i]));
    return all;
}
static bool HasOwnGuild(const JSONNode& list) {
    for (int i = 0; i < list.Count(); i++)
        if (list[i]["isMyGuild"].AsInt() == 1) return true;
    return false;
}

TaskOf<bool> GuildListScreen::Load(int wanted) {
    if (wanted == Invitations) {  // the server would leave out invitations that don't suit the search
        sorting = {};
        searchKeyward.clear();
    }
    Answer answer = co_await ServerFunction::Renew_Guild().GetGuildListInfo(sorting, searchKeyward);
    if (!answer) co_return false;
    guilds = ReadList(answer.data["list"]);
    invitations = ReadList(answer.data["inviteList"]);
    if (!GuildID && HasOwnGuild(answer.data["list"])) ShowOwnGuild();  // an officer has let the player in meanwhile
    co_return true;
}

// Shows whether the list is sorted by what the button stands for.
static void DrawSortButton(Node& button, int order) {
    constexpr const char* arrows[] = {"icon_Arrow2Up", "icon_Arrow1Down", "icon_Arrow1Up"};  // by `order`
    const bool isInUse = order != 0;
    button.Get<Image>()->sprite = Sprites::Find("renewuiresource", isInUse ? "button_Selected" : "button_SkyBlueEdge");
    button.Find("Arrow")->Get<Image>()->sprite = Sprites::Find("renewuiresource", arrows[order]);
}

void GuildListScreen::Redraw() {
    const bool hasGuild = GuildID != 0;
    createButton->node->SetActive(!hasGuild);
    for (int i = 1; i < tabs.Count(); i++) tabs[i]->node->SetActive(!hasGuild);
    const int orders[] = {sorting.level, sorting.joinType, sorting.date};
    for (int i = 0; i < sortButtons.Count(); i++) DrawSortButton(*sortButtons[i]->node, orders[i]);
    rows->emptyText->Get<Text>()->text =
        Localization::Localize(tab == All ? "No guilds found." : "No invitations yet.");
    rows->Show(tab == All ? guilds : invitations, [this](ListRow& row, const GuildData& guild) { Draw(row, guild); });
}

void GuildListScreen::Draw(ListRow& row, const GuildData& guild) {
    row.Picture("Emblem", GuildData::Emblem(guild.emblemName));
    row.Say("Level", Localization::Level(guild.level));
    row.Say("Name", guild.guildName);
    row.Say("Master", guild.masterName);
    row.Say("Members", guild.Members());
    row.Say("Introduction", guild.description);
    row.OnTap("", [id = guild.id] {
        SoundManager::PlayButtonTapSFX();
        GuildMainScreen::LoadGuildData(id);
    });
    DrawJoinButton(row, guild);
    constexpr bool accepts = true;
    DrawAnswerButton(row, guild, "Accept", accepts);
    DrawAnswerButton(row, guild, "Decline", !accepts);
}

void GuildListScreen::DrawJoinButton(ListRow& row, const GuildData& guild) {
    const bool mayJoin = tab != Invitations && GuildID == 0;
    row.Show("Join", mayJoin && !guild.hasApplied);
    row.Show("Applied", mayJoin && guild.hasApplied);
    row.Say("JoinText", Localization::Localize(guild.isOpenToAll ? "SingUp" : "SingUpApply"));
    row.OnTap("Join", [this, guild] {
        const char* question =
            guild.isOpenToAll ? "Would you like to join this guild?" : "Would you like to apply to join the guild?";
        Question::Ask(question, [self = Ref(this), guild] {
            if (self) self->StartTask(self->Work(self->Join(guild)));
        });
    });
}

// The two buttons of an invitation: each asks first.
void GuildListScreen::DrawAnswerButton(ListRow& row, const GuildData& guild, const char* button, bool accepts) {
    row.Show(button, tab == Invitations);
    row.OnTap(button, [this, id = guild.id, guildName = EscapeTags(guild.guildName), accepts] {
        const char* question = accepts ? "Do you want to accept?" : "Do you want to refuse?";
        Question::Ask(guildName + "\n" + Localization::Localize(question), [self = Ref(this), id, accepts] {
            if (self) self->StartTask(self->Work(self->AnswerInvitation(id, accepts)));
        });
    });
}

// --- Joining

void GuildListScreen::ShowOwnGuild() {
    GuildMainScreen::LoadGuildData(Area::ownGuildId);
    DynamicErrorScreen::Say("You have joined the guild.");
    Screens().ForceHide(ScreenName());
}

Task GuildListScreen::Join(GuildData guild) {
    Answer answer = co_await ServerFunction::Renew_Guild().JoinOrQuitGuild(Area::JOIN, guild.id);
    // Whether the player is a member at once, or has only applied: the guild may have changed this since the list was
    // loaded.
    if (answer && answer.data["guildId"].AsInt()) co_return ShowOwnGuild();
    if (answer) DynamicErrorScreen::Say("Guild registration is complete.");
    // Shows the application, or that the guild has ended meanwhile.
    if (answer || answer.code == Area::alreadyAppliedCode || answer.code == Area::noSuchGuildCode) co_await Reload();
}

Task GuildListScreen::AnswerInvitation(int guildId, bool accepts) {
    Answer answer = co_await ServerFunction::Renew_Guild().GuildFreepassJoin(guildId, accepts);
    if (answer.code == Area::noSuchGuildCode) co_await Reload();
    if (!answer) co_return;
    if (!accepts) {
        co_await Reload();
        co_return;
    }
    GuildMainScreen::LoadGuildData(Area::ownGuildId);
    Screens().ForceHide(ScreenName());
}

// --- Sorting and searching

void GuildListScreen::OnSortButtonClick(int index) {
    constexpr int ordered = 1, reversed = 2;
    int* values[] = {&sorting.level, &sorting.joinType, &sorting.date};
    const int next = *values[index] == ordered ? reversed : ordered;
    sorting = {};  // only one of them is used at a time
    *values[index] = next;
    searchKeyward.clear();  // the text stays in the field
    Choose(All);            // also if the list of invitations was open
}
void GuildListScreen::OnSearchButtonClick() {
    searchKeyward = ToCleanSingleLine(searchText->text);
    Choose(All);
}
void GuildListScreen::OnCreateGuildButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Screens().Show("GuildCreatePanel");
}
void GuildListScreen::OnGuildInfoButtonClick() { GuildPopupScreen::Open(GuildPopupScreen::Guide); }
