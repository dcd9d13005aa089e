// Who else fights the single boss, and how much life each has left.
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerController.h"
#include "game/core/state/Account.h"
#include "game/modes/singleboss/SingleBoss.h"

class TeamBars : public Component {  // its children are the rows
public:
    void OnFrame() override;
};
FIELDS(TeamBars, Component)

static float HealthShareOf(const std::string& name) {  // 0 to 1; 0 if the player has left
    for (auto* other : PlayerController::All()) {
        auto& view = other->parentPhotonView;
        auto* player = view && view->client ? view->client->FindPlayer(view->owner) : nullptr;
        if (!player || player->isLocal || player->name != name) continue;
        double maxHp = std::max(GetPropAs<double>(player->props, "MaxHP"), 1.);
        return float(Clamp(other->playerHp / maxHp, 0., 1.));
    }
    return 0;
}

void TeamBars::OnFrame() {
    int row = 0;
    for (auto& name : SingleBoss::Members()) {
        if (name.empty() || name == GameInformation::FinalUsername || row >= node->ChildCount()) continue;
        Ref<Node> bar = node->Child(row);
        row++;
        bar->SetActive(true);
        bar->Find("Name")->Get<Text>()->text = name;
        bar->Find("Back/Life")->Get<Image>()->SetFillAmount(HealthShareOf(name));
    }
}
