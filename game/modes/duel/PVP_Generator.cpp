#include "game/modes/duel/PVP_Generator.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/battle/effects/DrawnApart.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/modes/arena/HeroPicture.h"
#include "game/modes/duel/CameraEffect.h"
#include "game/modes/duel/DuelScreens.h"
#include "game/net/Ask.h"
#include "game/net/OlderRequest.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PVP_Generator, Component)
FIELDS(PVP_BattleTimer, Component, battleTimer, timer)

constexpr int characterSlot = 4;  // a character's place; companions have 0 to 3

// --- Placing both sides

static void MoveCameraNear() {
    constexpr float viewSize = 5.6f, middleOfFighters = -1;
    auto camera = Camera::Main();
    if (!camera) return;
    camera->size = viewSize;
    camera->node->SetPosition({0, middleOfFighters, 0});
}

void PVP_Generator::OnFirstFrame() {
    const DuelKind* kind = DuelKind::Now();
    if (!kind) return ReturnToVillage();
    SoundManager::PlayBGM("BGM3ArenaBattle");
    UIScreenManager::Instance()->Show(kind->companions ? "PVPPetHUDPanel" : "PVPHUDPanel");
    const bool isOneAgainstOne = !kind->companions;
    if (isOneAgainstOne) MoveCameraNear();
    PlaceSide(Duelist::Own(), ownSide);
    PlaceSide(PVPDataHandler::opponent, otherSide);
    startReport = StartTask(ReportStart());
}

// Tells the server that the duel begins. Some servers can't be told: there, a duel that is left doesn't count.
Task PVP_Generator::ReportStart() {
    const Answer noted =
        co_await Ask({.script = "PVP_Opponent_Data/Start", .root = "duelStart", .quiet = true, .mayBeMissing = true});
    isLostIfLeft = bool(noted);
}

static Vec3 FirstPlace(bool isOwn, int slot) {
    constexpr Vec3 companions[] = {{8, -6.6f, 0}, {10, -5.4f, 1}, {8, -4.2f, 2}, {10, -3, 3}};
    constexpr Vec3 character{5.5f, -4.8f, .5f};
    const Vec3 onTheRight = slot == characterSlot ? character : companions[slot];
    const Vec3 onTheLeft{-onTheRight.x, onTheRight.y, onTheRight.z};
    return isOwn ? onTheLeft : onTheRight;
}

static bool IsFieldCrowded() {
    const DuelKind* kind = DuelKind::Now();
    return kind && kind->companions;
}

static void ColorRing(Node& fighter, bool isOwn) {
    constexpr Color blue = Color::Hex(0x4FA3FF), red = Color::Hex(0xFF6A5A);
    fighter.Find("Ring")->Get<SkeletonAnimation>()->color = isOwn ? blue : red;
}

static void ChooseSize(Node& fighter, bool isCharacter) {
    auto drawn = fighter.Get<DrawnApart>();
    drawn->size = IsFieldCrowded() ? .78f : .95f;
    if (!isCharacter) return;
    constexpr float withoutWings = 2.4f, withSwords = 5;
    drawn->width = IsFieldCrowded() ? withoutWings : withSwords;
}

static void DrawInFront(Node& fighter) {
    fighter.GetInChildren<SkeletonAnimation>(true)->order++;
    const bool othersMakeRoom = !IsFieldCrowded();
    fighter.Get<DrawnApart>()->stays = othersMakeRoom;
}

Ref<PVP_Controller> PVP_Generator::Make(int side, int slot, const std::string& skeleton) {
    const bool isOwn = side == ownSide, isCharacter = slot == characterSlot;
    Ref<Node> root = Templates::Find("Duelist")->Copy();
    root->SetPosition(FirstPlace(isOwn, slot));
    auto figure = root->GetInChildren<SkeletonAnimation>(true);
    figure->skeleton = skeleton;
    figure->Initialize();
    ColorRing(*root, isOwn);
    ChooseSize(*root, isCharacter);
    const bool isPlayer = isOwn && isCharacter;
    if (isPlayer) DrawInFront(*root);
    auto fighter = root->Get<PVP_Controller>();
    fighter->side = side;
    fighter->place = slot;
    fighters.Add(fighter);
    root->SetActive(true);
    return fighter;
}

void PVP_Generator::PlaceSide(const Duelist& duelist, int side) {
    const DuelKind& kind = *DuelKind::Now();
    if (kind.characters) PlaceCharacter(duelist, side);
    if (!kind.companions) return;
    const int companions = std::min(duelist.companions.Count(), characterSlot);
    for (int slot = 0; slot < companions; slot++) PlaceCompanion(duelist.companions[slot], side, slot);
}

