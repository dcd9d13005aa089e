// The world map: 3525 stages, fifteen a map, one map at a time, and the way to each stage that is open.
#pragma once
#include "game/core/Game.h"

class WorldMapSelectScreen;
struct Outfit;

class WorldMapStage : public Component {
public:
    Ref<Text> mapTitle;
    Ref<Image> mainBackground;
    Ref<Node> stagePanel;   // holds the fifteen buttons of the map's stages; each has a label and its stars
    Ref<Node> stageSlider;  // the paths between the buttons
    Ref<Node> nextGlow;     // behind the newest open stage
    Ref<Node> leftArrow, rightArrow, AutoButton;
    Ref<Node> avatar;  // stands at the chosen stage; holds a figure for each sex
    Ref<WorldMapSelectScreen> m_pStageSelect;

    int mapNumber = 1;
    int nClearStage = 0;             // where the figure stands, from 0 over all maps
    bool isStageClickCheck = false;  // a stage's panel is being opened, or is open

    static Ref<WorldMapStage> Instance() { return instance; }
    static int GetAvailStage();  // limits the chosen stage to the open ones, and returns it

    // Chooses a stage, and with it the map, its names and its story. `byHand`: false if the game goes on by itself;
    // then no story is told.
    static void Choose(int stage, bool byHand = true);
    // Called by `Choose`, to find the stage's story. `area`: the map's number, or 0 if no story is told; `number`: that
    // of the stage on its map.
    static inline std::function<void(int area, int number)> onStageChosen;
    // Leads from the village or another panel to the map with this stage, such as to a stage where an item can be
    // found. `opensPanel`: the stage's start panel opens by itself.
    static void GoTo(int stage, bool opensPanel);

    void ShowFigure(Outfit look);
    void ShowMap(int map);
    void StageChange(int map);  // shows that map, if there is one
    void WorldMapLeftMove() { StageChange(mapNumber - 1); }
    void WorldMapRightMove() { StageChange(mapNumber + 1); }
    void OnLeftArrowClick();
    void OnRightArrowClick();
    void OnStageClick(int button);
    Task LoadPossibleLootData(int stage);  // loads the stage's price and possible loot, then opens its panel
    void InitPartyMember();                // tells a party where this player stands
    void ChargingStart();
    // Asks whether to play one stage after the other by itself. The village calls it, too.
    static void OfferAutoAdvance();

    void OnCreated() override { instance = this; }
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void ShowStage(int button);
    void PlacePaths();
    void PlaceAvatar();
    void Open(int stage);  // opens the stage's panel, or says why the stage is closed
    Task OpenStageAfterPause(int stage);
    static inline Ref<WorldMapStage> instance;
};
