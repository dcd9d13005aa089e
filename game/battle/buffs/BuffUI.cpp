#include "game/battle/buffs/BuffUI.h"

#include <cmath>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Layout.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"

FIELDS(BuffDescriptionUI, Component, text)
FIELDS(BossBuffIcon, Control, iconImage, descriptionUI)
FIELDS(BuffIcon, BossBuffIcon, durationText)
FIELDS(BuffUI, Component, buffIconList)

constexpr int day = 86400, hour = 3600, minute = 60;

static std::string Part(const char* key, int number) { return Format(Localization::Localize(key), number); }

// --- The rows of icons in all open scenes

static List<Ref<BuffUI>>& Rows() {
    static auto& rows = *new List<Ref<BuffUI>>;
    return rows;
}
static const bool shows = [] {
    BuffManager::onBuffsChanged.push_back([] {
        for (auto& row : Rows())
            if (row) row->Draw();
    });
    return true;
}();

void BuffUI::OnCreated() {
    std::erase_if(Rows(), [](auto& row) { return !row; });
    Rows().Add(Ref<BuffUI>(this));
}

void BuffUI::Draw() {
    constexpr int cooperativePackage = 1100;
    auto& buffs = BuffManager::Instance().Buffs();
    GameInformation::hasCooperativePackage = false;
    for (auto& buff : buffs) GameInformation::hasCooperativePackage |= buff.BuffDataId == cooperativePackage;
    Node& iconPattern = *buffIconList[0]->node;
    while (buffIconList.Count() < buffs.Count())
        buffIconList.Add(iconPattern.Copy(iconPattern.Parent())->Get<BuffIcon>());
    for (int i = 0; i < buffIconList.Count(); i++) {
        buffIconList[i]->node->SetActive(i < buffs.Count());
        if (i < buffs.Count()) buffIconList[i]->Show(buffs[i]);
    }
    // If there are many icons, they are drawn smaller. Otherwise they would cover the village's menu.
    Node& iconRow = *iconPattern.Parent();
    const float gap = iconRow.Get<Row>()->gap;
    const float neededWidth = float(buffs.Count()) * (iconPattern.Size().x + gap) - gap;
    const float scale = std::min(1.f, iconRow.Size().x / std::max(neededWidth, 1.f));
    iconRow.SetLocalScale({scale, scale, 1});
}

void BuffIcon::Show(const Buff& shown) {
    buff = shown;
    iconImage->sprite = Sprites::Find("iconbundle", buff.IconSpriteName);
    durationText->text = buff.DurationType == BuffDurationType::COUNTDOWN
                             ? GetTimeString(int(std::nearbyint(float(buff.Duration))))
                             : "";
}

std::string BuffIcon::GetTimeString(int seconds) {
    return seconds >= day      ? Part("M{0}Day", seconds / day)
           : seconds >= hour   ? Part("{0} hrs", seconds / hour)
           : seconds >= minute ? Part("{0} min", seconds / minute)
                               : Part("{0} sec", seconds);
}

// --- The description of a buff

std::string BuffIcon::Description() const {
    std::string ownDescription = BuffManager::Instance().GetBuffDescription(buff.BuffId);
    std::string text = Localization::Localize(ownDescription.empty() ? buff.Description : ownDescription);
    // ids above this are guild buffs; their text is the same for all levels, so the value is added
    constexpr int guilds = 10000;
    if (buff.BuffId > guilds && !buff.effects.empty()) text += " +" + ToText(buff.effects[0].value) + "%";
    int left = int(buff.Duration);
    if (left <= 0) return text;
    text += "\n";
    const std::pair<const char*, int> parts[] = {{"M{0}Day", left / day},
                                                 {"{0} hrs", left % day / hour},
                                                 {"{0} min", left % hour / minute},
                                                 {"{0} sec", left % minute}};
    for (auto& [key, number] : parts)
        if (number) text += Part(key, number) + " ";
    return text;
}

void BossBuffIcon::OnFirstFrame() { iconImage->sprite = Sprites::Find("iconbundle", "fullmoon buff"); }
void BossBuffIcon::SetString(std::string_view str) { content = Localization::Localize(str); }
void BossBuffIcon::OnDown(Pointer&) { descriptionUI->ShowDiscription(*node, Description()); }
void BossBuffIcon::OnDisabled() {
    if (descriptionUI) descriptionUI->HideDiscription();
}

void BuffDescriptionUI::ShowDiscription(const Node& icon, const std::string& description) {
    constexpr float widest = 300;
    constexpr float edges = 36;
    constexpr float half = 28;   // of the icon's width
    constexpr float below = 38;  // from the icon's middle to the box
    hiding.Stop();
    since = Time::RealSecondsSinceStart();
    text->text = description;
    float wide = std::min(text->PreferredWidth() + edges, widest);
    node->SetSize({wide, 0});  // the height of the words depends on it
    float high = text->PreferredHeight() + edges * .7f;
    node->SetSize({wide, high});
    node->SetPosition(icon.Position() + Vec3{wide / 2 - half, -high / 2 - below});
    node->SetActive(true);
}

void BuffDescriptionUI::HideOnceRead() {
    constexpr double enough = 2;
    if (!node->Active()) return;
    hiding.Stop();
    hiding = StartTask(HideLater(enough - (Time::RealSecondsSinceStart() - since)));
}
Task BuffDescriptionUI::HideLater(double seconds) {
    if (seconds > 0) co_await RealSeconds(seconds);
    HideDiscription();
}
