// The marks over other players' heads in the village: their rank by power, and a picture on holidays.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class HubMarks : public Component {
public:
    Ref<Node> marks;
    Ref<Text> playerRankText;
    Ref<Image> playerRankImage, playerHolidayIconImage;

    static std::string GetRankSpriteName(int rank);  // "" for a rank without a badge
    void SetRank(int rank);
    void SetHolidayIcon(const std::string& icon);  // "" for none
    // A panel or the chat is open: names, titles and speech bubbles would stick out behind it, so they are hidden.
    static bool IsVillageCovered();

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void ShowTitle();
    void PutOverHead();
    void UpdateHolidayIcon();
    std::string holidayIcon;
};
