// A story with a guild: one player applies to it, another is invited. Then its master takes part in the attendance and
// donates while the servers hang, hands the guild over and leaves. The new master expels a member.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/ui/UIScreenManager.h"
#include "tools/Players.h"

inline Ref<GuildMainScreen> OwnGuild() {
    auto screen = UIScreenManager::Instance()->Open<GuildMainScreen>("GuildMainPanel");
    return screen && screen->guild.IsOwnGuild() ? screen : Ref<GuildMainScreen>();
}
inline void TapYes() {
    WaitToSee("YesButton");
    Tap("YesButton");
}
inline void ConfirmMessage(const char* key, const char* name = "") {  // waits for this message, and closes it
    std::string words = Format(Localization::Localize(key), name);
    WaitFor(words, [&] {
        auto panel = Node::FindActive("DynamicErrorPanel");
        return panel && std::ranges::any_of(panel->GetAllInChildren<Text>(),
                                            [&](auto& text) { return text->text.find(words) != std::string::npos; });
    });
    Tap("OkayButton");
}
inline void OpenGuild() {
    if (!Node::FindActive("hudContainer")) Tap("showHUDToggle");
    Tap("Guild");
}
inline void ExpectMembers(std::initializer_list<const char*> names) {
    WaitFor("the own guild", [] { return OwnGuild() && OwnGuild()->guild.members.Count() > 0; });
    for (const char* name : names)
        if (!std::ranges::count(OwnGuild()->guild.members, name, &GuildMemberData::name))
            Fail(std::string(name) + " is no member.");
    Loop::Run(60);
}

inline Ref<Node> Somebody(const char* name) {  // returns another player in the village; null if he is not there
    for (auto& one : Node::FindComponents<PhotonNetworkMovement>())
        if (one->playerName == name) return one->node;
    return {};
}
inline void WalkTo(const char* name) {
    auto gap = [&] { return Somebody(name)->Position().x - Node::FindTagged("Player")->Position().x; };
    while (std::fabs(gap()) > 4) Input::Press(gap() > 0 ? "Right" : "Left", 6);
    Loop::Run(60);
}

// Stops the servers while the button is tapped three times, then lets them go on.
inline void TapWhileServersHang(const std::string& button) {
    pid_t servers = std::stoi(Files::Read(own.folder + "/program").value());  // the file has their process number
    kill(servers, SIGSTOP);
    Vec2 place = SceneView::MiddleOnScreen(*Node::FindActive(button));
    for (int i = 0; i < 3; i++) {
        Input::TapAt(place);
        Loop::Run(i * 10);
    }
    Loop::Run(120);
    kill(servers, SIGCONT);
}

inline constexpr const char *master = "Goldfinch", *applicant = "Fledgling", *invited = "Bramble";

inline void ApplyToGuild() {
    OpenGuild();
    WaitToSee("GuildListPanel/Row0");
    Tap("searchText");
    Input::Type("Treetops");
    Tap("GuildListPanel/Search");
    WaitFor("it alone", [] { return !Node::FindActive("GuildListPanel/Row1"); });
    Loop::Run(30);
    SavePicture("found");
    Tap("GuildListPanel/Row0/Join");
    TapYes();
    ConfirmMessage("Guild registration is complete.");
    Tap("GuildListPanel/CloseButton");
    WaitForPlayersAt("applied", 2);
    WaitForPlayersAt("let in", 2);
    OpenGuild();
    ExpectMembers({master, applicant});
    SavePicture("member");
}

inline void LetInApplicant() {
    WaitForPlayersAt("applied", 2);
    OpenGuild();
    ExpectMembers({master});
    Tap("GuildMainPanel/Tab3");
    WaitToSee("joinRows/Row1/Accept");
    SavePicture("applicants");
    Tap("joinRows/Row1/Accept");
    TapYes();
    ConfirmMessage("It's been accepted.");
    Tap("GuildMainPanel/Tab0");
    WaitFor("one more", [] { return OwnGuild()->guild.members.Count() == 6; });
    ExpectMembers({master, applicant});
    Tap("GuildMainPanel/CloseButton");
    WaitForPlayersAt("let in", 2);
}

