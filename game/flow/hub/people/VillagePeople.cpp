#include "game/flow/hub/people/VillagePeople.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/core/records/BuildData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(BlacksmithClickNPC, Control)
FIELDS(CaptainClickNPC, Control)
FIELDS(GuideClickNPC, Control)
FIELDS(MerchantClickNPC, Control)
FIELDS(KarenClickNPC, Control)
FIELDS(Collides, Component, body, bubbleGameObject, dialogueText, comes, leaves, once, words, voice)
FIELDS(Guard_Marks, Component, objCompleteMark, objBaseMark)

static const bool captainEntranceRegistered = PanelEntrances::Add(
    {.panels = {"CaptainPanel", "InventorySystemPanel"}, .told = InventorySystemScreen::HideBackground});

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

bool OnClickNPC::OnPointerNPCClick() { return !Manager().HasLoadingWindow(); }

void BlacksmithClickNPC::OnPointerClick() {
    // The lesson about fragments leads from Karen to the blacksmith. During other lessons he can't be visited.
    const bool isSentByKaren = IsZuvevFragmentTutorialA && !IsZuvevFragmentTutorialAll;
    if (!Tutorialing || isSentByKaren) PanelEntrances::Press("BlacksmithPanel");
}

void CaptainClickNPC::OnPointerClick() {
    if (TutorialDone() && !Tutorialing) PanelEntrances::Press("CaptainPanel");
}

void GuideClickNPC::OnPointerClick() {
    if (TutorialDone() && !Tutorialing) PanelEntrances::Press("TradePanel");
}

void MerchantClickNPC::OnPointerClick() {
    if (TutorialDone() && !Tutorialing) PanelEntrances::Press("MerchantPanel");
}

void KarenClickNPC::OnPointerClick() {
    if (!TutorialDone()) return;
    const bool isInLesson = Tutorialing && !IsZuvevFragmentTutorialAll;
    if (isInLesson) IsZuvevFragmentTutorialA = true;  // the lesson may now go on to the blacksmith
    PanelEntrances::Press("KarensmithPaenl");
}

// --- Greeting a player who comes near

// Companions do not count, because they only follow the character.
static bool IsOwnCharacter(Shape& other) {
    auto view = other.node->GetInParents<NetworkView>();
    return view && view->IsMine() && view->node->Tag() == "Player";
}

void Collides::PlayMotion(const std::string& animation) {
    constexpr int track = 0;
    constexpr bool loops = false;
    if (once)
        body->State()->Set(track, animation, loops);
    else
        body->SetAnimationName(animation);
}

void Collides::OnTriggerEnter(Shape& other) {
    if (!IsOwnCharacter(other)) return;
    PlayMotion(comes);
    const bool isVoiceUnderstood = BuildData::Instance().locate == BuildData::LocateType::Korea;
    if (!voice.empty() && isVoiceUnderstood) SoundManager::PlaySFX(voice);
    if (words.empty()) return;
    dialogueText->text = Localization::Localize(words);
    bubbleGameObject->SetActive(true);
}

void Collides::OnTriggerExit(Shape& other) {
    if (!IsOwnCharacter(other)) return;
    PlayMotion(leaves);
    if (!voice.empty()) SoundManager::StopSFX(voice);
    if (bubbleGameObject) bubbleGameObject->SetActive(false);
}

void Guard_Marks::OnFrame() {
    bool waits = existCompleteAchievement && Templates::Find("CaptainPanel");
    if (isCompleteAchievements == waits) return;
    isCompleteAchievements = waits;
    if (objCompleteMark) objCompleteMark->SetActive(isCompleteAchievements);
    if (objBaseMark) objBaseMark->SetActive(!isCompleteAchievements);
}
