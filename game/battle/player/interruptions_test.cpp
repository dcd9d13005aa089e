// After every interruption the character can act again: each of its actions is tried with each interruption.
#include <gtest/gtest.h>

#include <set>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Mover.h"
#include "game/Start.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/hud/StageControls.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/SkillMoves.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Here.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/net/Ask.h"
#include "game/net/WWWUtility.h"
#include "tests/Monsters.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;

namespace {

PlayerController& Player() { return *PlayerController::playerController(); }
PlayerControlEvent& Body() { return *PlayerControlEvent::playerControlEvent(); }
ControllerScreen& Buttons() { return *Player().controllerScreen; }
ForestGenerator& Stage() { return *GeneratorParent::forestGenerator; }
bool Plays(std::string_view motion) { return Player().player->AnimationName().find(motion) != std::string::npos; }

void Blow() {
    Buttons().OnAttackClick();
    Loop::Run(1);
}
void Jump() { Input::Press("Up", 8); }
void Cast(const std::string& skill) {
    auto& slot = SkillsDataHandler::Instance().EquippedSkillsSlotList[0];
    slot.skillItemData->skillName = skill;
    Buttons().ShowSkills();
    Buttons().skillSlotTimer = {};
    Buttons().OnSkillSlot1Click();
    Loop::Run(1);
}
void Suffer(double damage, bool heavy = false) {
    Body().FallDownCount = heavy;
    Body().PlayerTakeDamage(damage, true, "Wolf");
}

void Switch(bool autoPlay) {
    auto buttons = Node::FindActive("AutoPlay")->Get<Forest_AutoPlay>();
    if (autoPlay)
        buttons->AutoPlayOn();
    else
        buttons->AutoPlayOff();
}

void Fall() {
    Suffer(1e9);
    Loop::RunUntil([] { return Buttons().checkDie; }, 10);
    Stage().Revive();
}
void LoseLine() {  // a lost connection: the stage stays, but the character is made again
    Here::Remove(Player().parent);
    Loop::Run(3);
    Here::Make("PlayerMaleForest")->SetPosition({4.95f, -2.7f});
    Stage().Controllerjoystick->SetActive(true);  // auto play has hidden it
    Loop::Run(2);
}

void JumpTwice() {
    Jump();
    Loop::Run(6);
    Jump();
}
void StrikeTwice() {
    Blow();
    Loop::Run(29);
    Blow();
}
void StrikeFiveTimes() {
    for (int i = 0; i < 4; i++) {
        Blow();
        Loop::Run(34);
    }
    Blow();
}
void StrikeInTheAir() {
    Jump();
    Loop::Run(8);
    Blow();
}
void StrikeDownFromTheAir() {
    Jump();
    Buttons().isCanAttackSpecialCombo = true;
    Buttons().StartTask(Buttons().SpecialCombo(.4f));
    Blow();
}
void ChargeInTheAir() {
    Jump();
    Loop::Run(8);
    Cast("Charge");
}

struct Event {
    const char* name;
    void (*happens)();
    int frames = 0;  // so many frames pass afterwards
};

const Event doings[] = {
    {"stands", [] {}},
    {"runs", [] { Input::Press("Right", 20); }},
    {"begins a jump", [] { Input::Press("Up", 2); }},
    {"jumps", Jump, 10},
    {"jumps twice", JumpTwice, 4},
    {"strikes", Blow, 8},
    {"strikes, and will again", StrikeTwice},
    {"strikes for the fifth time", StrikeFiveTimes, 3},
    {"strikes in the air", StrikeInTheAir, 4},
    {"strikes down from the air", StrikeDownFromTheAir, 9},
    {"begins Bash", [] { Cast("Bash"); }, 6},
    {"ends Bash", [] { Cast("Bash"); }, 62},
    {"charges", [] { Cast("Charge"); }, 30},
    {"charges in the air", ChargeInTheAir, 20},
    {"whirls", [] { Cast("Tornado Slash"); }, 80},
    {"throws blades while time is slow", [] { Cast("Unlimited Blades"); }, 116},
    {"rages", [] { Cast("Madness"); }, 120},
    {"flinches", [] { Suffer(1); }, 4},
    {"is frozen", [] { Body().Freeze(1, true); }, 20},
    {"is stunned", [] { Body().SetStun(.5f); }, 5},
    {"gets up", Fall, 10},
    {"fights by itself", [] { Switch(true); }, 20},
};

const Event interruptions[] = {
    {"nothing", [] {}},
    {"a light hit", [] { Suffer(1); }},
    {"a heavy hit", [] { Suffer(1, true); }},
    {"a stun", [] { Body().SetStun(.5f); }},
    {"frost", [] { Body().Freeze(1, true); }},
    {"a blow", [] { Blow(); }},
    {"a skill", [] { Cast("Bash"); }},
    {"a skill for the air", [] { Cast("Sword Cannon"); }},
    {"a jump", [] { Input::Press("Up", 3); }},
    {"the pause",
     [] {
         Stage().SetPaused(true);
         Loop::Run(20);
         Stage().SetPaused(false);
     }},
    {"auto play, on and off",
     [] {
         Switch(true);
         Loop::Run(15);
         Switch(false);
     }},
    {"a fall", Fall},
    {"a lost line", LoseLine},
    {"a fall while the line is lost",
     [] {
         Suffer(1e9);
         Loop::Run(30);
         LoseLine();
         Fall();
     }},
};

struct Interruptions : testing::Test {
    List<std::string> errors;
    LogWatcher before;

