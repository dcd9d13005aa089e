#include "game/flow/title/AssetManager.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/text/Fonts.h"
#include "engine/ui/Controls.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/assets/BundleCatalogue.h"
#include "game/assets/MemoryManager.h"
#include "game/assets/StartupDataHandlers.h"
#include "game/core/Settings.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Bundles.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/debug/testServerLog.h"
#include "game/flow/story/Story.h"
#include "game/flow/title/DataDownloadAlert.h"
#include "game/flow/title/TitleInspection.h"
#include "game/flow/title/TitleScreen.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AssetManager, SingletonParent, loadingText, loadingSlider, loadingCanvas, exitButton, titleScreenGenerator,
       m_pObjComicStart, m_nPatchVersion, isServerDown)
CALLS(AssetManager, ReconAssetManager, OnExitGameButonClick)

static std::string LanguageFile() { return Files::DataPath("/Language.txt"); }
static std::string TranslationName() {
    using Locate = BuildData::LocateType;
    static const std::map<Locate, std::string> endings{{Locate::Korea, ""},
                                                       {Locate::Thailand, "_th"},
                                                       {Locate::Vietnam, "_vt"},
                                                       {Locate::Vietnam2, "_vt"},
                                                       {Locate::Taiwan, "_cn"}};
    auto ending = endings.find(BuildData::Instance().locate);
    return "LanguageTranslation" + (ending == endings.end() ? "_eng" : ending->second);
}
static void ApplyTranslation(const std::string& text) {
    Localization::SetDictionary(ReadDictionary(text));
    Localization::currentLanguage = Device::Language();
    Fonts::SetLanguage(BuildData::Instance().locate == BuildData::LocateType::Taiwan ? "Chinese" : "Korean");
}

void AssetManager::OnExitGameButonClick() { MemoryManager::Out(); }

void AssetManager::OnCreated() {
    const BuildData& build = BuildData::Instance();
    Log(Format("Version : {0}\nServerState : {1}", build.buildVersion, build.serverState));
    RoomClient::Game().SetServer(GameSettings::Get("server.rooms"));
    AssetBundleLoader::Connect();
}

void AssetManager::OnFirstFrame() {
    if (!TitleInspection::Get()) return Loop::Quit();
    IsEditorTesting = false;
    loadingCanvas->Root()->KeepAcrossScenes();
    instance = this;
    if (GameInformation::isLogout && !isServerDown) {  // back at the title: everything is loaded already
        StartTask(LoadScene());
        return;
    }
    loadingSlider->node->SetActive(true);
    titleScreenGenerator->SetActive(true);
    // Shows the texts that were stored at an earlier start, until this start has loaded its own.
    std::optional<std::string> stored;
    if (Settings::GetText("Language") == TranslationName()) stored = Files::Read(LanguageFile());
    ApplyTranslation(stored.value_or(BuiltInLanguageFile()));
    Localization::Translate(*node.Get());
    StartTask(LoadBundleVersion());
}

void AssetManager::Say(const std::string& text, float progress) {
    loadingText->text = text;
    loadingSlider->SetValue(progress);
    exitButton->SetActive(false);
}
void AssetManager::SayStuck(const std::string& text) {
    loadingText->text = text;
    loadingSlider->SetValue(0);
    exitButton->SetActive(true);
}

// --- Initial data

Task AssetManager::LoadBundleVersion() {
    Say(Localization::Localize("Checking Assets"), 0);
    if (co_await LoadInitialData()) DownloadOnceAllowed();
}

static void ReportUnreadableData(const Failure& failure) {
    testServerLog::ErrorPueh(std::string("LoadPlayerData_SP/Game_StaticData/Game_Initial_Data.php Error") +
                             failure.what());
}

