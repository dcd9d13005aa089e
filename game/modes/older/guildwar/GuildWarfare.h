// The guild war: two sides, each with a field of its own. No button leads there yet; `GuildWarfare` is the way in.
#pragma once
#include "engine/ui/Controls.h"
#include "game/battle/hud/ForestHUDScreen.h"
#include "game/battle/rules/Exchange.h"
#include "game/multiplayer/companions/PhotonNetworkPetController.h"

struct TempPlayerData {
    std::string NickName;
    float Hp = 0, MaxHp = 0, Mp = 0, MaxMp = 0;
    int Level = 0;
};

struct TestStaticData {
    using eTeam = PhotonNetworkPetController::eTeam;
    static inline eTeam& m_eTeam = PhotonNetworkPetController::ownTeam;
    static inline int CompanionCount = 0, DumyCount = 0;
    static constexpr const char *Team1Channel = "Guild Wars Channel Blue", *Team2Channel = "Guild Wars Channel Green",
                                *GuildWar_SceneName = "Varov Avaz2";
    static inline List<TempPlayerData> g_Team_1, g_Team_2;
};

struct GuildDamgaFontPool {  // shows damage numbers on the guild war's field
    static void StartText(Color color, Vec3 at, int size, double damage);
};

class GuildWarfare : public Component {
public:
    Ref<Node> obj;  // the window in which the player chooses a side
    void OnWarfareButtonClick() { obj->SetActive(!obj->IsActiveIgnoringParents()); }
    void OnStartGuildWarfare(int side);  // 0: blue, 1: green, else the side chosen before
    void OnFirstFrame() override { obj->SetActive(false); }
};

class PortalManager : public Component {  // each side sees only one of the two portals
public:
    Ref<Node> m_LeftPortal, m_RightPortal;
    void OnFirstFrame() override;
};

class GuildHUDScreen : public ForestHUDScreen {  // shows neither stamina nor experience, as the field has none
public:
    Ref<Image> playerIcon;
    void PlayerUpdate() {
        ShowHp();
        ShowMp();
    }
    void InitializeEXPSlider() override {}
    void OnFirstFrame() override;
    void OnFrame() override { PlayerUpdate(); }
};

class GuildUIParent : public ActiveScreen {};

class PetGuildController : public Component {  // a companion that does nothing by itself
public:
    bool m_Hit = false, m_Die = false;
    bool GamePause() const { return true; }
    bool Hit() const { return m_Hit; }
    bool Die() const { return m_Die; }
};

class TestBackbutton : public Component {  // leads to the village without the pause panel
public:
    void OnReturnUpdate();
};

// Sends the player's side, and two counts for tests, which the other games only write to their logs.
class PhotonStaticData : public Component, public Told {
public:
    void State(Exchange& with) override;
    void OnCreated() override { Begin(*this); }
};

class TestGuildWarScreen : public Component {  // for tests: the frame rate, and the players in the room
public:
    Ref<Text> NowFrame, WorstFrame, BastFrame, RoomPlayerCount, Team_1_Count, Team_List;
    Ref<InputField> DumyInputField;
    float deltaTime = 0, worstFps = 100, bastFps = 0;

    void OnCreated() override { TestStaticData::DumyCount = 0; }
    void OnDumyCreate();
    void OnFrameResetButtonClick() {
        worstFps = 200;
        bastFps = 0;
    }
    void OnFrame() override;
};
