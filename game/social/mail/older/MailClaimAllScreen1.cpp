#include "game/items/rewards/Reward.h"

// A sample of the window for claiming all letters, with made-up rewards. The mailbox does not use it.
class MailClaimAllScreen1 : public ObtainScreen {
public:
    void OnFirstFrame() override;
};
FIELDS(MailClaimAllScreen1, ObtainScreen)

void MailClaimAllScreen1::OnFirstFrame() {
    Fill({Reward::Of(Reward::MailNumbers, 2, "GEM", 1200), Reward::Of(Reward::MailNumbers, 3, "Agni", 2, 5),
          Reward::Of(Reward::MailNumbers, 4, "Basic HP Potion", 20)},
         "");
}
