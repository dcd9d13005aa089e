#include "game/items/accessories/AccessoryPuzzleProduction.h"

#include "engine/data/Format.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Accessories.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AccessoryPuzzleProduction, GreatWork, titleText, infoText, infoWindow, board9, board16, covers9, covers16,
       puzzleBaseImage, obtainButton)
CALLS(AccessoryPuzzleProduction, SetPuzzle, ResetPuzzle, OnObtainButtonClick, OnInfoButtonClick)

constexpr int fragment = 931;                  // a material that some puzzles take, too
constexpr int mythPuzzle = 1, epicPuzzle = 2;  // named for what comes out
constexpr const char* inProgressMessage = "Production is in progress.";
constexpr const char* pieceRegisteredMessage = "Piece {0} has been registered.";

static int GradeFromServer(int grade) { return grade + 1; }  // the server counts from 0, which is Normal
static std::string GradeName(int grade) {
    constexpr const char* names[] = {"None", "Normal", "Rare", "Unique", "Legendary", "Myth", "Transcendent", "Epic"};
    return Localization::Localize(names[std::clamp(grade, 0, int(std::size(names)) - 1)]);
}

PuzzleMaterialData* AccessoryPuzzleProduction::Puzzle() const {
    return GameDictionary::puzzleNeedMaterials.Find(puzzle);
}

static const char* InfoText(int puzzle) {
    if (puzzle == mythPuzzle)
        return "- By registering Legendary Accessories, you can obtain Mythic Accessories Fragments.\\n\\n- If you "
               "collect all the Mythic Accessories Fragments, you can get Mythic Accessories.\\n\\n- Types of mythic "
               "trinkets are randomly obtained.";
    if (puzzle == epicPuzzle)
        return "Each Mythic accessory or Zuvev Fragment becomes a puzzle piece. Complete the puzzle to get an Epic "
               "accessory.";
    return "- You can obtain Transcendental Trinket Fragments by registering Mythic Accessories.\\n\\n- If you acquire "
           "all the Transcendental Accessory Fragments, you can obtain the Transcendental Accessory.";
}

void AccessoryPuzzleProduction::SetPuzzle(int wanted, std::string title) {
    puzzle = wanted;
    showsDemoPiece = false;
    titleText->text = Localization::Localize(title);
    infoText->text = Localization::Localize(InfoText(puzzle));
    ClearMainThing();
    UIScreenManager::Redraw();
}

// --- What the puzzle takes

bool AccessoryPuzzleProduction::TakesFragments() const { return puzzle != mythPuzzle; }

bool AccessoryPuzzleProduction::AcceptsKind(const Thing& thing) const {
    return thing.accessoryData || (thing.materialItemData && TakesFragments());
}
std::string AccessoryPuzzleProduction::WhyRefused(const Thing& thing) const {
    if (auto& material = thing.materialItemData)
        return material->material_EquipmentID == fragment ? "" : "Only fragments of Elun are available.";
    return thing.IsWorn() ? "Mounted equipment cannot be used as a material."
                          : WhyCannotBeMaterial(*thing.accessoryData);
}
std::string AccessoryPuzzleProduction::WhyCannotBeMaterial(const AccessoryItem& accessory) const {
    auto* board = Puzzle();
    int grade = board ? GradeFromServer(board->grade) : 0;
    if (grade == int(accessory.Grade)) return "";
    return Format(Localization::Localize("Only {0} accessories are available."), GradeName(grade));
}

List<ItemViewer::Block> AccessoryPuzzleProduction::Blocks() const {
    auto fits = [this](const Thing& thing) { return AcceptsKind(thing) && WhyRefused(thing).empty(); };
    List<ItemViewer::Block> blocks{{"Accessories", All(), fits}};
    if (TakesFragments()) blocks.Add({"Materials", InventoryDataHandler::Instance().Things(ItemSlot::Material), fits});
    return blocks;
}

int AccessoryPuzzleProduction::Tabs() const {
    return renewInventory::Accessories | (TakesFragments() ? renewInventory::Materials : 0);
}

// --- The board

void AccessoryPuzzleProduction::Redraw() {
    GreatWork::Redraw();
    puzzleBaseImage->sprite = Sprites::Find("renewuiresource", "puzzle_ID" + std::to_string(puzzle));
    auto* board = Puzzle();
    board9->SetActive(board && board->puzzlePieceCount == covers9.Count());
    board16->SetActive(board && board->puzzlePieceCount == covers16.Count());
    for (auto* covers : {&covers9, &covers16})
        for (int i = 0; i < covers->Count(); i++) {
            bool isFound = board && i < board->materialCounts.Count() && board->materialCounts[i] > 0;
            (*covers)[i]->SetActive(!isFound);
        }
    if (showsDemoPiece) Covers()[0]->SetActive(false);
    constexpr Color ready{1, 1, 1, 1}, notYet{.55f, .6f, .62f, 1};
    obtainButton->node->Get<Image>()->color = board && board->IsCompletePuzzle() ? ready : notYet;
}
void AccessoryPuzzleProduction::OnInfoButtonClick(bool open) {
    SoundManager::PlayButtonTapSFX();
    infoWindow->SetActive(open);
}