inline void InviteThirdPlayer() {
    WaitFor("the third one", [&] { return bool(Somebody(invited)); });
    if (Node::FindActive("hudContainer")) Tap("showHUDToggle");
    WalkTo(invited);
    Somebody(invited)->name = invited;  // so that the tap finds him among the others
    Tap("/" + std::string(invited) + "/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    SavePicture("invites");
    Tap("LobbyPlayerPanel/guildButton");
}

inline void AcceptInvitation() {
    WaitToSee("GuildInvitation");
    SavePicture("invitation");
    Tap("GuildInvitation/Accept");
    WaitToSee("GuildListPanel/Row0/Accept");
    SavePicture("invitations");
    Tap("GuildListPanel/Row0/Accept");
    TapYes();
    ExpectMembers({master, applicant, invited});
    SavePicture("member");
}

inline void JoinGuild() {
    WaitForPlayersAt("guildhome", 3);
    if (own.number == 0) {
        LetInApplicant();
        InviteThirdPlayer();
    }
    if (own.number == 1) ApplyToGuild();
    if (own.number == 2) AcceptInvitation();
    WaitForPlayersAt("all in", 3);
}

// The new master expels Bramble in the older panel. Bramble has it open, too.
inline void ExpelMember(bool leads) {
    Tap("GuildMainPanel/CloseButton");
    UIScreenManager::Instance()->Show("GuildPanel");
    WaitToSee("GuildPanel/Row0/First");
    WaitForPlayersAt("older panel", 2);
    if (!leads) return WaitFor("the end of it", [] { return GuildNames.empty(); });
    Tap("GuildPanel/Mode3");
    auto rows = UIScreenManager::Instance()->Open<ListScreen>("GuildPanel")->rows;
    std::string row;
    for (int i = 0; i < rows->Count(); i++) {
        row = "GuildPanel/Row" + std::to_string(i);
        rows->Reveal(i);
        Loop::Run(10);
        if (Node::FindActive(row + "/Title")->Get<Text>()->text == invited) break;
    }
    Tap(row + "/First");
    TapYes();
    ConfirmMessage("{0} has been expelled.", invited);
    SavePicture("alone");
}

inline int GuildPoints() { return OwnGuild() ? OwnGuild()->guild.points : 0; }
inline int GuildDiamonds() { return OwnGuild() ? OwnGuild()->guild.diamonds : 0; }

inline void AttendGuild() {
    int points = GuildPoints();
    std::int64_t gold = PlayerGold();
    TapWhileServersHang("guildAttendenceButton");
    WaitToSee("ObtainPanel");
    SavePicture("attended");
    Tap("ObtainPanel/Confirm");
    WaitFor("the points", [&] { return GuildPoints() != points; });
    Say(Format("{0} points, {1} gold", GuildPoints() - points, PlayerGold() - gold));
}

inline void DonateDiamonds() {
    int diamonds = PlayerGem(), funds = GuildDiamonds();
    Tap("guildDonateButton");
    Tap("Key5");
    Tap("Give");
    WaitToSee("YesButton");
    TapWhileServersHang("YesButton");
    ConfirmMessage("sponsored it.");
    WaitFor("the diamonds", [&] { return GuildDiamonds() != funds; });
    Say(Format("{0} diamonds given, {1} got", diamonds - PlayerGem(), GuildDiamonds() - funds));
}

inline void BuyHealthForGuild() {
    int funds = GuildDiamonds();
    double health = MaxHp;
    Tap("guildBuffShopButton");
    WaitToSee("GuildPopupPanel/Row4/Buy");
    SavePicture("buffs");
    Tap("GuildPopupPanel/Row4/Buy");
    WaitToSee("WithDiamonds");
    TapWhileServersHang("WithDiamonds");
    WaitFor("its end", [] { return !Node::FindActive("GuildBuffLevelupPopupPanel"); });
    Loop::Run(60);
    Say(Format("{0} diamonds for health {1} instead of {2}", funds - GuildDiamonds(), MaxHp, health));
    Tap("GuildPopupPanel/CloseButton");
}

inline void HandOverGuild() {
    Tap("guildSettingButton");
    WaitToSee("GuildSettingPanel/Row1");
    auto& members = OwnGuild()->guild.members;
    int heir = int(std::ranges::find(members, applicant, &GuildMemberData::name) - members.begin());
    UIScreenManager::Instance()->Open<ListScreen>("GuildSettingPanel")->rows->Reveal(heir);
    Loop::Run(30);
    Tap("GuildSettingPanel/Row" + std::to_string(heir));
    WaitToSee("mandateTabButton");
    SavePicture("heir");
    Tap("mandateTabButton");
    TapYes();
    ConfirmMessage("You have been delegated.");
    WaitFor("the way back", [] { return !Node::FindActive("GuildSettingPanel") && Node::FindActive("Tab0"); });
    Loop::Run(60);
    SavePicture("member");
    Say(Format("may set it up: {0}", bool(Node::FindActive("guildSettingButton"))));
}

inline void LeaveGuild() {
    Tap("guildQuitButton");
    TapYes();
    ConfirmMessage("You have left the guild.");
    Say(Format("health {0}, guild \"{1}\"", MaxHp, GuildNames));
    OpenGuild();
    WaitToSee("GuildListPanel/Row0/Join");
    Tap("GuildListPanel/Row0/Join");
    TapYes();
    ConfirmMessage("It hasn't been 7 days since I left.");
}

inline void LeadGuild() {
    WaitForPlayersAt("guildagain", 3);
    OpenGuild();
    ExpectMembers({master, applicant, invited});
    SavePicture("again");
    if (own.number == 0) {
        AttendGuild();
        DonateDiamonds();
        BuyHealthForGuild();
        HandOverGuild();
        LeaveGuild();
    }
    WaitForPlayersAt("handed over", 3);
    if (own.number == 0) return;
    Tap("GuildMainPanel/Tab1");
    Loop::Run(60);
    SavePicture("news");
    Tap("GuildMainPanel/Tab0");
    Loop::Run(60);
    ExpectMembers({applicant, invited});
    SavePicture("left");
    Say(Format("{0} members, may set it up: {1}", OwnGuild()->guild.members.Count(),
               bool(Node::FindActive("guildSettingButton"))));
    ExpelMember(own.number == 1);
}
