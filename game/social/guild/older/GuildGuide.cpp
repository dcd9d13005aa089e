// The older panels' guide to guilds, their buffs and attendance.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/social/guild/older/GuildScreen.h"

static constexpr auto Words = Localization::Localize;

FIELDS(GuildGuide, ListScreen, guideType, ExplanationWindow)
FIELDS(ExplanationView, Component, TitleText, ExpText, StaminaText, GoldText)

void ExplanationView::Show() {
    constexpr float seconds = 2;
    // stops the card if it is still turning
    node->SetActive(false);
    node->SetActive(true);
    StartTask(PageAnim(seconds));
}
Task ExplanationView::PageAnim(float seconds) {
    float angle = 90;  // the card shows its edge
    node->SetLocalRotation({0, angle, 0});
    co_await NextFrame();
    for (float elapsed = 0; elapsed < seconds; co_await NextFrame()) {
        elapsed += Time::delta;
        angle = Lerp(angle, 0, Clamp01(elapsed / seconds));
        node->SetLocalRotation({0, angle, 0});
    }
}

void GuildGuide::Show() {
    if (ExplanationWindow) ExplanationWindow->node->SetActive(false);
    ListScreen::Show();
}

void GuildGuide::Redraw() {
    using Line = std::pair<std::string, std::string>;
    struct Band {
        const char* people;
        int points, stamina, gold;
    };
    static const List<Band> bands = {{"Less than 10", 10, 10, 10000},   {"11 ~ 19 people", 15, 10, 20000},
                                     {"20 ~ 27 people", 20, 15, 30000}, {"28 ~ 35 people", 25, 15, 40000},
                                     {"36 ~ 42 people", 30, 20, 50000}, {"43 ~ 49 people", 40, 30, 70000},
                                     {"50 people", 50, 100, 100000}};
    List<Line> lines;
    if (guideType == GuildReward)
        return rows->Show(bands, [this](ListRow& row, const Band& band) {
            row.Say("Title", Words(band.people));
            row.OnTap("", [this, band] {
                SoundManager::PlayButtonTapSFX();
                auto& card = *ExplanationWindow;
                card.TitleText->text = Words(band.people);
                card.ExpText->text = Format("x {0}", band.points);
                card.StaminaText->text = Format("x {0}", band.stamina);
                card.GoldText->text = Format("x {0}", band.gold);
                card.Show();
            });
        });
    if (guideType == GuildBuff) {
        // Indices in the table.
        constexpr int buffs = 2;
        constexpr int level = 0;
        constexpr int bonus = 1;
        constexpr int text = 2;
        const JSONNode table = AssetBundleLoader::Json("jsonbundle", "GuildData").value_or(JSONNode())[buffs];
        for (int i = 0; i < table.Count(); i++)
            lines.Add({Words("LV") + " " + table[i][level].AsText(),
                       Format(Words(table[i][text].AsText()), ToText(table[i][bonus].AsDouble() * 100, "0.##"))});
    } else
        lines = {{Words("Join the guild"), Words("Members help each other, and everyone gets stronger.")},
                 {Words("Attendance"), Words("Check in to earn gold, plus points for the guild.")},
                 {Words("donate"), Words("The master shares the guild's gold among all members.")}};
    rows->Show(lines, [](ListRow& row, const Line& line) {
        row.Say("Title", line.first);
        row.Say("Text", line.second);
    });
}
