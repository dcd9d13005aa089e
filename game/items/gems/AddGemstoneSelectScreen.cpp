#include "game/items/gems/AddGemstoneSelectScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/GemStone.h"
#include "game/items/detail/ItemDetailWindowScreen.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(FragementSlot, Component, m_fragementIcon, m_lockImg, m_frageLv)
CALLS(FragementSlot, OnClick)
FIELDS(AddGemStoneSlot, Component, fragments, gemstoneNameLabel, gemstoneDesc, gemstoneAddButton)
FIELDS(AddGemstoneSelectScreen, BenchScreen, headerLabel, goldValue, noticeText, stoneStat, stoneLevel, stoneCurrValue,
       stoneNextValue, unlockPanel, addPanel, updatePanel, arrowObj, emptyNote, moon, sun, upgradeCost, hammers,
       stoneIcon, unlockButton, stoneUpgradeButton, hammerButton, addGemStoneSlot)
CALLS(AddGemstoneSelectScreen, OnUnlockButtonClick, OnUpgradeGemstoneButtonClick, OnRemoveGemstoneButtonClick)

static const GemstoneSocket& SocketOf(const EquipmentItem& piece, int index) {
    return piece.sockets[std::size_t(index)];
}
static std::string Percent(float share) { return Format("+{0:F2}%", share * 100); }

// --- In the item window

void FragementSlot::OnCreated() { socket = node->SiblingIndex(); }
void FragementSlot::Show(const Shared<EquipmentItem>& piece) {
    bool exists = piece && socket < piece->maxGemstoneSlot && socket < int(piece->sockets.size());
    node->SetActive(exists);
    if (!exists) return;
    const GemstoneSocket& gem = SocketOf(*piece, socket);
    bool isFull = gem.gemstoneStatus == "FULL";
    m_lockImg->SetEnabled(gem.gemstoneStatus.empty());
    m_fragementIcon->SetEnabled(isFull);
    if (isFull) m_fragementIcon->sprite = Sprites::Find("materialbundle", GemCosts::FragmentNameOf(gem.gemstoneName));
    m_frageLv->text = isFull ? Localization::Level(gem.gemstoneUpgradeValue) : "";
}

void FragementSlot::OnClick() {
    SoundManager::PlayButtonTapSFX();
    auto screens = UIScreenManager::Instance();
    screens->Show("AddGemStonePanel");
    screens->Open<AddGemstoneSelectScreen>("AddGemStonePanel")->gemIndex = socket;
}

// --- The panel

void AddGemstoneSelectScreen::Redraw() {
    auto piece = ItemDetailWindowScreen::Chosen().Piece();
    if (!piece) return UIScreenManager::Instance()->ForceHide(ScreenName());
    const std::string& status = SocketOf(*piece, gemIndex).gemstoneStatus;
    unlockPanel->SetActive(status.empty());
    addPanel->SetActive(status == "OPENED");
    updatePanel->SetActive(status == "FULL");
    if (status.empty())
        DrawClosedSocket(*piece);
    else if (status == "OPENED")
        DrawOpenSocket(*piece);
    else
        DrawFilledSocket(*piece);
}

void AddGemstoneSelectScreen::DrawClosedSocket(const EquipmentItem& piece) {
    headerLabel->text = Localization::Localize("GemStoneSlot Unlock");
    int gold = GemCosts::Gold(piece, gemIndex);
    moon->Need(GemCosts::MaterialIdOf("Moon Stone"), "Moon Stone", GemCosts::MoonStonesToOpen(piece, gemIndex));
    sun->Need(GemCosts::MaterialIdOf("Sun Stone"), "Sun Stone", GemCosts::SunStonesToOpen(piece, gemIndex));
    sun->SetActive(GemCosts::SunStonesToOpen(piece, gemIndex) > 0);
    bool isRich = GameInformation::PlayerGold() >= gold;
    bool isNext = piece.currentGemstoneSlot >= gemIndex;  // sockets open one after another
    goldValue->text = Format("{0:n0}", gold);
    goldValue->color = isRich ? White : CustomColor::red;
    noticeText->node->SetActive(!isNext);
    unlockButton->interactable = isNext && isRich && moon->HasEnough() && sun->HasEnough();
}

