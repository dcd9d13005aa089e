// Services with one instance, found in the scene or made when first asked for.
#pragma once
#include "engine/core/Node.h"
#include "game/core/Game.h"

// The empty base of single-instance components.
class SingletonParent : public Component {};

template <class T>
class Singleton : public SingletonParent {
public:
    // Null once the application quits, so that nothing is made during shut-down.
    static Ref<T> Instance() {
        if (m_bAppClosing) return {};
        if (m_pInstance) return m_pInstance;
        for (auto& root : Scenes::Roots())
            if (Ref<T> found = root->template GetInChildren<T>()) return m_pInstance = found;
        return m_pInstance = Node::Create("(instance) " + std::string(classInfo<T>.name))->template Add<T>();
    }
    static bool isInstance() { return bool(m_pInstance); }
    virtual void Release() {}  // services that hold something override this to free it
    void OnDestroyed() override { Release(); }
    void OnQuit() override { m_bAppClosing = true; }
    static void AllowNewInstance() { m_bAppClosing = false; }  // tests run the game several times

private:
    static inline Ref<T> m_pInstance;
    static inline bool m_bAppClosing = false;
};

// A service that is made when first asked for. If scenes bring some, the first one created is the instance.
template <class T>
class MonoSingleton : public SingletonParent {
public:
    static Ref<T> Instance() {
        if (!instance) Node::Create(std::string(classInfo<T>.name))->template Add<T>();
        return instance;
    }
    static Ref<T> Get() { return Instance(); }
    void OnCreated() override {
        if (!instance) instance = static_cast<T*>(this);
    }

protected:
    static inline Ref<T> instance;
};

// The same, but the last one created is the instance: each scene brings its own.
template <class T>
class Single : public MonoSingleton<T> {
public:
    void OnCreated() override { this->instance = static_cast<T*>(this); }
};
