// Notices of the servers run across the top of the screen, also from scene to scene: some once, others again and again
// until their end date.
#pragma once
#include <deque>

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

struct serverNoticeData {
    std::string content;
    DateTime endDate;
    int id = 0;
};

class ServerNoticeScreen : public Component {
public:
    Ref<Node> noticeContainer, mask, strip;
    List<Ref<Text>> noticeText;  // the notice that runs, and the next one behind it
    float moveSpeed = 1;         // units in each sixtieth of a second

    void ServerNotice(const JSONNode& data);
    // Translates a notice such as "key@argument,argument@Ann,Ben": the key's text with its arguments, then a ranking of
    // the players after the second "@".
    static std::string NoticeContentFormat(const std::string& content);
    void OnFirstFrame() override;
    void OnFrame() override;

    static inline std::deque<std::string> dropNotice;           // notices that wait for a free line
    static inline List<serverNoticeData> serverNoticeDataList;  // notices that are repeated until their end date

private:
    void StandInFreePlace();
    void ContinueLines();
    void Begin();
    void Place(Text& line, const std::string& text);
    static void Repeat(const serverNoticeData& notice);
    static void QueueUnexpiredNotices();
    void RememberLines() const;
    void StandClearOfTheScene();
    bool MoveLines();  // false if there are none
    void Replace(Text& line);
    Task FadeOut();
    double idle = 0;  // seconds since the last notice has left the screen
    TaskHandle fading;
};
