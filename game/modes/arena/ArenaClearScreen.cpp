#include "game/modes/arena/ArenaClearScreen.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/HeroPicture.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"

using Data = ArenaStaticData;

FIELDS(ArenaClearScreen, BenchScreen, medal, arenaRating, arenaRank, playerName, playerLevel, victory, defeat, result,
       enemyInfoPanel)
CALLS(ArenaClearScreen, OnClickMain, OnClickRematching)

void ArenaClearScreen::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    StartTask(Work(ReportResult()));
    StartTask(ShowResult());
    StartTask(Cheer());
}

Task ArenaClearScreen::Cheer() {
    constexpr float resultSoundSeconds = 16;
    constexpr bool isEffect = true, loops = true;
    co_await RealSeconds(resultSoundSeconds);
    MemoryPool_Sound::Instance()->NewItem("ClearRewardEnd", isEffect, loops);
}

static std::string Changed(int now, int change) {
    return std::to_string(now) + " (" + (change < 0 ? "" : "+") + std::to_string(change) + ")";
}

Task ArenaClearScreen::ReportResult() {
    const int medalsBefore = Data::ArenaMedal, rankBefore = Data::ArenaMyRank;
    medal->text = arenaRating->text = arenaRank->text = "";
    Data::plusScore = 0;  // the answer sets it
    co_await ArenaHandler::ArenaWinResult();
    medal->text = Changed(Data::ArenaMedal, Data::ArenaMedal - medalsBefore);
    arenaRating->text = Changed(ArenaHandler::GetRating(), Data::plusScore);
    const int placesUp = rankBefore - Data::ArenaMyRank;  // the best rank is 1
    const bool hadRank = rankBefore != 0, hasMoved = hadRank && placesUp;
    arenaRank->text = hasMoved ? Changed(Data::ArenaMyRank, placesUp) : std::to_string(Data::ArenaMyRank) + " (-)";
}

// What the opponent wore in the fight.
static Outfit LookOf(const std::string& name, int gender) {
    for (auto& player : Node::FindComponents<PhotonNetworkMovement_Forest>(true))
        if (player->playerName == name && !player->outfit.shirt.empty()) return player->outfit;
    for (auto& foe : ArenaHandler::enemyAiData)
        if (foe && foe->name == name) return foe->look;
    return Outfit::OfOpponent(name, gender);
}

static void ShowOpponent(Node& slot, int gender, const std::string& name, int level) {
    slot.SetActive(true);
    if (auto face = slot.FindInTree("Face"))  // a team has no room for whole figures
        face->Get<Image>()->sprite = Sprites::Find("arenabundle", gender ? "smallFemale" : "smallMale");
    else
        ShowHero(slot, LookOf(name, gender));
    slot.FindInTree("Name")->Get<Text>()->text = name;
    slot.FindInTree("Level")->Get<Text>()->text = Localization::Level(level);
}

// The end of the animation is repeated for as long as the panel is open.
static Task LoopDefeatAnimation(Ref<SkeletonAnimation> gloom) {
    co_await Seconds(gloom->Duration(gloom->startAnimation));
    gloom->loop = true;
    gloom->SetAnimationName(gloom->startAnimation + " loop");
}

Task ArenaClearScreen::ShowResult() {
    constexpr float animationSeconds = 4.2f;
    const bool hasWon = ArenaHandler::judg == 1;
    PlayAnimation(hasWon);
    co_await Seconds(animationSeconds);
    ForestGenerator::HidePhotonViewObj();
    node->FindInTree("Shine")->SetActive(hasWon);
    ShowPlayer();
    ShowOpponents();
    result->SetActive(true);
}

void ArenaClearScreen::PlayAnimation(bool hasWon) {
    SoundManager::PlaySFX(hasWon ? "StageCleared" : "Arena Defeat Sound");
    victory->SetActive(hasWon);
    defeat->SetActive(!hasWon);
    if (!hasWon) StartTask(LoopDefeatAnimation(defeat->GetInChildren<SkeletonAnimation>()));
}

void ArenaClearScreen::ShowPlayer() {
    ShowHero(*node->FindInTree("Own"), Outfit::Own());
    playerName->text = GameInformation::FinalUsername;
    playerLevel->text = Localization::Level(GameInformation::PlayerLevel);
}

void ArenaClearScreen::ShowOpponents() {
    const bool isTeamFight = Data::is3VS3;
    if (!isTeamFight)
        return ShowOpponent(*node->FindInTree("Rival"), Data::arenaEnemyChGen, Data::arenaEnemyName,
                            Data::arenaEnemyLevel);
    for (int i = 0; i < enemyInfoPanel->ChildCount(); i++)
        ShowOpponent(*enemyInfoPanel->Child(i), Data::arenaEnemyTeamChGen[i], Data::arenaEnemyTeamName[i],
                     Data::arenaEnemyTeamLevel[i]);
}

void ArenaClearScreen::OnClickMain() {
    if (busy) return;
    SoundManager::StopBGM();
    ArenaHandler::ResetHandleData();
    ArenaHandler::ToArena();
}
void ArenaClearScreen::OnClickRematching() {
    if (busy) return;
    if (!ArenaHandler::HasTicket()) return void(DynamicErrorScreen::Say("There are not enough tickets for the Arena!"));
    SoundManager::StopBGM();
    ArenaHandler::ResetHandleData();
    ArenaHandler::ToArenaMatch();
}
