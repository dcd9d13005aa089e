#include "game/social/guild/older/GuildManageScreen.h"

#include "engine/ui/Layout.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/Hud.h"

FIELDS(GuildManageScreen, ActiveScreen, info_members_slot_root, guild_members_num)
CALLS(GuildManageScreen, InitGuildMemberSlots, SetActiveMemberSlots, OnBack)

void GuildManageScreen::Show() {
    ActiveScreen::Show();
    InitGuildMemberSlots();
}

void GuildManageScreen::InitGuildMemberSlots() {
    constexpr int space = 400, margin = 100;
    Node& root = *info_members_slot_root;
    int count = std::max(1, guild_members_num);
    float height = float(space / count + margin) + root.Get<Grid>()->cell.y * float(count);
    root.SetSize({root.Size().x, height});
    // The grid begins at the top.
    root.SetAnchoredPosition({root.AnchoredPosition().x, -height * (1 - root.Rect().pivot.y)});
    while (root.ChildCount() < count) root.Child(1)->Copy(info_members_slot_root);
    info_members_slots.clear();
    for (int i = 0; i < root.ChildCount(); i++) info_members_slots.Add(root.Child(i));
    SetActiveMemberSlots();
}
void GuildManageScreen::SetActiveMemberSlots() {
    for (int i = 0; i < info_members_slots.Count(); i++) info_members_slots[i]->SetActive(i < guild_members_num);
}

void GuildManageScreen::OnBack() {
    SoundManager::PlaySFX("ButtonTap");
    Hud::showButtons(true);
    ActiveScreen::OnBack();
}
