#include "game/flow/older/TitleScreenLoader.h"

#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"

FIELDS(TitleScreenLoader, Component, loadingPanel, loadingBar, loadingText, downloadingDescription)

void TitleScreenLoader::OnCreated() {
    TSLoader = this;
    SetDownloadingDescription("");
    loadingPanel->fadeAlpha = 0;
    loadingPanel->CrossFadeAlpha(1, 1);
}
void TitleScreenLoader::OnFrame() {
    loadingBar->SetValue(totalNumLoad / 100);
    loadingText->text = "Loading . . . " + std::to_string(RoundToInt(loadingBar->value * 100)) + "%";
}
void TitleScreenLoader::SetDownloadingDescription(const std::string& message) {
    downloadingDescription->text = "Downloading . . . " + message;
}
void TitleScreenLoader::SetGeneratingDescription(const std::string& message) {
    downloadingDescription->text = "Generating . . . " + message;
}
