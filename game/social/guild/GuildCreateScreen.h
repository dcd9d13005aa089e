// The panel for founding a guild.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class GuildCreateScreen : public BenchScreen {
public:
    Ref<InputField> guildNameText, guildDescriptionText;
    Ref<Image> emblemImage, Found;
    Ref<Text> joinTypeText, Price;
    std::string emblemName = "guildEmblem_0";

    void OnEmblemSettingButtonClick();
    void OnJoinTypeButtonClick();
    void OnGuildCreateButtonClick();
    void Redraw() override;

private:
    Task ProcessCreateGuild();
    bool isOpenToAll = true;
};
