#include "game/battle/results/DropSystemScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/records/ItemRecords.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Portal.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/rewards/ItemMallItemCard.h"
#include "game/ui/Connecting.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(DropSystemScreen, ActiveScreen, droppableItemList, treasure, buttonContainer, newItem, newSkill, newCompanion,
       cardLottery, stageButtons, cards, staminaValue, countdownLabel, PartyText, PartyNextTimeText)
CALLS(DropSystemScreen, ShowButton, OnSparkle, OffSparkle, OpenNewAnimation, CloseNewAnimation, OnReplayButtonClick,
      OnClickReturnVillageButton, OnClickReturnWorldMapButton, OnClickNextStageButton, OnClickReturnToLobby,
      ReturnToLobby, OnClickItemInventoryButton, OnClickSkillInventoryButton, OnClickCompanionInventory,
      OnClickItemMall, OnCardClick)

void DropSystemScreen::Show() {
    ActiveScreen::Show();
    buttonContainer->SetActive(false);
    auto sounds = MemoryPool_Sound::Instance();
    sounds->NewItem("TreasureBox");
    sounds->NewItem("CrowdCheer");
}

// --- Showing the drops, one a second

// Few things are larger, halfway between the chest and the buttons.
void DropSystemScreen::EnlargeFewDrops() {
    constexpr int few = 4, inARow = 5;
    if (droppableItems.Count() > inARow) return;
    constexpr float middle = 430;
    const float scale = droppableItems.Count() <= few ? 1.35f : 1.15f;
    Ref<Node> row = droppableItemList[0]->Parent();
    row->SetLocalScale({scale, scale, 1});
    row->SetAnchoredPosition({0, row->Size().y * scale / 2 - middle});
}

Task DropSystemScreen::Drop() {
    co_await Seconds(.9);
    EnlargeFewDrops();
    for (int i = 0; i < std::min(droppableItems.Count(), droppableItemList.Count()); i++) {
        Guard("a reward", [&] { ShowDrop(i); });
        co_await Seconds(1);
    }
    MemoryPool_Sound::Instance()->StopItem("CrowdCheer");
    SoundManager::PlayBGM(AudioNames::BGM_DROP_RESULT);
    const int fullBagReason = FullBagReason();
    if (IsCharging && fullBagReason) {
        ChargingEnd = fullBagReason;  // the village tells the player why his run has ended
        co_return ReturnToLobby();
    }
    if (!IsCharging) EndRepeatIfBagsAreFull();
    co_await ContinueAfterDrops();
}

void DropSystemScreen::EndRepeatIfBagsAreFull() {
    std::string consequence = Localization::Localize("Anything that doesn't fit will be lost.");
    if (isAutoRepeat && PartyLink::partyState != PartyState::MEMBER)
        consequence = Localization::Localize("Auto repeat has stopped.") + "\n" + consequence;
    const bool hasWarned = WarnOfFullBags({weaponInventorySlotLeft, armorInventorySlotLeft, companionInventorySlotLeft,
                                           materialInventorySlotLeft, itemInventorySlotLeft},
                                          consequence);
    if (hasWarned) isAutoRepeat = false;
}

std::string DropItem::Bundle(int kind) {
    constexpr const char* bundles[] = {
        "", "weaponbundle", "", "peticonbundle", "itemitembundle", "materialbundle", "currencybundle"};
    if (kind == Armor) return CharacterPlayer == 0 ? "malearmoritembundle" : "femalearmoritembundle";
    return kind > 0 && kind < int(std::size(bundles)) ? bundles[kind] : "event";
}

static std::string Label(const DropItem& drop) {
    constexpr int firstTierFrom = 75, levelsInTier = 5;
    if (drop.assetType == DropItem::Currency) return GameFormulas::DamageViewTypeNotColor(double(drop.itemCount));
    if (drop.assetType > DropItem::Companion) return std::to_string(drop.itemCount);
    if (drop.assetType != DropItem::Companion && drop.equipmentLevel >= firstTierFrom)
        return TierText(1 + (drop.equipmentLevel - firstTierFrom) / levelsInTier);
    return Localization::Level(drop.requiredLevel);
}

