// The gates of the boss raids: whether each boss fights or rests, and how many players fight him.
#pragma once
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/items/BenchScreen.h"

class BossRaidRoomListScreen;

class BossRaidRoomData : public Component {  // one gate
public:
    Ref<SkeletonAnimation> skeleton;
    Ref<Text> bossName, count, regenTimerText, outcome;
    Ref<Button> button;
    Ref<Image> face;  // portrait of the boss
    Ref<BossRaidRoomListScreen> roomScreen;

    int roomId = 0, maxMember = 0, currentMember = 0;
    std::string photonRoomName, boss;
    int level = 0;    // level of the boss
    int isClear = 0;  // 0: the boss fights; 1: he was beaten; -1: his time ran out first
    bool hasRegenTime = false;
    float passTime = 1;
    DateTime curRegenTime;  // when the boss comes back

    void ResetData();
    void SetData(int id, int maxMembers, int memberCount, const std::string& roomName, int isDie,
                 const std::string& bossKind, const std::string& regenTime);
    void JoinRoomButtonClick();
    void JoinRoomPVPButtonClick();
    void OnFrame() override;

private:
    Task Join(bool pvp);
    void ShowBoss();
    void ShowMemberCount();
    std::string OutcomeOrLevel() const;
    void SetRegenTime(const std::string& regenTime);
};

class BossRaidRoomListScreen : public BenchScreen {
public:
    List<Ref<BossRaidRoomData>> buttons;  // the last one leads to the raid where players fight each other
    bool isJoiningPvpRaid = false;        // the player has tapped that last gate
    bool isEntering = false;              // the player has tapped a gate, and the server has not answered yet

    void Show() override;
    void ButtonOnOff(bool isActive);
    void OnShopButtonClick();
    void ShowInfoPanelButtonClick();
    void OnTeamButtonClick();
    void OnQueueButtonClick();

private:
    void GetListData(const JSONNode& answer);
    void JoinBossRaid(const JSONNode& answer);
    void EnterRaid();
    Task PollRooms();
    Task OnButton();
    TaskHandle coroutine;
    bool hasRoomList = false;
};