static void AddOwnSkills(PVP_Controller& fighter) {
    for (auto& slot : SkillsDataHandler::Instance().EquippedSkillsSlotList)
        if (slot.skillItemData && !slot.skillItemData->skillName.empty())
            fighter.skills.Add({slot.skillItemData->skillName, int(slot.skillItemData->currentSkillMPCost)});
}

void PVP_Generator::PlaceCharacter(const Duelist& duelist, int side) {
    const bool isOwn = side == ownSide, hasTeam = DuelKind::Now()->companions;
    auto fighter = Make(side, characterSlot, duelist.gender ? "CharacterSwordsmanFemale" : "CharacterSwordsmanMale");
    fighter->kind = hasTeam ? PVP_Controller::TeamFighter : PVP_Controller::Character;
    fighter->name = duelist.name;
    fighter->gender = duelist.gender;
    fighter->level = duelist.level;
    fighter->mp = fighter->maxMp = duelist.maxMp;
    fighter->hp = fighter->maxHp = duelist.maxHp;
    fighter->defense = duelist.defense;
    fighter->dexterity = duelist.dexterity;
    fighter->attackMin = duelist.attackMin;
    fighter->attackMax = duelist.attackMax;
    Outfit outfit = isOwn ? Outfit::Own() : Outfit::OfOpponent(duelist.name, duelist.gender);
    outfit.Wear(fighter->node->GetInChildren<SkeletonAnimation>());
    if (isOwn && hasTeam) AddOwnSkills(*fighter);
}

void PVP_Generator::PlaceCompanion(const DuelCompanion& pet, int side, int slot) {
    auto fighter = Make(side, slot, pet.name);
    fighter->kind = PVP_Controller::Companion;
    fighter->name = pet.name;
    fighter->level = pet.level;
    fighter->grade = pet.grade;
    fighter->hp = fighter->maxHp = pet.hp;
    fighter->secondsToFillGauge = fighter->gauge = pet.secondsToFillGauge;
    fighter->attackMin = pet.attackMin;
    fighter->attackMax = pet.attackMax;
    fighter->defense = pet.defense;
    fighter->shoots = pet.type == "Archer" || pet.type == "Mage" || pet.type.starts_with("Support");
}

// --- Who strikes whom

Ref<PVP_Controller> PVP_Generator::Pick(PVP_Controller& attacker) {
    List<Ref<PVP_Controller>> free;
    for (auto& fighter : fighters) {
        const bool isFoe = fighter && fighter->side != attacker.side && fighter->IsAlive();
        if (!isFoe) continue;
        const bool isUnderAttack = fighter->hitter && fighter->hitter->IsAlive();
        if (!isUnderAttack) free.Add(fighter);
    }
    if (free.empty()) return {};
    Ref<PVP_Controller> picked = free[Random(0, free.Count() - 1)];
    picked->hitter = &attacker;
    return picked;
}

void PVP_Generator::Shoot(PVP_Controller& shooter, bool isSkill) {
    if (!shooter.target) return;
    Ref<Node> shot = Templates::Find("DuelShot")->Copy();
    shot->SetPosition(shooter.node->DrawnPosition() + Vec3{0, 1, -.1f});
    auto bullet = shot->Get<PVP_EnemyBullet>();
    bullet->shooter = &shooter;
    bullet->target = shooter.target;
    bullet->isSkill = isSkill;
    shot->SetActive(true);
}

int PVP_Generator::CountStandingFighters(int side) const {
    return int(std::count_if(fighters.begin(), fighters.end(),
                             [side](auto& fighter) { return fighter && fighter->side == side && fighter->IsAlive(); }));
}

// --- The end

void PVP_Generator::OnFighterFallen(PVP_Controller& fighter, float dyingSeconds) {
    if (CountStandingFighters(fighter.side) == 0) return End(fighter.side == otherSide, dyingSeconds - .5f);
    if (fighter.kind == PVP_Controller::Companion)
        fighter.StartTask([](Ref<Node> node, float after) -> Task {
            co_await Seconds(after);
            node->Destroy();
        }(fighter.node, dyingSeconds));
}

void PVP_Generator::Shake() {
    if (auto camera = Node::FindTagged("MainCamera")) camera->Get<CameraEffect>()->Shake(.1f);
}

void PVP_Generator::End(bool won, float delaySeconds) {
    if (isOver) return;
    isOver = true;
    StartTask(ReportResult(won, delaySeconds));
}

