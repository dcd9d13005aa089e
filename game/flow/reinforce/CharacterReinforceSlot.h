// One stat that can be raised: what it gives now and next, and what that costs.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/Game.h"
#include "game/core/records/CharacterReinforceData.h"

class CharacterReinforceSlot : public Component {
public:
    Ref<Image> slotImage, statLevelContainer;
    Ref<Text> statLevelLabel, statLabel, currentValueLabel, nextValueLabel, materialLabel;
    Ref<Button> upButton, upButtonDia;  // the buttons that pay with gold or material, and with diamonds
    Ref<Image> statUpMaterialImage;
    Ref<Text> statUpPrice, statUpDia;
    Ref<Node> dimObj, maxText;
    Ref<ClipPlayer> upgradeAnim;
    int id = 0, grade = 0;
    Ref<Node> statUp;  // the arrow that rises from a raised stat

    void Reset();
    void Bind(const CharacterReinforceData& stat);  // from now on the slot belongs to this stat
    void ShowStat(const CharacterReinforceData& stat);
    void ShowLevel(int level);                                         // below 0: the highest level is reached
    void ShowValues(const std::string& now, const std::string& next);  // `next` is "" at the highest level
    void SetInteractable(bool on);
    void StatUpAnimaion(bool smallSize);
    void Hide() {
        if (dimObj) dimObj->SetActive(true);
    }
    void Show() {
        if (dimObj) dimObj->SetActive(false);
    }

private:
    void ShowPrice(const CharacterReinforceData& stat);
};

// An arrow that rises and fades, then removes itself.
class CharacterReinforceEffect : public Component {
public:
    Ref<Image> image;
    float destroyTime = 0;           // seconds
    float disappear = 0, speed = 0;  // alpha lost, and units risen, in each fixed step
    void OnCreated() override;
    void OnFixedStep() override;
};
