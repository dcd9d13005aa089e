#include "game/social/friends/older/FriendsSlot.h"

#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/Settings.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/net/WWWUtility.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using namespace GameInformation;
using Question = DynamicYesNoConfirmationScreen;

FIELDS(FriendsSlot, Component, playerNameText, playerLevelText, playerID)
CALLS(FriendsSlot, OnSendFriendRequestClick, OnAcceptClick, OnDeclineClick, OnRemoveClick, OnUnblockClick)

// Sends a request to an older script, which answers with a bare code. If that is "0", calls `done` and hides the row.
Task FriendsSlot::Post(std::string script, bool withAccount, std::function<void()> done) {
    static const std::map<std::string, const char*> refusals{{"2", "Invalid Code"},
                                                             {"3", "Database Query Problem"},
                                                             {"f20+", "max friends"},
                                                             {"p10+", "max request friends"},
                                                             {"aaf0", "You can only send 10 friend invites daily."}};
    const std::string& name = playerNameText->text;
    FormFields form{{"getname", FinalUsername},
                    {"getfriend", name},
                    {"codec", Md5Sum(FinalUsername + name + GameSettings::Get("request.passcode"))}};
    if (withAccount) {
        form.push_back({"idnum", std::to_string(UserIDRandNumber)});
        form.push_back({"chargen", std::to_string(CharacterPlayer)});
    }
    auto reply = std::make_shared<std::string>();
    {
        Connecting covers;
        co_await WWWUtility::Run(WWWUtility::Url(script), std::move(form),
                                 [reply](const std::string& text) { *reply = text; });
    }
    if (auto refusal = refusals.find(*reply); refusal != refusals.end()) DynamicErrorScreen::Say(refusal->second);
    if (*reply != "0") co_return;
    if (done) done();
    node->SetActive(false);
}

void FriendsSlot::OnSendFriendRequestClick() {
    SoundManager::PlayButtonTapSFX();
    StartTask(Post("Friends/AddFriends", true));
}
void FriendsSlot::OnAcceptClick() {
    StartTask(Post("Friends/AcceptFriends", false, [this] {
        auto level = Split(playerLevelText->text, ' ');
        JsonValue pair;
        pair["name"] = FinalUsername;
        pair["level"] = std::to_string(PlayerLevel);
        pair["friend"] = playerNameText->text;
        pair["friend_level"] = level.Count() > 1 ? level[1] : "";
        EventClient::Game().Emit("ADD_FRIEND", pair.Text());
    }));
}

Task FriendsSlot::Remove() {
    if (co_await ServerFunction::Friend().RemoveFriend(playerNameText->text)) node->SetActive(false);
}
Task FriendsSlot::Unblock() {
    if (co_await ServerFunction::Friend().UnBlock(playerNameText->text)) node->SetActive(false);
}
void FriendsSlot::OnDeclineClick() { StartTask(Remove()); }
void FriendsSlot::OnRemoveClick() {
    Question::Ask("Are you sure you want to delete " + playerNameText->text + " from your friends?",
                  [self = Ref(this)] {
                      if (self) self->StartTask(self->Remove());
                  });
}
void FriendsSlot::OnUnblockClick() {
    Question::Ask(Format(Localization::Localize("Are you sure you want to unblock?"), " " + playerNameText->text),
                  [self = Ref(this)] {
                      if (self) self->StartTask(self->Unblock());
                  });
}
