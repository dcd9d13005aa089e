// Scenes by name. A change takes effect at the end of the frame; the caller's code goes on first.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/core/Ref.h"

namespace engine {

class Node;
class Component;

struct SceneLoad {  // a scene change that waits until `allowed` is true
    std::string name;
    bool allowed = true, done = false;
    float Progress() const { return done ? 1 : 0.9f; }
};

class Scenes {
public:
    // `build` creates the objects of the named scene; it fails if there is none of that name.
    static void SetBuilder(std::function<void(const std::string& name)> build);

    // Of several requests in one frame the last wins, unless one was marked final.
    static void Load(const std::string& name, bool final = false);
    // Changes the scene once `allowed` of the returned load is set.
    static std::shared_ptr<SceneLoad> LoadWhenAllowed(const std::string& name);
    static void Add(const std::string& name);  // loads the scene beside the active one
    static void Remove(const std::string& name);

    static const std::string& Active();
    static List<Ref<Node>> Roots();  // of all loaded scenes, kept objects last
    // Fills `all` with the same roots, but without making references. `all` then also has roots that are being
    // destroyed.
    static void Roots(std::vector<Node*>& all);

    // Calls `notice` after the old scene's objects are gone, or after the new scene's are created. If an owner is
    // given, the calls end with it.
    static void OnUnloaded(std::function<void(const std::string& name)> notice, Ref<Component> owner = {});
    static void OnLoaded(std::function<void(const std::string& name)> notice, Ref<Component> owner = {});

    static bool IsDestroyingScene();  // while the old scene's objects are being destroyed
    static Ref<Node> Shelf();         // an inactive node outside all scenes, for objects that are only copied

    static void Change();  // called by the loop at the end of the frame
    static void Clear();

private:
    friend class Node;
    friend struct Updates;
    static List<Node*>* ActiveSceneRoots();  // of the active scene
    static List<Node*>* RootsKeptAcrossScenes();
    // 0 for the active scene, 1 for added scenes, 2 for kept objects: they are drawn in this order.
    static unsigned Rank(const List<Node*>* roots);
};

}  // namespace engine