TaskOf<bool> AssetManager::LoadInitialData() {
    const std::string url = WWWUtility::Url("LoadPlayerData_SP/Game_StaticData/Game_Initial_Data") +
                            "?cCode=" + std::to_string(int(BuildData::Instance().locate));
    bool isReported = false;
    while (true) {
        auto request = Http::Get(url);
        co_await request;
        const HttpAnswer& answer = request->Answer();
        const bool isThere = answer.error.empty() && !answer.body.empty();
        try {
            if (isThere) co_return ReadInitialData(answer.body);
        } catch (const Failure& failure) {
            LogError(std::string("The server's initial data cannot be read: ") + failure.what());
            if (!isReported) ReportUnreadableData(failure);
            isReported = true;
        }
        SayStuck(answer.NetworkError() ? Localization::Localize("Please check the internet") : loadingText->text);
        co_await RealSeconds(1);
    }
}

void AssetManager::DownloadOnceAllowed() {
    double bytes = 0;
    JSONNode sizes = initialData["bundle_Information_size"];
    for (auto& [file, version] : BundleCatalogue::StartupBundles())
        if (!BundleCache::Has(BundleCatalogue::Url(file), version)) bytes += sizes[file].AsDouble();
    if (bytes >= 1)
        DataDownloadAlert::Get()->Show(std::int64_t(bytes),
                                       [self = Ref<AssetManager>(this)] { self->DataDownloadOkAction(); });
    else
        DataDownloadOkAction();
}

static void ReadChannelCounts(const JSONNode& answer) {
    using namespace GameInformation;
    const int point = answer["ChannelReferencePoint"].AsInt();
    if (point) ChannelReferencePoint = point;
    BaseChannelCount = answer["ChannelMaxCount"].AsInt();
}
static void ReadNumbers(const JSONNode& answer, List<double>& numbers) {
    numbers.clear();
    for (int i = 0; i < answer.Count(); i++) numbers.Add(answer[i].AsDouble());
}
static void ReadStatusEffects(const JSONNode& effects) {
    using namespace GameInformation;
    StunDuration = effects["Stun"].AsInt();
    FreezeDuration = effects["Freeze"].AsInt();
    PoisonDuration = effects["Poisin"].AsInt();
    PoisonEffectDamage = effects["Poison Dmg"].AsFloat();
}

// Shows why the player can't sign in now. Returns false if he can.
static bool RefuseStart(const JSONNode& answer) {
    const BuildData& build = BuildData::Instance();
    const JSONNode closedServer = answer["ServerState"];
    const bool isClosed = closedServer.kind() == JSONNode::Kind::Number && closedServer.AsInt() == build.serverState;
    const bool isOutdated = answer["BuildVersion"].AsInt() > build.buildVersion;
    if (isClosed)
        TitleInspection::Get()->Open(answer["InspectionDetails"].AsText());
    else if (isOutdated)
        UIScreenManager::Instance()->Show("UpdateVersionPanel");
    return isClosed || isOutdated;
}

bool AssetManager::ReadInitialData(const std::string& text) {
    JSONNode answer = JSONNode::Parse(text);
    Say("", 0);  // clears the text over the loading bar
    ReadChannelCounts(answer);
    if (RefuseStart(answer)) return false;
    GameInformation::bundleVersion.Read(answer["bundle_Information"]);
    ReadNumbers(answer["Required_Exps"], GameInformation::RequiredExp);
    ReadNumbers(answer["Stage_Exps"], GameInformation::ExperienceAdditional);
    ReadStatusEffects(answer["Dmg"]);
    initialData = answer;
    return true;
}

void AssetManager::DataDownloadOkAction() {
    StartTask(Lang());
    for (auto& readTable : StartupDataHandlers::onInitialDataLoaded) readTable(initialData);
    for (int i = 0; i < initialData["WordFilter"].Count(); i++)
        GameInformation::WordFilter.Add(initialData["WordFilter"][i].AsText());
}

// --- Language and bundles

// Returns the texts of the player's language. They are stored for the next start, which shows them before it has loaded
// its own.
static std::string LoadTranslation() {
    const std::string path = LanguageFile();
    const auto text = AssetBundleLoader::Text("jsonbundle", TranslationName());
    if (!text) return Files::Read(path).value_or("");  // as stored at an earlier start
    Guard("language file", [&] {
        Files::Write(path, *text);
        Settings::SetText("Language", TranslationName());
    });
    return *text;
}

