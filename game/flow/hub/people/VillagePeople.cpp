#include "game/flow/hub/people/VillagePeople.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/core/records/BuildData.h"
#include "game/core/records/ChatLink.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/inventory/renewInventory.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(BlacksmithClickNPC, Component)
FIELDS(CaptainClickNPC, Component)
FIELDS(GuideClickNPC, Component)
FIELDS(MerchantClickNPC, Component)
FIELDS(KarenClickNPC, Component)
FIELDS(Collides, Component, body, bubbleGameObject, dialogueText, comes, leaves, once, words, voice)
FIELDS(Guard_Marks, Component, objCompleteMark, objBaseMark)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

bool OnClickNPC::OnPointerNPCClick() {
    for (const char* window : {"LoadingWindowPanel", "LoadingWindowPanel2", "LoadingWindowPanel3"})
        if (Manager().IsVisible(window)) return false;
    return true;
}

static bool Open(const char* panel) {
    if (!Templates::Find(panel)) return DynamicErrorScreen::Say("Coming Soon!"), false;
    ChatLink::hideChatUI(true);
    Manager().Show(panel);
    return true;
}
static Ref<ActiveScreen> OpenBag() {
    Manager().Show("InventorySystemPanel");
    auto bag = Manager().GetActiveScreen("InventorySystemPanel");
    if (bag)
        if (auto ground = bag->node->Child(0)->Get<Image>()) ground->SetEnabled(false);  // beside another panel
    return bag;
}

void BlacksmithClickNPC::OnPointerClick() {
    if (Tutorialing) {
        bool led = IsZuvevFragmentTutorialA && !IsZuvevFragmentTutorialAll;
        if (led && Open("BlacksmithPanel")) OpenBag(), IsZuvevFragmentTutorialG = true;
        return;
    }
    bool guided = !TutorialDone();
    if (guided && !(ChatLink::isAbleToTouchObject && IsLobbyFirstTutorialDone)) return;
    SoundManager::PlaySFX("ButtonTap");
    if (!Open("BlacksmithPanel")) return;
    if (auto hud = Manager().Open<LobbyHUDScreen>("LobbyHUDPanel")) hud->hudContainer->SetActive(false);
    OpenBag();
    if (auto hand = guided ? Manager().GetActiveScreen("HandTutorialPanel") : Ref<ActiveScreen>()) {
        hand->Run("ResetBlackSmithOrderLayer");
        hand->OnBack();
        hand->Run("LobbyUpgradeBlacksmithSecondPosition");
    }
    if (!guided)
        CoroutineHandler::Instance()->RunCoroutine(
            InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials));
}

void CaptainClickNPC::OnPointerClick() {
    if (!TutorialDone() || Tutorialing) return;
    SoundManager::PlaySFX("ButtonTap");
    if (Open("CaptainPanel")) OpenBag();
}

void GuideClickNPC::OnPointerClick() {
    if (TutorialDone() && !Tutorialing) Open("TradePanel");
}

void MerchantClickNPC::OnPointerClick() {
    if (!TutorialDone() || Tutorialing) return;
    SoundManager::PlaySFX("ButtonTap");
    Open("MerchantPanel");
}

void KarenClickNPC::OnPointerClick() {
    if (!TutorialDone()) return;
    if (Tutorialing && !IsZuvevFragmentTutorialAll) IsZuvevFragmentTutorialA = zuvevFragment = true;
    SoundManager::PlaySFX("ButtonTap");
    if (!Open("KarensmithPaenl")) return;
    if (auto bag = OpenBag())
        for (const char* part : {"backButton", "mainTitle"})
            if (auto found = bag->node->FindDeep(part)) found->SetActive(false);
}

// --- Whoever comes near

static bool IsOwn(Shape& other) {
    auto view = other.node->GetInParents<NetworkView>();
    return view && view->IsMine();
}

void Collides::Act(const std::string& animation) {
    if (once)
        body->State()->Set(0, animation, false);
    else
        body->SetAnimationName(animation);
}

void Collides::OnTriggerEnter(Shape& other) {
    if (!IsOwn(other)) return;
    Act(comes);
    if (!voice.empty() && BuildData::Instance().locate == BuildData::LocateType::Korea) SoundManager::PlaySFX(voice);
    if (words.empty()) return;
    dialogueText->text = Localization::Localize(words);
    bubbleGameObject->SetActive(true);
}

void Collides::OnTriggerExit(Shape& other) {
    if (!IsOwn(other)) return;
    Act(leaves);
    if (!voice.empty()) SoundManager::StopSFX(voice);
    if (bubbleGameObject) bubbleGameObject->SetActive(false);
}

void Guard_Marks::OnFrame() {
    if (std::exchange(isCompleteAchievements, existCompleteAchievement) == existCompleteAchievement) return;
    if (objCompleteMark) objCompleteMark->SetActive(isCompleteAchievements);
    if (objBaseMark) objBaseMark->SetActive(!isCompleteAchievements);
}
