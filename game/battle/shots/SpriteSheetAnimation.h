// What a shot or a burst looks like: pictures one after the other, or a skeleton's motion. It hurts the players and
// companions that it touches.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class EnemyBullet;

class SpriteSheetAnimation : public Component {
public:
    std::string SpriteName;           // name of its sheet: the monster's and the attack's name
    bool usingSpine = false;          // shows a skeleton's motion instead of pictures
    bool useSpineEventSound = false;  // the motion's events start sounds
    std::string skeletonAnimName;     // name of the skeleton
    bool AnimationLoop = false;
    bool CustomEndOfFrame = false;  // a hit does not end it: it plays to its last picture
    bool CheckCol = false;          // it is exploding
    Ref<EnemyBullet> bullet;

    // Call these in this order, once the fields are set.
    void Init();
    void SetFlipX(bool value);
    void SetSortingLayer(int layer);
    void StartAnim(float Target, float speed, const std::string& animName);

    Task Explosionpopoco();

    // Returns all pictures of a sheet: "Naga_Attack1_0" and so on.
    static const List<Sprite>& Sheet(const std::string& name);
    // returns the name without digits and "-": "Titan_45" gives "Titan_"
    static std::string RemoveDigitsAndDashes(const std::string& monster);

    void OnCreated() override;
    void OnFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    bool IsFlame() const;
    bool OutlastsHit() const;  // it does not end when it has hit
    void StartSkeletonMotion(const std::string& motion);
    void StartPictures();
    void Show();
    void OnPicturesEnded();

    const List<Sprite>* sprites = nullptr;
    int index = 0, last = 0;
    float wait = 0, secondsPerPicture = 0;
    bool isPlaying = false, flies = false;
};
