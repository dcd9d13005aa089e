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
        constexpr bool alsoHidden = true;
        gift.Show(*slot->GetInChildren<ItemSlot>(alsoHidden));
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

static void PlayStamp(Node& mark) {
    constexpr const char* motion = "StampFalls";
    auto player = mark.GetOrAdd<ClipPlayer>();
    if (!player->HasClip(motion)) player->AddClip(motion, Clips::Find(motion));
    player->Play(motion);
    SoundManager::PlaySFX("AttendanceReward");
}

void DailyRewardsScreen::Redraw() {
    const bool isLoaded = attendCheckNum >= 0;
    if (!isLoaded) return;
    const int today = attendCheckNum == 0 ? days : attendCheckNum;  // 0: the last day of a round
    for (int day = 1; day <= slots.Count(); day++) slots[day - 1]->Find("Mark")->SetActive(day <= today);
    if (today > slots.Count()) return;
    Ref<Node> slot = slots[today - 1];
    slot->Get<Image>()->sprite = Sprites::Find("renewuiresource", "button_Selected");
    const bool stampFalls = std::exchange(GameInformation::isReceivedToday, false);  // only once
    if (stampFalls) PlayStamp(*slot->Find("Mark"));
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
    auto& giftWaits = PlayerSaveData::playerSaveData.giftWaits;  // the day whose gift the player hasn't seen yet
    if (!giftWaits.empty()) {
        giftWaits.clear();
        PlayerSaveData::Save();
    }
    BenchScreen::OnBack();
    if (Greetings::isRunning) return;  // they open the next panel themselves
    const bool hasOpenedNext = RunNextBackAction();
    if (!hasOpenedNext) Greetings::ShowSpecialEventScreen();
}
