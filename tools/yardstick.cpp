// Computes the heaviest fight with plain arrays, without drawing. This takes about the least CPU time that a frame of
// it can take. tools/bench compares the game's own frame with it, so that the speed of the machine does not matter.
//   SCALE=4 FRAMES=2000 yardstick     with four times as many of everything
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <vector>

constexpr float width = 2400, ground = 600, stepTime = 1.f / 135;

struct Dice {
    std::int64_t state;
    explicit Dice(int id) : state(id * 7919 + 17) {
        Next();
        Next();
    }
    float Next() {
        state = (state * 1103515245 + 12345) & 0x7fffffff;
        return float(state / 2147483648.0);
    }
};
struct Fighter {
    float x, y, speedX = 0, speedY = 0, way = 1, speed, timer = 0, health = 1000;
    int aim = -1;
    Dice dice;
};
struct Shot {
    float x = 0, y = 0, speedX = 0, speed, life = 0;
    Dice dice;
};
struct Key {
    float time, value;
};
struct Track {
    enum { Turn, X, Y };
    std::uint8_t bone, what;
    Key keys[5];
};
using Clip = std::vector<Track>;
struct Vertex {
    float x, y, u, v;
    std::uint32_t color;
};
struct Box {
    float low, high;
    int id;
};
struct Matrix {
    float a, b, c, d, x, y;
};

