// An animation from a sheet of pictures that plays once, while it flies to a place or follows a node. It also ends when
// it touches a player or companion, or when `shouldContinue` says so.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class SpriteSheet : public Component {
public:
    int SpriteChangeFrame = 1;             // how many frames each picture stays
    std::function<bool()> shouldContinue;  // asked in every frame, if set; false ends the animation
    Ref<Node> LookAt;                      // the node that it follows; null: it flies to `vEndPos`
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
