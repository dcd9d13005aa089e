// All guilds, and those that have invited the player.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/guild/GuildRecords.h"
#include "game/social/guild/renewGuild.h"

class GuildListScreen : public ListScreen {
public:
    enum Tab { All, Invitations };
    Ref<InputField> searchText;
    Ref<Button> createButton;
    List<Ref<Button>> sortButtons;  // by level, by how players join, by date; a second tap reverses it

    static void Search(std::string name);
    void OnSortButtonClick(int index);
    void OnSearchButtonClick();
    void OnCreateGuildButtonClick();
    void OnGuildInfoButtonClick();
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    void Draw(ListRow& row, const GuildData& guild);
    void DrawJoinButton(ListRow& row, const GuildData& guild);
    void DrawAnswerButton(ListRow& row, const GuildData& guild, const char* button, bool accepts);
    Task Join(GuildData guild);
    void ShowOwnGuild();  // opens the guild that the player has just joined
    Task AnswerInvitation(int guildId, bool accepts);
    Renew_Guild_Instance::Sorting sorting;
    std::string searchKeyward;
    List<GuildData> guilds, invitations;
};
