// Drives the arena's fight: waits for everybody, counts down, looks each second whether a side is out, and tells how it
// ended.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/modes/arena/field/ArenaField.h"
#include "game/multiplayer/players/PhotonNetworkMovement_Arena.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using Data = ArenaStaticData;

// --- The field

constexpr float left = -16.59f, right = 14.79f, bottom = -12.205f, top = -3.065f;

static int OwnSide() { return int(Data::m_eTeam); }
static int OtherSide() { return int(Data::m_eTeam == eTeam::Red ? eTeam::Blue : eTeam::Red); }

float ArenaField::StartOf(int side) { return eTeam(side) == eTeam::Blue ? -15.36f : 13.8f; }
Vec2 ArenaField::Size() { return {right - left, top - bottom}; }
Vec3 ArenaField::Inside(Vec3 at, float apart) {
    float y = std::clamp(at.y, bottom + apart, top - apart);
    return {std::clamp(at.x, left + apart, right - apart), y, y};
}

static int FirstAlly() {  // players stand before them
    constexpr int team = 3;
    return team - int(ArenaHandler::aliasAiData.size());
}
Shared<AIPlayerData> ArenaField::DataOf(int side, int place) {
    bool own = side == OwnSide();
    auto& all = own ? ArenaHandler::aliasAiData : ArenaHandler::enemyAiData;
    std::size_t i = std::size_t(own ? place - FirstAlly() : place);
    return i < all.size() ? all[i] : Shared<AIPlayerData>();
}

static Vec3 Start() {
    constexpr float middle = -6.5f, apart = 3;
    float y = middle + (Data::posIndex == 1 ? apart : Data::posIndex == 2 ? -apart : 0);
    return {ArenaField::StartOf(OwnSide()), y, y};
}

class ArenaCamera : public PlayerController_Camera {
public:
    void Init(PlayerController& who) override {
        Take({0, 3.5f, -10}, who.parent->Position().x);
        if (auto camera = Camera::Main()) camera->size = 7.8f;
    }
    void Run(PlayerController& who) override {
        constexpr float widest = 10, lowest = -9, highest = 6.5f;
        Vec3 at = who.parent->Position();
        float x = at.x + ahead > widest ? widest : at.x - ahead < -widest ? -widest : at.x + Lead(who);
        Pull(x, std::clamp(at.y, lowest, highest));
    }
};

// --- The fight

class ArenaGenerator : public ForestGenerator_Base {
public:
    explicit ArenaGenerator(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        GameInformation::monsterNeedTokill = 1;  // it goes on
        everybody = false;
        PhotonNetworkMovement_Arena::onAllHere = [] { everybody = true; };
    }

    int Companions() const override { return Data::is1cVS1c ? ForestGenerator_Base::Companions() : 0; }
    void SpawnWave() override {}

    Task Begin() override {
        auto own = PlayerController::playerController();
        if (!Here::Alone()) RoomClient::Game().SetLocalProps({{"ArenaData", own->Data().Text()}});
        co_await Gather();
        if (Here::Leads()) {
            for (int i = 0; i < int(ArenaHandler::enemyAiData.size()); i++) AIControlEvent_Arena::Make(OtherSide(), i);
            for (int i = FirstAlly(); i < FirstAlly() + int(ArenaHandler::aliasAiData.size()); i++)
                AIControlEvent_Arena::Make(OwnSide(), i);
        }
        double until = Time::Real() + patience;
        while (!Alive(OtherSide()) && Time::Real() < until) co_await NextFrame();
    }

    void Init() override {
        if (driver.miniMap) driver.miniMap->SetActive(false);
        driver.timeAttack = std::exchange(driver.StageNameLabel, {});  // it needs a clock, and no title
    }

