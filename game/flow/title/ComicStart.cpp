// A short comic over the title, once with each patch. It turns its pages by itself, or with its buttons or a swipe; a
// tap beside them closes it.
#include "engine/data/Files.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/flow/title/JsonFileManager.h"

class ComicStart : public Control {
public:
    static constexpr float TEXT_DELAYTIME = 10, m_fChangeDelayTime = 5;
    int m_nCurGroupIndex = 0, m_nCurTextIndex = 0;  // the index of the page, and of the text on it
    Ref<Image> m_pImage;
    Ref<Text> m_pText;
    Ref<Button> Left;
    List<Ref<Node>> pages;  // who stands in the picture
    Ref<Node> leave;        // says how to close it
    List<tagJsonDataComic> m_listData;
    bool m_bGameStart = false;  // it has run to its end

    void OnCreated() override {
        m_listData = JsonFileManager::LoadComic(Files::ReadResource("Comic").value_or("{}"));
        if (m_listData.empty()) return node->SetActive(false);
        ShowCurrentPage();
    }
    void OnFirstFrame() override { running = StartTask(CorRun()); }
    void OnFrame() override { leave->SetActive(!Node::FindActive("loadingCanvas")); }  // its words stand there, too
    void OnLeftButtonClick() {
        if (m_nCurTextIndex > 0)
            m_nCurTextIndex--;
        else
            m_nCurGroupIndex = std::max(m_nCurGroupIndex - 1, 0);
        OnPageTurned();
    }
    void OnRightButtonClick() {
        if (m_nCurTextIndex + 1 < Texts())
            m_nCurTextIndex++;
        else {
            m_nCurTextIndex = 0;
            m_nCurGroupIndex = (m_nCurGroupIndex + 1) % m_listData.Count();
        }
        OnPageTurned();
    }
    int HandledEvents() const override { return Drag; }
    void OnDragEnd(Pointer& finger) override {
        if (finger.screen.x < finger.start.x)
            OnRightButtonClick();
        else
            OnLeftButtonClick();
    }
    void OnClose() { node->SetActive(false); }

private:
    int Texts() const { return m_listData[m_nCurGroupIndex].listStr.Count(); }
    void ShowCurrentPage() {
        constexpr const char* pictures[] = {"worldmap_day", "worldmap_night", "title_background"};
        m_pImage->sprite = Sprites::Find(pictures[m_nCurGroupIndex % int(std::size(pictures))]);
        for (int i = 0; i < pages.Count(); i++) pages[i]->SetActive(i == m_nCurGroupIndex % pages.Count());
        Left->interactable = m_nCurGroupIndex + m_nCurTextIndex > 0;
        m_pText->text = Texts() ? Localization::Localize(m_listData[m_nCurGroupIndex].listStr[m_nCurTextIndex]) : "";
    }
    void OnPageTurned() {
        ShowCurrentPage();
        running.Stop();  // so that the new page is shown for its full time
        running = StartTask(CorRun());
    }
    TaskHandle running;
    Task CorRun() {
        auto isLastText = [this] { return m_nCurTextIndex + 1 >= Texts(); };
        auto isLastPage = [this] { return m_nCurGroupIndex + 1 == m_listData.Count(); };
        co_await Seconds(TEXT_DELAYTIME);
        while (!isLastText() || !isLastPage()) {
            if (isLastText()) {  // the player turns to a page's other texts himself
                m_nCurGroupIndex++;
                m_nCurTextIndex = 0;
                ShowCurrentPage();
            }
            co_await Seconds(TEXT_DELAYTIME);
        }
        co_await Seconds(m_fChangeDelayTime);
        m_bGameStart = true;
        OnClose();
    }
};
FIELDS(ComicStart, Control, m_pImage, m_pText, Left, pages, leave)
CALLS(ComicStart, OnLeftButtonClick, OnRightButtonClick, OnClose)
