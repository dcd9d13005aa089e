#include "game/social/guild/GuildCreateScreen.h"

#include "engine/text/PlayerText.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/GuildPopupScreen.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GuildCreateScreen, BenchScreen, guildNameText, guildDescriptionText, emblemImage, Found, joinTypeText, Price)
CALLS(GuildCreateScreen, OnEmblemSettingButtonClick, OnJoinTypeButtonClick, OnGuildCreateButtonClick)

void GuildCreateScreen::Redraw() {
    emblemImage->sprite = GuildData::Emblem(emblemName);
    joinTypeText->text = Localization::Localize(isOpenToAll ? "Free Join" : "Restrict Join");
    constexpr std::int64_t price = 5000;
    bool isAffordable = GameInformation::PlayerGold() >= price;
    Found->sprite = Sprites::Find("renewuiresource", isAffordable ? "button_orange" : "button_grey");
    Price->color = isAffordable ? White : CustomColor::red;
}
void GuildCreateScreen::OnEmblemSettingButtonClick() { GuildPopupScreen::Open(GuildPopupScreen::Emblems); }
void GuildCreateScreen::OnJoinTypeButtonClick() {
    SoundManager::PlayButtonTapSFX();
    isOpenToAll = !isOpenToAll;
    needsRedraw = true;
}

void GuildCreateScreen::OnGuildCreateButtonClick() {
    SoundManager::PlayButtonTapSFX();
    DynamicYesNoConfirmationScreen::Ask("Would you like to create a guild?", [self = Ref(this)] {
        if (self) self->StartTask(self->Work(self->ProcessCreateGuild()));
    });
}
Task GuildCreateScreen::ProcessCreateGuild() {
    std::string name = ToCleanSingleLine(guildNameText->text);
    if (name.empty()) co_return void(DynamicErrorScreen::Say("Please enter a guild name."));
    if (!co_await ServerFunction::Renew_Guild().CreateGuild(name, guildDescriptionText->text, emblemName, isOpenToAll))
        co_return;
    GuildMainScreen::LoadGuildData(Renew_Guild_Instance::ownGuildId);
    DynamicErrorScreen::Say("Guild created successfully.");
    for (auto panel : {std::string("GuildListPanel"), ScreenName()}) UIScreenManager::Instance()->ForceHide(panel);
}
