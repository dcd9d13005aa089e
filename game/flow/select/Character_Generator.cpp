#include "game/flow/select/Character_Generator.h"

#include "engine/core/Time.h"
#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/core/figure/Outfit.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/DatabaseChecker.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/CustomizingScreen.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(Character_Generator, Component, stats, statInfo, characterName, characterLevel, Swordsman, blockButton,
       jobIconImage, deleteButton)
FIELDS(Character_Arrow, Component)
CALLS(Character_Arrow, LeftArrow, RightArrow)
FIELDS(Character_FadeOut, Component, whiteBackground)

// Plays one of the idle motions. OnFrame starts another one when it has ended.
static void StandIdle(const Ref<SkeletonAnimation>& figure) {
    constexpr int track = 0;
    constexpr bool loops = true;
    figure->State()->Set(track, "[Character Select] Idle" + std::to_string(Random(1, 3)), loops);
}

void Character_Generator::OnCreated() {
    CharGen = this;
    Device::KeepScreenOn(true);
    RoomClient::Game().SetMtu(520);  // phone networks lose larger packets
    SwordsmanCount = CharacterPlayer;
    CharacterSetStart = false;
}

void Character_Generator::OnFirstFrame() {
    BossteamState = {};
    BossTeamString.clear();
    BossTeamData.reset();
    teamMembers.clear();
    isLogout = false;
    const bool isBackFromPlay = setUp_CharacterSelect;  // there, clothes may have changed
    if (isBackFromPlay) StartTask(CharacterLook::Load(CharacterLook::ReadClothes));
    const bool isSignInUnderWay = isFromTitleScreen && !isBackFromPlay;  // it sets the characters up itself
    if (!isSignInUnderWay) SetUpCharacters();
    if (!isFromTitleScreen) Character_FadeOut::charFadeOut->node->SetActive(false);
    if (!SoundManager::IsPlaying("BGMStartCharacterScreen"))  // the title's music goes on if it is still playing
        SoundManager::PlayBGM("BGMStartCharacterScreen");
}

void Character_Generator::OnDestroyed() {
    if (CharGen == this) CharGen = {};
}

void Character_Generator::OnFrame() {
    if (Input::BackPressed() && Scenes::Active() != "LoadingScreen") AskToExit();
    for (auto& figure : swordsmen)
        if (auto* playing = figure ? figure->State()->Current() : nullptr;
            playing && playing->complete && playing->loop)
            StandIdle(figure);
}

void Character_Generator::AskToExit() {
    if (DynamicYesNoConfirmationScreen::Decline()) return;
    for (auto& button : Node::FindComponents<Button>())  // first closes an open message, window or question
        if (button->isWayBack && button->node->Active() && SceneView::IsTappable(*button->node)) return button->Press();
    if (auto question = DynamicYesNoConfirmationScreen::AskToLeave())
        question->node->Get<Canvas>()->layer = SortingLayer::UI;  // also over the title
}

// --- The selected character's stats

void Character_Generator::ShowStats(int place) {
    const std::size_t index = place == 0 ? 0 : 1;
    CharacterLook& look = CharacterLook::Of(place);
    stats->SetActive(CharSelHp[index] > 0);
    std::string numbers[] = {Format("{0:N0}", CharSelHp[index]), Format("{0:N0}", CharSelMp[index]),
                             Format("{0:N0}", CharSelAtk[index]), Format("{0:N0}", CharSelDef[index]),
                             Format("{0:0.00}%", CharSelCrit[index] * 100)};
    for (int i = 0; i < 5 && i < statInfo.Count(); i++) statInfo[i]->text = numbers[i];
    characterName->text = look.name;
    characterLevel->text = look.name.empty() ? "" : Localization::Level(look.level);
    deleteButton->node->SetActive(!look.name.empty());
}
Task Character_Generator::Load_Info_and_Stats(int characterPlace) {
    co_await WWWUtility::Post(
        "LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats",
        {{"uuid", userUniqueID},
         {"encodeClient", std::to_string(CEncryption::createEncode(UserIDRandNumber + characterPlace))},
         {"idnum", std::to_string(UserIDRandNumber)},
         {"chargen", std::to_string(characterPlace)}},
        [characterPlace](const std::string& text) {
            JSONNode stat = WWWUtility::Open(text, "Character_InfoAndStats")["CharacterStat"];
            std::size_t place = characterPlace == 0 ? 0 : 1;
            double attack = stat["ATKmin"].AsDouble() + stat["ATK"].AsDouble();
            CharSelAtk[place] = std::round(attack / 2);
            CharSelDef[place] = stat["DEF2"].AsDouble();
            CharSelHp[place] = stat["HP"].AsDouble();
            CharSelMp[place] = RoundToInt(stat["MP"].AsDouble());
            CharSelCrit[place] = stat["CRIT_RATE"].AsFloat();
        });
    if (CharGen && CharacterPlayer == characterPlace) CharGen->ShowStats(characterPlace);
}

