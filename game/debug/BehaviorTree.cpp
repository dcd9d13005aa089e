#include "game/debug/BehaviorTree.h"

#include <ranges>

#include "game/battle/companions/Pet_Info.h"

FIELDS(UnitController, Component, target, unitMovementSpeed, attackDistance)
FIELDS(EnemuData, Component)
FIELDS(BT_Normal, Component)
FIELDS(TestAI, Component)
FIELDS(BlackBoard, Component)

bool BehaviorTree::Selector::Action() {
    return std::ranges::any_of(childrens | std::views::reverse, [](Node* child) { return child->Action(); });
}
bool BehaviorTree::Sequence::Action() {
    return std::ranges::all_of(childrens | std::views::reverse, [](Node* child) { return child->Action(); });
}

// --- What the unit does

static float DistanceBetween(Vec3 a, Vec3 b) { return (a - b).Length(); }

bool UnitController::MoveForTarget() {
    Vec3 at = node->Position(), goal = target->Position();
    if (DistanceBetween(at, goal) > attackDistance) node->SetPosition(MoveTowards(at, goal, unitMovementSpeed));
    return true;
}
bool UnitController::SearchTarget() {
    if (!target) target = Node::FindTagged("Player");
    return bool(target);
}
bool UnitController::IsTooCloseTarget() const {
    return target && DistanceBetween(node->Position(), target->Position()) <= attackDistance;
}

// --- Enemies that can be attacked

bool EnemuData::OnOffEnemy(const engine::Node& obj) {
    auto companion = obj.Get<Pet_Info>();
    return !obj.Active() || (companion && companion->tempPetHp < 1);
}
void EnemuData::ReLoad() {
    m_EnemyTransform.clear();
    for (auto& enemy : Node::FindAllTagged("EnemyPlayer"))
        if (!OnOffEnemy(*enemy)) Add(enemy);
}
Ref<engine::Node> EnemuData::GetEnemy(Vec3 vPos, float distance) const {
    Ref<engine::Node> nearest;
    float best = std::abs(distance);
    for (auto& enemy : m_EnemyTransform) {
        if (!enemy || OnOffEnemy(*enemy)) continue;  // gone, hidden or beaten
        float gap = std::abs(enemy->Position().x - vPos.x);
        if (gap < best) {
            nearest = enemy;
            best = gap;
        }
    }
    return nearest;
}

// --- Trees

void BT_base::StartBT() {
    if (root.childrens.empty()) Init();
    running = StartTask(BehaviorProcess());
}
Task BT_base::BehaviorProcess() {
    while (root.Action()) co_await FrameEnd();
    Log("behavior process exit");
}

// A node's children run from the last added to the first.

void BT_Normal::Init() {
    root.AddChild(sequence);
    sequence.AddChild(moveForTarget);
    sequence.AddChild(searchTarget);
}

void TestAI::Init() {
    root.AddChild(selector);
    selector.AddChild(seqMovingAttack);
    selector.AddChild(seqDead);
    seqMovingAttack.AddChild(startAttack);
    seqMovingAttack.AddChild(moveForTarget);
    seqDead.AddChild(stopAttack);
    seqDead.AddChild(isDead);
}

void BlackBoard::OnFirstFrame() {
    if (auto tree = node->Get<BT_base>()) tree->StartBT();
}
