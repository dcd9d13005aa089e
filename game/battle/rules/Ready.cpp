#include "game/battle/rules/Ready.h"

#include "engine/core/Time.h"
#include "engine/draw/Screen.h"
#include "engine/template/Templates.h"
#include "engine/ui/SceneView.h"
#include "game/battle/rules/Pool.h"
#include "game/core/sound/MemoryPool_Sound.h"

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
        jobs.push_back([this, name, first = copy == 0] {
            Ref<Node> made = Pool::Keep(name);
            if (first) Draw(made);
        });
}
void Ready::Picture(Sprite sprite) {
    if (sprite && Screen::IsOpen()) jobs.push_back([sprite] { Pages::See(*sprite.operator->()); });
}

void Ready::Draw(Ref<Node> seen) {
    jobs.push_back([this, seen] {
        if (seen && !SceneView::PreloadArt(*seen)) Draw(seen);  // the rest in the next frame
    });
}
void Ready::Sound(const std::string& name) {
    jobs.push_back([this, name] { heldAssets.push_back(MemoryPool_Sound::Find(name)); });
}
void Ready::Panel(const std::string& name) {
    jobs.push_back([this, name] { Draw(Templates::Find(name)); });
}

Task Ready::Run(std::function<void(float part)> showProgress) {
    constexpr double aFrame = .008;
    for (auto wants : All()) Guard("getting a stage ready", [&] { wants(*this); });
    double begun = Time::RealNow();
    for (std::size_t done = 0; done < jobs.size(); done++) {
        if (Time::RealNow() - begun >= aFrame) {
            showProgress(float(done) / float(jobs.size()));
            co_await NextFrame();
            begun = Time::RealNow();
        }
        Guard("getting a stage ready", jobs[done]);
    }
    jobs.clear();
    showProgress(1);
}
