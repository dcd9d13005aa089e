// One socket of the piece in the item window: closed, open, or with a gem in it.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/net/Ask.h"

class MaterialItemSlot;

// A socket as the item window shows it; a tap opens the panel below.
class FragementSlot : public Component {
public:
    Ref<Image> m_fragementIcon, m_lockImg;
    Ref<Text> m_frageLv;
    void Show(const Shared<EquipmentItem>& piece);  // no piece: hides it
    void OnClick();
    void OnCreated() override;

private:
    int socket = 0;  // its index in the row of sockets
};

// A kind of gem that can be set in.
class AddGemStoneSlot : public Component {
public:
    Ref<MaterialItemSlot> fragments;
    Ref<Text> gemstoneNameLabel, gemstoneDesc;
    Ref<Button> gemstoneAddButton;
};

class AddGemstoneSelectScreen : public BenchScreen {
public:
    int gemIndex = 0;
    Ref<Text> headerLabel, goldValue, noticeText, stoneStat, stoneLevel, stoneCurrValue, stoneNextValue;
    Ref<Node> unlockPanel, addPanel, updatePanel, arrowObj, emptyNote;
    Ref<MaterialItemSlot> moon, sun, upgradeCost, hammers;
    Ref<Image> stoneIcon;
    Ref<Button> unlockButton, stoneUpgradeButton, hammerButton;
    List<Ref<AddGemStoneSlot>> addGemStoneSlot;

    void Redraw() override;
    void OnUnlockButtonClick();
    void OnUpgradeGemstoneButtonClick();
    void OnRemoveGemstoneButtonClick();

private:
    void DrawClosedSocket(const EquipmentItem& piece);
    void DrawOpenSocket(const EquipmentItem& piece);
    void OfferGem(AddGemStoneSlot& entry, int number);
    void SetAddAction(Button& button, int gemId, int fragmentId, bool isWhole);
    void DrawFilledSocket(const EquipmentItem& piece);
    void DrawGem(const GemstoneSocket& gem, bool canRise);
    void DrawUpgradeButton(const GemstoneSocket& gem, bool canRise);
    void DrawRemoveButton(int gemLevel);
    void Ask(const char* question, std::function<TaskOf<Answer>(int kind, int id)> request, bool staysOpen = false);
    Task Do(std::function<TaskOf<Answer>(int kind, int id)> request, bool staysOpen);
};