    void SetUp() override {
        before = SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.Add(std::string(line));
            return isError;
        });
        GameStart::Prepare();
        SceneName = "Forest";
        forestType = ForestType::FOREST;
        CurMap = "Battle";
        CurHp = MaxHp = 1e6;
        CurMp = MaxMp = 1e6f;
        PlayerMovementSpeed = .8f;
        PlayerMovementSpeedTimescale = 1;
        Tutorial_ID = completedTutorialId;
        PlayerLevel = 1;  // from level 20 on time runs faster
        monsterNeedTokill = 1000;
        auto& slots = SkillsDataHandler::Instance().EquippedSkillsSlotList;
        SkillsDataHandler::Instance().InitializeEquippedSkillsSlotList();
        slots[0].skillItemData->skillStatus = SkillsItem::SkillStatus::EQUIPPED;
        slots[0].skillSlotState = SkillsSlotData::SlotState::FULL;
        Scenes::Load("Forest");
        ASSERT_TRUE(Loop::RunUntil([] { return GeneratorParent::forestGenerator && Stage().entranceComplete; }, 20));
        errors.clear();
    }
    void TearDown() override {
        SetisAutoPlay(false);
        Loop::Reset();
        Templates::Clear();
        SkillsDataHandler::Instance().Clear();
        monsterNeedTokill = 0;
        CurMap.clear();
        CurHp = MaxHp = 0;
        forestType = ForestType::NONE;
        SceneName.clear();
        SetLogWatcher(before);
        EXPECT_EQ(errors, List<std::string>());
    }

    // A monster that stays stunned, in front of the player, who looks to the right.
    static Ref<EnemyControlEvent> Victim(Vec3 player, float apart) {
        Ref<Node> root = MakeMonster("Lupin", {.health = 1e12, .attackMin = 50, .attackMax = 100, .defence = 10});
        Player().parent->SetLocalPosition(player);
        Player().ChangeFlipX(true);
        root->SetParent(Player().parent->Parent());
        root->SetLocalPosition({player.x + apart, 0, 0});
        auto monster = root->Child(0)->Get<EnemyControlEvent>();
        Loop::Run(2);
        monster->isStunFragment = true;
        monster->stunDuration = 1e6f;
        return monster;
    }
    static int BlowsMet(const EnemyControlEvent& monster) {
        int met = 0;
        for (int frame = 0; frame < 60 * 6; frame++) {
            double before = monster.m_pEnemyInfo->tempEnemyHp;
            Loop::Step();
            met += monster.m_pEnemyInfo->tempEnemyHp < before;
        }
        return met;
    }

    // Lets the character run, strike, cast and jump. Returns what it cannot do, or "".
    static std::string ActsAgain() {
        // no server answers here
        CancelRequests();
        WWWUtility::AbandonOpenRequests();
        if (isAutoPlay()) Switch(false);
        Loop::RunUntil(
            [] { return !PlayerAction::Any() && Player().IsGrounded() && !Body().isStun && !Body().isFreeze; }, 8);
        Loop::Run(2);
        for (const char* way : {"Right", "Left"}) {
            float x = Player().parent->Position().x;
            Input::Press(way, 20);
            if (std::abs(Player().parent->Position().x - x) < 1) return std::string("run ") + way;
        }
        Loop::Run(5);
        Blow();
        if (!Plays("[Attack]")) return "strike";
        Loop::Run(60);
        Cast("Bash");
        if (!Plays("Bash")) return "cast";
        Loop::Run(100);
        Jump();
        if (Player().IsGrounded()) return "jump";
        Blow();
        if (!Plays("Aerial")) return "strike in the air";
        Loop::RunUntil([] { return Player().IsGrounded(); }, 5);
        Loop::Run(10);
        if (!Plays("Idle")) return "stand still, but plays " + Player().player->AnimationName();
        return "";
    }
};

}  // namespace

