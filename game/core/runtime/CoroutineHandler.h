// Work that must outlive the screen or scene that started it: requests, downloads, story loading.
#pragma once
#include <deque>

#include "game/core/runtime/Singleton.h"

class CoroutineHandler : public Component {
public:
    static Ref<CoroutineHandler> Instance();
    // Starts the task on this object, which lives until the game ends.
    TaskHandle RunCoroutine(Task task) { return StartTask(std::move(task)); }
    void StopRunCoroutine(const TaskHandle& task) { task.Stop(); }
    void OnCreated() override { node->KeepAcrossScenes(); }

private:
    static inline Ref<CoroutineHandler> _instance;
};

// Runs tasks strictly one after another. One that fails does not keep the others waiting.
class CoroutineProccessor : public SingletonParent {
public:
    static Ref<CoroutineProccessor> Instance();
    void AddCoroutine(Task task);
    void OnCreated() override { node->KeepAcrossScenes(); }

private:
    Task Run();
    static inline Ref<CoroutineProccessor> _instance;
    std::deque<Task> m_Coroutines;
    bool m_IsRunning = false;
};
