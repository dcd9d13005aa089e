// The base of everything that gives a node behaviour.
#pragma once
#include <span>
#include <string_view>

#include "engine/core/Ref.h"
#include "engine/core/Task.h"
#include "engine/core/Value.h"

namespace engine {

class Node;
class Shape;
struct ClassInfo;

class Component : public Object {
    bool enabled = true, running = false, created = false, started = false, destructionBegun = false;

public:
    ~Component() override;

    const ClassInfo* info = nullptr;
    Holder<Node> node;

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool on);
    bool Running() const { return running; }  // enabled, and its node active in the hierarchy
    void Destroy();                           // destroys it at the end of the frame
    void DestroyNow();

    // --- What a component may override. The order in a frame: OnFirstFrame, fixed steps with their triggers, OnFrame,
    // tasks, OnLateFrame, drawing. A disabled component gets none of OnFirstFrame, OnFixedStep, OnFrame and
    // OnLateFrame; its triggers, tasks and delayed calls go on.
    // Called as soon as the component is added or copied. If its node is inactive then, called when the node first
    // becomes active.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnFirstFrame() {}  // the code that added it has set its fields by now
    virtual void OnFixedStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    virtual void OnQuit() {}
    virtual void OnPause(bool paused) {}
    virtual void OnTriggerEnter(Shape& other) {}
    virtual void OnTriggerStay(Shape& other) {}
    virtual void OnTriggerExit(Shape& other) {}

    // --- Tasks: a task runs at once up to its first wait. It ends with this component, or when its node becomes
    // inactive.
    TaskHandle StartTask(Task task);
    void StopTask(const TaskHandle& handle) { handle.Stop(); }
    void StopTasks(std::string_view taskName);  // `taskName` is the name of the task's function
    void StopAllTasks();

    // --- Calls an operation that a CALLS line lists, by its name: at once, after some seconds of scaled time (0: in
    // the next frame), or repeatedly.
    void Call(std::string_view operation, std::span<const Value> arguments = {});
    void CallLater(std::string_view operation, float seconds);
    void CallRepeating(std::string_view operation, float delaySeconds, float intervalSeconds);
    void CancelDelayedCalls(std::string_view operation = {});  // without a name: all calls

private:
    friend class Node;
    friend class TaskRun;
    friend struct Updates;
    void Update();  // sets `running`, and calls OnEnabled or OnDisabled if it changed

    std::vector<TaskRunRef> tasks;
    int lists[3] = {-1, -1, -1};  // its index in the lists for frame, fixed and late steps; -1: not in the list
};

}  // namespace engine