void AccessoryPuzzleProduction::ResetPuzzle() {
    showsDemoPiece = false;
    for (auto* covers : {&covers9, &covers16})
        for (auto& cover : *covers) cover->SetActive(true);
}

// --- Adding pieces, and getting the accessory

void AccessoryPuzzleProduction::OnStartButtonClick() {
    if (busy) return void(DynamicErrorScreen::Say(inProgressMessage));
    bool isLesson = GameInformation::Tutorialing && !GameInformation::IsZuvevFragmentTutorialAll;
    if (!isLesson) return GreatWork::OnStartButtonClick();
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(ShowDemoPiece()));
}
void AccessoryPuzzleProduction::OnBack() {
    if (busy) return void(DynamicErrorScreen::Say(inProgressMessage));
    AccessoryWork::OnBack();
}

Task AccessoryPuzzleProduction::PlayPieceFound(int piece) {
    constexpr double untilSound = .3, rest = 1.4;
    if (piece < 1 || piece > Covers().Count()) co_return;
    auto player = Covers()[piece - 1]->Parent()->GetOrAdd<ClipPlayer>();
    if (!player->HasClip("PieceFound")) player->AddClip("PieceFound", Clips::Find("PieceFound"));
    player->Play("PieceFound");
    co_await Seconds(untilSound);
    SoundManager::PlaySFX("UpgradeAndGivingOption");
    co_await Seconds(rest);
}

Task AccessoryPuzzleProduction::ShowDemoPiece() {
    constexpr int piece = 1;
    co_await PlayPieceFound(piece);
    showsDemoPiece = true;
    DynamicErrorScreen::Say(Format(Localization::Localize(pieceRegisteredMessage), piece));
}

Task AccessoryPuzzleProduction::CarryOutWork(Thing main) {
    if (!co_await Selling::ConfirmImprovementLoss({main})) co_return;
    Answer answer = co_await Ask(
        {.script = "Generate_Items/Blacksmith/Generate_Equipment/puzzleInsertProcess",
         .root = "puzzleInsertProcess",
         .form = {{"puzzleId", std::to_string(puzzle)},
                  {"inventoryType", std::to_string(main.accessoryData ? ItemSlot::Accessory : ItemSlot::Material)},
                  {"itemId", std::to_string(id)}},
         .bags = renewInventory::Accessories | renewInventory::Materials});
    if (!answer) co_return;
    int piece = answer.data["pieceNum"].AsInt();
    if (auto* board = Puzzle()) board->SetPieceCount(answer.data);
    co_await PlayPieceFound(piece);
    DynamicErrorScreen::Say(
        Format(Localization::Localize(pieceRegisteredMessage), piece),
        [product = answer.data["popupItemName"].AsText()] { OfferProduct("ZuvevFragment", product); });
}

void AccessoryPuzzleProduction::OnObtainButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (busy) return void(DynamicErrorScreen::Say(inProgressMessage));
    auto* board = Puzzle();
    if (!board) return;
    if (!board->IsCompletePuzzle()) return void(DynamicErrorScreen::Say("The puzzle piece is not complete."));
    StartTask(Work(Obtain()));
}

static void ReadPiecesLeft(const JSONNode& state) {
    auto* board = GameDictionary::puzzleNeedMaterials.Find(state["id"].AsInt());
    if (!board) return;
    board->Reset();
    for (int i = 0; i < state["pieceList"].Count(); i++) board->SetPieceCount(state["pieceList"][i]);
}

static std::string NamesWithGrades(const JSONNode& accessories) {
    std::string names;
    for (int i = 0; i < accessories.Count(); i++) {
        std::string name = Localization::Localize(accessories[i]["equipmentName"].AsText());
        std::string grade = GradeName(GradeFromServer(accessories[i]["starGrade"].AsInt()));
        names += Format("{0}{1} ({2})", names.empty() ? "" : ", ", name, grade);
    }
    return names;
}

Task AccessoryPuzzleProduction::Obtain() {
    Answer answer = co_await Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/puzzleMakingItem",
                                  .root = "puzzleInsertProcess",
                                  .form = {{"puzzleId", std::to_string(puzzle)}},
                                  .bags = renewInventory::Accessories,
                                  .words = {{-684, "The puzzle piece is not complete."}}});
    if (!answer) co_return;
    ReadPiecesLeft(answer.data["puzzleUserState"]);
    UIScreenManager::Redraw();
    std::string obtained = NamesWithGrades(answer.data["itemList"]);
    DynamicErrorScreen::Say(Format(Localization::Localize("You have obtained {0}"), obtained));
}
