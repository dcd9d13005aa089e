#include "game/items/older/OlderNotices.h"

#include "engine/core/Time.h"

FIELDS(UiGenerator, Component, craftButtonOn, craftNoticeWindow)
FIELDS(BlakSmith_Notice3, Component, notice3)

void UiGenerator::OnFrame() {
    if (craftNoticeWindow && !(craftButtonOn && craftButtonOn->Active())) craftNoticeWindow->SetActive(false);
}

void BlakSmith_Notice3::OnFrame() {
    fadetimer = std::max(0.f, fadetimer - Time::delta);
    if (notice3 && fadetimer == 0) notice3->SetActive(false);
}
