// Panels that show pictures page by page: the news in the village, and the banners of all events.
#pragma once
#include "game/events/EventPicture.h"
#include "game/ui/ActiveScreen.h"

class PictureBook : public ActiveScreen {
public:
    Ref<Image> picture, sign, pageMark;  // the mark is copied for each page
    Ref<Text> words;
    Ref<Node> leftArrowButton, rightArrowButton, PageMarks;

    void OnArrowButtonClick(bool right);

protected:
    void Open(List<EventPicture> all);  // leaves out pages without picture and text; closes the panel if none is left
    virtual void OnPageTurned() {}
    List<EventPicture> pages;
    int currentPage = 0;

private:
    void ShowPage();
    List<Ref<Image>> marks;
};

class EventScreen : public PictureBook {  // the news, on the panel "EventPanel"
public:
    Ref<Node> rankButton, urlButton;

    void Show() override;
    void OnToggle(bool on) { dontShowAgain = on; }
    void OnURLButtonClick();
    void OnButtonClick();  // opens the ranking
    void OnBackButtonClick();
    void OnBack() override;

protected:
    void OnPageTurned() override;

private:
    bool dontShowAgain = false;
};

class GiftEventPanel : public PictureBook {  // the banners of all events, on the panel "ShowGoogleCardEventScreen"
public:
    static inline bool OneDayHideCheck = false;

    void Show() override;
    void OnOneDayCheck(bool on) { OneDayHideCheck = on; }
    void OnURLButtonAction();
    void OnBack() override;

protected:
    void OnPageTurned() override;
};
