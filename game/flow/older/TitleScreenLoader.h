// A loading bar for the title, with a text above it. The code that loads sets the text and `totalNumLoad`.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class TitleScreenLoader : public Component {
public:
    Ref<Image> loadingPanel;
    Ref<Slider> loadingBar;
    Ref<Text> loadingText, downloadingDescription;
    std::string DownloadingInfo;
    float totalNumLoad = 0;  // in percent

    static inline Ref<TitleScreenLoader> TSLoader;
    void SetDownloadingDescription(const std::string& message);
    void SetGeneratingDescription(const std::string& message);
    void OnCreated() override;
    void OnFrame() override;
};
