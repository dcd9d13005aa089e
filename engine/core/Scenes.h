// Loads scenes by name. The scene changes only at the end of the frame, after the calling code has finished.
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
    // `build` creates the objects of the named scene; it throws if there is no scene of that name.
    static void SetBuilder(std::function<void(const std::string& name)> build);

    // If several scenes are requested in one frame, the last one is loaded, unless an earlier request was marked final.
    static void Load(const std::string& name, bool final = false);
    // Changes the scene once `allowed` of the returned load is set to true.
    static std::shared_ptr<SceneLoad> LoadWhenAllowed(const std::string& name);
    static void Add(const std::string& name);  // loads the scene beside the active one
    static void Remove(const std::string& name);

    static const std::string& Active();
    static List<Ref<Node>> Roots();  // the roots of all loaded scenes, then those of kept objects
    // Fills `all` with the same roots, but without making references. `all` then also has roots that are being
    // destroyed.
    static void Roots(std::vector<Node*>& all);

    // Calls `notice` after the old scene's objects are gone, or after the new scene's are created. If an owner is
    // given, the calls stop when it is destroyed.
    static void OnUnloaded(std::function<void(const std::string& name)> notice, Ref<Component> owner = {});
    static void OnLoaded(std::function<void(const std::string& name)> notice, Ref<Component> owner = {});

    static bool IsDestroyingScene();  // true while the old scene's objects are being destroyed
    static Ref<Node> Shelf();         // an inactive node outside all scenes, for objects that are only copied

    static void Change();  // called by the loop at the end of the frame
    static void Clear();

private:
    friend class Node;
    friend struct Updates;
    static List<Node*>* ActiveSceneRoots();  // or, while an added scene is being built, that scene's
    static List<Node*>* RootsKeptAcrossScenes();
    // 0 for the active scene, 1 for added scenes, 2 for kept objects: they are drawn in this order.
    static unsigned Rank(const List<Node*>* roots);
};

}  // namespace engine
