// A grid with a slot for each member.
#pragma once
#include "game/ui/ActiveScreen.h"

class GuildManageScreen : public ActiveScreen {
public:
    Ref<Node> info_members_slot_root;  // its second child is copied for each member
    List<Ref<Node>> info_members_slots;
    int guild_members_num = 100;

    void InitGuildMemberSlots();
    void SetActiveMemberSlots();
    void Show() override;
    void OnBack() override;
};
