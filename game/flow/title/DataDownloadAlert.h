// Asks before a large download.
#pragma once
#include "game/core/runtime/Singleton.h"

class DataDownloadAlert : public SingletonParent {
public:
    Ref<Text> content, titleText, checkText, closeText;
    std::function<void()> onOkButtonClick;

    static Ref<DataDownloadAlert> Get();
    void Show(std::int64_t downloadByte, std::function<void()> action);
    void OnOkButtonClick();
    void OnCloseButtonClick();
};