static double Clock() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
}
static int Setting(const char* name, int otherwise) {
    auto text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

static Clip MakeClip(int id, int bones, int moving) {
    static constexpr float lowest[] = {-.5f, 0, -10}, spans[] = {1, 4, 4};  // for Turn, X, Y
    Dice dice(1000 + id);
    Clip clip;
    for (int bone = 0; bone < bones; bone++) {
        int tracks = bone < moving ? 3 : 1;  // Turn, X and Y, or only Turn
        for (int what = 0; what < tracks; what++) {
            Track track{std::uint8_t(bone), std::uint8_t(what), {}};
            for (int k = 0; k < 5; k++) {
                float value = dice.Next() * spans[what] + lowest[what];
                track.keys[k] = {k * .25f, value};
            }
            track.keys[4].value = track.keys[0].value;
            clip.push_back(track);
        }
    }
    return clip;
}

static std::vector<Vertex> drawn;
static void Quad(const Matrix& m, float w, float h, std::uint32_t color) {
    auto corner = [&](float x, float y, float u, float v) {
        drawn.push_back({m.a * x + m.c * y + m.x, m.b * x + m.d * y + m.y, u, v, color});
    };
    corner(-w, -h, 0, 0);
    corner(w, -h, 1, 0);
    corner(w, h, 1, 1);
    corner(-w, h, 0, 1);
}

static void Skeleton(const Clip& clip, float time, int bones, float x, float y) {
    float values[3][20] = {};  // for Turn, X, Y of each bone
    auto &turn = values[Track::Turn], &atX = values[Track::X], &atY = values[Track::Y];
    for (int i = 0; i < bones; i++) atY[i] = -10;
    time -= std::floor(time);
    for (auto& track : clip) {
        int k = 1;
        while (k < 4 && track.keys[k].time <= time) k++;
        auto &from = track.keys[k - 1], &to = track.keys[k];
        values[track.what][track.bone] =
            from.value + (to.value - from.value) * (time - from.time) / (to.time - from.time);
    }
    Matrix m[20];
    for (int i = 0; i < bones; i++) {
        float s = std::sin(turn[i]), c = std::cos(turn[i]);
        Matrix up = i ? m[(i - 1) / 2] : Matrix{1, 0, 0, 1, x, y};  // two bones hang on each one
        m[i] = {up.a * c + up.c * s,
                up.b * c + up.d * s,
                up.c * c - up.a * s,
                up.d * c - up.b * s,
                up.a * atX[i] + up.c * atY[i] + up.x,
                up.b * atX[i] + up.d * atY[i] + up.y};
        Quad(m[i], 16, 16, ~0u);
    }
}

// Monsters come first among the fighters, and shots first among the effects, which otherwise stand still.
struct Fight {
    int monsters, fighters, shots, effects, boxes;
    long meetings = 0, partings = 0, stays = 0;

    explicit Fight(int scale)
        : monsters(30 * scale), fighters(50 * scale), shots(60 * scale), effects(100 * scale), text(fighters) {
        int id = 0;
        for (; id < fighters; id++) {
            Dice dice(id);
            float speed = 60 + 80 * dice.Next(), x = 100 + (width - 200) * dice.Next();
            all.push_back({x, ground - 45, 0, 0, 1, speed, 0, 1000, -1, dice});
        }
        for (int i = 0; i < effects; i++, id++) {
            flying.push_back({0, 0, 0, i < shots ? 600.f : 0.f, 0, Dice(id)});
            if (i < shots || (i - shots) % 2 == 0) boxed.push_back(i);
        }
        for (int i = 0; i < 8; i++) {
            clips.push_back(MakeClip(i, 20, 6));
            small.push_back(MakeClip(i, 3, 1));
        }
        boxes = int(boxed.size());
        seen.resize(std::size_t(fighters) * boxes);
        stayed.resize(seen.size());
        for (int i = 0; i < fighters + boxes; i++) order.push_back({0, 0, i});
    }

    void Step() {
        now++;
        for (int i = 0; i < fighters; i++) MoveFighter(i);
        for (auto& shot : flying) MoveShot(shot);
        SortBoxes();
        FindMeetings();
        for (auto pair : before) partings += seen[pair] != now;
        for (auto pair : pairs) {
            stayed[pair]++;
            stays++;
        }
    }

    void Draw(int frame) {
        drawn.clear();
        float time = frame / 60.f;
        for (int i = 0; i < fighters; i++) {
            auto& one = all[i];
            Skeleton(clips[i % 8], time + .01f * i, 20, one.x, one.y);
            char words[32];
            text[i].assign(words, std::snprintf(words, sizeof words, "%d/1000", int(one.health)));
            float x = one.x - 30;
            for (char letter : text[i]) {
                Quad({1, 0, 0, 1, x, one.y - 70}, 4, 7, std::uint32_t(letter));
                x += letter == '1' ? 6 : 8;
            }
            Quad({1, 0, 0, 1, one.x, one.y - 50}, 30, 4, 1);
            Quad({1, 0, 0, 1, one.x, one.y - 50}, 30 * std::fmod(one.health + frame, 1000.f) / 1000, 4, 2);
        }
        for (int i = 0; i < effects; i++)
            if (i < shots)
                Quad({1, 0, 0, 1, flying[i].x, flying[i].y}, 16, 16, ~0u);
            else
                Skeleton(small[i % 8], time + .01f * i, 3, flying[i].x, flying[i].y);
    }

private:
    std::vector<Fighter> all;
    std::vector<Shot> flying;
    std::vector<int> boxed;  // indices of those in `flying` that have a hit box
    std::vector<Clip> clips, small;
    std::vector<std::uint32_t> seen, stayed, pairs, before;
    std::vector<Box> order;
    std::vector<int> active;
    std::vector<std::string> text;
    std::uint32_t now = 1;

    void MoveFighter(int index) {
        auto& one = all[index];
        bool isMonster = index < monsters;
        int first = isMonster ? monsters : 0, last = isMonster ? fighters : monsters;  // its opponents
        float nearest = 1e18f;
        for (int j = first; j < last; j++) {
            float dx = all[j].x - one.x, dy = all[j].y - one.y, distance = dx * dx + dy * dy;
            if (distance < nearest) {
                nearest = distance;
                one.aim = j;
            }
        }
        one.timer -= stepTime;
        if (one.timer <= 0) {
            one.timer = .5f + 2 * one.dice.Next();
            one.way = one.dice.Next() < .5f ? 1 : -1;
            if (one.dice.Next() < .3f) one.speedY = -400;
        }
        if (one.x < 50) one.way = 1;
        if (one.x > width - 50) one.way = -1;
        one.speedX = one.way * one.speed;
        one.speedY += 1000 * stepTime;
        one.x += one.speedX * stepTime;
        one.y += one.speedY * stepTime;
        if (one.y > ground - 40) {
            one.y = ground - 40;
            one.speedY = 0;
        }
    }

    static void MoveShot(Shot& shot) {
        shot.life -= stepTime;
        if (shot.life > 0) {
            shot.x += shot.speedX * stepTime;
            return;
        }
        shot.life = .6f + shot.dice.Next();
        shot.x = shot.dice.Next() * width;
        shot.y = ground - 20 - 80 * shot.dice.Next();
        shot.speedX = shot.dice.Next() < .5f ? shot.speed : -shot.speed;
    }

    void SortBoxes() {
        for (auto& box : order) {
            float x, half;
            if (box.id < fighters) {
                x = all[box.id].x;
                half = 20;
            } else {
                int effect = boxed[box.id - fighters];
                x = flying[effect].x;
                half = effect < shots ? 12 : 80;
            }
            box.low = x - half;
            box.high = x + half;
        }
        // An insertion sort, because the boxes are nearly sorted from the step before.
        for (std::size_t i = 1; i < order.size(); i++) {
            Box box = order[i];
            std::size_t j = i;
            for (; j && order[j - 1].low > box.low; j--) order[j] = order[j - 1];
            order[j] = box;
        }
    }

    void FindMeetings() {
        before.swap(pairs);
        pairs.clear();
        active.clear();
        for (auto& box : order) {
            std::size_t keep = 0;
            for (int other : active) {
                auto& open = order[other];
                if (open.high < box.low) continue;
                active[keep] = other;
                keep++;
                if ((open.id < fighters) == (box.id < fighters)) continue;
                int who = std::min(open.id, box.id), what = std::max(open.id, box.id) - fighters;
                if (!Meet(all[who], who < monsters, boxed[what])) continue;
                std::uint32_t pair = std::uint32_t(who) * boxes + what;
                if (seen[pair] != now - 1) {
                    meetings++;
                    all[who].health -= 1;
                    stayed[pair] = 0;
                }
                seen[pair] = now;
                pairs.push_back(pair);
            }
            active.resize(keep);
            active.push_back(int(&box - order.data()));
        }
    }

    bool Meet(const Fighter& fighter, bool isMonster, int effect) const {
        if (((effect + fighters) % 2 == 0) != isMonster) return false;  // a shot does not hit its own side
        // The effect's box meets an upright capsule: a line of 40 units with a radius of 20.
        constexpr float radius = 20, halfLine = 20;
        bool isShot = effect < shots;
        float halfWide = isShot ? 12 : 80, halfHigh = isShot ? 6 : 50;
        float dx = std::max(std::fabs(fighter.x - flying[effect].x) - halfWide, 0.f);
        float dy = std::max(std::fabs(fighter.y - flying[effect].y) - halfHigh - halfLine, 0.f);
        return dx * dx + dy * dy < radius * radius;
    }
};

int main() {
    int scale = Setting("SCALE", 1), frames = Setting("FRAMES", 20000), warm = 120;
    Fight fight(scale);
    std::vector<double> times;
    constexpr double stepsPerFrame = 1 / stepTime / 60;
    double due = 0;
    for (int frame = 1; frame <= warm + frames; frame++) {
        double began = Clock();
        due += stepsPerFrame;
        for (; due >= 1; due -= 1) fight.Step();
        fight.Draw(frame);
        if (frame > warm) times.push_back(Clock() - began);
    }
    std::sort(times.begin(), times.end());
    std::printf("scale %d p50 %.4f p99 %.4f ms | %ld meetings, %ld partings, %ld stays, %zu quads\n", scale,
                times[frames / 2], times[frames * 99 / 100], fight.meetings, fight.partings, fight.stays,
                drawn.size() / 4);
}
