#include "game/battle/effects/SpriteSheet.h"

#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/shots/SpriteSheetAnimation.h"

FIELDS(SpriteSheet, Component, SpriteChangeFrame)

Ref<SpriteSheet> SpriteSheet::Start(const std::string& sheet, int drawOrder, Vec3 at) {
    Ref<Node> shown = Pool::Take("AnySheet");
    auto animation = shown->Get<SpriteSheet>();
    animation->spriteImages = &SpriteSheetAnimation::Sheet(sheet);
    animation->nowSpriteIndex = animation->nowFrame = 0;
    animation->moveSpeed = 0;
    animation->shouldContinue = {};
    animation->LookAt = {};
    auto picture = shown->Get<SpriteRenderer>();
    picture->order = drawOrder;
    picture->sprite = animation->spriteImages->at(0);
    shown->SetPosition(at);
    shown->SetActive(true);
    return animation;
}

Ref<SpriteSheet> SpriteSheet::Fly(const std::string& sheet, int drawOrder, Vec3 from, Vec3 to) {
    auto animation = Start(sheet, drawOrder, from);
    animation->vStartPos = from;
    animation->vEndPos = to;
    animation->moveSpeed = std::abs(to.x - from.x) / float(animation->spriteImages->size());
    return animation;
}

Ref<SpriteSheet> SpriteSheet::Follow(const std::string& sheet, int drawOrder, Ref<Node> target) {
    auto animation = Start(sheet, drawOrder, target->Position());
    animation->LookAt = target;
    return animation;
}

void SpriteSheet::OnFrame() {
    if (!spriteImages) return;
    if (shouldContinue && !shouldContinue()) return node->SetActive(false);
    if (LookAt)
        node->SetPosition(LookAt->Position());
    else
        node->SetPosition(MoveTowards(node->Position(), vEndPos, moveSpeed));
    nowFrame++;
    if (nowFrame < SpriteChangeFrame) return;
    nowFrame = 0;
    nowSpriteIndex++;
    if (nowSpriteIndex >= spriteImages->Count()) return node->SetActive(false);
    node->Get<SpriteRenderer>()->sprite = (*spriteImages)[nowSpriteIndex];
}

void SpriteSheet::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() == "Player" || other.node->Tag() == "Pet") node->SetActive(false);
}