void DropSystemScreen::ShowDrop(int index) {
    const DropItem& drop = droppableItems[index];
    Ref<Node> cell = droppableItemList[index];
    constexpr int lowestGrade = 1, highestGrade = 7;
    const bool hasGrade = drop.assetType <= DropItem::Companion;
    const int grade = hasGrade ? std::clamp(int(drop.dropGrade), lowestGrade, highestGrade) : lowestGrade;
    cell->FindInTree("Frame")->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", ItemString::itemBackground[grade]);
    cell->FindInTree("Icon")->Get<Image>()->sprite = Sprites::Find(DropItem::Bundle(drop.assetType), drop.dropName);
    cell->FindInTree("Name")->Get<Text>()->text = Localization::Localize(drop.dropName);
    cell->FindInTree("Label")->Get<Text>()->text = Label(drop);
    Ref<Node> stars = cell->FindInTree("Stars");
    stars->SetActive(hasGrade);
    for (int i = 0; i < stars->ChildCount(); i++) stars->Child(i)->SetActive(hasGrade && i < grade);
    isCompanionNew |= drop.assetType == DropItem::Companion;
    isItemNew |= drop.assetType != DropItem::Companion && drop.assetType != DropItem::Currency;
    cell->SetActive(true);
    SoundManager::PlaySFX("ItemDrop");
}

// --- Bags that are full, or nearly

int DropSystemScreen::FullBagReason() const {
    // free slots, and the number by which the village finds what it tells the player
    const std::pair<int, int> reasons[] = {{weaponInventorySlotLeft, 2},
                                           {armorInventorySlotLeft, 3},
                                           {companionInventorySlotLeft, 6},
                                           {materialInventorySlotLeft, 5},
                                           {itemInventorySlotLeft, 4}};
    for (auto& [left, reason] : reasons)
        if (left <= 0) return reason;
    return 0;
}

// Lists the bags that are full, or those that are nearly full.
static std::string ListBags(const std::array<int, 5>& freePlaces, bool isFull) {
    constexpr int enough = 4;
    constexpr const char* names[] = {"Weapons", "Armor", "Companion", "Material", "Items"};
    std::string list;
    for (std::size_t i = 0; i < freePlaces.size(); i++) {
        const bool isListed = isFull ? freePlaces[i] <= 0 : freePlaces[i] > 0 && freePlaces[i] < enough;
        if (!isListed) continue;
        if (!list.empty()) list += ", ";
        list += Localization::Localize(names[i]);
    }
    return list;
}

bool DropSystemScreen::WarnOfFullBags(const std::array<int, 5>& freePlaces, std::string_view consequence) {
    constexpr int aboveResults = 6;
    std::string message;
    for (bool isFull : {true, false}) {
        std::string list = ListBags(freePlaces, isFull);
        if (!list.empty())
            message += Localization::Localize(isFull ? "Inventory slots are full!" : "Your bag is almost full.") +
                       "\n<color=#FFD66BFF><size=28>" + list + "</size></color>\n";
    }
    if (message.empty() || UIScreenManager::Instance()->IsVisible("DynamicYesPopUpPanel")) return false;
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, message + Localization::Localize(consequence),
                                aboveResults);
    return true;
}

// --- After the drops

static bool IsLastStageOfMap() { return (StageAvailable + 1) % GameManager::MAX_STAGE == 0; }
static bool PartyCannotContinue() {
    return PartyLink::isDiePartyMember || PartyLink::inventoryFull || PartyLink::maxRepeat;
}

// "Auto advance": the player fights one stage after another.
static bool IsAdvancing() { return IsCharging; }
static int NextStage() { return std::min(StageAvailable + 1, GameManager::MAX_STAGENUM - 1); }

// Returns true if the server lets the party play no more stages. Then the player has left it, and goes home.
static bool LeavePartyIfOutOfTries() { return PartyLink::DestroyParty && PartyLink::DestroyParty(); }

static int WholeSeconds(float seconds) { return ToInt(std::ceil(std::max(seconds, 0.f))); }

// The leader's game tells the other members when it will take them home; 0: not yet.
static void TellMembers(int secondsLeft) {
    auto ownCharacter = PlayerController::playerController();
    if (ownCharacter && PartyLink::partyState == PartyState::MASTER)
        Here::SendCall(*ownCharacter, "PartyCountDownTextRPC", {secondsLeft}, RoomTarget::Others);
}

// A message that was open before the results still lies above them.
bool DropSystemScreen::IsOnTop() {
    auto screens = UIScreenManager::Instance();
    Ref<ActiveScreen> own = this;
    return screens->GetActiveScreenList()[0] == own && screens->TappableScreens().Contains(own);
}

