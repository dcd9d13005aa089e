// The panel for a guild's officers: its emblem, how players join, and the members' ranks.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/guild/GuildRecords.h"

class GuildSettingScreen : public ListScreen {
public:
    Ref<Text> joinTypeText, guildNameText;
    Ref<Image> guildEmblemImage;
    std::string emblemName;  // the emblem chosen here; "": the guild keeps its emblem

    void Show() override;
    void Redraw() override;
    void OnJoinTypeButtonClick();
    void OnEmblemSettingButtonClick();
    void OnCheckButtonClick();
    // `button` is the tapped one: 0 hands the guild over, 1 promotes, 2 demotes, 3 expels. `grade` is the member's
    // present rank.
    void ChangeMemberGrade(int button, int id, int gender, int grade);

private:
    Task Save();
    Task Change(int button, int id, int gender);
    std::optional<bool> isOpenToAll;  // chosen here; empty: the guild's setting stays
};

// Draws a member's row. If `isEditable`, officers can also change his rank after a tap on the row.
void DrawMember(ListRow& row, const GuildMemberData& member, bool isEditable);
