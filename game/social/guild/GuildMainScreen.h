// The panel of a guild: the player's own, or another one that he looks at.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/guild/GuildRecords.h"

class GuildMainScreen : public ListScreen {
public:
    enum Tab { Information, News, Quests, Applications };
    Ref<Node> informationView, ownOnly;
    Ref<Text> guildNameText, masterNameText, levelText, guildPointText, guildDiaText, guildmemberCountText,
        guildRankText, guildExpText, donateCalcText;
    Ref<InputField> guildDescriptionText, searchText;
    Ref<Slider> guildExpSlider;
    Ref<Image> emblemImage;
    Ref<Rows> memberRows, buffRows, newsRows, joinRows, questRows;
    Ref<Button> tabRankButton, guildJoinButton, guildQuitButton, guildSettingButton, guildDescriptionSettingButton;
    Ref<Node> donateCalcWindow;

    GuildData guild;

    // Opens the panel, or shows this guild in the open one. 0 is the player's own guild.
    static void LoadGuildData(int guildId);
    void ShowChanges();  // by others

    void OnRankButtonClick();
    void OnSearchButtonClick();
    void OnJoinGuildButtonClick();
    void OnQuitGuildButtonClick();
    void OnAttendenceButtonClick();
    void OnDonateButtonClick(bool show);
    void OnNumpadButtonClick(int digit);  // -1 clears the number
    void OnNumCheckButtonClick();
    void OnDescriptionCheckButtonClick();
    void OnGuildSettingButtonClick();
    void OnGuildInfoButtonClick();
    void OnAttendenceInfoButtonClick();
    void OnGuildBuffDataButtonClick();
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    struct NewsItem {
        std::string subject, date, text;
    };
    struct Applicant {
        std::string level, name, power;
        int waitingNum = 0, gender = 0;
    };
    struct Quest {
        std::string name;
        int done = 0, targetCount = 0, type = 0;
        bool isComplete = false;
    };
    TaskOf<bool> LoadInformation();
    TaskOf<bool> LoadApplicants();
    TaskOf<bool> LoadQuests();
    void ReturnToList();  // when the guild has ended, or has removed the player
    void ReadGuild(const JSONNode& answer);
    TaskOf<bool> LoadNews(int wantedPage);
    Task LoadMoreNews();
    Task Join();
    Task Quit();
    Task Attend();
    Task Donate(int diamonds);
    Task SaveDescription();
    Task AnswerApplication(int waitingNum, bool accepts);
    void Go(int questType);
    void ShowAllowedButtons();
    void DrawInformation();
    void DrawMembersAndBuffs();
    static void DrawNews(ListRow& row, const NewsItem& item);
    void DrawApplicant(ListRow& row, const Applicant& applicant);
    void DrawQuest(ListRow& row, const Quest& quest);
    int guildId = 0, page = 0;
    bool hasMoreNews = false;
    List<NewsItem> news;
    List<Applicant> applicants;
    List<Quest> quests;
};