void DropSystemScreen::ShowRequiredStamina() {
    const bool isKnown = PlayerRequiredStamina >= 0;
    staminaValue->text = isKnown ? "(" + std::to_string(PlayerRequiredStamina) + ")" : "";
    staminaValue->node->Parent()->FindInTree("Sign")->SetActive(isKnown);
}

// Begins the next fight or the way home, if one of them follows by itself. Otherwise the player chooses.
Task DropSystemScreen::ContinueAfterDrops() {
    if (IsAdvancing()) StageAvailable = NextStage();  // the next stage may cost more stamina
    co_await CoroutineHandler::Instance()->RunCoroutine(renewForest::SetRequiredStamina());
    ShowRequiredStamina();
    const bool lacksStamina = PlayerStamina < PlayerRequiredStamina;
    const bool endsAdvance = IsAdvancing() && (lacksStamina || !isAutoRepeat);
    if (endsAdvance) co_return EndAdvance(lacksStamina);
    const bool repeats = isAutoRepeat;  // also true if the player is still advancing
    const PartyState party = PartyLink::partyState;
    const bool playsAlone = party == PartyState::NONE;
    if (repeats && playsAlone) co_return OnReplayButtonClick();  // as if the player had tapped it

    ShowButton();  // shows all buttons below the results
    if (LeavePartyIfOutOfTries()) co_return;
    const bool partyRepeats = repeats && party == PartyState::MASTER && !PartyCannotContinue();
    if (partyRepeats) {
        PartyNextTimeStart = true;  // `OnFrame` counts down to the next fight
        co_return PartyNextTimeText->node->SetActive(true);
    }
    const bool waitsForLeader = party == PartyState::MEMBER;
    co_await CountDownHomeIfNoStageFollows(waitsForLeader);
}

void DropSystemScreen::EndAdvance(bool lacksStamina) {
    constexpr int noStamina = 1;  // the village tells the player why the run has ended
    if (lacksStamina) ChargingEnd = noStamina;
    ReturnToLobby();
}

// Begins to count down to the way home if the player can't play on, and for the guide's pupils.
Task DropSystemScreen::CountDownHomeIfNoStageFollows(bool waitsForLeader) {
    constexpr int toLook = 4, toFollowTheGuide = 10;  // seconds, also at triple speed
    if (!TutorialDone()) {
        homeTask = StartTask(CountDownToVillage(toFollowTheGuide));
        co_return;
    }
    const bool canPlayOn = !PartyCannotContinue() && !IsLastStageOfMap();
    if (canPlayOn || waitsForLeader) co_return;
    co_await Until([this] { return IsOnTop(); });  // waits until the player has closed the warning of full bags
    homeTask = StartTask(CountDownToVillage(toLook));
}

void DropSystemScreen::ShowButton() {
    buttonContainer->SetActive(true);
    if (PartyLink::anyMemberDied && PartyLink::anyMemberDied()) PartyLink::isDiePartyMember = true;
    bool goesOn = !IsLastStageOfMap() && !PartyCannotContinue();
    for (auto& button : stageButtons) button->interactable = goesOn;
    const bool canPayReplay = PlayerStamina + PlayerStardust >= PlayerRequiredStamina;
    auto replay = staminaValue->node->GetInParents<Button>();
    if (replay && !canPayReplay) replay->interactable = false;
    constexpr int notYet = 0;
    if (PartyLink::partyState == PartyState::MEMBER && !homeTask.Running()) GoHomeIn(notYet);
    OpenNewAnimation();
}

void DropSystemScreen::OpenNewAnimation() {
    auto stage = GeneratorParent::forestGenerator;
    newItem->SetActive(isItemNew);
    newCompanion->SetActive(isCompanionNew);
    newSkill->SetActive(stage && stage->isNewSkill);
}
void DropSystemScreen::CloseNewAnimation() {
    for (auto& mark : {newItem, newCompanion, newSkill}) mark->SetActive(false);
}
void DropSystemScreen::ShowSparkles(bool on) {
    for (auto& cell : droppableItemList) cell->Find("sparkle")->SetActive(on);
}

// --- Counting down

void DropSystemScreen::OnFrame() {
    if (PartyNextTimeStart) CountDownToPartyStart();
    const bool hasLeftParty = PartyLink::partyState != PartyState::MEMBER;
    if (hasLeftParty && !homeTask.Running()) PartyText->node->SetActive(false);  // he waits for nobody
    if (isTimerActiveInCooperation) RunCountdown();
}

