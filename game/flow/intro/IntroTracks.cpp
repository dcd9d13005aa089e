// The intro's sounds and subtitles. Their times are seconds since the scene began.
#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"

struct IntroSound {
    float at;
    const char *name, *womanName = name;
};
static const std::vector<IntroSound> tracks[] = {{{0, "IntroFirstBGM"}, {161.8, "IntroSecondBGM"}},
                                                 {{0, "IntroBurning"}},
                                                 {{9.7, "IntroMonsterFootstep"},
                                                  {11.4, "IntroMonsterFootstep"},
                                                  {12.9, "IntroMonsterFootstep"},
                                                  {14.8, "IntroMonsterFootstep"},
                                                  {16.1, "IntroMonsterFootstep"},
                                                  {18.5, "IntroMonsterGrawl"},
                                                  {22.8, "IntroMonsterFootstep"},
                                                  {24, "IntroMonsterFootstep"},
                                                  {25.3, "IntroMonsterFootstep"},
                                                  {26.9, "IntroMonsterFootstep"},
                                                  {33.4, "IntroMonsterHit"},
                                                  {38.5, "IntroMonsterFootstep"},
                                                  {39.9, "IntroMonsterFootstep"},
                                                  {41.2, "IntroMonsterFootstep"},
                                                  {42.7, "IntroMonsterFootstep"},
                                                  {118.9, "IntroGuardianScreaming"},
                                                  {123.6, "IntroMonsterFootstep"},
                                                  {125.1, "IntroMonsterFootstep"}},
                                                 {{1.5, "IntroHeroFootStep"},
                                                  {5.9, "IntroMaleSwordman1", "IntroFemaleSwordman1"},
                                                  {7.2, "IntroSolider"},
                                                  {9.2, "IntroMaleSwordman2", "IntroFemaleSwordman2"},
                                                  {23.7, "IntroMonster1"},
                                                  {29, "IntroMaleSwordman3", "IntroFemaleSwordman3"},
                                                  {32.5, "IntroMonster2"},
                                                  {32.7, "IntroMaleSwordman4", "IntroFemaleSwordman4"},
                                                  {38.5, "IntroMonster3"},
                                                  {49.5, "IntroMonster4"},
                                                  {54, "IntroGuardian1"},
                                                  {62, "IntroMonster5"},
                                                  {83.2, "IntroGuardian2"},
                                                  {93.2, "IntroMonster6"},
                                                  {126.1842, "IntroMonster7"},
                                                  {164.6362, "IntroGuardian3"}},
                                                 {{4.2, "IntroSoliderSound2"},
                                                  {33.49911, "IntroHeroAttack"},
                                                  {34.07, "IntroUserBounce"},
                                                  {49.02309, "IntroGuardianShotEffect"},
                                                  {49.84014, "IntroMonsterHitEffect"},
                                                  {108, "IntroMonsterEnergyGain"},
                                                  {112.4, "IntroGuardianSkillStart"},
                                                  {112.8, "IntroGuardianSkillComplete"},
                                                  {114.4, "IntroGuardianSwordAttack"},
                                                  {115.7, "IntroGuardianSword"},
                                                  {118.5786, "IntroMonsterSpecialAttack"},
                                                  {150.5, "IntroMonsterDisapper"},
                                                  {196.7732, "IntroGuardianTransport"},
                                                  {208.8002, "IntroGuardianDying"}}};

// Heavy sounds shake the picture as they begin.
struct ScreenShake {
    std::string_view sound;
    float strength, seconds;
};
constexpr ScreenShake weights[] = {{"IntroMonsterFootstep", 6, .35f},      {"IntroMonsterHit", 12, .5f},
                                   {"IntroUserBounce", 14, .5f},           {"IntroMonsterHitEffect", 16, .5f},
                                   {"IntroMonsterEnergyGain", 5, 4},       {"IntroGuardianSword", 16, .5f},
                                   {"IntroMonsterSpecialAttack", 18, .5f}, {"IntroMonsterDisapper", 18, .5f}};