void PVP_Generator::ReturnToVillage() { Ways::To("Lobby"); }

// Returns the player's new reputation points, class and arena points, or fewer values if the server could not save
// them.
static TaskOf<List<std::string>> SaveResult(bool won) {
    auto answer = std::make_shared<std::string>();
    co_await Connecting::CoverIfSlow(
        OlderRequest::Post("SavePlayerData_V2/SavePlayer_V2.1/Player_Reputation/SavePlayer_Reputation_and_Class",
                           {{"curRep", std::to_string(ToIntOr0(PlayerReputationPoints))},
                            {"curClass", PlayerClassRank},
                            {"result", won ? "WIN" : "LOSE"},
                            {"mode", DuelKind::Now()->mode}},
                           [answer](const std::string& text) { *answer = text; }));
    co_return Split(*answer, ',');
}

static void TellOthersOfNewClass(const std::string& classBefore) {
    JsonValue news;
    news["charlevel"] = std::to_string(PlayerLevel);
    news["charname"] = FinalUsername;
    news["result"] = PlayerReputationPoints;
    news["oldclass"] = classBefore;
    news["newclass"] = PlayerClassRank;
    EventClient::Game().Emit("RANKUP", news.Text());
}

Task PVP_Generator::ReportResult(bool won, float delaySeconds) {
    co_await Seconds(std::max(delaySeconds, .1f));
    co_await Until([this] { return !startReport.Running(); });  // a start after the result would count as a defeat
    const List<std::string> saved = co_await SaveResult(won);
    const bool hasSaved = saved.Count() >= 3;
    if (!hasSaved) {
        DynamicErrorScreen::Say("Couldn't save the result.", ReturnToVillage);
        co_return;
    }
    const std::string classBefore = PlayerClassRank;
    PlayerReputationPoints = saved[0];
    PlayerClassRank = saved[1];
    PvpPoints = saved[2];
    isLostIfLeft = false;
    DynamicYesNoConfirmationScreen::Decline();  // an open question would still say that leaving counts as a loss
    if (auto screen = UIScreenManager::Instance()->Show("PVPEndPanel").As<PVPEndScreen>())
        screen->ShowResult(won, verdict);
    TellOthersOfNewClass(classBefore);
}

void PVP_Generator::OnFrame() {
    if (!Input::BackPressed() || DynamicYesNoConfirmationScreen::Decline()) return;
    auto question = DynamicYesNoConfirmationScreen::AskToLeave();
    if (question && isLostIfLeft) question->InitializeMessage("Quit the game? It'll count as a loss.");
}

// --- The clock

std::string PVP_BattleTimer::Words(float seconds) {
    int left = int(std::ceil(seconds));
    return std::to_string(left / 60) + ":" + ToText(left % 60, "00");
}

// Without companions, the health that is left decides; a tie is lost. With them, the number of those who stand does; a
// tie is won.
static void EndByScore(PVP_Generator& duel) {
    constexpr int own = PVP_Generator::ownSide, other = PVP_Generator::otherSide;
    double health[3] = {};  // by side
    int standing[3] = {};
    for (auto& fighter : duel.fighters)
        if (fighter && fighter->IsAlive()) {
            health[fighter->side] += fighter->hp;
            standing[fighter->side]++;
        }
    std::string score = Format("{0} : {1}", standing[own], standing[other]);
    bool hasWon = standing[own] >= standing[other];
    if (!DuelKind::Now()->companions) {
        score = Format("{0:n0} : {1:n0}", health[own], health[other]);
        hasWon = health[own] > health[other];
    }
    duel.verdict = Localization::Localize("Time's up!") + "  " + score;
    duel.End(hasWon);
}

void PVP_BattleTimer::OnFrame() {
    auto duel = PVP_Generator::Instance();
    if (!duel || duel->isOver) return;
    timer = std::max(0.f, timer - Time::delta);
    int left = int(std::ceil(timer));
    constexpr Color yellow{1, 235 / 255.f, 4 / 255.f, 1}, orange{1, 117.5f / 255, 2 / 255.f, 1}, red{1, 0, 0, 1};
    if (left <= 5) battleTimer->color = yellow;
    if (left <= 4) battleTimer->color = orange;
    if (left <= 3) battleTimer->color = red;
    bool blinks = left <= 5 && timer > 0;
    battleTimer->SetEnabled(!blinks || timer - std::floor(timer) > .5f);
    battleTimer->text = Words(timer);
    if (timer > 0) return;
    EndByScore(*duel);
}
