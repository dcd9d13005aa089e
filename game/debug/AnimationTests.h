// Scenes in which one looks at figures: their motions, shots, looks and sounds.
#pragma once
#include "engine/sound/AudioSource.h"
#include "game/core/Game.h"

class PetTestScript : public Component {  // plays a companion's motions, and shoots
public:
    Ref<SkeletonAnimation> m_skele;
    Ref<Node> m_targetTrans;
    float m_bulletSpeed = .2f;                // units a frame
    std::string m_animName = "Idle", bullet;  // the figure of its shots; none: it has none
    bool m_animLoop = true, m_bulletFire = true, m_soundOn = true;

    void Play(std::string motion);
    void OnClickStartAnim() { Play(m_animName); }
    static int ShotKind(std::string_view motion);  // 0 ordinary, 1 the second attack, 2 a skill

private:
    Task Shoot(std::string motion);
};

class TestingAnim : public Component {  // a figure in one of its motions, by number
public:
    void OnAnimationPlay(int animType);
};

class testCombo : public Component {  // the key A strikes, and again while a blow lasts
public:
    float iCount = 0;  // frames of this blow
    void OnFrame() override;

private:
    void Go(const std::string& motion, bool loop);
};

class testskin : public Component {  // the key A undresses a figure
public:
    void OnFrame() override;
};

class TestAnimation : public Component {  // a sound with each new motion
public:
    Ref<AudioSource> audioSource;
    std::string audioClip;
    float DelayTime = 0, audiosourcesTime = 0;  // seconds; into the clip
    void OnFrame() override;

private:
    std::string now;
};

struct TestSceneMng {
    static void NextScene(const std::string& sceneName);  // without what nobody uses any more
};

class testChar : public Component {  // a figure's motion and skin by number
public:
    void Show(int motion, int skin);
};
