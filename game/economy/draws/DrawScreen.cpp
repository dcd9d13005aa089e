#include "game/economy/draws/DrawScreen.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/rewards/ItemMallItemCard.h"
#include "game/ui/UIScreenManager.h"

FIELDS(LotterySlotCard, Component, strip, pattern, scrollItemFrame, effect, itemBackgroundImage, result, nameText,
       slotHeight)
FIELDS(DrawScreen, ActiveScreen, light, cards, card, reels, reel, midAngel, waitingButton, okButton, okButtonText)
CALLS(DrawScreen, OnClickOkButton)

constexpr const char* panel = "DrawPanel";

static Task ShowResultsUntilClosed(List<Reward> results) {
    auto screen = UIScreenManager::Instance()->Show(panel).As<DrawScreen>();
    if (!screen) co_return;
    screen->StartTask(screen->Play(std::move(results)));
    co_await Until([screen] { return !screen; });
}
TaskHandle ShowDrawResults(List<Reward> results) {
    return CoroutineHandler::Instance()->RunCoroutine(ShowResultsUntilClosed(std::move(results)));
}

// --- Followers, the most common ones first; the last two of each set are rare

static const List<List<std::string>> followerSets{
    // other servers than the local ones know the first one
    {"Follower_dog", "Follower_flying dog", "Follower_penguin", "Follower_pink sheep", "Follower_panda",
     "Follower_white tiger"},
    {"Tin Snail", "Candle Moth", "Kite Fish", "Cloud Bear", "Moon Fox", "Star Dragon"}};
constexpr int commonFollowerCount = 4;

static List<std::string> FindFollowerSet(const List<Reward>& results) {  // none if something else was drawn
    for (auto& set : followerSets)
        if (std::ranges::all_of(results, [&](auto& reward) { return set.Contains(reward.name); })) return set;
    return {};
}

// The followers on the reels. Even if nothing rare was drawn, one time in ten a rare one is among them.
static List<std::string> Strip(const List<Reward>& results) {
    constexpr int oneIn = 10;
    const List<std::string> followers = FindFollowerSet(results);
    auto isRare = [&](const Reward& reward) { return followers.IndexOf(reward.name) >= commonFollowerCount; };
    if (std::ranges::any_of(results, isRare)) return followers;
    List<std::string> names(followers.begin(), followers.begin() + commonFollowerCount);
    if (Random(1, oneIn) == 1) names.Add(followers[commonFollowerCount + Random(0, 1)]);
    return names;
}

// --- A reel

void LotterySlotCard::ScrollTo(float picture, int count) {
    strip->SetAnchoredPosition({0, -std::fmod(picture, float(count)) * slotHeight});
}

void LotterySlotCard::AddPictures(const List<std::string>& names, const Reward& drawn) {
    int count = names.Count();
    for (int i = -1; i <= count + 1; i++) {  // so that none is missing beside the last and the first picture
        Ref<Node> cell = pattern->Copy(strip);
        Reward{.kind = drawn.kind, .name = names[(i + count) % count]}.Show(*cell->Get<ItemSlot>());
        cell->SetAnchoredPosition({0, float(i) * slotHeight});
        cell->SetActive(true);
    }
}

constexpr float lastSpeed = 2;  // of a reel, in pictures a second

// The reel gets slower step by step. Returns how many pictures have passed by then.
TaskOf<float> LotterySlotCard::Brake(float start, int count) {
    constexpr float firstSpeed = 7, speedStep = .7f, secondsPerStep = .5f;
    float speed = firstSpeed, picture = start, sinceStep = 0;
    while (speed > lastSpeed) {
        picture += speed * Time::delta;
        sinceStep += Time::delta;
        if (sinceStep >= secondsPerStep) {
            sinceStep -= secondsPerStep;
            speed -= speedStep;
        }
        ScrollTo(picture, count);
        co_await NextFrame();
    }
    co_return picture;
}

Task LotterySlotCard::Spin(List<std::string> names, Reward drawn, float start) {
    AddPictures(names, drawn);
    const int count = names.Count();
    float picture = co_await Brake(start, count);
    // At the last speed it finishes its turn, and goes on to the drawn follower.
    const float turnEnd = std::ceil(picture / float(count)) * float(count);
    const float stop = turnEnd + float(std::max(0, names.IndexOf(drawn.name)));
    for (; picture < stop; picture += lastSpeed * Time::delta) {
        ScrollTo(picture, count);
        co_await NextFrame();
    }
    co_await ShowResult(drawn);
}

namespace {
struct ResultLook {  // the card, and the effect that plays over it at first
    const char *card, *burst;
    float seconds;
};
}  // namespace
static ResultLook LookFor(const Reward& drawn) {
    if (drawn.stars >= 6) return {.card = "card_Legendary", .burst = "Legendary", .seconds = 3.6f};
    if (drawn.stars >= 4) return {.card = "card_Unique", .burst = "Unique", .seconds = 3.6f};
    return {.card = "card_Rare", .burst = "Rare", .seconds = 3.4f};
}

