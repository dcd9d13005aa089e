// Shows an invitation into a guild over the village for a moment; it stays in the list of invitations. Also handles
// officers letting the player in, putting him out or changing his rank.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/template/Templates.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/social/guild/GuildListScreen.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Invitation.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class GuildListener : public Component {
public:
    Ref<Text> message;
    std::string from;
    static inline Ref<GuildListener> shown;

    static void GuildInvite(const JSONNode& data);
    void OnAcceptInviteClick();
    void OnDeclineInviteClick();

private:
    static void Create();
    Task Fade();
    void End();
};
FIELDS(GuildListener, Component, message)
CALLS(GuildListener, OnAcceptInviteClick, OnDeclineInviteClick)

void GuildListener::Create() {
    shown = Templates::Find("GuildInvitation")->Copy(UIScreenManager::Instance()->node)->Get<GuildListener>();
    shown->node->name = "GuildInvitation";
    Localization::Translate(*shown->node);
}

void GuildListener::GuildInvite(const JSONNode& data) {
    const int code = data["retCode"].AsInt();
    if (code < 1) return void(DynamicErrorScreen::Say("Guild Invite Error, retCode : " + std::to_string(code)));
    const bool isInVillage = UIScreenManager::isInstance() && UIScreenManager::Instance()->IsVisible("LobbyHUDPanel");
    const std::string inviter = data["inviteName"].AsText();
    if (!isInVillage || inviter == FinalUsername || !Invitation::IsWelcome(inviter)) return;
    if (!shown) Create();
    shown->from = inviter;
    shown->message->text =
        Format(Localization::Localize("You've been invited by the {0} Guild."), EscapeTags(data["guildName"].AsText()));
    shown->StopAllTasks();  // a new invitation replaces the last one, and has its full time
    shown->StartTask(shown->Fade());
}

static void RefreshGuildPanel() {  // so that an open guild panel shows what others have done
    if (!UIScreenManager::isInstance()) return;
    if (auto guild = UIScreenManager::Instance()->Open<GuildMainScreen>("GuildMainPanel")) guild->ShowChanges();
}

static void TellOwnChange(bool wasInGuild) {
    const bool isInGuild = GuildID != 0;
    if (isInGuild && !wasInGuild)
        TopNotificationManager::ShowText(Localization::Localize("You have joined the guild."));
    if (wasInGuild && !isInGuild)
        TopNotificationManager::ShowText(Localization::Localize("You've been removed from the guild."));
}

// Called when an officer has let the player in, put him out or given him another rank.
static Task OnMemberChanged() {
    using Area = Renew_Guild_Instance;
    Answer answer = co_await ServerFunction::Renew_Guild().GetGuildInfo(Area::ownGuildId);
    const bool wasInGuild = GuildID != 0;
    if (answer)
        GuildData::Read(answer.data).Enter();
    else if (answer.code == Area::notInGuildCode)
        GuildData::Leave();
    TellOwnChange(wasInGuild);
    if (!UIScreenManager::isInstance()) co_return;
    auto& screens = *UIScreenManager::Instance();
    if (auto list = screens.Open<GuildListScreen>("GuildListPanel")) list->Choose(GuildListScreen::All);
    if (auto guild = screens.Open<GuildMainScreen>("GuildMainPanel"); guild && !GuildID)
        guild->Choose(GuildMainScreen::Information);  // the other tabs are for members
    else
        RefreshGuildPanel();
}

static void OnGuildChanged(const JSONNode& data) {
    if (data.HasKey("joined")) TopNotificationManager::Say("{0} has joined the guild.", data["joined"].AsText());
    RefreshGuildPanel();
}

// Called when a guild has refused the player's application, or a player his guild's invitation.
static void OnRefused(const JSONNode& by) {
    TopNotificationManager::Say("{0} has declined.", by["name"].AsText());
    RefreshGuildPanel();
    if (!UIScreenManager::isInstance()) return;
    if (auto list = UIScreenManager::Instance()->Open<GuildListScreen>("GuildListPanel"))
        list->StartTask(list->Reload());
}

static bool ListenToServer() {
    auto& events = EventClient::Game();
    events.On("GUILD_INVITE", GuildListener::GuildInvite);
    events.On("GUILD_MEMBER", [](const JSONNode&) { CoroutineHandler::Instance()->RunCoroutine(OnMemberChanged()); });
    events.On("GUILD_CHANGED", OnGuildChanged);
    events.On("GUILD_REFUSED", OnRefused);
    return true;
}
static const bool guildEventsRegistered = [] {
    LobbyHUDScreen::onShown.push_back(
        [](LobbyHUDScreen&) { [[maybe_unused]] static const bool listens = ListenToServer(); });
    return true;
}();

Task GuildListener::Fade() {
    co_await Invitation::Fade(node);
    End();
}

void GuildListener::End() {
    // Reports the end of the invitation in the fields of a trade, so not while the player trades.
    if (!Trading) {
        JsonValue lapsed;
        lapsed["invite"] = TradeInviteName;
        lapsed["target"] = TraderTargetName;
        lapsed["tradeId"] = TradeIDNord;
        lapsed["leave"] = 0;
        EventClient::Game().Emit("GUILD_INVITE_CANCEL", lapsed.Text());
    }
    node->Destroy();
}

void GuildListener::OnAcceptInviteClick() {
    SoundManager::PlaySFX("ButtonTap");
    End();
    if (GuildID) return void(PanelEntrances::Press("GuildMainPanel"));
    PanelEntrances::Press("GuildListPanel", [] {
        if (auto list = UIScreenManager::Instance()->Open<GuildListScreen>("GuildListPanel"))
            list->Choose(GuildListScreen::Invitations);
    });
}
void GuildListener::OnDeclineInviteClick() {
    SoundManager::PlaySFX("ButtonTap");
    Invitation::Decline(from);
    End();
}
