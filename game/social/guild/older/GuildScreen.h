// The older guild panel: one guild with its people, its news and its allies. No button of the village opens it; the
// older panels open each other.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/guild/older/Guild.h"

struct GuildAuthority {
    enum GuildEvent {
        Guild_Introduction,
        Guild_Delegation,
        Guild_Appointment,
        User_information,
        PublicSign_up,
        Distribution,
        donate,
        exile,
        FreeSign_upSign_up_Limited
    };
    // Returns whether a member with this position may do this. If not, shows the player a message.
    static bool IsItPossible(GuildEvent guildEvent, int guildPosition);
};

struct OlderGuild {  // a guild as the older scripts describe it
    std::string name, emblem, master, introduction;
    std::int64_t gold = 0;
    int people = 0, points = 0, level = 0, rank = 0, wins = 0, draws = 0, losses = 0, attended = 0,
        attendeesYesterday = 0, buffs = 0;
    bool isOpenToAll = false;
    List<std::string> allies;

    static OlderGuild Read(const JSONNode& row);
    static Sprite Emblem(const std::string& data);  // `data`: a number from 0 to 4, or a picture as Base64
    std::string Record() const;
    bool IsOwnGuild() const;
};

class GuildScreenParent : public ListScreen {
public:
    Ref<InputField> searchField;
    void OnSearchButtonClick();
    void OpenPanel(std::string panel);
    void Show() override;
};

class GuildScreenController : public GuildScreenParent {
public:
    enum Tab { People, News, Applicants, Requests, Allies, Ranking };
    enum ButtonState { Infomation, Delegation, Appointment, Exile };  // what a member's button does

    Ref<Text> nameText, factsText, warText, mainText, joinText;
    Ref<Image> emblemImage, GuildAttendanceButtonImage;
    Ref<InputField> introductionField;
    Ref<Node> ownButtons;
    List<Ref<Button>> modeButtons;
    List<Ref<Image>> m_BuffForgrounds;  // icons of the buffs; those that the guild has are lit

    static void Look(std::string name);  // opens the panel, or shows that guild in the open one
    static inline OlderGuild guild;
    void SomebodyWasPutOut();  // a member was put out of the guild: asks the server whether it was this player

    void SetButtonState(int state);
    void OnMainButtonClick();  // joins the guild, gives gold to it, or asks it for an alliance
    void OnLeaveButtonClick();
    void OnIntroduce();
    void OnJoinButtonClick();
    void OnAttendanceCompensationButtonClick();
    void OnGuildFundButtonClick();
    void Show() override;
    void OnBack() override;
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    struct Line {  // a row of any list
        std::string picture, title, text;
        int id = 0, gender = 0, position = 0;  // for rows that are players
    };
    TaskOf<bool> LoadGuild();
    Task LoadGuildsAsLines(List<std::string> names);
    bool ReadLines(const Answer& answer, const char* list, Line (*read)(const JSONNode& row));
    static Line ReadPlayer(const JSONNode& row);
    static Line ReadApplicant(const JSONNode& row);
    static Line ReadMember(const JSONNode& row);
    static Line ReadNews(const JSONNode& row);
    static Line ReadRankedGuild(const JSONNode& row);
    // Waits for the request, shows `message` if it succeeded, and loads the list anew.
    Task Do(TaskOf<Answer> asked, std::string message = {});
    void Draw(ListRow& row, const Line& line);
    void DrawMember(ListRow& row, const Line& line);
    void ConfirmMemberAction(const Line& line);
    static bool IsMemberActionAllowed(int state);  // if not, shows the player a message
    static void ShowPlayer(const Line& line);
    bool IsPosition(int position) const { return OwnGuildPosition() >= position; }
    static int OwnGuildPosition();
    Task ClaimAttendanceReward();
    List<Line> lines;
    // The guild that was requested last. Until its data arrive, the panel still shows the previous guild.
    static inline std::string requestedGuildName;
    ButtonState mode = Infomation;
};

class NoGuildScreen : public GuildScreenParent {  // for players without a guild
public:
    enum Tab { Recruitment, Ranking, Create };
    Ref<Node> createView;
    Ref<InputField> m_GuildNameField, m_GuildIntroductionField;
    Ref<Image> m_GuildImage;
    Ref<Text> joinText, m_ImageName;

    void PickEmblem(int by);
    void OnJoinStatus();
    void CreateGuildPHP();
    void OnBack() override;
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    Task Found();
    List<OlderGuild> guilds;
    int BasicEmblem = 0;
    bool FreeJoin = true;
};

class GuildFundScreen : public BenchScreen {  // gives gold to the guild, or shares its gold among all members
public:
    Ref<Text> m_GuildFundGoldText, shareText, moreText;
    Ref<InputField> amountField;
    bool isShare = false;

    void OnButtonClick();
    void OnFirstFrame() override;
    void OnFrame() override;
    void Redraw() override;

private:
    Task Donate(std::int64_t amount);
    Task Share(std::int64_t each);
    Task LoadFundData();
    // gold that the player gave to the guild; gold that he got from it
    std::int64_t m_MyAllDonatedGold = 0, m_ActivityFeeGold = 0;
    std::int64_t Amount() const;  // 0: the field holds no valid amount
    std::int64_t MaxAmount() const;
};

class ExplanationView : public Component {  // a card that turns until it faces the player
public:
    Ref<Text> TitleText, ExpText, StaminaText, GoldText;
    void Show();

private:
    Task PageAnim(float seconds);
};

class GuildGuide : public ListScreen {  // a guide to guilds, their buffs and attendance
public:
    Ref<ExplanationView> ExplanationWindow;  // shows the reward for the number of people that the player tapped
    enum GuideType { None, GuildBuff, GuildReward };
    int guideType = None;
    void Show() override;
    void Redraw() override;
};

class GuildMatching : public Component {  // the state of arranging a guild match; nothing changes it yet
public:
    Ref<NetworkView> view;
    void OnFirstFrame() override { view = node->Get<NetworkView>(); }
    enum GuildMatchingState {
        NoGuild,
        NoMatching,
        Matching,
        SendMatching,
        RecvMatching,
        Ready
    } m_MatchingState = NoGuild;
};
