// Runs what classes have registered for the start of a part of the game, in an order that is set in one place.
#pragma once
#include "game/core/Game.h"

class ScriptManager {
public:
    enum class CallType { Begin, Init };
    static ScriptManager& Instance();

    // Each class can add one action and one task; later ones are ignored.
    void Add(CallType when, std::string_view classType, std::function<void()> action);
    void AddTask(CallType when, std::string_view classType, std::function<Task()> task);
    // Sets the order; classes that are not in the list run together with its last one. Returns false if the list is
    // empty.
    bool Sort(const List<std::string>& classes);
    // Runs all of CallType::Begin, then all of Init; in each first the actions, then the tasks one by one.
    Task Start();

private:
    template <class T>
    struct CallBack {
        CallType m_CallType;
        std::string m_ClassType;
        T m_Func;
    };
    List<CallBack<std::function<void()>>> m_Actions;
    List<CallBack<std::function<Task()>>> m_Coroutine;
};