TEST_F(Interruptions, EachBlowOfASkillMeetsWhoStandsBeforeIt) {
    Vec3 start = Player().parent->LocalPosition();
    for (auto [skill, blows] : {std::pair("Bash", 1),
                                {"Sword Impact", 3},
                                {"Charge", 1},
                                {"Sword Cannon", 1},
                                {"Raging Force", 2},
                                {"Blade Rain", 4},
                                {"Tornado Slash", 4},
                                {"Unlimited Blades", 5},
                                {"Fatal Slash", 1},
                                {"Madness", 5}}) {
        auto monster = Victim(start, 2);
        Cast(skill);
        EXPECT_GE(BlowsMet(*monster), blows) << skill;
        Here::Remove(monster->Root());
        Loop::Run(60);
    }
}

TEST_F(Interruptions, ASkillThatIsCutShortDoesNotStrikeInTheNextOnesMotion) {
    Vec3 start = Player().parent->LocalPosition();
    Cast("Fatal Slash");
    Loop::Run(int(SkillMove::Find("Fatal Slash")->free * 60) + 1);
    auto monster = Victim(start, 2);  // made after "Fatal Slash", whose hit would throw it out of reach
    Cast("Bash");
    ASSERT_TRUE(Plays("Bash"));
    EXPECT_EQ(BlowsMet(*monster), 1);
}

// The last hit of these skills throws monsters farther than the hits before.
TEST_F(Interruptions, ASkillsLastBlowThrowsThemDown) {
    constexpr int tries = 6;  // a monster may by chance fall out of the last blow's way
    Vec3 start = Player().parent->LocalPosition();
    for (auto [skill, end, apart] : {std::tuple("Sword Impact", "Sword Impact Last", 2),
                                     {"Blade Rain", "Energy Burst Last", 4},
                                     {"Tornado Slash", "Shockwave Last", 2},
                                     {"Unlimited Blades", "Unlimited Blades Air", 4},
                                     {"Madness", "Madness Last", 2}}) {
        bool thrown = false;
        float farthest = 0;
        for (int i = 0; i < tries && !(thrown && farthest > 2); i++) {
            auto monster = Victim(start, float(apart));
            Cast(skill);
            float from = monster->node->Position().x;
            for (int frame = 0; frame < 60 * 6; frame++) {
                Loop::Step();
                for (std::string side : {" Air", " Left", " Air Left", ""})
                    thrown |= monster->enemyBounceGround->IsPlaying(end + side);
                farthest = std::max(farthest, std::abs(monster->node->Position().x - from));
            }
            Here::Remove(monster->Root());
            Loop::Run(60);
        }
        EXPECT_TRUE(thrown) << skill;
        EXPECT_GT(farthest, 2) << skill;
    }
}

