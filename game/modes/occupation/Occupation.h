// The territory: a map of stages that guilds win from each other. A copy of the winner's character defends each stage.
#pragma once
#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "game/ui/ActiveScreen.h"

enum class OccStageState { EMPTY, ENTERING, PROGRESSING, COMPLEATE };  // as the event server names them
enum class OccupationState { OPEN, CLOSE, BREAK_TIME };

struct OccStage {
    OccStageState state = OccStageState::EMPTY;
    int number = 0, points = 0;      // `number` counts from 1; `points`: percent of the territory
    std::string userName, userData;  // the player who holds the stage, and his character as JSON; "": nobody holds it
    int guildId = 0;
    std::string guildName, guildEmblem;
    int monsterId = 0, monsterLevel = 0;
    std::string monsterName;  // the monster that is there while nobody holds the stage

    void Read(const JSONNode& stageJson);  // number, points and monster stay if the JSON lacks them
    bool IsFightRunning() const { return state == OccStageState::ENTERING || state == OccStageState::PROGRESSING; }
};

struct Occupation {
    static void StartFight();
    static std::string OwnCharacterToJson();  // the player's character, for the copy that other players will fight
    static void DressAsTerritoryHolder(Ref<Node> body);  // makes it look like the holder of the chosen stage
    static inline OccStage chosen, won;  // the stage that is fought for; the stage that the server has confirmed as won
    static Task OccupaitonClear(std::function<void(int type, std::string name, int level, std::string count)> show);

    struct Reward {
        int type = 0;
        std::string name;
        int level = 0;
        std::string count;
    };
    static inline List<Reward> rewards;
    static void AddRewardData(int type, std::string name, int level, std::string count) {
        rewards.Add({type, name, level, count});
    }
};

class OccupationPanel : public ActiveScreen {
public:
    Ref<Node> mapParent;  // the first child is copied for each stage
    Ref<Image> occStageBackground;
    Ref<Text> occStageStateTxt, totalDiaTxt, unOccTxt, leftTimeTxt;
    List<Ref<Text>> guildNames;  // the guilds with the largest shares
    Ref<Node> sInfoPnl;
    Ref<Text> stageInfoText, innterEnemyText, diaText, stageNoticeText;
    Ref<Button> stageEnterBtn;

    void EnteringStage();
    void CloseInfo();
    void Show() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void GetListData(const JSONNode& map);
    void CountDownTo(const std::string& date);
    void ShowStages(const JSONNode& map);
    void ChangeCombatStageInfo(const JSONNode& stage);
    void ChangeGuildEmblem(const JSONNode& guild);
    void CheckOccupationEntering(const JSONNode& answer);
    void CreateStage(const std::string& stagePositions);
    void AddStage(Vec2 position, Vec2 size);
    void ActiveStageInfo(int number);
    void ShowStage(int number);
    void ShowGuildShares();
    void ShowInfo();  // draws the popup of the stage `popupStage`
    void ShowEntryPrice();
    void ShowTimeLeft();
    void RequestMap();
    Task GetEnterCount();

    List<OccStage> allStage;
    OccupationState occState = OccupationState::BREAK_TIME;
    DateTime until;          // when this period ends, or the next one begins
    int popupStage = 0;      // number of the stage in the popup; 0 if the popup is closed
    int requestedStage = 0;  // number of the stage in the last request to enter
    int lastShownSecond = -1;
    bool isWaitingForMap = true;
    bool isEnter = false;  // the player has asked to enter a stage
    bool hasLoadedPrice = false;
};
