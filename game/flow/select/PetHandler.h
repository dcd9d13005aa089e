// Companions that stand beside the characters: they come, idle for a while, leave and come back.
#pragma once
#include <optional>

#include "engine/core/Component.h"
#include "game/core/Game.h"

// A companion that is mostly there: after each idle motion it leaves one time in three.
class Character_PetEvent : public Component {
public:
    Ref<SkeletonAnimation> pet;
    std::string first;  // begins by itself with this motion; empty: waits for ComplePetAnim

    void PetAnim(bool loop, const std::string& animation, float timeScale);
    Task ComplePetAnim(std::string startedMotion);  // goes on from the motion that has just begun
    void OnFirstFrame() override;

protected:
    bool IsTree() const;  // whether this is the tree companion, which stays away twice as long
    struct Motion {
        std::string name;
        bool loop;
    };
    virtual std::optional<Motion> After(const std::string& finishedMotion);  // nullopt: the companion stays as it is
    virtual const char* TreeName() const { return "Tree SkeletonData"; }
};

// Comes, idles once and leaves. Some companions have an order of their own.
class PetHandler : public Character_PetEvent {
public:
    enum class Order { Companion, Mermaid, Tree, Skeleton };
    Order cycle = Order::Companion;
    int treeIdleCounter = 0;  // how often it has repeated its first idle motion

    Task CompleMermaidAnim(Ref<SkeletonAnimation> model, std::string startedMotion);
    Task CompleTreeAnim(Ref<SkeletonAnimation> model, std::string startedMotion);
    Task CompleSkelAnim(Ref<SkeletonAnimation> model, std::string startedMotion);
    void OnFirstFrame() override;

protected:
    std::optional<Motion> After(const std::string& finishedMotion) override;
    const char* TreeName() const override { return "Tree"; }
};
