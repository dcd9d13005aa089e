// The world map: 3525 stages, fifteen a map, one map at a time, and the way to each stage that is open.
#pragma once
#include "game/core/Game.h"

class WorldMapSelectScreen;

class WorldMapStage : public Component {
public:
    Ref<Text> mapTitle;
    Ref<Image> mainBackground;
    Ref<Node> stagePanel;   // its fifteen buttons; each has a label and its stars
    Ref<Node> stageSlider;  // the ways between them
    Ref<Node> leftArrow, rightArrow, AutoButton;
    Ref<Node> avatar;  // stands at the chosen stage; holds a figure for each sex
    Ref<WorldMapSelectScreen> m_pStageSelect;

    int mapNumber = 1;
    int nClearStage = 0;             // where the figure stands, from 0 over all maps
    bool isStageClickCheck = false;  // a stage is being opened

    static Ref<WorldMapStage> Instance() { return instance; }
    static int GetAvailStage();  // the chosen stage, if it is open

    // Everything that depends on a stage's number: its map, names, and the story that is told there.
    static void Choose(int stage, bool byHand = true);
    static inline std::function<void(int area, int number)> onStageChosen;  // the story's key; area 0: none is told
    // To a stage from elsewhere, such as a thing's source. `open`: its panel opens by itself.
    static void GoTo(int stage, bool opensPanel);

    void ShowMap(int map);
    void StageChange(int map);  // a jump, if there is such a map
    void WorldMapLeftMove() { StageChange(mapNumber - 1); }
    void WorldMapRightMove() { StageChange(mapNumber + 1); }
    void OnLeftArrowClick();
    void OnRightArrowClick();
    void OnStageClick(int button);
    Task LoadPossibleLootData(int stage);  // ends with the stage's panel open
    void InitPartyMember();                // tells a party where this player stands
    void ChargingStart();
    static void OfferAutoAdvance();  // one stage after the other, by itself; the village asks, too

    void OnCreated() override { instance = this; }
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void ShowStage(int button);
    void PlacePaths();
    void PlaceAvatar();
    void Open(int stage);  // or says why it is shut
    Task OpenStageLater(int stage);
    static inline Ref<WorldMapStage> instance;
};
