#include "game/modes/mine/ProductionBase.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/AudioNames.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/mine/Gathering.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ProductionBase, Component, panel, gauge, m_ItemImage)
FIELDS(MiningProduction, ProductionBase)

namespace {
struct Find {
    int id;
    const char* name;
    bool isRare = false;  // a chat message tells the other players
};
constexpr Find finds[] = {{1, "Key", true}, {100, "KeyPackage", true}, {357, "Iron Ore"},
                          {358, "Mithril"}, {359, "orihalcon"},        {360, "Meteorite", true},
                          {361, "Borage"},  {362, "Thyme", true},      {714, "Event Coin2"}};
constexpr const char* nothing = "null";
constexpr int materials = 16;  // number of the bag that holds what was found

ProductionManager& Place() { return *ProductionManager::Get(); }
bool HasMana() { return CurMp >= Place().MpConsumption; }

// Returns the picture that another player's game has named, or an empty one if that is neither a find nor a tool.
Sprite PictureOf(const std::string& name) {
    if (name == "KeyDropImage") return Sprites::Find("mine", name);
    if (name.starts_with("pickax_") || name.starts_with("sickle_")) {
        constexpr std::size_t withOneDigit = 8;
        return name.size() == withOneDigit ? Sprites::Find("itemitembundle", name) : Sprite();
    }
    if (name == "Orihalcon") return PictureOf("orihalcon");  // as other players' games may spell it
    for (auto& find : finds)
        if (name == find.name || name == std::string(find.name) + "(Clone)")  // others may send the name of a copy
            return Sprites::Find("materialbundle", find.name);
    return {};
}
}  // namespace

void ProductionBase::OnFirstFrame() {
    broadcast = node->GetInParents<Gathering>();
    panel->SetActive(false);
    if (broadcast->Mine()) Place().production = this;
}

// --- Begin and end

void ProductionBase::OnNoButtonClick() {
    if (!broadcast->Mine()) return;
    if (IsRunning()) {
        work.Stop();
        End();
        return;
    }
    if (!HasMana()) return MpNotEnough();
    Begin();
}

void ProductionBase::Begin() {
    Place().mining = true;  // without mana, the work goes on after the next potion
    isMining = true;        // the character swings its tool
    PlayerControllerLobby::g_bStopProceeding = false;
    if (auto stick = UGUIjoystick::Get()) stick->m_bDisble = true;
    broadcast->m_bPhotonView = true;  // the other players see the panel, too
    panel->SetActive(true);
    lastFind.Stop();  // it would fade the tool
    work = StartTask(Proceeding());
}

void ProductionBase::End() {
    PlayerControllerLobby::g_bStopProceeding = true;  // also ends the stroke that has begun
    isMining = false;
    if (auto stick = UGUIjoystick::Get()) stick->m_bDisble = false;  // the player can walk again
    OnAnimationStop();
    broadcast->m_bPhotonView = broadcast->isPlaying = false;
    broadcast->fAmount = 0;
    panel->SetActive(false);
    if (Levelup) Place().StartTask(Place().SettingSword());  // a new tool, which has not been shown yet
    Levelup = false;
}

void ProductionBase::MpNotEnough() {
    End();
    Place().ShowNoManaNotice();
}

void ProductionBase::OnPause(bool paused) {
    if (paused && IsRunning()) {
        work.Stop();
        End();
    }
}

// --- The work

Task ProductionBase::Proceeding() {
    while (true) {
        ShowItem(ProductionManager::MiningSpriteName());
        TaskHandle request = StartTask(renew_RandomMining());
        OnAnimationPlay();
        broadcast->isPlaying = true;
        co_await FillGauge(request);
        Reward();
        co_await FadeItem();
        if (!HasMana()) co_return MpNotEnough();
    }
}

// Goes on until the time is over and the server has answered the request.
Task ProductionBase::FillGauge(TaskHandle request) {
    constexpr float restsFrom = .9f;  // share of the time after which the tool no longer swings
    const float seconds = ProductionManager::ProductionTime();
    for (float time = 0; time < seconds || request.Running(); time += Time::delta) {
        gauge->SetFillAmount(time / seconds);
        broadcast->fAmount = std::min(gauge->FillAmount(), .99f);  // `Reward` sets it to 1
        if (broadcast->isPlaying && time >= restsFrom * seconds) {
            OnAnimationStop();
            broadcast->isPlaying = false;
        }
        co_await NextFrame();
    }
}

