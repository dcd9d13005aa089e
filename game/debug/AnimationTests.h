// Components for developers' test scenes: they show a figure's motions, shots, looks and sounds.
#pragma once
#include "engine/sound/AudioSource.h"
#include "game/core/Game.h"

class PetTestScript : public Component {  // plays a companion's motion, and fires its shot
public:
    Ref<SkeletonAnimation> m_skele;
    Ref<Node> m_targetTrans;
    float m_bulletSpeed = .2f;                // how far a shot flies in a frame
    std::string m_animName = "Idle", bullet;  // the skeleton of its shots; "": it never shoots
    bool m_animLoop = true, m_bulletFire = true, m_soundOn = true;

    void Play(std::string motion);
    void OnClickStartAnim() { Play(m_animName); }
    static int ShotKindForMotion(std::string_view motion);  // 0: the first attack, 1: the second, 2: a skill

private:
    Task FireShot(std::string motion);
};

class TestingAnim : public Component {  // plays one of a figure's motions by number
public:
    void OnAnimationPlay(int animType);
};

class testCombo : public Component {  // the key A begins a combo of four blows, and continues it
public:
    float iCount = 0;  // frames since this blow began
    void OnFrame() override;

private:
    void Go(const std::string& motion, bool loop);
};

class testskin : public Component {  // the key A undresses a figure
public:
    void OnFrame() override;
};

class TestAnimation : public Component {  // plays a sound with each new motion
public:
    Ref<AudioSource> audioSource;
    std::string audioClip;
    float DelayTime = 0, audiosourcesTime = 0;  // in seconds: the wait before the sound; where in the clip it begins
    void OnFrame() override;

private:
    std::string now;
};

struct TestSceneMng {
    static void NextScene(const std::string& sceneName);  // frees unused assets before it loads the scene
};

class testChar : public Component {  // sets a figure's motion and skin by number
public:
    void Show(int motion, int skin);
};
