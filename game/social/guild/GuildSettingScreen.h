// Emblem, ways to join, and the members' grades.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/guild/GuildRecords.h"

class GuildSettingScreen : public ListScreen {
public:
    Ref<Text> joinTypeText, guildNameText;
    Ref<Image> guildEmblemImage;
    std::string emblemName;  // as chosen here; else it stays as others have it

    void Show() override;
    void Redraw() override;
    void OnJoinTypeButtonClick();
    void OnEmblemSettingButtonClick();
    void OnCheckButtonClick();
    // 0 hands the guild over, 1 promotes, 2 demotes, 3 expels
    void ChangeMemberGrade(int index, int id, int gender, int grade);

private:
    Task Save();
    Task Change(int index, int id, int gender);
    std::optional<bool> isOpenToAll;  // the same
};

void DrawMember(ListRow& row, const GuildMemberData& member, bool isEditable);  // set: officers find their buttons