static bool CanTakeGem(const EquipmentItem& piece, const std::string& gem, const std::string& type) {
    for (auto& socket : piece.sockets)
        if (socket.gemstoneName == gem) return false;  // a piece takes only one gem of each kind
    // The server's types: "3" fits both. Weapons and armour have two numbers each.
    bool isWeapon = piece.equipType == EquipmentItem::EquipmentType::Weapon;
    if (isWeapon) return type == "1" || type == "3" || type == "5";
    return type == "2" || type == "3" || type == "4";
}

void AddGemstoneSelectScreen::DrawOpenSocket(const EquipmentItem& piece) {
    headerLabel->text = Localization::Localize("Set a gemstone in");
    auto& tables = InventoryDataHandler::Instance();
    int count = 0;
    for (int i = 0; i < tables.availableGemStones.Count() && count < addGemStoneSlot.Count(); i++) {
        if (!CanTakeGem(piece, tables.availableGemStones[i], tables.availableGemStoneTypes[i])) continue;
        OfferGem(*addGemStoneSlot[count], i);
        count++;
    }
    emptyNote->SetActive(count == 0);
    for (; count < addGemStoneSlot.Count(); count++) addGemStoneSlot[count]->node->SetActive(false);
}

static float BonusOf(int number, bool isWhole) {
    auto& tables = InventoryDataHandler::Instance();
    float bonus = float(ToDoubleOr0(tables.availableGemStoneStatValue[number]));
    if (isWhole) bonus += GemCosts::craftedGemLevel * GemCosts::BonusPerLevel(tables.availableGemStones[number]);
    return bonus;
}

// Offers a whole gem or, if the player has none, a fragment of it. `number`: its row in the tables.
void AddGemstoneSelectScreen::OfferGem(AddGemStoneSlot& entry, int number) {
    auto& tables = InventoryDataHandler::Instance();
    const std::string& name = tables.availableGemStones[number];
    std::string fragment = GemCosts::FragmentNameOf(name);
    int gemId = ToIntOr0(tables.availableGemStonesID[number]), fragmentId = GemCosts::MaterialIdOf(fragment);
    bool isWhole = tables.OwnedMaterialCount(gemId);
    constexpr int newGem = 0;  // the level of a gem that is not set in yet
    entry.node->SetActive(true);
    if (isWhole)
        entry.fragments->Need(gemId, name, 1);
    else
        entry.fragments->Need(fragmentId, fragment, GemCosts::Fragments(newGem));
    entry.gemstoneNameLabel->text = Localization::Localize(isWhole ? name : fragment);
    entry.gemstoneDesc->text =
        Localization::Localize(tables.availableGemstoneDesc[number]) + " " + Percent(BonusOf(number, isWhole));
    entry.gemstoneAddButton->interactable = entry.fragments->HasEnough();
    SetAddAction(*entry.gemstoneAddButton, gemId, fragmentId, isWhole);
}

void AddGemstoneSelectScreen::SetAddAction(Button& button, int gemId, int fragmentId, bool isWhole) {
    auto insert = [socket = gemIndex, gemId, fragmentId](int kind, int id) {
        return ServerFunction::gemStone().Insert_Gemstone(kind, id, socket, gemId, fragmentId);
    };
    const char* question = isWhole ? "Are you sure to add this gemstone?" : "Are you sure to add this fragment?";
    button.onClick.Clear();
    button.onClick.Add([this, question, insert] { Ask(question, insert); });
}

void AddGemstoneSelectScreen::DrawFilledSocket(const EquipmentItem& piece) {
    const GemstoneSocket& gem = SocketOf(piece, gemIndex);
    bool canRise = gem.gemstoneUpgradeValue < GemCosts::MaxGemLevel(piece);
    DrawGem(gem, canRise);
    DrawUpgradeButton(gem, canRise);
    DrawRemoveButton(gem.gemstoneUpgradeValue);
}

