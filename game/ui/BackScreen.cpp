#include "game/ui/BackScreen.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/records/ChatLink.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/areas/Save.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(BackScreen, ActiveScreen, titleText, BackButton, isChangeOrderLayer, Count)
FIELDS(AllBackScreen, ActiveScreen)
FIELDS(BackButton, Component)
CALLS(BackScreen, OnBackButtonClick, Close, RunBackButtonMine)
CALLS(AllBackScreen, OnAllBackButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static Ref<LobbyHUDScreen> Hud() { return Manager().Open<LobbyHUDScreen>("LobbyHUDPanel"); }
static void ShowHudButtons() {
    if (auto hud = Hud()) hud->hudContainer->SetActive(hud->showHUDToggle->isOn);
}

void BackScreen::Show() {
    ActiveScreen::Show();
    bool bag = Manager().IsVisible("CompanionInventoryPanel") || Manager().IsVisible("InventorySystemPanel");
    if (auto hud = Hud(); hud && bag) hud->PlayerCurrenyContainerHierarchyUp();
}
void BackScreen::SetTitleText(std::string_view title) { titleText->text = Localization::Localize(title); }

void BackScreen::OnBackButtonClick() {
    if (Manager().IsVisible("LeaderboardPanel")) Count = 3;
    Manager().OnBackButtonRun(Count);
    Close();
    Count = 0;
    ShowHudButtons();
    if (PartyLink::partyState == PartyState::NONE && Scenes::Active() == "Forest") ChatLink::hideChatUI(false);
    if (onPressed) onPressed();
}

void BackScreen::Close() {
    auto& manager = Manager();
    if (!IsUpgradeEquipmentTutorialDone) {
        manager.Show("HandTutorialPanel");
        if (!isChangeOrderLayer) return;
        manager.Tell("HandTutorialPanel", "ChangePlayerLobbyOrderLayer");
        manager.Tell("HandTutorialPanel", "ChangePortalLobbyOrderLayer");
        if (Ref<Node> arrow = Templates::Find("ArrowTutorialPanel"); arrow && LobbyGenerator::isInstance())
            arrow->Copy(LobbyGenerator::instance->node->Parent());
    } else if (!IsInventoryTutorialDone)
        manager.Show("TutorialPanel");
    else if (!IsCompanionStrengthenTutorialDone) {
        constexpr int strengthened = 6;
        manager.Show("TutorialRewardPanel");
        manager.Tell("TutorialRewardPanel", "ClaimTutorialReward", {strengthened});
    } else if (!IsSkillTutorialDone && IsCompanionEquipTutorialDone)
        manager.Show("TutorialPanel");
}

void BackScreen::RunBackButtonMine() {
    if (Scenes::Active() != "Mine") return Close();
    if (RoomClient::Game().IsConnected() && myPhotonView) {
        std::string tool = SkillsDataHandler::Instance().ProductionTool();
        SetSwordAtlasName(tool);
        RoomClient::Game().SetLocalName(FinalUsername);
        GameInfoProperties::SetProperties([&] { GameInfoProperties::playerProps.push_back({"PlayerSword", tool}); });
        MeshPartsChanger::ChangeEquipment(myPhotonView->node->GetInChildren<SkeletonAnimation>(true), DressKind::Sword,
                                          tool);
    }
    Close();
}

void BackScreen::SavingCompanionStatus(std::string CompanionData) {
    StartTask([](std::string team) -> Task {
        co_await ServerFunction::Save().SavingCompanionStatus({}, std::move(team), false);
    }(std::move(CompanionData)));
}

// --- A button of its own

Ref<Node> BackButton::Create(float x, float y, float width, float height, std::function<void()> action,
                             Ref<Node> parent) {
    m_pObj = Node::Create("Back Button", parent);
    m_pObj->SetRect({.anchorMin = {0, 1},
                     .anchorMax = {0, 1},
                     .pivot = {0, 1},
                     .anchoredPosition = {x, y},
                     .sizeDelta = {width, height}});
    m_pObj->Add<Image>()->color = {1, 1, 1, 0};
    m_pObj->Add<Button>()->onClick.Add(std::move(action));
    Ref<Node> icon = Node::Create("icon", m_pObj);
    icon->SetRect({.sizeDelta = {40, 48}});
    icon->Add<Image>()->sprite = Sprites::Find("renewuiresource", "button_Back");
    return m_pObj;
}

void BackButton::BackToPrevScreen(int nCount, bool bOne) {
    ShowHudButtons();
    auto names = Manager().LoadedNames();
    if (bOne) {
        Manager().Tell("CompanionDetailPanel", "ShowCompanion");
        if (nCount < 0 || nCount >= names.Count())
            return LogError("there is no panel number " + std::to_string(nCount) + " to go back from");
        Manager().ForceHide(names[nCount]);
    } else
        for (int i = std::min(nCount, names.Count() - 1); i > 0; i--) Manager().ForceHide(names[i]);
    Destroy();
}
