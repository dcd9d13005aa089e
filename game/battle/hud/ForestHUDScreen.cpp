#include "game/battle/hud/ForestHUDScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/guide/Guide.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ForestHUDScreen, ActiveScreen, playerName, playerLevel, channelText, hpNumerator, hpDenominator, mpNumerator,
       mpDenominator, goldValue, gemValue, staminaValue, expPercentage, hpSlider, mpSlider, expBar, movementHUDToggle,
       movementCloseHUDToggle, movementContainer, goldGetAnimation, partyPopUp, lineSign)
CALLS(ForestHUDScreen, OnPauseClick, OnMoveMentToggleClick, OnMoveMentCloseToggleClick)

void ForestHUDScreen::Show() {
    ActiveScreen::Show();
    InitializePlayerData();
    // hidden while "teamInfo" is open, because that lists the party's members, too
    if (partyPopUp) partyPopUp->SetActive(!PartyID.empty() && !Node::FindActive("teamInfo"));
    if (channelText) channelText->text = ChannelName(HubRoomName());
    if (staminaValue && !Mode::Now().stamina) staminaValue->node->Parent()->SetActive(false);
    if (SceneName == "ArenaField")
        for (const char* part : {"Money", "ExpBack"})
            if (Ref<Node> found = node->Find(part)) found->SetActive(false);
}

// Whether a companion's picture fills the middle of the screen.
static bool IsCutInShown() {
    auto stage = GeneratorParent::forestGenerator;
    Ref<Node> scenes = stage ? stage->petCutSceneCanvas : Ref<Node>();
    return scenes && scenes->ChildCount() > 0 && scenes->Child(0)->Child(0)->IsActiveIgnoringParents();
}

// Returns what the player reads about an interrupted line, or "".
static std::string LineSign() {
    // Who is alone in a fight goes on without the server, unless friends may have come whom he can't see yet.
    const bool awaitsFriends = Here::IsPartyFight() && !partyMembers.empty();
    const bool isHeldUp = !Here::IsRoomMaster() || awaitsFriends;
    if (isHeldUp && RoomClient::Game().IsSilent()) return Localization::Localize("Connecting...");
    // in other fights the list of the party's members shows who is away
    const bool isWithoutList = forestType == ForestType::TEMPLE || forestType == ForestType::BOSSRAID;
    const bool isFriendAway = isWithoutList && ForestHUDScreen::isFriendInterrupted();
    return isFriendAway ? Localization::Localize("A player has disconnected") : "";
}

void ForestHUDScreen::ShowLineSign() {
    if (!lineSign || SceneName == "ArenaField") return;  // the arena has its own sign
    constexpr float usual = -212, belowMessage = -274;
    lineSign->text = LineSign();
    lineSign->node->SetActive(!lineSign->text.empty());
    lineSign->node->SetAnchoredPosition({0, TopNotificationManager::IsVisible() ? belowMessage : usual});
}

// Hides this display while the results are open, because it would cover parts of them. A cut-in dims it like all else.
void ForestHUDScreen::OnLateFrame() {
    auto screens = UIScreenManager::Instance();
    ShowLineSign();
    auto group = node->Get<CanvasGroup>();
    if (!group) return;
    const bool areResultsOpen = screens->IsVisible("StageClearPanel") || screens->IsVisible("BossRaidRankingPanel");
    constexpr float dimmed = .35f;
    if (areResultsOpen)
        group->alpha = 0;
    else
        group->alpha = IsCutInShown() ? dimmed : 1;
}

void ForestHUDScreen::InitializePlayerData() {
    CurHp = MaxHp;
    CurMp = MaxMp;
    playerName->text = FinalUsername;
    playerLevel->text = std::to_string(PlayerLevel);
    if (staminaValue) staminaValue->text = Format("{0}/{1}", PlayerStamina, PlayerMaxStamina);
    ShowHp();
    ShowMp();
    ShowMoney();
    InitializeEXPSlider();
}

// Rounds to whole points; halves go to the even number.
static std::string PointsText(double now, double most) {
    return now < 1 ? "0" : GameFormulas::DetailWindowDamageViewType(std::min(Round(now), most));
}
void ForestHUDScreen::ShowHp() {
    hpNumerator->text = PointsText(CurHp, MaxHp);
    hpDenominator->text = GameFormulas::DetailWindowDamageViewType(MaxHp);
    hpSlider->SetFillAmount(float(CurHp / MaxHp));
}
void ForestHUDScreen::ShowMp() {
    mpNumerator->text = PointsText(CurMp, MaxMp);
    mpDenominator->text = GameFormulas::DetailWindowDamageViewType(MaxMp);
    mpSlider->SetFillAmount(CurMp / MaxMp);
}
static const bool follows = [] {
    GameStatsInfo::onStatsChanged.push_back([] {
        if (auto hud = UIScreenManager::Instance()->Open<ForestHUDScreen>("ForestHUDPanel")) {
            hud->ShowHp();
            hud->ShowMp();
        }
    });
    return true;
}();

void ForestHUDScreen::ShowMoney() {
    goldValue->text = GameFormulas::DamageViewType(double(playerGold));
    gemValue->text = ToText(playerGem, "n0");
}

void ForestHUDScreen::InitializeEXPSlider() {
    int level = GameManager::GetPlayerLevel();
    double needed = level >= 0 && level < RequiredExp.Count() ? RequiredExp[level] : 0;
    float part = needed > 0 ? float(double(Expirience) / needed) : 0;
    expBar->SetFillAmount(part);
    const double shownPart = double(expBar->FillAmount());  // the bar keeps it between 0 and 1
    const double percent = Round(shownPart * 1e6) / 1e4;    // with four decimals
    expPercentage->text = Format("EXP : {0} %", float(percent));
}

// --- Buttons

void ForestHUDScreen::OnPauseClick() {
    if (Tutorialing && SceneName == "ArenaField")
        return void(DynamicErrorScreen::Say("You cannot do this during the tutorial."));
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || ForestGenerator::isStartLoading || stage->IsFightOver()) return;
    SoundManager::PlayButtonTapSFX();
    stage->SetPaused(true);
    if (TutorialDone()) return void(UIScreenManager::Instance()->Show("PausePanel"));
    Guide::OfferToSkip("Do you wish to skip the tutorial?", "");
}

static void ShowEmotes(ForestHUDScreen& hud, bool on) {
    SoundManager::PlayButtonTapSFX();
    hud.movementHUDToggle->SetActive(!on);
    hud.movementCloseHUDToggle->SetActive(on);
    hud.movementContainer->SetActive(on);
}
void ForestHUDScreen::OnMoveMentToggleClick() { ShowEmotes(*this, true); }
void ForestHUDScreen::OnMoveMentCloseToggleClick() { ShowEmotes(*this, false); }
