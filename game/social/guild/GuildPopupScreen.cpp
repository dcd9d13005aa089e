#include "game/social/guild/GuildPopupScreen.h"

#include "engine/data/Format.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/social/guild/GuildCreateScreen.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/GuildSettingScreen.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GuildPopupScreen, ListScreen, viewParent, titleText, subjectText, guideLines, attendenceGuideText, buffRows,
       emblemRows)
CALLS(GuildPopupScreen, OnCheckButtonClick)
FIELDS(GuildBuffLevelupPopupScreen, BenchScreen, contentsText, chanceText, diaText, pointText, animationBackground,
       success, failed, icon)
CALLS(GuildBuffLevelupPopupScreen, OnBuyBuffButtonClick)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static Ref<GuildMainScreen> Main() { return Screens().Open<GuildMainScreen>("GuildMainPanel"); }

void GuildPopupScreen::Open(View view) {
    SoundManager::PlayButtonTapSFX();
    Screens().Show("GuildPopupPanel");
    if (auto popup = Screens().Open<GuildPopupScreen>("GuildPopupPanel")) {
        popup->view = view;
        popup->needsRedraw = true;
    }
}

static void DrawBuff(ListRow& row, const GuildBuffData& buff) {
    row.Picture("Icon", Sprites::Find("iconbundle", buff.spriteName));
    bool canGrow = buff.nextLevel != buff.level;
    std::string growth = canGrow ? Format(" > {0:0.##}%", buff.nextValue * 100) : std::string();
    row.Say("Text", buff.Words(buff.value) + growth);
    row.Say("Level", Localization::Level(buff.nextLevel));
    bool isForSale = GameInformation::GuildGrade == GUILD_GRADE::MASTER && canGrow;
    row.Show("Buy", isForSale);
    row.Show("Price", isForSale);
    row.Say("Diamonds", std::to_string(buff.diaPrice));
    row.Say("BuyText", Localization::Localize(buff.nextLevel > 1 ? "Level up" : "Buy"));
    row.OnTap("Buy", [buff] { GuildBuffLevelupPopupScreen::Open(buff); });
}

void GuildPopupScreen::Redraw() {
    constexpr const char* titles[] = {"GuildGuide", "Guild Buff", "Attendance compensation", "Emblem Settings"};
    titleText->text = Localization::Localize(titles[view]);
    for (int i = 0; i < viewParent.Count(); i++) viewParent[i]->SetActive(i == view);
    constexpr float heights[] = {520, 580, 320, 580};
    Ref<Node> window = titleText->node->Parent();
    window->SetSize({window->Size().x, heights[view]});
    if (view == Guide) return DrawGuide();
    if (view == Emblems) return DrawEmblems();
    auto main = Main();
    if (view == Buffs && main) buffRows->Show(main->guild.buffs, DrawBuff);
    if (view == Attendance && main)
        attendenceGuideText->text =
            Format(Localization::Localize("Check in once a day for a stage's worth of gold, 5 stamina and {0} "
                                          "contribution. The guild gets {1} points and {2} experience."),
                   main->guild.attendanceContribution, main->guild.attendancePoints, main->guild.attendanceExp);
}

// Sets the emblem in the panel that has asked for it.
static void ChooseEmblem(const std::string& name) {
    if (auto setting = Screens().Open<GuildSettingScreen>("GuildSettingPanel")) {
        setting->emblemName = name;
        setting->needsRedraw = true;
    } else if (auto create = Screens().Open<GuildCreateScreen>("GuildCreatePanel")) {
        create->emblemName = name;
        create->needsRedraw = true;
    }
    Screens().ForceHide("GuildPopupPanel");
}

void GuildPopupScreen::DrawEmblems() {
    constexpr int drawnByGame = 12;  // used if no bundle has any
    int count = AssetBundleLoader::GetSpriteAtlasSpriteCount("guildemblembundle");
    if (!count) count = drawnByGame;
    List<std::string> names;
    for (int i = 0; i < count; i++) names.Add("guildEmblem_" + std::to_string(i));
    emblemRows->Show(names, [](ListRow& row, const std::string& name) {
        row.Picture("Emblem", GuildData::Emblem(name));
        row.OnTap("", [name] { ChooseEmblem(name); });
    });
}

struct GuidePage {
    std::string_view subject, lines[3];
};
constexpr GuidePage guidePages[] = {
    {"Guild Level",
     {"- Guild level is increased by acquiring guild experience.{0}{0}",
      "- Guild EXP can be obtained by completing guild attendance rewards, guild contents, and adventures (up to 10 "
      "times).{0}{0}",
      "- As the guild level increases, the maximum number of guild members increases."}},
    {"contents",
     {"- Collaborate with guild members to participate in guild content.{0}{0}",
      "- When you complete the content, you gain guild experience, guild points, and contribution points.{0}{0}",
      "- With guild points, the guild leader can purchase guild buffs."}},
    {"Contribution",
     {"- When you complete the guild attendance reward, guild content, and adventures (up to 10 times), you gain "
      "Contribution Points."}}};

void GuildPopupScreen::DrawGuide() {
    const GuidePage& page = guidePages[tab];
    subjectText->text = Localization::Localize(page.subject);
    for (int i = 0; i < guideLines.Count(); i++) {  // the texts begin with a dash and end with line breaks
        std::string line = Format(Localization::Localize(page.lines[i]), "\n");
        guideLines[i]->node->SetActive(!line.empty());
        line.erase(0, line.find_first_not_of("- "));
        guideLines[i]->text = line.substr(0, line.find_last_not_of('\n') + 1);
    }
}

// --- A buff's next level

void GuildBuffLevelupPopupScreen::Open(GuildBuffData buff) {
    if (auto popup = Screens().Show("GuildBuffLevelupPopupPanel").As<GuildBuffLevelupPopupScreen>())
        popup->buff = std::move(buff);
}
void GuildBuffLevelupPopupScreen::Redraw() {
    contentsText->text = buff.Words(buff.nextValue);
    chanceText->text = Format(Localization::Localize("Strengthening Success Chance : {0:0}%"), buff.levelUpChance);
    diaText->text = std::to_string(buff.diaPrice);
    pointText->text = std::to_string(buff.pointPrice);
}
void GuildBuffLevelupPopupScreen::OnBuyBuffButtonClick(int index) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Buy(index + 1)));  // 1 pays with the guild's diamonds, 2 with its points
}

Task GuildBuffLevelupPopupScreen::Buy(int type) {
    Answer answer = co_await ServerFunction::Renew_Guild().GuildBuyBuff(type, buff.buffId);
    if (!answer) co_return;
    bool isHigher = answer.data["success"].AsInt() == 1;
    if (auto main = Main()) {
        main->guild.points = answer.data["guildPoint"].AsInt();
        main->guild.diamonds = answer.data["guildDia"].AsInt();
        if (isHigher) main->guild.buffs = GuildBuffData::Read(answer.data["info"]);
    }
    icon->sprite = Sprites::Find("iconbundle", answer.data["iconSpriteName"].AsText());
    animationBackground->SetActive(true);
    SoundManager::PlaySFX("GuildBuffLevelUpWait");
    co_await Seconds(1);
    (isHigher ? success : failed)->SetActive(true);
    SoundManager::PlaySFX(isHigher ? "GuildBuffLevelUpSuccess" : "GuildBuffLevelUpFailed");
    co_await Seconds(1.5);
    Screens().ForceHide(ScreenName());
}
