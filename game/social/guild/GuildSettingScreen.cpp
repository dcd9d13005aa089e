#include "game/social/guild/GuildSettingScreen.h"

#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/text/Localization.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/GuildPopupScreen.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GuildSettingScreen, ListScreen, joinTypeText, guildNameText, guildEmblemImage)
CALLS(GuildSettingScreen, OnJoinTypeButtonClick, OnEmblemSettingButtonClick, OnCheckButtonClick, ChangeMemberGrade)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static Ref<GuildMainScreen> Main() { return Screens().Open<GuildMainScreen>("GuildMainPanel"); }
static Renew_Guild_Instance& Guilds() { return ServerFunction::Renew_Guild(); }

void GuildSettingScreen::Show() {
    ListScreen::Show();
    emblemName.clear();
    isOpenToAll.reset();
}

void GuildSettingScreen::Redraw() {
    auto main = Main();
    if (!main) return;
    guildNameText->text = main->guild.guildName;
    guildEmblemImage->sprite = GuildData::Emblem(emblemName.empty() ? main->guild.emblemName : emblemName);
    joinTypeText->text =
        Localization::Localize(isOpenToAll.value_or(main->guild.isOpenToAll) ? "Free Join" : "Restrict Join");
    rows->Show(main->guild.members, [](ListRow& row, const GuildMemberData& member) {
        constexpr bool isEditable = true;
        DrawMember(row, member, isEditable);
    });
}

void GuildSettingScreen::OnJoinTypeButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (auto main = Main()) {
        isOpenToAll = !isOpenToAll.value_or(main->guild.isOpenToAll);
        needsRedraw = true;
    }
}
void GuildSettingScreen::OnEmblemSettingButtonClick() { GuildPopupScreen::Open(GuildPopupScreen::Emblems); }

void GuildSettingScreen::OnCheckButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Save()));
}
Task GuildSettingScreen::Save() {
    auto main = Main();
    auto change = [emblem = emblemName, free = isOpenToAll](GuildData& guild) {
        if (!emblem.empty()) guild.emblemName = emblem;
        guild.isOpenToAll = free.value_or(guild.isOpenToAll);
    };
    if (!co_await Guilds().EditOwnGuild(change)) co_return;
    if (main) co_await main->Reload();
    DynamicErrorScreen::Say("It's been modified.");
    Screens().ForceHide(ScreenName());
}

// --- Changing a member's rank, with the buttons on the panel that shows the member's companions

enum RankButton { HandOver, Promote, Demote, Expel };  // by their index

void GuildSettingScreen::ChangeMemberGrade(int button, int id, int gender, int grade) {
    const bool canPromote = grade == int(GUILD_GRADE::MEMBER), canDemote = grade == int(GUILD_GRADE::SUBMASTER);
    if ((button == Promote && !canPromote) || (button == Demote && !canDemote))
        return void(DynamicErrorScreen::Say("That's impossible."));
    bool isOwn = id == GameInformation::UserIDRandNumber && gender == GameInformation::CharacterPlayer;
    if (button == Expel && isOwn) return void(DynamicErrorScreen::Say("You cannot deport yourself."));
    if (!busy && button >= HandOver && button <= Expel) StartTask(Work(Change(button, id, gender)));
}
Task GuildSettingScreen::Change(int button, int id, int gender) {
    static constexpr const char* done[] = {"You have been delegated.", "You've been promoted.", "You've been demoted.",
                                           "You've been deported."};
    constexpr GUILD_GRADE grades[] = {GUILD_GRADE::MASTER, GUILD_GRADE::SUBMASTER, GUILD_GRADE::MEMBER};
    int server = GameInformation::currentServerId;
    Answer answer = button == Expel ? co_await Guilds().GuildBanishMember(id, gender, server)
                                    : co_await Guilds().GuildChangeGrade(id, gender, server, grades[button]);
    if (!answer) co_return;
    if (auto viewed = Screens().GetActiveScreen("CompanionPVEEquipPanel")) viewed->OnBack();
    if (auto main = Main()) co_await main->Reload();
    DynamicErrorScreen::Say(done[button]);
    Screens().ForceHide(ScreenName());
}