void DropSystemScreen::RunCountdown() {
    countdownTimer -= Time::delta;
    countdownLabel->text = WithUnit(WholeSeconds(countdownTimer), "seconds");
    if (countdownTimer >= 0) return;
    isTimerActiveInCooperation = false;
    countdownLabel->node->SetActive(false);
    auto action = std::exchange(countDownAction, nullptr);  // because the action may begin another countdown
    if (action) action();
}

Task DropSystemScreen::CountDownToVillage(int seconds) {
    countdownLabel->node->SetActive(true);
    for (int left = seconds; left > 0; left--) {
        countdownLabel->text = LeaveStage::CountdownText(left);
        TellMembers(left);
        co_await RealSeconds(1);
        const bool readsSomethingElse = TutorialDone() && !IsOnTop();  // the guide's pupils go home in any case
        if (readsSomethingElse) co_return StopCountDown();
    }
    OnClickReturnToLobby();
}

void DropSystemScreen::CountDownToPartyStart() {
    PartyNextTime -= Time::delta / std::max(1.f, Time::scale);  // the wait is the same at each speed
    PartyNextTimeText->text = std::to_string(RoundToInt(PartyNextTime));
    if (PartyNextTime < 1) buttonContainer->SetActive(false);
    if (PartyNextTime >= 0) return;
    PartyNextTimeStart = false;
    PartyNextTimeText->node->SetActive(false);
    OnReplayButtonClick();
}

void DropSystemScreen::StopCountDown() {
    constexpr int notYet = 0;
    homeTask.Stop();
    countdownLabel->node->SetActive(false);
    TellMembers(notYet);
}

// --- The buttons to go on. In a party only the leader's buttons work.

// False, with a message, if another player leads the party.
bool DropSystemScreen::AcceptTap() {
    if (!PartyOrders::MayChooseDestination()) return false;
    SoundManager::PlayButtonTapSFX();
    return true;
}

bool DropSystemScreen::AcceptTapToMap() {
    if (!TutorialDone() || !AcceptTap()) return false;
    if (Portal::HasWeapon()) return true;
    DynamicErrorScreen::Say("You can't go to the world map with no weapon equipped!");
    return false;
}

void DropSystemScreen::GoToMap(int stage) {
    if (isLeaving) return;
    isLeaving = true;
    StageAvailable = stage;
    constexpr int toChosenStage = 1;
    if (PartyLink::partyState == PartyState::MASTER)
        return GeneratorParent::forestGenerator->OnClickReturnVillageAction(toChosenStage);
    Ways::To("WorldMap");
}

void DropSystemScreen::OnReplayButtonClick() {
    if (!AcceptTap()) return;
    if (IsCharging)
        SetisAutoPlay(true);
    else
        GameInformation::OnReplayButtonClick = true;
    renewForest::enterChosenStage();
}
void DropSystemScreen::GoToStage(int stage) {
    if (!AcceptTapToMap()) return;
    fromCollection = true;  // the world map opens that stage's panel by itself
    GoToMap(stage);
}
void DropSystemScreen::OnClickNextStageButton() { GoToStage(NextStage()); }
void DropSystemScreen::OnClickReturnVillageButton() {
    if (AcceptTap()) GoToMap(NextStage());
}
void DropSystemScreen::OnClickReturnWorldMapButton() {
    if (AcceptTapToMap()) GoToMap(NextStage());
}

void DropSystemScreen::OnClickReturnToLobby() {
    SoundManager::PlayButtonTapSFX();
    if (!LeaveStage::LeaveWithParty(PartyOrders::HomeFromStage)) ReturnToLobby();
}

void DropSystemScreen::ReturnToLobby() {
    if (isLeaving) return;
    isLeaving = true;
    partyTransData = true;               // in the village, the party's leader needs the player's data again
    LeavePlay::KeepPopupForNextScene();  // a party's leader can take the player home while he reads that a bag is full
    LeaveStage::StopAutoRepeat();
    Ways::To("Lobby");
}

bool DropSystemScreen::MayLookElsewhere() {
    if (!TutorialDone()) return false;
    const bool isWithOthers = RoomClient::Game().GetRoom();
    if (isWithOthers) DynamicErrorScreen::Say("Not available during the party.");
    return !isWithOthers;
}