// Shows the find, or the tool if there is none, and lets it fade in the second half of the time.
Task ProductionBase::FadeItem() {
    const float seconds = ProductionManager::DelayTime();
    for (float time = 0; time < seconds; time += Time::delta) {
        const float halvesPassed = 2 * time / seconds;
        if (m_ItemImage->sprite) m_ItemImage->color.a = std::min(1.f, 2 - halvesPassed);
        co_await NextFrame();
    }
}

// Whoever stops the work also sees what it has put into his bag.
Task ProductionBase::ShowLastFind() {
    panel->SetActive(true);
    Reward();
    co_await FadeItem();
    panel->SetActive(false);
}

// What also counts if the answer comes after the player has left the mine.
static void UpdateManaAndBag(const JSONNode& answer) {
    ProductionManager::SetMp(answer);
    if (answer["Data"].AsInt()) InventoryDataHandler::Instance().MarkBagsStale(materials);
}

Task ProductionBase::renew_RandomMining() {
    constexpr int noMana = -156;
    bool jungle = ProductionManager::Jungle();
    Answer answer = co_await Ask(
        {.script = jungle ? "ItemData/renew_GetGatheringResourceData" : "ItemData/renew_GetMiningResourceData",
         .root = jungle ? "GetGatheringResource" : "GetMiningResource",
         .quiet = true,
         .failedAttemptCodes = {noMana},
         .take = UpdateManaAndBag});
    if (answer) co_return UseFind(answer.data);
    const bool canGoOnSoon = HasMana() || Place().MpPotions() > 0;  // the answer has brought the right amount of mana
    const bool triesAgain = answer.code == noMana && canGoOnSoon;
    if (triesAgain) co_return;  // `Proceeding` does so after a pause
    Place().mining = false;     // it doesn't begin again by itself
    work.Stop();
    End();
}

// The tool gets better with the number of finds.
void ProductionBase::UpdateTool(int findsSoFar) {
    constexpr int toolSkill = 107, findsForNextLevel[] = {0, 300, 500, 1000, 2000};  // by the tool's level
    auto skill = SkillsDataHandler::Instance().Find(toolSkill);
    if (!skill) return;
    const int level = std::max(1, skill->skillLevel);
    const bool canImprove = level < int(std::size(findsForNextLevel));
    if (canImprove && findsSoFar == findsForNextLevel[level]) {
        skill->skillLevel = level + 1;
        Levelup = true;
    }
    skill->nowProductionSkillCount = findsSoFar;
}

void ProductionBase::UseFind(const JSONNode& answer) {
    item_id = answer["Data"].AsInt();  // 0: nothing was found
    UpdateTool(answer["Mine_Cnt"].AsInt());
    Place().AutoDrinkMana();
    if (!item_id) return;
    constexpr bool openLoading = false;  // the player goes on looking at his bag
    if (UIScreenManager::Instance()->IsVisible("InventorySystemPanel"))
        CoroutineHandler::Instance()->RunCoroutine(
            InventoryDataHandler::Instance().LoadInventoryData(materials, openLoading));
}

void ProductionBase::Reward() {
    ShowFullGauge();
    if (Levelup) CelebrateBetterTool();
    const int found = std::exchange(item_id, 0);
    const auto find = std::ranges::find(finds, found, &Find::id);
    const bool hasFoundNothing = find == std::end(finds);
    if (hasFoundNothing) return;
    MemoryPool_Sound::Instance()->NewItem(AudioNames::ORE_IS_FOUND);
    if (find->isRare) CompensationNotification(find->name);  // a message to the other players
    ShowFind(find->name);
}

void ProductionBase::ShowFullGauge() {
    gauge->SetFillAmount(1);
    broadcast->fAmount = 1;  // for the other players' games
}

void ProductionBase::CelebrateBetterTool() {
    Levelup = false;
    Place().StartTask(Place().SettingSword());  // puts the new tool into the character's hand
    RoomClient::Game().Call(myPhotonView, "MineLevelUpAnimation", RoomTarget::All, {myPhotonView->id});
}

