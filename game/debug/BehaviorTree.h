// Behaviour trees for experiments. The game's own monsters and companions do not use them.
#pragma once
#include "game/core/Game.h"

namespace BehaviorTree {

struct Node {
    virtual ~Node() = default;
    virtual bool Action() = 0;
};
struct CompositeNode : Node {
    std::vector<Node*> childrens;  // run from the last added to the first
    void AddChild(Node& node) { childrens.push_back(&node); }
};
struct Selector : CompositeNode {  // runs its children until one succeeds
    bool Action() override;
};
struct Sequence : CompositeNode {  // runs its children until one fails
    bool Action() override;
};
struct DecoratorNode : Node {
    Node* children = nullptr;
    void SetChild(Node& node) { children = &node; }
};
struct Inverter : DecoratorNode {
    bool Action() override { return !children->Action(); }
};
struct Repeater : DecoratorNode {
    bool Action() override { return false; }
};
struct Step : Node {  // a leaf of the tree: calls a function, and succeeds if that returns true
    std::function<bool()> does;
    explicit Step(std::function<bool()> does) : does(std::move(does)) {}
    bool Action() override { return does(); }
};

}  // namespace BehaviorTree

class UnitController : public Component {
public:
    Ref<engine::Node> target;
    // How far one MoveForTarget() moves the unit, and how near it comes to its target.
    float unitMovementSpeed = .7f, attackDistance = 5;
    bool isDead = false, isAttack = false, isRun = false;

    bool MoveForTarget();
    bool SearchTarget();  // makes the player its target if it has none; false: there is no player
    bool IsTooCloseTarget() const;
};

class EnemuData : public Component {  // a list of the enemies that can be attacked
public:
    static inline Ref<EnemuData> g_enemuData;
    List<Ref<engine::Node>> m_EnemyTransform;
    void Add(Ref<engine::Node> obj) { m_EnemyTransform.Add(obj); }
    static bool OnOffEnemy(const engine::Node& obj);  // true if it is hidden or has no health left
    void ReLoad();
    Ref<engine::Node> GetEnemy(Vec3 vPos, float distance) const;  // the nearest enemy within `distance`
    void OnCreated() override { g_enemuData = this; }
};

class BT_base : public Component {  // builds a behaviour tree, and runs it each frame until it fails
public:
    void StartBT();
    void StopBT() { running.Stop(); }
    bool Runs() const { return running.Running(); }

protected:
    virtual void Init() = 0;
    UnitController& Unit() { return *node->GetOrAdd<UnitController>(); }
    BehaviorTree::Sequence root;

private:
    Task BehaviorProcess();
    TaskHandle running;
};

class BT_Normal : public BT_base {  // finds the player and goes there
    void Init() override;
    BehaviorTree::Sequence sequence;
    BehaviorTree::Step moveForTarget{[this] { return Unit().MoveForTarget(); }};
    BehaviorTree::Step searchTarget{[this] { return Unit().SearchTarget(); }};
};

class TestAI : public BT_base {  // goes to the player and attacks until the unit is dead
    void Init() override;
    BehaviorTree::Selector selector;
    BehaviorTree::Sequence seqMovingAttack, seqDead;
    BehaviorTree::Step isTooClose{[this] { return Unit().IsTooCloseTarget(); }};
    BehaviorTree::Step moveForTarget{[this] { return Unit().SearchTarget() && Unit().MoveForTarget(); }};
    BehaviorTree::Step startAttack{[this] {
        Unit().isAttack = true;
        return true;
    }};
    BehaviorTree::Step stopAttack{[this] {
        Unit().isAttack = false;
        return true;
    }};
    BehaviorTree::Step isDead{[this] { return Unit().isDead; }};
};

class BlackBoard : public Component {  // starts the behaviour tree of its node
public:
    void OnFirstFrame() override;
};
