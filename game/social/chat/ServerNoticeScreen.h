// What the servers tell everybody runs across the top, from scene to scene: some notices once, others until their end.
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
    List<Ref<Text>> noticeText;  // one that runs, and the next behind it
    float moveSpeed = 1;         // in each sixtieth of a second

    void ServerNotice(const JSONNode& data);
    static std::string NoticeContentFormat(const std::string& content);  // "key@argument,argument@first,second,third"
    void OnFirstFrame() override;
    void OnFrame() override;

    static inline std::deque<std::string> dropNotice;           // that wait for a free line
    static inline List<serverNoticeData> serverNoticeDataList;  // that have not ended

private:
    void Begin();
    void Place(Text& line, const std::string& text);
    static void QueueUnexpiredNotices();
    Task FadeOut();
    double idle = 0;  // seconds since the last line has left
    TaskHandle fading;
};
