#include "game/battle/rules/Ready.h"

#include "engine/core/Memory.h"
#include "engine/core/Time.h"
#include "engine/draw/Screen.h"
#include "engine/template/Templates.h"
#include "engine/ui/SceneView.h"
#include "game/battle/rules/Pool.h"
#include "game/core/sound/MemoryPool_Sound.h"

constexpr double aFrame = .008;  // seconds that the work may take in each frame

static auto& All() {
    static std::vector<void (*)(Ready&)> all;
    return all;
}

bool Ready::Add(void (*wants)(Ready& ready)) {
    All().push_back(wants);
    return true;
}

void Ready::Object(const std::string& name, int copies) {
    for (int copy = 0; copy < copies; copy++)
        preloadJobs.push_back([this, name, first = copy == 0] {
            Ref<Node> made = Pool::Keep(name);
            if (first) Draw(made);
        });
}
void Ready::Picture(Sprite sprite) {
    if (!sprite || !Screen::IsOpen()) return;
    preloadJobs.push_back([sprite] {
        // anew for each picture: otherwise those that come late in a frame would be left out
        NewArt::SetTimeLimit(aFrame * 1000);
        Pages::See(*sprite.operator->());
        NewArt::SetTimeLimit(0);
    });
}

void Ready::Draw(Ref<Node> seen) {
    preloadJobs.push_back([this, seen] {
        if (seen && !SceneView::PreloadArt(*seen)) Draw(seen);  // loads the rest in the next frame
    });
}
void Ready::Sound(const std::string& name) {
    preloadJobs.push_back([this, name] { assetsKeptLoaded.push_back(MemoryPool_Sound::Find(name)); });
}
void Ready::Panel(const std::string& name) {
    preloadJobs.push_back([this, name] { Draw(Templates::Find(name)); });
}

Task Ready::Run(std::function<void(float part)> showProgress) {
    for (auto wants : All()) Guard("getting a stage ready", [&] { wants(*this); });
    double begun = Time::RealSecondsSinceStart();
    for (std::size_t done = 0; done < preloadJobs.size(); done++) {
        if (Time::RealSecondsSinceStart() - begun >= aFrame) {
            showProgress(float(done) / float(preloadJobs.size()));
            co_await NextFrame();
            begun = Time::RealSecondsSinceStart();
        }
        Guard("getting a stage ready", preloadJobs[done]);
    }
    preloadJobs.clear();
    MakeMemoryRoom();
    showProgress(1);
}
