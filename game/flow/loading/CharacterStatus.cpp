// What the game asks the server before it loads the character's data: whether there is any, and the day's attendance.
#include "engine/core/Loop.h"
#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/DatabaseChecker.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/net/CharacterData.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/social/guild/GuildTable.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;

// Tells the player why the server has refused, and leads back to the character selection.
static void EndLoadingWithCode(int code) {
    if (code == int(eError::LoginFailure)) {  // the account has signed in elsewhere
        auto popup = DynamicErrorScreen::Say(Format(Localization::Localize("error_code_notice_cafe_qna_text"), code));
        if (popup) popup->Game_Out = true;
    } else
        ErrorCodes::ErrorString(code);
    timerLoadingScreen::Error("the server answered with code " + std::to_string(code));
}

struct CharacterStatus {
    enum State { Unknown = -1, New, HasData };  // what the server says: a new character has no data there yet
    int code = 0, state = Unknown;
};

static Task RequestStatus(std::shared_ptr<CharacterStatus> status, FormFields form) {
    co_await WWWUtility::Post("InsertNewData/renew_LoadPlayerCharacterStatus", form, [status](const std::string& text) {
        JSONNode answer;
        status->code = JSON::Parse(text, "loadCharacter", answer);
        if (status->code < 0 || answer.IsMissing()) return;
        status->state = answer["charstat"].AsInt();
        if (!answer.HasKey("guildName")) return;
        GuildNames = answer["guildName"].ToString();
        GuildPoition = answer["playerPosition"].AsInt();
        GuildBuff = answer["guildBuffID"].AsInt();
        SetGender(answer["chNo"].AsInt());
    });
}

Task timerLoadingScreen::AccountCharacterStatus(bool forTutorial) {
    try {
        co_await LoadCharacter(forTutorial);
    } catch (const std::exception& failure) {
        LogError(std::string("The character's data cannot be read. ") + failure.what());
        Error(failure.what());
    }
}

// Makes a new character's data first. `Error` stops this task too: nothing goes on after it.
Task timerLoadingScreen::WaitForCharacterOnServer() {
    constexpr int patience = 90;
    auto status = std::make_shared<CharacterStatus>();
    for (int tries = 0; status->state != CharacterStatus::HasData; tries++) {
        if (tries == patience) Error("the server says nothing of the character");
        if (tries) co_await Seconds(1.5f);
        co_await RequestStatus(status, {{"uuid", userUniqueID}, {"intro", std::to_string(DoIntro)}});
        if (status->code < 0) EndLoadingWithCode(status->code);
        if (status->state == CharacterStatus::New) {
            co_await AddNew_DATA_To_TABLES();
            status->state = CharacterStatus::Unknown;
        }
    }
}

// `Error` stops this task too: nothing goes on after it.
Task timerLoadingScreen::LoadCharacter(bool forTutorial) {
    CharacterData::isComplete = false;
    constexpr bool characterLeaves = false;
    StateResets::RunCharacterResets(characterLeaves);
    co_await WaitForCharacterOnServer();
    ResetStatBonus();
    if (forTutorial) GuildTable::Load();
    co_await renew_ProcessAttendanceComp();
    if (forTutorial) IsCompleteReforgeTutorialAll = false;  // whatever the answer said
    co_await CharacterData::Load(
        [&](float part) {
            // Without the tutorial, the runner's position fills the bar.
            if (forTutorial) loadingSlider->SetValue(std::max(loadingSlider->value, part));
        },
        forTutorial);
    FromCharSelToLobby = true;
    CurMap = Stage[0];
    SceneName = "Lobby";
}

Task timerLoadingScreen::ToIntroScene() {
    auto status = std::make_shared<CharacterStatus>();
    co_await RequestStatus(status, {{"uuid", userUniqueID}});
    if (status->code >= 0 && status->state == CharacterStatus::New) {
        co_await AddNew_DATA_To_TABLES();
        co_await RequestStatus(status, {{"uuid", userUniqueID}});
    }
    if (status->code < 0)
        EndLoadingWithCode(status->code);
    else if (status->state != CharacterStatus::HasData)
        Error("there is no character yet who could see the introduction");
}

Task timerLoadingScreen::AddNew_DATA_To_TABLES() {
    if (DatabaseChecker::HasStoppedConnecting()) co_return;
    auto code = std::make_shared<int>(0);
    co_await WWWUtility::Post(
        "InsertNewData/Insert_New_Player_Character/renew_Add_New_Player_Character",
        {{"uuid", userUniqueID}, {"chargen", std::to_string(CharacterPlayer)}, {"username", FinalUsername}},
        [code](const std::string& text) {
            JSONNode answer;
            *code = JSON::Parse(text, "addNewPlayerCharacter", answer);
        });
    if (*code < 1) EndLoadingWithCode(*code);
}

// --- The day's attendance, and which of the guide's lessons are done

static constexpr bool* guides[] = {
    &IsItemUpgradeDone,          &IsItemAdvanceDone,          &IsItemFusionDone,
    &IsItemReforgeDone,          &IsItemTranscendenceDone,    &IsItemAscensionDone,
    &IsCompanionStrengthenDone,  &IsCompanionEvolutionDone,   &IsItemAccFabricationDone,
    &IsItemAccUpgradeDone,       &IsItemAccEvolutionDone,     &IsItemAccUltimateUpgradeDone,
    &IsItemAccGivingOptionsDone, &IsCompleteArenaTutorialAll, &IsCompleteChReinforceTutorialAll,
    &IsZuvevFragmentTutorialAll, &IsFollowerTutorialAll,      &IsCompleteReforgeTutorialAll};

// A new gift is noted on the phone until the player has seen it.
static void NoteTodaysGift(bool isNew) {
    const std::string todaysGift = FinalUsername + ServerNow().ToString(" yyyy-MM-dd");
    std::string& unseenGift = PlayerSaveData::playerSaveData.giftWaits;
    if (isNew) {
        unseenGift = todaysGift;
        PlayerSaveData::Save();
    }
    isReceivedToday = unseenGift == todaysGift;
}

static void ReadAttendance(const std::string& text) {
    JSONNode answer;
    const int code = JSON::Parse(text, "ProcessAttendance", answer);
    if (DateTime now; DateTime::TryParse(answer["now"].AsText(), now)) serverTimeOffset = now - DateTime::UtcNow();
    const bool hasNewGift = code > 0;
    NoteTodaysGift(hasNewGift);
    isSpecialEvent = answer["event"].AsInt() >= 1;
    const bool hasNothingToGive =
        code <= int(eError::AttendanceNot) && code >= int(eError::AttendanceNotTableCharacter);
    if (!hasNewGift && !hasNothingToGive) Fail("the attendance was refused: " + ErrorCodes::ErrorString(code));
    Tutorial_ID = answer["Tutorial_ID"].AsInt();
    const JSONNode guide = answer["TutorialGuide"];
    for (int i = 0; i < guide.Count() && i < int(std::size(guides)); i++) *guides[i] = guide[i]["isDone"].AsInt() == 1;
}

Task timerLoadingScreen::renew_ProcessAttendanceComp() {
    Tutorial_ID = 0;
    for (bool* guide : guides) *guide = false;
    co_await WWWUtility::Post("Login/renew_ProcessAttendanceComp",
                              {{"uuid", userUniqueID}, {"request", RandomHex(16)}},  // the same for all retries
                              ReadAttendance);
}
