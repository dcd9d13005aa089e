// Shows the reward for attendance, with a heap of gold that grows with the members who attended yesterday.
#include "engine/ui/Graphics.h"
#include "game/items/rewards/Reward.h"
#include "game/social/guild/older/GuildScreen.h"
#include "game/ui/UIScreenManager.h"

class GuildRewardScreen : public ObtainScreen {
public:
    void OnFirstFrame() override {
        int there = GuildScreenController::guild.attendeesYesterday;
        if (there < 1 || !UIScreenManager::Instance()->IsVisible("GuildPanel")) return;
        const char* heap = there >= 28 ? "gold1" : there >= 20 ? "gold2" : there >= 11 ? "gold3" : "gold04";
        for (auto& cell : list->GetAllInChildren<ItemSlot>())
            if (cell->itemImage->sprite.Name() == "Gold") cell->SetItemImage(Sprites::Find("currencybundle", heap));
    }
};
FIELDS(GuildRewardScreen, ObtainScreen)
