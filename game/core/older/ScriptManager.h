// What classes want done when a part of the game starts, in an order told in one place.
#pragma once
#include "game/core/Game.h"

class ScriptManager {
public:
    enum class CallType { Begin, Init };
    static ScriptManager& Instance();

    // Once for each class: a second one of the same class changes nothing.
    void Add(CallType when, std::string_view classType, std::function<void()> action);
    void AddTask(CallType when, std::string_view classType, std::function<Task()> task);
    bool Sort(const List<std::string>& classes);  // classes that it leaves out go with its last one
    Task Start();  // all that begins, then all that is initialised; tasks after actions, one after another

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
