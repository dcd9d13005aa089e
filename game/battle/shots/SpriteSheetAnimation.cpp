#include "game/battle/shots/SpriteSheetAnimation.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/core/sound/MotionSounds.h"

FIELDS(SpriteSheetAnimation, Component, usingSpine, useSpineEventSound, skeletonAnimName, AnimationLoop,
       CustomEndOfFrame)

// Indexes into the long sheets of "popoco": where its flight and its explosion begin. The last 40 pictures are not
// shown.
constexpr int flightFrom = 39, explosionFrom = 87, neverShown = 40;

const List<Sprite>& SpriteSheetAnimation::Sheet(const std::string& name) {
    static auto& known = *new std::unordered_map<std::string, List<Sprite>>;
    List<Sprite>& sheet = known[name];
    if (!sheet.empty()) return sheet;
    int count = name.find("popoco") != std::string::npos ? 170 : 10;
    for (int i = 0; i < count; i++) sheet.Add(Sprites::Find(name + "_" + std::to_string(i)));
    return sheet;
}

std::string SpriteSheetAnimation::RemoveDigitsAndDashes(const std::string& monster) {
    std::string base = monster;
    std::erase_if(base, [](char c) { return c == '-' || std::isdigit(static_cast<unsigned char>(c)); });
    return base;
}

void SpriteSheetAnimation::OnCreated() { bullet = node->Get<EnemyBullet>(); }

bool SpriteSheetAnimation::IsFlame() const {
    return bullet && bullet->enemy &&
           (bullet->enemy->name == "King Flamberg" || bullet->enemy->name.find("King flamberg") != std::string::npos);
}

// --- Its pictures

void SpriteSheetAnimation::Init() {
    node->SetActive(true);
    node->SetLocalRotation({});
    isPlaying = CheckCol = false;
    if (usingSpine) {
        auto figure = node->GetOrAdd<SkeletonAnimation>();
        if (!figure->skeleton.empty()) return;
        figure->skeleton = skeletonAnimName;
        figure->Initialize();
        if (useSpineEventSound) EnableMotionSounds(*figure);
    } else if (!SpriteName.empty())
        sprites = &Sheet(SpriteName);
}

void SpriteSheetAnimation::SetFlipX(bool value) {
    if (auto figure = node->Get<SkeletonAnimation>()) figure->flipX = value;
    if (auto seen = node->Get<SpriteRenderer>()) seen->flipX = value;
}
void SpriteSheetAnimation::SetSortingLayer(int layer) {
    if (auto seen = node->Get<Renderer>()) seen->order = layer;
}

void SpriteSheetAnimation::StartAnim(float, float speed, const std::string& animName) {
    flies = speed > 0;
    if (usingSpine)
        StartSkeletonMotion(animName);
    else
        StartPictures();
}

void SpriteSheetAnimation::StartSkeletonMotion(const std::string& motion) {
    if (motion.empty()) return;
    auto figure = node->Get<SkeletonAnimation>();
    constexpr int track = 0;
    constexpr float mixSeconds = 0;
    const bool loops = AnimationLoop || flies;
    figure->State()->Set(track, motion, loops, mixSeconds);
    isPlaying = !AnimationLoop;  // then `OnFrame` ends it after `wait` seconds
    wait = figure->Duration(motion);
}

void SpriteSheetAnimation::StartPictures() {
    if (!sprites || sprites->empty()) return;
    const bool isPopoco = node->name.find("popoco") != std::string::npos;  // its sheet has a part for the flight
    index = isPopoco && flies ? flightFrom : 0;
    last = isPopoco ? sprites->Count() - neverShown : sprites->Count();
    const bool isSlow = IsFlame() || (bullet && bullet.As<EnemyBulletNewMonster>());
    secondsPerPicture = isSlow ? .03f : 0;  // 0: each frame shows the next picture
    wait = 0;
    isPlaying = true;
    Show();
}

void SpriteSheetAnimation::Show() {
    node->Get<SpriteRenderer>()->sprite = (*sprites)[index];
    if (!bullet || bullet->continuousCount + bullet->colliderIndex <= 0) return;
    // The hit box is on from picture `colliderIndex`. At regular intervals it is off for one picture, so that it hurts
    // those again who stay in it.
    int sinceFirst = index - bullet->colliderIndex, interval = bullet->continuousCount + 1;
    bool isOffForOnePicture = interval >= 2 && sinceFirst % interval == interval - 1;
    if (auto box = node->Get<Shape>()) box->SetEnabled(sinceFirst >= 0 && !isOffForOnePicture);
}

void SpriteSheetAnimation::OnFrame() {
    if (!isPlaying) return;
    wait -= Time::delta;
    if (wait > 0) return;
    if (usingSpine) return OnPicturesEnded();  // it has waited for the whole motion
    wait = secondsPerPicture;
    index++;
    if (index < last) return Show();
    if (!AnimationLoop) return OnPicturesEnded();
    index = 0;
    Show();
}

// A flying shot shows its last picture until its flight is over.
void SpriteSheetAnimation::OnPicturesEnded() {
    isPlaying = false;
    bool isInFlight = flies && bullet && !bullet->AppearsAtTarget() && !bullet->isStayAnimation && !CheckCol;
    if (!isInFlight) return node->SetActive(false);
    if (node->name.find("popoco") != std::string::npos && !bullet.As<EnemyBulletNewMonster>())
        bullet->canMove = false;
    else if (CustomEndOfFrame)
        bullet->DisableAnim();
}

Task SpriteSheetAnimation::Explosionpopoco() {
    bullet->canMove = flies = false;
    CheckCol = true;
    index = std::min(explosionFrom, last - 1);
    isPlaying = true;
    co_await Until([this] { return !isPlaying; });
}

// --- Hits

bool SpriteSheetAnimation::OutlastsHit() const { return CustomEndOfFrame || bullet->By("popoco") || IsFlame(); }

void SpriteSheetAnimation::OnTriggerEnter(Shape& other) {
    if (!bullet || !bullet->enemy) return;
    auto monster = bullet->enemy->Get<EnemyControlEvent>();
    if (!monster) return;
    Blow blow{usingSpine ? Blow::FigureShot : Blow::SheetShot, monster, bullet->attackName};
    if (auto player = other.node->Get<PlayerControlEvent>()) {
        bool explodes = bullet->By("popoco") && !CheckCol;
        if (!OutlastsHit() || explodes) bullet->EndAt(*player->node);
        Hits::MonsterHitsPlayer(blow, *player);
    } else if (other.node->Tag().starts_with("Pet") && other.node->Tag() != "PetDamage") {
        auto companion = other.node->GetInParents<Pet_ControlEvent>();
        if (!companion) return;
        if (!CustomEndOfFrame && !IsFlame()) bullet->EndAt(*companion->node);
        Hits::MonsterHitsCompanion(blow, *companion);
    }
}