Task LotterySlotCard::ShowResult(const Reward& drawn) {
    const ResultLook look = LookFor(drawn);
    strip->SetActive(false);
    scrollItemFrame->SetActive(false);
    itemBackgroundImage->sprite = Sprites::Find("iapassetbundle", look.card);
    effect->SetActive(true);
    auto player = effect->GetOrAdd<ClipPlayer>();
    player->AddClip(look.burst, Clips::Find(look.burst));
    player->Play(look.burst);
    co_await Seconds(look.seconds);
    effect->SetActive(false);
    drawn.Show(*result.Get());
    result->SetActive(true);
    nameText->text = drawn.Words();
}

// --- Dealing the cards

Task DrawScreen::Play(List<Reward> results) {
    constexpr float dealing = 1.5f;
    // Remembers what plays now, as it goes on after the draw.
    for (std::string_view name : {AudioNames::CaveSFX, AudioNames::JungleSFX, std::string_view("BGM")})
        if (auto playing = MemoryPool_Sound::Instance()->FindItem(name)) music = playing->clip;
    SoundManager::StopBGM();
    SoundManager::PlayBGM(AudioNames::BGM_FULL_GACHA);
    SoundManager::PlaySFX(AudioNames::ADVANCING_SFX);
    count = results.Count();
    if (!FindFollowerSet(results).empty()) {
        StartReels(results);
        co_return;
    }
    midAngel->SetAnimationName("Angel Cards");
    co_await Seconds(dealing);
    // otherwise they would be seen behind the cards
    midAngel->node->SetActive(false);
    light->SetActive(false);
    DealCards(results);
}

void DrawScreen::DealCards(const List<Reward>& results) {
    for (auto& result : results) {
        Ref<Node> copy = card->Copy(cards);
        auto newCard = copy->Get<ItemMallItemCard>();
        newCard->Show(result);
        constexpr bool playsSound = true;
        copy->Get<Button>()->onClick.Add([this, newCard] { Turn(newCard, playsSound); });
        copy->SetActive(true);
        all.Add(newCard);
    }
    Endinganimation();  // shows the button that turns all cards
}
void DrawScreen::Endinganimation() {  // called once all cards are dealt
    okButtonText->text = Localization::Localize(count > 1 ? "Open All" : "Open");
    okButton->node->SetActive(true);
}

void DrawScreen::StartReels(const List<Reward>& results) {
    List<std::string> names = Strip(results);
    bool angelComes = names.Count() > commonFollowerCount;  // only if a rare follower can be won
    midAngel->node->SetActive(angelComes);
    light->SetActive(angelComes);
    if (!angelComes) {  // nobody needs the room above the reels
        reels->SetAnchoredPosition({});
        reels->SetLocalScale({1, 1, 1});
    }
    waitingButton->SetActive(true);
    constexpr float apart = 1.3f;  // so that no two reels look the same
    float start = 0;
    for (auto& result : results) {
        Ref<Node> copy = reel->Copy(reels);
        copy->SetActive(true);
        StartTask(RunReel(copy->Get<LotterySlotCard>(), names, result, start));
        start += apart;
    }
}
Task DrawScreen::RunReel(Ref<LotterySlotCard> slotCard, List<std::string> names, Reward drawn, float start) {
    co_await slotCard->Spin(std::move(names), std::move(drawn), start);
    CountOpened();
}

// --- Turning the cards

void DrawScreen::Turn(Ref<ItemMallItemCard> itemCard, bool playsSound) {
    bool wasClosed = itemCard->Open(playsSound);
    if (wasClosed) CountOpened();
}
void DrawScreen::CountOpened() {
    opened++;
    if (opened == count) StartTask(ChangeToOkButton());
}

Task DrawScreen::ChangeToOkButton() {
    constexpr float toLook = 1.5f;
    okButton->node->SetActive(false);
    co_await Seconds(toLook);
    isDone = true;
    okButtonText->text = Localization::Localize("OK");
    waitingButton->SetActive(false);
    okButton->node->SetActive(true);
}

void DrawScreen::OnClickOkButton() {
    if (isDone) return ActiveScreen::OnBack();
    SoundManager::PlaySFX(AudioNames::CARD_TURNS);  // once for all cards
    constexpr bool playsSound = false;
    for (auto& card : all) Turn(card, playsSound);
}
void DrawScreen::OnBack() {
    if (isDone) ActiveScreen::OnBack();
}

void DrawScreen::OnDestroyed() {
    if (!Scenes::IsDestroyingScene()) {
        SoundManager::StopBGM();
        if (music) SoundManager::PlayBGM(music);
    }
    ActiveScreen::OnDestroyed();
}
