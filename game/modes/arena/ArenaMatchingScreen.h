// Finds the players of the next match: joins the oldest room of a similar level, or makes one and waits. If too few
// players come, characters that the game controls take their places.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class ArenaMatchingScreen : public ActiveScreen {
public:
    Ref<Text> headTxt, processText, myName, myLevel, enemyName, enemyLevel;
    Ref<Image> myFace, enemyFace;
    Ref<Node> myTeamList, enemyTeamList, BackPanel;

    void OnClickBackButton();  // does nothing once the opponents are being chosen
    void OnFirstFrame() override;
    void OnBack() override { OnClickBackButton(); }

    static const RoomEntry* Search(const std::vector<RoomEntry>& rooms, int maxPlayers);  // null if none fits
    enum class OtherRoom { None, IsOlder, IsYounger };  // whether another player searches, in a room of his own

private:
    struct Waiting {
        int players = 0;                    // in this room
        OtherRoom other = OtherRoom::None;  // as it was at the last look
        double since = 0;                   // since when nobody has come or gone, nor the line been interrupted
        void RestartIfChanged(int playersNow, OtherRoom otherNow);
        double Seconds() const;
    } waiting;
    Task MatchingStart();
    TaskOf<bool> GatherPlayers();
    Task TryToEnterRoom();
    TaskOf<bool> WaitForPlayers();
    Task Matching();
    Task SetProcessText();
    TaskOf<bool> FillFreePlacesWithAi();
    bool TryToCloseRoom();
    TaskOf<bool> LoadAiOpponents();
    Task KickExtraPlayers();
    TaskOf<bool> AssignSides();
    Task WaitngForField();
    void CloseRoom(bool closed = true);
    void ShowSides();
    void LeaveToLobby(const std::string& message = {});
    bool canNoLongerCancel = false;
    std::string matchText;  // what stands between the sides once they are known
};

// Each player in the matching room has such an object. The master of the room sends messages to the others through his
// own one.
class PhotonNetworkMovement_ArenaLobby : public Component {
public:
    static void SendCall(const char* call, RoomTarget target, Values arguments = {});

    void ArenaMatchingDone();
    void MatchingAI();
    void SendingAIData(std::vector<int> randId, std::vector<int> chgen, std::vector<std::string> names);
    void SendTeam(std::vector<PlayerId> blueTeam, std::vector<PlayerId> redTeam);
    void KickMatch();
    void SetTeam(int actorId, int team);
    void SendTeamInfo(std::vector<std::string> blueTeamNickname, std::vector<std::string> redTeamNickname);
};