void ProductionBase::ShowFind(const std::string& name) {
    const bool isKey = name == "Key", isBundleOfKeys = name == "KeyPackage";
    if (isBundleOfKeys)
        ShowBundleOfKeys();
    else if (isKey)
        ShowItem("KeyDropImage");
    else
        ShowItem(name);
    const bool hasMoreKeys = isKey || isBundleOfKeys;
    if (hasMoreKeys) LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHUDLabels);  // their number is shown there
}

void ProductionBase::ShowBundleOfKeys() {
    MemoryPool_Sound::Instance()->NewItem(AudioNames::KEY_IS_FOUND);
    // Keys fly up over the character, here and in the other players' games.
    broadcast->GainKeyPackage(myPhotonView->id);
    RoomClient::Game().Call(myPhotonView, "GainKeyPackage", RoomTarget::Others, {myPhotonView->id});
}

void ProductionBase::ShowItem(const std::string& name) {
    broadcast->item = name.empty() ? nothing : name;
    m_ItemImage->sprite = PictureOf(name);
    m_ItemImage->color = m_ItemImage->sprite ? White : Clear;
    m_ItemImage->node->SetAnchoredPosition({});
}

// --- Each frame

void ProductionBase::OnLateFrame() {
    if (!broadcast->Mine()) return ShowOtherPlayersWork();
    if (item_id && !IsRunning()) lastFind = StartTask(ShowLastFind());
    const bool isWaitingForMana = Place().mining && !IsRunning() && !lastFind.Running();
    if (!isWaitingForMana) return;
    if (HasMana()) return Begin();
    Place().WaitForMana();
}

void ProductionBase::ShowOtherPlayersWork() {
    constexpr float speed = 10;
    panel->SetActive(broadcast->m_bPhotonView);
    if (!broadcast->m_bPhotonView) return;
    const float now = gauge->FillAmount(), goal = Clamp01(broadcast->fAmount);
    const bool isFilling = now <= goal && goal < 1;  // otherwise it jumps: the work has ended or begins anew
    gauge->SetFillAmount(isFilling ? Lerp(now, goal, speed * Time::delta) : goal);
    m_ItemImage->sprite = PictureOf(broadcast->item);
    m_ItemImage->color = m_ItemImage->sprite ? White : Clear;
    if (broadcast->isPlaying)
        OnAnimationPlay();
    else
        OnAnimationStop();
}

// --- How the panel shows the work

void MiningProduction::OnAnimationPlay() {
    auto swing = m_ItemImage->node->Get<ClipPlayer>();
    if (!swing->IsPlaying()) swing->Play("Swing");
}
void MiningProduction::OnAnimationStop() {
    m_ItemImage->node->Get<ClipPlayer>()->Stop();
    m_ItemImage->node->SetLocalRotation({});
}

Task MiningProduction::NewRotate() {
    constexpr float most = 45, speed = 10, near = 1;  // `most` and `near` in degrees
    float angle = 0, to = most;
    while (IsRunning()) {
        angle = Lerp(angle, to, Clamp01(speed * Time::delta));
        m_ItemImage->node->SetLocalRotation({0, 0, angle});
        co_await NextFrame();
        if (std::abs(angle - to) < near) to = most - to;
    }
    m_ItemImage->node->SetLocalRotation({});
}

void MiningProduction::CompensationNotification(const std::string& item) {
    auto words = [](const char* key) { return Localization::Localize(key); };
    auto in = [](const char* color, const std::string& text) { return Format("<color={0}>{1}</color>", color, text); };
    std::string head = "<color=red>{0}</color> " + words("has acquired {1}."), what;
    if (item.starts_with("Key"))
        what = in("red", Format("{0} x{1}", words("Key"), item == "Key" ? 1 : 200));
    else {
        head = in("yellow", head);
        what = in("red", words(item.c_str()));
    }
    JsonValue line;
    line["tochat"] = "";
    line["ch"] = currentChannel;
    line["name"] = ProductionManager::Jungle() ? "JungleSystem" : "MineSystem";
    line["msg"] = Format(head, EscapeTags(FinalUsername), what);
    EventClient::Game().Emit("SENDMSG", line.Text());
}
