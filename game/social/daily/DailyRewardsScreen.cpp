#include "game/social/daily/DailyRewardsScreen.h"

#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/tables/Items.h"
#include "game/core/tables/Shop.h"
#include "game/flow/hub/Greetings.h"
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"

FIELDS(DailyRewardsScreen, BenchScreen, list, dailyRewardsSlot)

static const bool boardResetRegistered =
    ResetOnCharacterChange(DailyRewardsScreen::attendCheckNum, DailyRewardsScreen::onBackAction);

static Reward GiftOf(const DictionaryAttendanceComp& day) {
    auto* item = day.Equipment_ID ? GameDictionary::FindEquipment(day.Equipment_ID) : nullptr;
    return Reward::Of(Reward::AttendanceNumbers, day.Reward_Type, item ? item->Equipment_Name : "", day.Quantity,
                      day.StarGrade_ID);
}

void DailyRewardsScreen::Show() {
    BenchScreen::Show();
    auto& gifts = GameDictionary::attendanceCompInfoList;
    for (int day = 0; day < std::min(days, gifts.Count()); day++) {
        Ref<Node> slot = dailyRewardsSlot->Copy(list);
        Reward gift = GiftOf(gifts[day]);
        gift.Show(*slot->GetInChildren<ItemSlot>(true));
        slot->Find("Name")->Get<Text>()->text = gift.Words();
        slot->Find("Day")->Get<Text>()->text = std::to_string(day + 1);
        slot->SetActive(true);
        slots.Add(slot);
    }
    if (attendCheckNum < 0) StartTask(GetTotalAttendance());
}

Task DailyRewardsScreen::GetTotalAttendance() {
    co_await Ask({.script = "Login/renew_GetTotalAttendance",
                  .root = "GetTotalAttendance",
                  .take = [](const JSONNode& answer) { attendCheckNum = answer["TotalAttendance"].AsInt() % days; }});
}

void DailyRewardsScreen::Redraw() {
    if (attendCheckNum < 0) return;
    for (int i = 0; i < slots.Count(); i++) {
        auto mark = slots[i]->Find("Mark");
        bool isAttended = attendCheckNum == 0 || i < attendCheckNum;  // 0: the round is full, so all days are stamped
        mark->SetActive(isAttended);
        if (i + 1 != attendCheckNum) continue;
        slots[i]->Get<Image>()->sprite = Sprites::Find("renewuiresource", "button_Selected");  // today's gift
        if (!GameInformation::isReceivedToday) continue;
        GameInformation::isReceivedToday = false;
        auto player = mark->GetOrAdd<ClipPlayer>();
        if (!player->HasClip("StampFalls")) player->AddClip("StampFalls", Clips::Find("StampFalls"));
        player->Play("StampFalls");
        SoundManager::PlaySFX("AttendanceReward");
    }
}

bool DailyRewardsScreen::RunNextBackAction() {
    if (onBackAction.empty()) return false;
    auto next = onBackAction.front();
    onBackAction.erase(onBackAction.begin());
    Guard("the day's stamp", next);
    return true;
}
void DailyRewardsScreen::OnBack() {
    SoundManager::PlayButtonTapSFX();
    // The panel opens by itself only once a day, whether the stamp was seen or not.
    GameInformation::isReceivedToday = false;
    auto& giftWaits = PlayerSaveData::playerSaveData.giftWaits;
    if (!giftWaits.empty()) {
        giftWaits.clear();
        PlayerSaveData::Save();
    }
    BenchScreen::OnBack();
    if (!Greetings::isRunning && !RunNextBackAction()) Greetings::ShowSpecialEventScreen();
}