// Opens another panel above this one.
void DropSystemScreen::Look(const char* panel) {
    SoundManager::PlayButtonTapSFX();
    StopCountDown();
    OpenNewAnimation();
    StartTask(PanelEntrances::Visit(panel));
}
void DropSystemScreen::OnClickItemInventoryButton() {
    if (!MayLookElsewhere()) return;
    isItemNew = false;
    Look("InventorySystemPanel");
}
void DropSystemScreen::OnClickCompanionInventory() {
    if (!MayLookElsewhere()) return;
    isCompanionNew = false;
    Look("CompanionInventoryPanel");
}
void DropSystemScreen::OnClickSkillInventoryButton() {
    if (!MayLookElsewhere()) return;
    if (auto stage = GeneratorParent::forestGenerator) stage->isNewSkill = false;
    Look("SkillsPanel");
}
void DropSystemScreen::OnClickItemMall() {
    if (MayLookElsewhere()) Look("ShopWelcomePanel");
}

// --- In a party

Task DropSystemScreen::ShowCards() {
    Ref<DropSystemScreen> self = this;  // the panel may be closed meanwhile
    co_await RealSeconds(1.3);
    if (self) cardLottery->SetActive(true);
}
void DropSystemScreen::OnCardClick(int card) {
    if (cards[card]->IsSelected() || cards[card]->IsOpen() || checkOpen) return;
    checkOpen = true;
    constexpr bool isSelected = true;
    cards[card]->SelectCard(isSelected, FinalUsername);
    if (PartyLink::EmitCooperativeChoiceReward) PartyLink::EmitCooperativeChoiceReward(cards[card]->itemId);
}
void DropSystemScreen::AllOpenCard() {
    if (!cardLottery->IsActiveIgnoringParents()) return;
    constexpr bool withOwnSound = false;  // one sound is enough for all
    SoundManager::PlaySFX("Card animation_Sound");
    for (auto& card : cards) card->Open(withOwnSound);
}

void DropSystemScreen::ActiveButtons(bool active) { buttonContainer->SetActive(active); }
void DropSystemScreen::ActiveCountdown(float second, std::function<void()> action, bool isStop) {
    const bool runs = !isStop;
    countdownTimer = second;
    countDownAction = runs ? std::move(action) : nullptr;
    isTimerActiveInCooperation = runs;
    countdownLabel->node->SetActive(runs);
    countdownLabel->color = runs ? CustomColor::red : White;
}
void DropSystemScreen::SetSubTitle(const std::string& text, Color color) {
    countdownLabel->node->SetActive(true);
    countdownLabel->text = text;
    countdownLabel->color = color;
}
Task DropSystemScreen::PartyCountDown() {
    for (int left = 10; left > 0; left--) {
        if (auto ownCharacter = PlayerController::playerController())
            Here::SendCall(*ownCharacter, "PartyCountDownTextRPC", {left}, RoomTarget::All);
        co_await Seconds(1);
    }
}

// --- A party's member goes home with his leader

void DropSystemScreen::PartyCountDownNumber(int nCount) {
    if (!isLeaderGone) GoHomeIn(nCount);
}

void DropSystemScreen::FollowLeaderHome() {
    const bool hasSeenAll = buttonContainer->IsActiveIgnoringParents();  // rewards appear one by one, the buttons last
    const bool knowsThatHeLeaves = IsOnTop() || homeTask.Running();      // else he reads or buys something
    if (hasSeenAll && knowsThatHeLeaves && !Connecting::IsAnyActive()) return ReturnToLobby();
    constexpr int toLook = 5;
    isLeaderGone = true;
    GoHomeIn(toLook);
}

// Each call replaces the one before. 0: he reads that he waits for the leader.
void DropSystemScreen::GoHomeIn(int seconds) {
    homeTask.Stop();
    PartyText->node->SetActive(true);
    PartyText->text = Localization::Localize("Waiting for selection");
    if (seconds > 0) homeTask = StartTask(CountDownHome(seconds));
}

Task DropSystemScreen::CountDownHome(int seconds) {
    for (int left = seconds; left > 0; left--) {
        PartyText->text = Format(Localization::Localize("In {0} seconds, we're going to the lobby."), left);
        // A panel that this member has opened covers the text.
        if (!IsOnTop()) TopNotificationManager::ShowText(PartyText->text, 2);
        co_await RealSeconds(1);
    }
    // Each call of the leader's game starts a new countdown. This one ends only if his line is interrupted.
    constexpr double untilCallIsLate = 1;
    if (!isLeaderGone) co_await RealSeconds(untilCallIsLate);
    ReturnToLobby();
}
