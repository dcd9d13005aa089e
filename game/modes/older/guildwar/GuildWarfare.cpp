#include "game/modes/older/guildwar/GuildWarfare.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"

using namespace GameInformation;
using Data = TestStaticData;

FIELDS(GuildWarfare, Component, obj)
CALLS(GuildWarfare, OnWarfareButtonClick, OnStartGuildWarfare)
FIELDS(PortalManager, Component, m_LeftPortal, m_RightPortal)
FIELDS(GuildHUDScreen, ForestHUDScreen, playerIcon)
FIELDS(GuildUIParent, ActiveScreen)
FIELDS(PetGuildController, Component, m_Hit, m_Die)
FIELDS(TestBackbutton, Component)
CALLS(TestBackbutton, OnReturnUpdate)
FIELDS(PhotonStaticData, Component)
FIELDS(TestGuildWarScreen, Component, NowFrame, WorstFrame, BastFrame, RoomPlayerCount, Team_1_Count, Team_List,
       DumyInputField)
CALLS(TestGuildWarScreen, OnFrameResetButtonClick, OnDumyCreate)

void GuildWarfare::OnStartGuildWarfare(int side) {
    std::string field = "aChannel1";
    if (side == 0) {
        Data::m_eTeam = Data::eTeam::blue;
        field = Data::Team1Channel;
    }
    if (side == 1) {
        Data::m_eTeam = Data::eTeam::Green;
        field = Data::Team2Channel;
    }
    RoomClient::Game().SetLocalName(FinalUsername, userUniqueID);
    GameInfoProperties::SetProperties();
    Ways::To(Data::GuildWar_SceneName, ForestType::NONE, field);
}

// --- The field: nobody has to be beaten there

class GuildGenerator : public ForestGenerator_Base {
public:
    explicit GuildGenerator(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        monsterNeedTokill = 1;  // 0 would mean that the fight is over
    }
    std::string Title() const override { return Localization::Localize("Guild war"); }
    void SpawnWave() override {}
    void Run() override { UpdatePlayerState(); }
};

// Each side has a field of its own. All players there are on the same side, and can't strike each other.
static const bool modeRegistered = Mode::Add(
    {.scene = Data::GuildWar_SceneName,
     .core = Mode::New<GuildGenerator>,
     .players = 100,
     .allowsSpeedChoice = false,
     .isGuildWar = true,
     .shotSpeedFactor = 10,
     .showCompanionDamage = [](Vec3 at, double damage) { GuildDamgaFontPool::StartText(White, at, 30, damage); }});

void PortalManager::OnFirstFrame() {
    m_LeftPortal->SetActive(Here::room != Data::Team1Channel);
    m_RightPortal->SetActive(Here::room != Data::Team2Channel);
    for (auto& portal : {m_LeftPortal, m_RightPortal}) portal->Get<SkeletonAnimation>()->SetAnimationName("template");
}

void GuildHUDScreen::OnFirstFrame() {
    constexpr float size = .8f;
    node->SetLocalScale({size, size, size});
}

// --- For testing

void TestBackbutton::OnReturnUpdate() {
    Character_Location = "Lobby";
    ChannelNumber = 0;
    LeaveStage::Now();
}

void PhotonStaticData::State(Exchange& with) {
    auto log = [](int companions, int others) { Log(Format("{0} , {1}", others, companions)); };
    int companions = 0;
    with(Data::m_eTeam, [](auto) {});
    with(Data::CompanionCount, [&](int received) { companions = received; });
    with(Data::DumyCount, [&](int received) { log(companions, received); });
}

void TestGuildWarScreen::OnDumyCreate() {
    constexpr std::size_t digits = 9;
    auto& text = DumyInputField->text;
    if (text.empty() || text.size() > digits || text.find_first_not_of("0123456789") != text.npos) return;
    Data::DumyCount = ParseInt(text);
    Log(text);
}
void TestGuildWarScreen::OnFrame() {
    deltaTime += (Time::unscaledDelta - deltaTime) * .1f;
    float fps = 1 / std::max(deltaTime, 1e-6f);
    worstFps = std::min(worstFps, fps);
    bastFps = std::max(bastFps, fps);
    for (auto& [label, rate] : {std::pair(NowFrame, fps), {WorstFrame, worstFps}, {BastFrame, bastFps}})
        label->text = ToText(rate, "###.##");
    RoomPlayerCount->text = Format("{0}명", int(RoomClient::Game().Players().size()));
    Team_1_Count->text = Format("{0}명", Data::g_Team_1.Count());
    Team_List->text.clear();
    for (auto& member : Data::g_Team_1)
        Team_List->text += Format("{0},{1},{2}\n", member.NickName, member.Level, member.Hp);
}

void GuildDamgaFontPool::StartText(Color color, Vec3 at, int size, double damage) {
    DamageTexts::Show(at, damage == 0 ? "Miss" : ToText(damage), color, size);
}