    void Run() override {
        if (driver.enableEscape) driver.InputExitForest();
        if (Input::Pressed("M")) return ArenaHandler::ToLobby();
        if (!driver.entranceComplete || driver.isIncreaseExp || !IsInRoom()) return;
        if (auto own = PlayerController::playerController()) own->isBattling = true;  // no companion rests
        driver.UpdatePetUseSkill();
        driver.UpdateHPMP();
        driver.UpdateAttackCombo();
        UpdateEndTime();
    }

    void UpdateEndTime() override {
        constexpr float between = 1;
        seconds -= Time::delta;
        if (driver.timeAttack)
            driver.timeAttack->text = TimeSpan::FromSeconds(std::max(seconds, 0.f)).ToString("ss\\:ff");
        if (seconds < 0) return driver.End(Left(OwnSide()) > Left(OtherSide()));
        if ((untilLook -= Time::delta) > 0) return;
        untilLook = between;
        if (bool won = IsOut(OtherSide()); won || IsOut(OwnSide())) driver.End(won);
    }

    void GameOver() override {}  // who has fallen watches

    void Ended(bool won) override {
        SoundManager::StopBGM();
        ArenaHandler::judg = won;
        UIScreenManager::Instance()->Show(Data::Arena_Clear_Screen);
    }

private:
    // The master waits for those who were to come, half a minute at most; all others for his word.
    static Task Gather() {
        constexpr double longest = 30;
        if (Here::Alone()) co_return;
        double until = Time::Real() + longest;
        auto all = [] { return int(RoomClient::Game().Players().size()) >= ArenaHandler::PlayerCountForWait; };
        while (!everybody && Time::Real() < until) {
            if (Here::Leads() && all()) break;
            co_await NextFrame();
        }
        if (Here::Leads() && !everybody)
            Here::Tell(*PlayerController::playerController(), "WaitForPlayerDone", {}, RoomTarget::AllBuffered);
    }

    static bool Alive(int side) {
        auto all = BattleField::Of(Stander::Character);
        return std::any_of(all.begin(), all.end(), [&](auto& one) { return one.side == side && one.hp >= 1; });
    }
    // Who has left may come back.
    bool IsOut(int side) {
        auto all = BattleField::Of(Stander::Character);
        bool stands = std::any_of(all.begin(), all.end(), [side](auto& one) { return one.side == side; });
        double& since = leftAt[side];
        if (stands || since == 0) since = Time::Real();
        return stands ? !Alive(side) : Time::Real() - since > patience;
    }

    // Nothing is decided without the others. Who has missed too much of the fight goes home, and wins nothing.
    bool IsInRoom() {
        if (Here::Alone() || isLost) return !isLost;
        double now = Time::Real(), gone = now - (seenAt ? seenAt : now);
        if (gone > patience) {
            isLost = true;
            DynamicErrorScreen::Say("Bad connection", ArenaHandler::ToLobby);
        } else if (!Here::Waiting())
            seenAt = now;
        return !isLost && seenAt == now;
    }

    static double Left(int side) {  // shares of health
        double sum = 0;
        for (auto& one : BattleField::Of(Stander::Character))
            if (auto fighter = one.side == side ? one.body->Get<PhotonControl>() : Ref<PhotonControl>())
                sum += std::max(one.hp, 0.) / std::max(fighter->Data().MaxHp, 1.);
        return sum;
    }

    static constexpr double patience = 10;
    static inline bool everybody = false;
    float seconds = 20, untilLook = 1;
    std::map<int, double> leftAt;  // by side
    double seenAt = 0;             // the room
    bool isLost = false;
};

static const bool here = Mode::Add({.scene = "ArenaField",
                                    .core = Mode::New<ArenaGenerator>,
                                    .character = "Arena",
                                    .companion = "Arena",
                                    .players = 6,
                                    .side = OwnSide,
                                    .start = Start,
                                    .camera = PlayerController_Camera::New<ArenaCamera>,
                                    .twoAxes = true,
                                    .stride = .3f,
                                    .charge = 15,
                                    .band = .3f,
                                    .oneTempo = true,
                                    .speedButtons = false,
                                    .potions = false,
                                    .countsDown = true});
