#include "engine/core/Scenes.h"

#include "engine/core/Node.h"
#include "engine/core/Time.h"
#include "engine/core/Updates.h"

namespace engine {

namespace {

struct Scene {
    std::string name;
    List<Node*> roots;
};
struct Notice {
    std::function<void(const std::string&)> call;
    Ref<Component> owner;
    bool owned;
};
struct State {
    std::function<void(const std::string&)> build;
    std::vector<std::unique_ptr<Scene>> loaded;  // the active one first
    Scene* building = nullptr;                   // the added scene that is being built: new objects go into it
    List<Node*> kept, shelf;
    Ref<Node> shelfNode;
    std::shared_ptr<SceneLoad> next;
    bool nextIsFinal = false, changing = false;
    std::vector<std::string> scenesToAdd, scenesToRemove;
    std::vector<Notice> sceneUnloadedNotices, sceneLoadedNotices;
};
State& SceneState() {
    static auto& state = *new State;
    if (state.loaded.empty()) state.loaded.push_back(std::make_unique<Scene>());
    return state;
}

void CallNotices(std::vector<Notice>& notices, const std::string& name) {
    std::erase_if(notices, [](Notice& notice) { return notice.owned && !notice.owner; });
    auto now = notices;
    for (auto& notice : now) Guard("scene " + name, [&] { notice.call(name); });
}

void DestroyNodes(List<Node*>& roots) {
    for (Node* root : roots) root->Destroy();
    Updates::DestroyQueuedObjects();
}

void DestroyAllNodes() {
    for (int round = 0; round < 10; round++)  // OnDestroyed may create new objects
        for (auto& scene : SceneState().loaded) DestroyNodes(scene->roots);
}

void Build(const std::string& name) {
    if (SceneState().build) Guard("scene " + name, [&] { SceneState().build(name); });
}

// Replaces all scenes by the one that was requested last.
void LoadNextScene() {
    State& state = SceneState();
    auto load = std::move(state.next);
    state.nextIsFinal = false;
    state.scenesToAdd.clear();
    state.scenesToRemove.clear();
    state.changing = true;
    DestroyAllNodes();
    state.changing = false;
    auto old = std::move(state.loaded);
    state.loaded.clear();
    state.loaded.push_back(std::make_unique<Scene>(Scene{load->name, {}}));
    for (auto& scene : old)
        if (!scene->name.empty()) CallNotices(state.sceneUnloadedNotices, scene->name);
    Time::sceneStartTime = Time::now;
    load->done = true;
    Build(load->name);
    CallNotices(state.sceneLoadedNotices, load->name);
}

void RemoveAddedScene(const std::string& name) {
    auto& loaded = SceneState().loaded;  // the first one is the active scene, which stays
    auto found = std::find_if(loaded.begin() + 1, loaded.end(), [&](auto& scene) { return scene->name == name; });
    if (found == loaded.end()) return;
    auto scene = std::move(*found);
    loaded.erase(found);
    DestroyNodes(scene->roots);
    CallNotices(SceneState().sceneUnloadedNotices, name);
}

void AddScene(const std::string& name) {
    State& state = SceneState();
    state.building = state.loaded.emplace_back(std::make_unique<Scene>(Scene{name, {}})).get();
    Build(name);
    state.building = nullptr;
    CallNotices(state.sceneLoadedNotices, name);
}

}  // namespace

void Scenes::SetBuilder(std::function<void(const std::string&)> build) { SceneState().build = std::move(build); }

void Scenes::Load(const std::string& name, bool final) {
    State& state = SceneState();
    if (state.nextIsFinal && !final) return;  // only another final request replaces a final one
    state.next = std::make_shared<SceneLoad>(SceneLoad{name});
    state.nextIsFinal = final;
}

std::shared_ptr<SceneLoad> Scenes::LoadWhenAllowed(const std::string& name) {
    auto load = std::make_shared<SceneLoad>(SceneLoad{name, false});
    if (!SceneState().nextIsFinal) SceneState().next = load;
    return load;
}

void Scenes::Add(const std::string& name) { SceneState().scenesToAdd.push_back(name); }
void Scenes::Remove(const std::string& name) { SceneState().scenesToRemove.push_back(name); }
bool Scenes::IsDestroyingScene() { return SceneState().changing; }
const std::string& Scenes::Active() { return SceneState().loaded[0]->name; }

void Scenes::Roots(std::vector<Node*>& all) {
    all.clear();
    for (auto& scene : SceneState().loaded) all.insert(all.end(), scene->roots.begin(), scene->roots.end());
    all.insert(all.end(), SceneState().kept.begin(), SceneState().kept.end());
}

List<Ref<Node>> Scenes::Roots() {
    std::vector<Node*> roots;
    Roots(roots);
    List<Ref<Node>> all;
    for (Node* root : roots)
        if (root->Alive()) all.push_back(root);
    return all;
}

List<Node*>* Scenes::ActiveSceneRoots() {
    return SceneState().building ? &SceneState().building->roots : &SceneState().loaded[0]->roots;
}
List<Node*>* Scenes::RootsKeptAcrossScenes() { return &SceneState().kept; }
unsigned Scenes::Rank(const List<Node*>* list) {
    enum Rank { OfActiveScene, OfAddedScene, KeptAcrossScenes };  // in drawing order
    if (list == &SceneState().kept) return KeptAcrossScenes;
    auto& loaded = SceneState().loaded;
    bool isAdded = std::any_of(loaded.begin() + 1, loaded.end(), [&](auto& scene) { return &scene->roots == list; });
    return isAdded ? OfAddedScene : OfActiveScene;
}

Ref<Node> Scenes::Shelf() {
    State& state = SceneState();
    if (!state.shelfNode.StillExists()) {
        Node* shelf = new Node("Shelf");
        shelf->siblings = &state.shelf;
        shelf->activeSelf = false;  // so all below it is inactive, too
        state.shelf.push_back(shelf);
        state.shelfNode = shelf;
    }
    return state.shelfNode;
}

void Scenes::OnUnloaded(std::function<void(const std::string&)> notice, Ref<Component> owner) {
    SceneState().sceneUnloadedNotices.push_back({std::move(notice), owner, bool(owner)});
}
void Scenes::OnLoaded(std::function<void(const std::string&)> notice, Ref<Component> owner) {
    SceneState().sceneLoadedNotices.push_back({std::move(notice), owner, bool(owner)});
}

void Scenes::Change() {
    State& state = SceneState();
    if (state.next && state.next->allowed) LoadNextScene();
    auto removed = std::exchange(state.scenesToRemove, {});
    for (auto& name : removed) RemoveAddedScene(name);
    auto added = std::exchange(state.scenesToAdd, {});
    for (auto& name : added) AddScene(name);
}

void Scenes::Clear() {
    State& state = SceneState();
    for (int round = 0; round < 3; round++) {  // OnDestroyed may create kept objects again
        DestroyNodes(state.kept);
        DestroyNodes(state.shelf);
        DestroyAllNodes();
    }
    state = State();
}

}  // namespace engine
