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

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    std::string holidayIcon;
};
