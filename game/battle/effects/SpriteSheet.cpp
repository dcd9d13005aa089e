#include "game/battle/effects/SpriteSheet.h"

#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/shots/SpriteSheetAnimation.h"

FIELDS(SpriteSheet, Component, SpriteChangeFrame)

Ref<SpriteSheet> SpriteSheet::Start(const std::string& sheet, int drawOrder, Vec3 at) {
    Ref<Node> shown = Pool::Take("AnySheet");
    auto own = shown->Get<SpriteSheet>();
    own->spriteImages = &SpriteSheetAnimation::Sheet(sheet);
    own->nowSpriteIndex = own->nowFrame = 0;
    own->moveSpeed = 0;
    own->shouldContinue = {};
    own->LookAt = {};
    auto picture = shown->Get<SpriteRenderer>();
    picture->order = drawOrder;
    picture->sprite = own->spriteImages->at(0);
    shown->SetPosition(at);
    shown->SetActive(true);
    return own;
}

Ref<SpriteSheet> SpriteSheet::Fly(const std::string& sheet, int drawOrder, Vec3 from, Vec3 to) {
    auto own = Start(sheet, drawOrder, from);
    own->vStartPos = from;
    own->vEndPos = to;
    own->moveSpeed = std::abs(to.x - from.x) / float(own->spriteImages->size());
    return own;
}

Ref<SpriteSheet> SpriteSheet::Follow(const std::string& sheet, int drawOrder, Ref<Node> target) {
    auto own = Start(sheet, drawOrder, target->Position());
    own->LookAt = target;
    return own;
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
