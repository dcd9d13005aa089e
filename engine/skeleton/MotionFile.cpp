// Reads the hand-written motions of people in content/people.motions.
#include <sstream>

#include "engine/data/Files.h"
#include "engine/skeleton/Parts.h"

namespace engine {

namespace {

struct MotionText {
    std::string name;
    std::vector<std::string> lines;
};

const std::vector<MotionText>& MotionTexts() {
    static const auto& texts = *[] {
        auto* read = new std::vector<MotionText>;
        std::istringstream text(Files::Read(Files::ContentFolder() + "/people.motions").value_or(""));
        for (std::string line; std::getline(text, line);)
            if (line.starts_with('['))
                read->push_back({line, {}});
            else if (line.starts_with("  ") && !read->empty())
                read->back().lines.push_back(line);
        return read;
    }();
    return texts;
}

// Reads the rest of "0.2..0.8 -2 2 10": from -2 to 2 and back ten times between 0.2 and 0.8.
void ReadSwings(std::istringstream& words, float from, float to, std::vector<Animation::Key>& keys) {
    float first = 0, second = 0;
    int count = 1;
    words >> first >> second >> count;
    int ways = count * 2;  // there and back
    keys.push_back({from, first});
    for (int way = 1; way <= ways; way++)
        keys.push_back({from + (to - from) * float(way) / float(ways), way % 2 ? second : first});
}

// Reads times and values like "0=8 0.5=13 1=8", and swings.
std::vector<Animation::Key> ReadKeys(std::istringstream& words) {
    std::vector<Animation::Key> keys;
    for (std::string word; words >> word;) {
        float time = std::stof(word);
        auto range = word.find(".."), sign = word.find('=');
        if (range != word.npos)
            ReadSwings(words, time, std::stof(word.substr(range + 2)), keys);
        else if (sign != word.npos)
            keys.push_back({time, std::stof(word.substr(sign + 1))});
    }
    return keys;
}

// Lets the slot show a picture for some time. If it fades, it does so in the last two thirds of that time.
void ShowPicture(Animation& animation, int slot, const std::string& picture, float from, float to, bool fades) {
    if (slot < 0) return;
    auto found =
        std::find_if(animation.slots.begin(), animation.slots.end(), [&](auto& one) { return one.slot == slot; });
    if (found == animation.slots.end()) found = animation.slots.insert(found, {slot, {{0, ""}}, {}});
    found->attachments.insert(found->attachments.end(), {{from, picture}, {to, ""}});
    if (!fades) return;
    found->alpha.insert(found->alpha.end(), {{from, 1}, {from + (to - from) * .35f, 1}, {to, 0}});
}

// Who turns round is never as thin as a sheet of paper: halfway, the width jumps from one side to the other.
void KeepThick(std::vector<Animation::Key>& widths) {
    constexpr float thinnest = .6f;
    for (std::size_t i = 1; i < widths.size(); i++) {
        Animation::Key before = widths[i - 1], after = widths[i];
        bool turnsRound = before.value * after.value < 0;
        if (!turnsRound) continue;
        float halfway = (before.time + after.time) / 2;
        widths.insert(widths.begin() + long(i),
                      {{halfway, before.value * thinnest}, {halfway, after.value * thinnest}});
        i += 2;  // past the two new ones
    }
}

// Keeps a raised fist off the face, because heads are large and arms short: the shoulder moves up and back.
void RaiseShoulder(Animation& animation, int arm, std::vector<Animation::Key> keys) {
    for (auto& key : keys) key.value = 10 * Clamp01((key.value - 80) / 60);
    animation.AddTrack(arm, Animation::Y, keys);
    for (auto& key : keys) key.value *= -1;
    animation.AddTrack(arm, Animation::X, std::move(keys));
}

}  // namespace

// Returns the text with the longest name that `motion` begins with, or null.
static const MotionText* FindText(std::string_view motion) {
    const MotionText* closest = nullptr;
    for (auto& text : MotionTexts()) {
        if (!motion.starts_with(text.name)) continue;
        if (!closest || text.name.size() > closest->name.size()) closest = &text;
    }
    return closest;
}

// Reads the rest of a line like "trail shows arc 0.2 0.5".
static void ReadShownPicture(std::istringstream& words, int slot, bool fades, Animation& animation) {
    std::string picture;
    float from = 0, to = 1;
    words >> picture >> from >> to;
    ShowPicture(animation, slot, picture, from, to, fades);
}

// Reads the rest of a line like "head turn 0=0 0.5=-3 1=0".
static void ReadTrack(std::istringstream& words, const SkeletonData& data, const std::string& boneName,
                      const std::string& what, Animation& animation) {
    static const std::map<std::string, Animation::What> kinds = {{"turn", Animation::Turn},
                                                                 {"x", Animation::X},
                                                                 {"y", Animation::Y},
                                                                 {"sx", Animation::ScaleX},
                                                                 {"sy", Animation::ScaleY}};
    auto kind = kinds.find(what);
    int bone = data.FindBone(boneName);
    if (kind == kinds.end() || bone < 0) return;
    std::vector<Animation::Key> keys = ReadKeys(words);
    if (boneName == "armFront") RaiseShoulder(animation, bone, keys);
    if (kind->second == Animation::ScaleX) KeepThick(keys);
    animation.AddTrack(bone, kind->second, std::move(keys));
}

bool ReadAnimationFromFile(const SkeletonData& data, std::string_view motion, Animation& animation) {
    const MotionText* text = FindText(motion);
    bool isPerson = data.FindSlot("trail") >= 0;  // only people have a slot for the trail of a sword
    if (!text || !isPerson) return false;
    animation.length = 1;  // the file gives times as fractions of the motion
    float seconds = 0;
    for (auto& line : text->lines) {
        std::istringstream words(line);
        std::string target, what;  // target: "lasts", a bone, or a slot that shows a picture
        words >> target >> what;
        if (target == "lasts")
            seconds = std::stof(what);
        else if (what == "shows")
            ReadShownPicture(words, data.FindSlot(target), target == "trail", animation);
        else
            ReadTrack(words, data, target, what, animation);
    }
    if (motion.starts_with("[Attack]")) animation.events.push_back({.25f, "Attack", ""});
    if (motion.starts_with("[Skill]")) animation.events.push_back({.5f, "Skill", ""});
    if (seconds > 0) animation.StretchTo(seconds);
    return true;
}

}  // namespace engine