TEST_F(Interruptions, OnceASkillIsDoneTheStickLeads) {
    for (const char* skill : {"Charge", "Fatal Slash"}) {
        Cast(skill);
        Loop::Run(int(SkillMove::Find(skill)->free * 60) + 3);
        ASSERT_TRUE(Plays(skill)) << "it still comes to rest";
        float x = Player().parent->Position().x;
        Input::Press("Right", 12);
        EXPECT_GT(Player().parent->Position().x, x + 1) << skill;
        Loop::Run(30);
        EXPECT_TRUE(Plays("Idle")) << skill;
    }
}

TEST_F(Interruptions, AFingerLeadsFromThePadsMiddle) {
    auto stick = UGUIjoystick::Get();
    Vec2 middle = SceneView::MiddleOnScreen(*stick->joystick);
    for (Vec2 way : {Vec2{-1, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{0, -1}}) {
        Input::ProcessEvents({.touches = {{1, TouchEvent::Phase::Begin, middle + way * 80}}});
        EXPECT_LT((stick->InputVector - way).Length(), .01f) << way.x << " " << way.y;
        Input::ProcessEvents({.touches = {{1, TouchEvent::Phase::End, middle}}});
    }
}

TEST_F(Interruptions, AThumbThatWaitsForTheStickLeadsAsItComes) {
    Vec2 right = SceneView::MiddleOnScreen(*UGUIjoystick::Get()->joystick) + Vec2{80, 0};
    Switch(true);
    Loop::Run(2);
    Input::ProcessEvents({.touches = {{1, TouchEvent::Phase::Begin, right}}});
    Loop::Run(20);
    EXPECT_EQ(UGUIjoystick::Get()->InputVector, Vec2());
    for (bool again : {false, true}) {
        if (again) {
            Switch(true);
            Loop::Run(2);
        }
        Switch(false);
        Loop::Run(2);
        EXPECT_TRUE(UGUIjoystick::Get()->isRight()) << again;
    }
    Input::ProcessEvents({.touches = {{1, TouchEvent::Phase::End, right}}});
    EXPECT_EQ(UGUIjoystick::Get()->InputVector, Vec2());
}

TEST_F(Interruptions, WhoRunsOrJumpsAndIsFrozenStands) {
    for (bool jumps : {false, true}) {
        if (jumps) {
            Jump();
            Loop::Run(6);
            Jump();
        } else
            Input::Press("Right", 20);
        ASSERT_TRUE(Plays(jumps ? "Jumpx2" : "Running"));
        PlayerControlEvent::playerControlEvent()->Freeze(1, true);
        Loop::Run(120);
        EXPECT_TRUE(Plays("Idle")) << Player().player->AnimationName();
        Loop::Run(180);
    }
}

TEST_F(Interruptions, FrostKillsNobodyWhoHasWon) {
    PlayerControlEvent::playerControlEvent()->Freeze(1, true);
    CurHp = 5;
    Stage().isIncreaseExp = true;
    Loop::Run(150);
    EXPECT_GE(CurHp, 1);
}

TEST_F(Interruptions, NothingHoldsTheCharacterForEver) {
    for (auto& doing : doings)
        for (auto& interruption : interruptions) {
            CurHp = MaxHp;
            CurMp = MaxMp;
            doing.happens();
            Loop::Run(doing.frames);
            interruption.happens();
            std::string missing = ActsAgain();
            EXPECT_EQ(missing, "") << "it " << doing.name << ", then comes " << interruption.name;
            if (!missing.empty()) {  // so that the next case starts with a free character
                LoseLine();
                Loop::Run(300);
            }
        }
}