Task AssetManager::Lang() {
    while (!Device::Online()) {
        SayStuck(Localization::Localize("Please check the internet"));
        co_await NextFrame();
    }
    Say(Localization::Localize("Checking Assets"), 0);
    co_await LoadBundle("jsonbundle", GameInformation::jsonBundleVersion);
    ApplyTranslation(LoadTranslation());
    Localization::Translate(*node.Get());
    ShowNewPatchComic();
    // These tell the error panel what a lost connection has interrupted.
    GameInformation::TapLoading = GameInformation::BattleLoading = GameInformation::AssetLoading = false;
    co_await BundleDown();
    AskForStories();
    GameStaticData();
    co_await LoadScene();
}

void AssetManager::ShowNewPatchComic() {
    const bool isNewPatch = Settings::GetInt("PatchVersion", -1) != m_nPatchVersion;
    if (!isNewPatch) return;
    Settings::SetInt("PatchVersion", m_nPatchVersion);
    if (m_pObjComicStart) m_pObjComicStart->SetActive(true);
}

// This request belongs to each start, though its answer is not needed. It is sent only once there is a connection.
// Without one it would be given up after some tries, while the start-up itself goes on trying.
void AssetManager::AskForStories() {
    constexpr int anyClass = 0;
    if (ServerFunction::Has<Story_Instance>())
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Story().AllStoryCheck(anyClass, {}));
}

bool AssetManager::IsNextFrameDue() const {
    return Time::RealSecondsSinceStart() - lastFrameTime >= 1.0 / Time::frameRate;
}

// Tells the player when the download of the first bundle has stood still for ten seconds, and counts down to the next
// try. A failed try does not set this time back.
void AssetManager::ShowStalledDownload() {
    constexpr double patience = 10;
    const double idle = Time::RealSecondsSinceStart() - downloadIdleSince;
    const bool isTryOver = idle > downloadStallSeconds;
    if (isTryOver) downloadIdleSince = Time::RealSecondsSinceStart();  // from the next picture on, the next try counts
    if (idle <= patience) return;
    const int untilNextTry = std::max(0, ToInt(downloadStallSeconds) - ToInt(idle));
    loadingText->text = Format(Localization::Localize(stalledDownloadText), untilNextTry);
}

Task AssetManager::LoadBundle(std::string file, int version) {
    std::string url = BundleCatalogue::Url(file);
    downloadIdleSince = Time::RealSecondsSinceStart();
    while (!AssetBundleLoader::Find(file)) {
        // Only the first bundle is given up after a while: if no byte of it comes, the stored bundles may be to blame.
        const bool isWatched = !ResetCaching && AssetBundleLoader::Count() == 0;
        auto request = BundleCache::Load(url, version, isWatched ? downloadStallSeconds : 0);
        co_await WaitForBundle(request, isWatched);
        if (request->bundle) {
            AssetBundleLoader::Add(file, request->bundle);
            iBundleDownCount++;
            co_return;
        }
        Log("bundle " + file + ": " + request->error);
        PrepareNextTry(isWatched, request->stalled);
        co_await RealSeconds(.5);
    }
}

// Does not wait for each next frame, because most bundles are loaded within a millisecond.
Task AssetManager::WaitForBundle(std::shared_ptr<BundleRequest> request, bool isWatched) {
    while (!request->done) {
        if (Time::UsesSystemClock() && !IsNextFrameDue()) {
            BundleCache::Wait(1);
            continue;
        }
        if (isWatched && request->progress == 0) ShowStalledDownload();
        co_await NextFrame();
        lastFrameTime = Time::RealSecondsSinceStart();
    }
}

void AssetManager::PrepareNextTry(bool isWatched, bool hasStalled) {
    exitButton->SetActive(true);
    Http::ClearCookies();
    if (!isWatched) return;
    if (hasStalled) {
        ResetCaching = true;  // so that it happens only once
        BundleCache::ClearAll();
    }
    ShowStalledDownload();
}

using BundleFile = std::pair<std::string, int>;  // its name and version

