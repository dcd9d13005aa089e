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
            if (!isReported)
                testServerLog::ErrorPueh(std::string("LoadPlayerData_SP/Game_StaticData/Game_Initial_Data.php Error") +
                                         failure.what());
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

bool AssetManager::ReadInitialData(const std::string& text) {
    using namespace GameInformation;
    JSONNode answer = JSONNode::Parse(text);
    Say("", 0);
    const BuildData& build = BuildData::Instance();
    if (int point = answer["ChannelReferencePoint"].AsInt()) ChannelReferencePoint = point;
    BaseChannelCount = answer["ChannelMaxCount"].AsInt();
    JSONNode state = answer["ServerState"];
    if (state.kind() == JSONNode::Kind::Number && state.AsInt() == build.serverState) {
        TitleInspection::Get()->Open(answer["InspectionDetails"].AsText());
        return false;
    }
    if (answer["BuildVersion"].AsInt() > build.buildVersion) {
        UIScreenManager::Instance()->Show("UpdateVersionPanel");
        return false;
    }
    bundleVersion.Read(answer["bundle_Information"]);
    auto numbers = [&](const char* key, List<double>& list) {
        list.clear();
        for (int i = 0; i < answer[key].Count(); i++) list.Add(answer[key][i].AsDouble());
    };
    numbers("Required_Exps", RequiredExp);
    numbers("Stage_Exps", ExperienceAdditional);
    JSONNode effects = answer["Dmg"];
    StunDuration = effects["Stun"].AsInt();
    FreezeDuration = effects["Freeze"].AsInt();
    PoisonDuration = effects["Poisin"].AsInt();
    PoisonEffectDamage = effects["Poison Dmg"].AsFloat();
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

Task AssetManager::Lang() {
    while (!Device::Online()) {
        SayStuck(Localization::Localize("Please check the internet"));
        co_await NextFrame();
    }
    Say(Localization::Localize("Checking Assets"), 0);
    co_await LoadBundle("jsonbundle", GameInformation::jsonBundleVersion);
    std::string path = LanguageFile();
    auto text = AssetBundleLoader::Text("jsonbundle", TranslationName());
    if (text)
        Guard("language file", [&] {
            Files::Write(path, *text);
            Settings::SetText("Language", TranslationName());
        });
    else
        text = Files::Read(path);  // as stored at an earlier start
    ApplyTranslation(text.value_or(""));
    Localization::Translate(*node.Get());
    const bool isNewPatch = Settings::GetInt("PatchVersion", -1) != m_nPatchVersion;
    if (isNewPatch) {  // its comic is shown once
        Settings::SetInt("PatchVersion", m_nPatchVersion);
        if (m_pObjComicStart) m_pObjComicStart->SetActive(true);
    }
    GameInformation::TapLoading = GameInformation::BattleLoading = GameInformation::AssetLoading = false;
    co_await BundleDown();
    // This request belongs to each start, though its answer is not needed. It is sent only now that there is a
    // connection. Without one it would be given up after some tries, while the start-up itself goes on trying.
    constexpr int anyClass = 0;
    if (ServerFunction::Has<Story_Instance>())
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Story().AllStoryCheck(anyClass, {}));
    GameStaticData();
    co_await LoadScene();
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
        while (!request->done) {
            // Does not wait for the next frame, because most bundles are loaded within a millisecond.
            if (Time::UsesSystemClock() && !IsNextFrameDue()) {
                BundleCache::Wait(1);
                continue;
            }
            if (isWatched && request->progress == 0) ShowStalledDownload();
            co_await NextFrame();
            lastFrameTime = Time::RealSecondsSinceStart();
        }
        if (request->bundle) {
            AssetBundleLoader::Add(file, request->bundle);
            iBundleDownCount++;
            co_return;
        }
        Log("bundle " + file + ": " + request->error);
        exitButton->SetActive(true);
        Http::ClearCookies();
        if (isWatched && request->stalled) {
            ResetCaching = true;  // so that it happens only once
            BundleCache::ClearAll();
        }
        if (isWatched) ShowStalledDownload();
        co_await RealSeconds(.5);
    }
}

static void StartDownload(const std::pair<std::string, int>& bundle) {
    const auto& [file, version] = bundle;
    const std::string url = BundleCatalogue::Url(file);
    if (!AssetBundleLoader::Find(file) && !BundleCache::Has(url, version)) BundleCache::Load(url, version);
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
    std::vector<std::pair<std::string, int>> kept{
        {BundleCatalogue::Url("jsonbundle"), GameInformation::jsonBundleVersion}};
    for (auto& [file, version] : queue) kept.emplace_back(BundleCatalogue::Url(file), version);
    BundleCache::ClearOtherVersions(kept);
}

void AssetManager::GameStaticData() {
    auto text = AssetBundleLoader::Text("jsonbundle", "static_Game");
    auto skills = AssetBundleLoader::Text("jsonbundle", "ProductionSkillData");
    const bool isThere = text && skills;
    if (!isThere) LogError("The game's static data is missing from the server's content.");
    const bool isRead = isThere && Guard("The game's static data cannot be read", [&] {
                            for (auto& readTable : StartupDataHandlers::onStaticGameDataLoaded) readTable(*text);
                            if (StartupDataHandlers::onProductionSkillsLoaded)
                                StartupDataHandlers::onProductionSkillsLoaded(*skills);
                        });
    if (!isRead)
        return TitleInspection::Get()->Open(
            Localization::Localize("Couldn't load the game's data. Please restart the game."));
    // The file has parts between "+", groups between "/" and numbers between "@".
    auto parts = Split(*text, '+');
    auto floats = [&](int part, int group) {
        List<float> list;
        auto groups = part < parts.Count() ? Split(parts[part], '/') : List<std::string>();
        if (group < groups.Count())
            for (auto& item : Split(groups[group], '@')) list.Add(float(ToDoubleOr0(item)));
        return list;
    };
    using namespace GameInformation;
    constexpr int companions = 7, parties = 8;
    PetMovementDistance = floats(companions, 0);
    PetDistanceToPlayer = floats(companions, 1);
    PetMinusMovementDistance = floats(companions, 2);
    PartyBonusExperience = floats(parties, 1);
    Say(loadingText->text, 1);
}

Task AssetManager::LoadScene() {
    GameInformation::isFromTitleScreen = true;
    titleScreenGenerator->SetActive(true);
    co_await NextFrame();
    GameInformation::SceneName = "TitleScreenVersion2";
    loadingCanvas->SetActive(false);
    auto title = titleScreenGenerator->Get<TitleScreen_Brantovo>();
    title->ChecNewLogIn();
    title->EnableSignIn();
    Scenes::Load("CharacterSelect");
}
