#include "engine/core/Component.h"

#include <map>

#include "engine/core/Time.h"
#include "engine/core/Updates.h"

namespace engine {

namespace {

struct DelayedCall {
    Ref<Component> component;
    std::string operation;
    float secondsBetweenCalls;  // below 0: there is only one call
    std::int64_t requestedInFrame;
};
auto& DelayedCalls() {
    static auto& calls = *new std::multimap<double, DelayedCall>;
    return calls;
}

std::vector<Component*> lists[3];
constexpr std::size_t none = ~std::size_t(0);
std::size_t firstGap[3] = {none, none, none};  // where a component has left the list
std::vector<Ref<Component>> newcomers;
std::vector<std::pair<Ref<Node>, Ref<Component>>> objectsToDestroy;
// Destroyed objects. One of their functions may still be running further up the stack, so DestroyQueuedObjects frees
// them later.
std::vector<std::pair<Node*, Ref<Component>>> objectsToFree;

constexpr int overrideFlags[] = {ClassInfo::Frame, ClassInfo::Fixed, ClassInfo::Late};
constexpr void (Component::*callbacks[])() = {&Component::OnFrame, &Component::OnFixedStep, &Component::OnLateFrame};

}  // namespace

std::string DescribeComponent(const Component& component) {
    std::string name(component.info ? component.info->name : "component");
    return component.node ? name + " of " + component.node->name : name;
}

Component::~Component() {
    Node::structureVersion++;
    if (info && node.StillExists() && Updates::affectsDrawing(*info)) Updates::MarkDrawingChanged(*node);
    Updates::Remove(*this);
    StopAllTasks();
}

void Component::SetEnabled(bool on) {
    enabled = on;
    Update();
}

// Called after each change that can start or end the component's running.
void Component::Update() {
    bool runs = enabled && created && !destructionBegun && node->active;
    if (runs == running) return;
    running = runs;
    Node::structureVersion++;
    if (Updates::affectsDrawing(*info)) Updates::MarkDrawingChanged(*node);
    if (runs) {
        Updates::Add(*this);
        if (!started) newcomers.push_back(this);
        Guard(*this, [&] { OnEnabled(); });
    } else {
        Updates::Remove(*this);
        Guard(*this, [&] { OnDisabled(); });
    }
}

void Component::Destroy() {
    if (!Alive()) return;
    SetAlive(false);
    Updates::QueueForDestruction({}, this);
}

void Component::DestroyNow() {
    if (destructionBegun) return;
    SetAlive(false);  // each Ref to it tests false from now on
    destructionBegun = true;
    Update();  // calls OnDisabled if it was running
    StopAllTasks();
    if (created) {
        created = false;
        Guard(*this, [&] { OnDestroyed(); });
    }
    objectsToFree.emplace_back(nullptr, this);
}

TaskHandle Component::StartTask(Task task) {
    if (destructionBegun || !node->active || !task) return {};
    TaskRunRef run(new TaskRun);
    auto frame = task.Release();
    run->name = frame.promise().name;
    run->owner = this;
    run->place = tasks.size();
    run->calls.push_back({frame, nullptr});
    tasks.push_back(run);
    run->Resume();
    return TaskHandle(run);
}

void Component::StopTasks(std::string_view taskName) {
    auto mine = tasks;
    for (auto& run : mine)
        if (run->name == taskName) run->Stop();
}

void Component::StopAllTasks() {
    if (tasks.empty()) return;
    auto mine = tasks;
    for (auto& run : mine) run->Stop();
}

void Component::Call(std::string_view operation, std::span<const Value> arguments) {
    const Operation* found = info->FindOperation(operation, int(arguments.size()));
    if (!found) found = info->FindOperation(operation);  // its call fails with a message about the arguments
    if (!found) Fail(DescribeComponent(*this) + " lists no operation " + std::string(operation));
    found->call(*this, arguments);
}

void Component::CallLater(std::string_view operation, float seconds) { CallRepeating(operation, seconds, -1); }

void Component::CallRepeating(std::string_view operation, float delaySeconds, float intervalSeconds) {
    if (!info->FindOperation(operation))
        Fail(DescribeComponent(*this) + " lists no operation " + std::string(operation));
    DelayedCalls().emplace(Time::now + std::max(delaySeconds, 0.f),
                           DelayedCall{this, std::string(operation), intervalSeconds, Time::frame});
}

void Component::CancelDelayedCalls(std::string_view operation) {
    std::erase_if(DelayedCalls(), [&](auto& entry) {
        return entry.second.component == Ref<Component>(this) &&
               (operation.empty() || entry.second.operation == operation);
    });
}

// Runs a call whose time has come, and plans the next one if it repeats.
static void RunDelayedCall(std::multimap<double, DelayedCall>::node_type entry) {
    DelayedCall& call = entry.mapped();
    const Ref<Component> component = call.component;
    const std::string operation = call.operation;
    // The next call is planned first, so that the operation can cancel it.
    const bool isRepeated = call.secondsBetweenCalls >= 0;
    if (isRepeated) {
        double& dueTime = entry.key();
        dueTime += call.secondsBetweenCalls;
        const bool isForEachFrame = call.secondsBetweenCalls == 0;
        if (isForEachFrame) call.requestedInFrame = Time::frame;  // so that it doesn't run twice in this one
        DelayedCalls().insert(std::move(entry));
    }
    Guard(*component, [&] { component->Call(operation); });
}

void Updates::RunDelayedCalls() {
    constexpr double roundingError = 1e-9;
    auto& calls = DelayedCalls();
    std::vector<std::multimap<double, DelayedCall>::node_type> newCalls;
    while (!calls.empty() && calls.begin()->first <= Time::now + roundingError) {
        auto entry = calls.extract(calls.begin());
        if (!entry.mapped().component) continue;  // it was destroyed
        const bool isNew = entry.mapped().requestedInFrame == Time::frame;
        if (isNew)
            newCalls.push_back(std::move(entry));
        else
            RunDelayedCall(std::move(entry));
    }
    // Calls that were requested in this frame run in the next one at the earliest.
    for (auto& entry : newCalls) calls.insert(std::move(entry));
}

void Updates::Add(Component& component) {
    for (int kind = 0; kind < 3; kind++)
        if (component.info->overrides & overrideFlags[kind]) {
            int& placeInList = component.lists[kind];
            placeInList = int(lists[kind].size());
            lists[kind].push_back(&component);
        }
}

void Updates::Remove(Component& component) {
    for (int kind = 0; kind < 3; kind++) {
        int placeInList = std::exchange(component.lists[kind], -1);
        if (placeInList < 0) continue;  // it is not in this list
        auto gap = std::size_t(placeInList);
        lists[kind][gap] = nullptr;
        firstGap[kind] = std::min(firstGap[kind], gap);
    }
}

void Updates::Run(Kind kind) {
    auto& list = lists[kind];
    auto callback = callbacks[kind];
    for (std::size_t i = 0, count = list.size(); i < count; i++) {
        Component* component = list[i];
        if (i + 2 < count) __builtin_prefetch(list[i + 2]);  // loaded into the processor's cache before its turn
        if (!component || !component->started || !component->Alive()) continue;
        try {
            (component->*callback)();
        } catch (const std::exception& failure) {
            LogError(DescribeComponent(*component) + ": " + failure.what());
        }
    }
    if (firstGap[kind] != none) CloseGaps(kind);
}

// Moves each component behind a gap to the next free place, so that the order stays.
void Updates::CloseGaps(Kind kind) {
    auto& list = lists[kind];
    std::size_t freePlace = firstGap[kind];
    firstGap[kind] = none;
    for (std::size_t i = freePlace; i < list.size(); i++) {
        Component* component = list[i];
        if (!component) continue;
        component->lists[kind] = int(freePlace);
        list[freePlace] = component;
        freePlace++;
    }
    list.resize(freePlace);
}

void Updates::RunFirstFrameCallbacks() {
    for (std::size_t i = 0; i < newcomers.size(); i++) {
        Ref<Component> component = newcomers[i];
        if (!component || component->started || !component->running) continue;
        component->started = true;
        Guard(*component, [&] { component->OnFirstFrame(); });
    }
    newcomers.clear();
}

static void Note(const Updates::Change& change) {
    constexpr std::size_t many = 1000;
    auto& changes = Updates::changes;
    bool isNotedAlready = !changes.empty() && changes.back().part == change.part && changes.back().gone == change.gone;
    if (Updates::allDrawingChanged || isNotedAlready) return;
    changes.push_back(change);
    // So long a list may mean that nobody reads it. One flag then replaces it.
    if (changes.size() > many) {
        changes.clear();
        Updates::allDrawingChanged = true;
    }
}

void Updates::MarkDrawingChanged(const Node& node) {
    const Node* part = &node;
    while (!IsDrawnSeparately(*part)) part = part->parent;
    bool isInTree = part->siblings;  // false if it has just been taken out
    if (isInTree) Note({.part = part, .gone = false});
}

void Updates::OnNodeJoinedTree(Node& node) {
    static unsigned joinedSoFar = 0;
    if (IsDrawnSeparately(node)) {
        joinedSoFar++;
        unsigned rank = Scenes::Rank(node.siblings);  // in the highest bits, as it counts before the order of joining
        node.joined = rank << 30 | joinedSoFar;
    }
    MarkDrawingChanged(node);
}

void Updates::Left(const Node& node) {
    if (IsDrawnSeparately(node))
        Note({.part = &node, .gone = true});
    else
        MarkDrawingChanged(node);
}

void Updates::QueueForDestruction(Ref<Node> node, Ref<Component> component) {
    objectsToDestroy.emplace_back(node, component);
}

void Updates::DestroyQueuedObjects() {
    for (std::size_t i = 0; i < objectsToDestroy.size(); i++) {  // OnDestroyed may add more to the list
        auto [node, component] = objectsToDestroy[i];            // one of them is empty
        if (node.StillExists()) node->DestroyNow();
        if (component.StillExists()) component->DestroyNow();
    }
    objectsToDestroy.clear();
    auto unused = std::exchange(objectsToFree, {});
    for (auto& [node, component] : unused)
        if (node)
            delete node;
        else if (component.StillExists()) {  // false if it was freed together with its node
            Component* dead = &*component;
            std::erase_if(dead->node->components, [dead](auto& one) { return one.get() == dead; });
        }
}
void Updates::Free(Node* node) { objectsToFree.emplace_back(node, nullptr); }

void Updates::ForEachComponent(void (*callback)(Component&)) {
    for (auto& root : Scenes::Roots())
        for (auto& component : root->GetAllInChildren<Component>(true))
            if (component && component->created) Guard(*component, [&] { callback(*component); });
}

}  // namespace engine