static void StartDownload(const BundleFile& bundle) {
    const auto& [file, version] = bundle;
    const std::string url = BundleCatalogue::Url(file);
    if (!AssetBundleLoader::Find(file) && !BundleCache::Has(url, version)) BundleCache::Load(url, version);
}

static void DeleteOtherBundles(const List<BundleFile>& needed) {
    std::vector<BundleFile> kept{{BundleCatalogue::Url("jsonbundle"), GameInformation::jsonBundleVersion}};
    for (auto& [file, version] : needed) kept.emplace_back(BundleCatalogue::Url(file), version);
    BundleCache::ClearOtherVersions(kept);
}

Task AssetManager::BundleDown() {
    auto queue = BundleCatalogue::StartupBundles();
    Total = queue.Count() + 1;  // "jsonbundle" is loaded already
    constexpr int ahead = 16;
    int requested = 0;
    for (int i = 0; i < queue.Count(); i++) {
        // The next ones are downloaded meanwhile: each answer takes a while, even for a small bundle.
        for (; requested < std::min(i + ahead, queue.Count()); requested++) StartDownload(queue[requested]);
        co_await LoadBundle(queue[i].first, queue[i].second);
        Say(Format("{0} {1}/{2}", Localization::Localize("Loading resources"), iBundleDownCount, Total),
            float(iBundleDownCount) / float(Total));
        // Several bundles that are already on the phone are loaded in one frame: a frame for each would take seconds.
        const bool isNewFrame = lastFrameNumber != Time::frame;
        if (isNewFrame) lastFrameTime = Time::RealSecondsSinceStart();
        lastFrameNumber = Time::frame;
        if (IsNextFrameDue()) co_await NextFrame();
    }
    DeleteOtherBundles(queue);
}

static void ReadStaticTables(const std::string& text, const std::string& productionSkills) {
    for (auto& readTable : StartupDataHandlers::onStaticGameDataLoaded) readTable(text);
    if (StartupDataHandlers::onProductionSkillsLoaded) StartupDataHandlers::onProductionSkillsLoaded(productionSkills);
}

// The file has parts between "+", groups between "/" and numbers between "@".
static List<float> StaticNumbers(const std::string& text, int part, int group) {
    const auto parts = Split(text, '+');
    const auto groups = part < parts.Count() ? Split(parts[part], '/') : List<std::string>();
    List<float> numbers;
    if (group >= groups.Count()) return numbers;
    for (auto& number : Split(groups[group], '@')) numbers.Add(float(ToDoubleOr0(number)));
    return numbers;
}

void AssetManager::GameStaticData() {
    using namespace GameInformation;
    const auto text = AssetBundleLoader::Text("jsonbundle", "static_Game");
    const auto skills = AssetBundleLoader::Text("jsonbundle", "ProductionSkillData");
    const bool isThere = text && skills;
    if (!isThere) LogError("The game's static data is missing from the server's content.");
    const bool isRead =
        isThere && Guard("The game's static data cannot be read", [&] { ReadStaticTables(*text, *skills); });
    if (!isRead)
        return TitleInspection::Get()->Open(
            Localization::Localize("Couldn't load the game's data. Please restart the game."));
    constexpr int companions = 7, parties = 8;
    PetMovementDistance = StaticNumbers(*text, companions, 0);
    PetDistanceToPlayer = StaticNumbers(*text, companions, 1);
    PetMinusMovementDistance = StaticNumbers(*text, companions, 2);
    PartyBonusExperience = StaticNumbers(*text, parties, 1);
    Say(loadingText->text, 1);
}

Task AssetManager::LoadScene() {
    GameInformation::isFromTitleScreen = true;
    titleScreenGenerator->SetActive(true);
    co_await NextFrame();
    GameInformation::SceneName = "TitleScreenVersion2";
    loadingCanvas->SetActive(false);
    auto title = titleScreenGenerator->Get<TitleScreen_Brantovo>();
    title->ChecNewLogIn();  // asks a new player to accept the terms
    title->EnableSignIn();
    Scenes::Load("CharacterSelect");
}
