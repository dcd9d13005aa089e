// The first scene's start-up: initial data, language, bundles, static data, then the title with the characters behind
// it.
#pragma once
#include <deque>

#include "engine/data/Bundle.h"
#include "engine/data/Json.h"
#include "game/core/runtime/Singleton.h"

class AssetManager : public SingletonParent {
public:
    Ref<Text> loadingText;
    Ref<Slider> loadingSlider;
    Ref<Node> loadingCanvas, exitButton, titleScreenGenerator, m_pObjComicStart;
    int m_nPatchVersion = 1;
    bool isServerDown = false;

    static inline bool IsEditorTesting = false;  // the next tap on the title signs in for a test
    static Ref<AssetManager> Instance() { return instance; }
    // Seconds without a byte of the first bundle, until the game asks for it again.
    static inline double downloadStallSeconds = 25;
    static constexpr const char* stalledDownloadText =
        "Download Manager: The download does not proceed, so I will try again in {0} seconds.";
    void ReconAssetManager() { StartTask(LoadBundleVersion()); }
    void OnExitGameButonClick();
    void OnCreated() override;
    void OnFirstFrame() override;

private:
    Task LoadBundleVersion();
    // Asks until the answer can be read. False: start-up ends here, and the player has read why.
    TaskOf<bool> LoadInitialData();
    bool ReadInitialData(const std::string& text);  // false: start-up ends here, and the player has read why
    void DownloadOnceAllowed();
    void DataDownloadOkAction();
    Task Lang();
    void ShowNewPatchComic();
    static void AskForStories();
    Task LoadBundle(std::string file, int version);
    // `isWatched`: the player reads if nothing comes.
    Task WaitForBundle(std::shared_ptr<BundleRequest> request, bool isWatched);
    void PrepareNextTry(bool isWatched, bool hasStalled);
    Task BundleDown();
    void GameStaticData();
    Task LoadScene();
    bool IsNextFrameDue() const;
    void ShowStalledDownload();
    void Say(const std::string& text, float progress);
    void SayStuck(const std::string& text);  // the same without progress, but with the exit button

    static inline Ref<AssetManager> instance;
    bool ResetCaching = false;  // the stored bundles were deleted, which happens at most once
    JSONNode initialData;
    int iBundleDownCount = 0, Total = 64;
    double lastFrameTime = 0, downloadIdleSince = 0;
    std::int64_t lastFrameNumber = 0;
};