// One after the other, as only one request at a time can use an address.
static Task LoadUnknownStats() {
    for (int place : {0, 1})
        if (!CharacterLook::Of(place).name.empty() && CharSelHp[std::size_t(place)] == 0)
            co_await Character_Generator::Load_Info_and_Stats(place);
}

void Character_Generator::BlockAllButton() { blockButton->SetActive(true); }

void Character_Arrow::LeftArrow() {
    if (CharacterSetStart || DatabaseChecker::HasStoppedConnecting()) return;
    SoundManager::PlaySFX("ButtonTap");
    SwordsmanCount = CharacterPlayer = SwordsmanCount == 1 ? 0 : 1;
    Character_Generator::CharGen->OffMesh();  // shows only the selected figure
    Character_Generator::CharGen->ShowStats(SwordsmanCount);
    CustomizingScreen::Get()->ViewSet();  // open only if a new character can be made here
}

// --- The figures

void Character_Generator::SetUpCharacters() {
    for (int place : {0, 1}) {
        auto& figure = swordsmen[std::size_t(place)];
        if (!figure) {
            Ref<Node> pattern = Templates::Find(place ? "CharacterSwordsmanFemale" : "CharacterSwordsmanMale");
            figure = pattern->Copy(Swordsman)->Get<SkeletonAnimation>();
            StandIdle(figure);
        }
        Dress(place);
    }
    setUp_CharacterSelect = false;
    OffMesh();  // shows only the selected figure
    ShowStats(CharacterPlayer);
    CustomizingScreen::Get()->ViewSet();  // open only if a new character can be made here
    CoroutineHandler::Instance()->RunCoroutine(LoadUnknownStats());
}

void Character_Generator::UnblockButtons() {
    blockButton->SetActive(false);
    CharacterSetStart = false;
    StandIdle(swordsmen[std::size_t(CharacterPlayer)]);
}

void Character_Generator::Dress(int place) {
    SkinMerge::Choose(place);
    CharacterLook::Of(place).AsOutfit().Wear(swordsmen[std::size_t(place)]);
}

void Character_Generator::OffMesh() {
    for (int place : {0, 1})
        if (auto& figure = swordsmen[std::size_t(place)]) figure->node->SetActive(place == SwordsmanCount);
    SkinMerge::Choose(SwordsmanCount);
}

// --- Coming from the title

Task Character_FadeOut::FadeIn() {
    constexpr float seconds = 1;
    whiteBackground->CrossFadeAlpha(0, seconds);
    co_await Seconds(seconds);
    isFromTitleScreen = false;
    node->SetActive(false);
}

Task Character_Generator::Update_Plyer_Playtime(int, int AddTime) {
    const double countedUntil = Time::RealSecondsSinceStart();
    co_await CoroutineHandler::Instance()->RunCoroutine(  // goes on if the scene ends meanwhile
        WWWUtility::Post("UpdatePlayerStatus/renew_UpdatePlayerTotalPlayTime",
                         {{"uuid", userUniqueID}, {"addtime", std::to_string(AddTime)}, {"request", RandomHex(16)}},
                         [countedUntil](const std::string&) { MarkPlayTimeReported(countedUntil); }));
}