class introSoundScript : public Component {
public:
    void OnFirstFrame() override {
        for (auto& track : tracks) StartTask(Play(track));
    }

private:
    Task Play(const std::vector<IntroSound>& track) {
        constexpr bool isEffect = true, loops = false;
        float lastSoundAt = 0;
        for (auto& sound : track) {
            co_await Seconds(sound.at - lastSoundAt);
            lastSoundAt = sound.at;
            std::string_view name = GameInformation::CharacterPlayer == 0 ? sound.name : sound.womanName;
            const float delay = name == "IntroFemaleSwordman4" ? 1 : 0;  // the woman cries out later in her leap
            MemoryPool_Sound::Instance()->NewItem(name, isEffect, loops, delay);
            for (auto& weight : weights)
                if (weight.sound == name) node->Get<CameraShake>()->Shake(weight.strength, weight.seconds);
        }
    }
};
FIELDS(introSoundScript, Component)

struct Subtitle {
    float from, to;
    const char* text;
    bool isSpokenByMonster = false;
};
constexpr Subtitle subtitles[] = {
    {6, 7, "무슨 일이야?"},
    {7.3, 9.2, "여기서 떠나 어서..."},
    {9.2, 12, "이봐 정신차려!"},
    {12, 16.2, "무슨 일이 일어난 거지? 대체 어떻게 되어가는 거야?"},
    {16.2, 21, "아니! 어떻게 저런 강력한 몬스터가 여기에 있지?"},
    {21, 24.3, "어둠의 벽을 아무도 눈치채지 못하게 건너다니..."},
    {24.3, 28.2, "고작 한 명이 나를 막는 것이냐?", true},
    {29, 30, "몬스터..."},
    {30.8, 31.8, "나의 칼을 받아라!..."},
    {32.8, 35, "어리석은 놈!", true},
    {39.5, 44.8, "너 같은 녀석이 나를 해치울 수 있을 거라고 생각했냐?", true},
    {44.8, 48.5, "이제 그만 끝이다!", true},
    {49.7, 51.4, "크헉~~헉!", true},
    {51.4, 54.5, "아니! 누구냐?", true},
    {54.5, 61.4, "몬스터, 여기는 니가 올 장소가 아니다. 돌아가라. 너의 세계로."},
    {62.44, 68.9, "여신 프레이야, 너혼자 막는다고 될거 같으냐?", true},
    {69, 76.5, "곧 마왕 바르바할님이 부활하실 날이 멀지 않았다.", true},
    {77, 82, "Orvane는 곧 우리 손에 떨어질 것이다.", true},
    {84.8, 91, "그런 일은 절대 일어나지 않는다. 내가 널 원래 있던 곳으로 돌려놓겠다."},
    {93.9, 101.2, "어리석구나 여신이여!", true},
    {101.2, 113.5, "마의 힘으로 다시 태어난 우리를 너 혼자서 막을 수 있을 거 같으냐? 자~ 각오해라!", true},
    {126.1989, 137, "커헉!!!! 대체 뭐지? 어떻게 이런 기운이 나오는 거지?", true},
    {138.1, 144.1, "? 으...움직일 수가 없어...으악~~~", true},
    {145.5, 150, "크..커헉.. 분하지만 이건 절대 끝이 아니다!", true},
    {151.05, 160.5, "널 끝장 내러 마왕님과 다시 돌아올 것이다! 으~~윽!!!", true},
    {170.6362, 177.211, "남아있는 모든 생명력을 다 소모하여 더 이상은 저도 버틸 수가 없네요...."},
    {177.9, 185.4, "아마도 당신은 내가 찾고 있던, 강인 하고 순수한 영혼을 지닌 용사인 것 같군요."},
    {188.2, 197, "저의 몸속에 있는 마지막 힘 Orvane의 조각을 당신께 드릴게요."},
    {197.2, 201.45, "이 모험에서 당신의 힘이 되어줄 것입니다."},
    {201.7, 208.3, "나의 영혼이 항상 당신과 함께 할 거에요."},
    {207.9, 210.5, "그럼 안녕."}};

class IntroSub : public Component {
public:
    Ref<Text> ContentsText;
    float timer = 0;
    void OnFrame() override {
        timer += Time::delta;
        auto now = std::find_if(std::begin(subtitles), std::end(subtitles),
                                [this](auto& part) { return timer >= part.from && timer < part.to; });
        if (now == std::end(subtitles)) return void(ContentsText->text.clear());
        std::string words = Localization::Localize(now->text);
        ContentsText->text = now->isSpokenByMonster ? "<color=#FF7F00FF>" + words + "</color>" : words;
    }
};
FIELDS(IntroSub, Component, ContentsText)
