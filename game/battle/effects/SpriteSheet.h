// A sheet of pictures that plays once: on its way from one place to another, or with somebody. It goes out where it
// meets a fighter, or when whoever has made it says so.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class SpriteSheet : public Component {
public:
    int SpriteChangeFrame = 1;             // frames a picture
    std::function<bool()> shouldContinue;  // asked in every frame, if there is one
    Ref<Node> LookAt;                      // with whom it goes, unless it flies
    Vec3 vStartPos, vEndPos;

    static Ref<SpriteSheet> Fly(const std::string& sheet, int drawOrder, Vec3 from, Vec3 to);
    static Ref<SpriteSheet> Follow(const std::string& sheet, int drawOrder, Ref<Node> target);
    bool IsPlaying() const { return node->Active(); }

    void OnFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    static Ref<SpriteSheet> Start(const std::string& sheet, int drawOrder, Vec3 at);
    const List<Sprite>* spriteImages = nullptr;
    int nowSpriteIndex = 0, nowFrame = 0;
    float moveSpeed = 0;
};