void AddGemstoneSelectScreen::DrawGem(const GemstoneSocket& gem, bool canRise) {
    std::string fragment = GemCosts::FragmentNameOf(gem.gemstoneName);
    headerLabel->text = Localization::Localize(fragment);
    stoneIcon->sprite = Sprites::Find("materialbundle", fragment);
    stoneStat->text = GemCosts::Bonus(gem.gemstoneAttrbID);
    stoneLevel->text = canRise ? Localization::Level(gem.gemstoneUpgradeValue) : Localization::Localize("Max");
    stoneCurrValue->text = Percent(gem.gemstoneAttrbStat);
    stoneNextValue->text = canRise ? Percent(gem.gemstoneAttrbStat + GemCosts::BonusPerLevel(gem.gemstoneName)) : "";
    arrowObj->SetActive(canRise);
}

// The costs lie on the buttons. If the player has enough, a tap on them does what the button does; otherwise it shows,
// as everywhere, where the material comes from.
void AddGemstoneSelectScreen::DrawUpgradeButton(const GemstoneSocket& gem, bool canRise) {
    std::string fragment = GemCosts::FragmentNameOf(gem.gemstoneName);
    upgradeCost->SetActive(canRise);
    upgradeCost->Need(GemCosts::MaterialIdOf(fragment), fragment, GemCosts::Fragments(gem.gemstoneUpgradeValue));
    bool hasEnough = upgradeCost->HasEnough();
    stoneUpgradeButton->interactable = canRise && hasEnough;
    std::function<void()> upgrade = [this] { OnUpgradeGemstoneButtonClick(); };
    upgradeCost->SetClickEvent(hasEnough ? upgrade : nullptr);
}
void AddGemstoneSelectScreen::DrawRemoveButton(int gemLevel) {
    auto* hammer = GameDictionary::FindEquipment(GemCosts::hammer);
    int needed = GemCosts::Hammers(gemLevel);
    hammers->SetActive(needed > 0);
    hammers->Need(GemCosts::hammer, hammer ? hammer->Equipment_Name : "", needed);
    bool hasEnough = hammers->HasEnough();
    hammerButton->interactable = hasEnough;
    std::function<void()> remove = [this] { OnRemoveGemstoneButtonClick(); };
    hammers->SetClickEvent(hasEnough ? remove : nullptr);
}

// --- Changing the socket

void AddGemstoneSelectScreen::Ask(const char* question, std::function<TaskOf<Answer>(int kind, int id)> request,
                                  bool staysOpen) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    Ref<AddGemstoneSelectScreen> panel(this);
    DynamicYesNoConfirmationScreen::Ask(question, [=] {
        if (panel) panel->StartTask(panel->Work(panel->Do(request, staysOpen)));
    });
}

Task AddGemstoneSelectScreen::Do(std::function<TaskOf<Answer>(int kind, int id)> request, bool staysOpen) {
    Thing piece = ItemDetailWindowScreen::Chosen();
    bool setsGemIn = addPanel->IsActiveIgnoringParents();
    Answer answer = co_await request(piece.Kind(), piece.Id());
    if (!answer) co_return;
    auto screens = UIScreenManager::Instance();
    if (auto window = screens->Open<ItemDetailWindowScreen>("ItemDetailWindowPanel"); window && setsGemIn)
        window->PlayGemStoneAddingAnimation(gemIndex);
    if (!staysOpen) screens->ForceHide(ScreenName());
}

void AddGemstoneSelectScreen::OnUnlockButtonClick() {
    Ask("Do you want to unlock this slot?", [socket = gemIndex](int kind, int id) {
        return ServerFunction::gemStone().Unlock_GemstoneSlot(kind, id, socket);
    });
}

static int GemIn(int socket) { return SocketOf(*ItemDetailWindowScreen::Chosen().Piece(), socket).gemstoneID; }

void AddGemstoneSelectScreen::OnUpgradeGemstoneButtonClick() {
    constexpr bool staysOpen = true;  // for the next upgrade
    Ask(
        "Do you wish to upgrade this fragment?",
        [gem = GemIn(gemIndex)](int kind, int id) {
            return ServerFunction::gemStone().Upgrade_Gemstone(kind, id, gem);
        },
        staysOpen);
}
void AddGemstoneSelectScreen::OnRemoveGemstoneButtonClick() {
    Ask("Do you want to Remove the Gemstone?",
        [gem = GemIn(gemIndex)](int kind, int) { return ServerFunction::gemStone().Remove_Gemstone(kind, gem); });
}
