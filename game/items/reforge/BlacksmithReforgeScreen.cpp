#include "game/items/reforge/BlacksmithReforgeScreen.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/Connecting.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithReforgeScreen, GreatWork, materialExpTexts, stoneMarks, currentExpBarImage, previewExpBarImage,
       expBarText, goNextProcessButton, countText, plusButton, minusButton)
CALLS(BlacksmithReforgeScreen, ChooseStone, OnClickGoNextProcess)

constexpr int firstTier = 75;
static constexpr const char* ascension = "BlacksmithAscensionPanel";

bool* BlacksmithReforgeScreen::Guide() const { return &GameInformation::IsItemReforgeDone; }

const char* BlacksmithReforgeScreen::WhyCannotReforge(const EquipmentItem& piece) {
    if (piece.itemLevel < firstTier || piece.displayType) return "This equipment cannot be Reforge.";
    return piece.currentExp < piece.requiredExp ? nullptr : "This is equipment that can not more Reforge.";
}

// --- What the stones give

static int EquipmentPlaceOf(const EquipmentItem& piece) {  // 1 weapon, 2 shirt, 3 trousers, 4 gloves, 5 boots
    if (piece.equipType == EquipmentItem::EquipmentType::Weapon) return 1;
    return 1 + int(static_cast<const ArmorItem&>(piece).itemType);
}

// Each place of equipment has a favourite stone, which gives it more.
double BlacksmithReforgeScreen::ExperiencePerStone(const EquipmentItem& piece, int position) const {
    double usual = ReforgeStone(position).count;
    for (auto& row : GameDictionary::equipmentReforgeList)
        if (row.euqipmentType == EquipmentPlaceOf(piece)) {
            bool isFavourite = row.day == position + 1;
            return isFavourite ? std::floor(float(usual) * row.multiplier) : usual;
        }
    return usual;
}

int BlacksmithReforgeScreen::AddedExperience(const EquipmentItem& piece) const {
    double all = 0;
    for (int i = 0; i < kinds; i++) all += counts[std::size_t(i)] * ExperiencePerStone(piece, i);
    return std::min(int(all), piece.requiredExp - piece.currentExp);
}

int BlacksmithReforgeScreen::OwnedStoneCount(int position) {
    return InventoryDataHandler::Instance().OwnedMaterialCount(ReforgeStone(position).kind);
}
int BlacksmithReforgeScreen::RoomFor(const EquipmentItem& piece, int position) const {
    int missing = piece.requiredExp - piece.currentExp - AddedExperience(piece);
    return int(std::ceil(missing / ExperiencePerStone(piece, position)));
}

int BlacksmithReforgeScreen::UsefulCount(const EquipmentItem& piece, int position) const {
    return std::min(OwnedStoneCount(position), counts[std::size_t(position)] + RoomFor(piece, position));
}
int BlacksmithReforgeScreen::MissingStoneCount(const EquipmentItem& piece, int position) const {
    int left = OwnedStoneCount(position) - counts[std::size_t(position)];
    return std::max(0, RoomFor(piece, position) - left);
}

void BlacksmithReforgeScreen::ChooseStone(int position) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    Thing main = Main();
    if (!main) return void(DynamicErrorScreen::Say(TextWithoutThing()));
    int& count = counts[std::size_t(position)];
    if (!count && !RoomFor(*main.Piece(), position)) return void(DynamicErrorScreen::Say("Can't put more materials."));
    chosen = position;
    LoadBaseStrength(main);  // again, if the answer was lost when the piece was chosen
    if (!OwnedStoneCount(position)) return Buy(main);
    count = count ? 0 : UsefulCount(*main.Piece(), position);
    UIScreenManager::Redraw();
}

void BlacksmithReforgeScreen::OnFirstFrame() {
    GreatWork::OnFirstFrame();
    for (auto& button : {plusButton, minusButton}) {
        button->targetText = countText;
        button->basicCondition = {.changeValue = button == plusButton ? 1 : -1, .interval = .15f};
        button->CountChangeAction = [this](int count) {
            if (!busy) counts[std::size_t(chosen)] = count;
            needsRedraw = true;
        };
    }
    plusButton->MaxCountOverAction = [this] {
        DynamicErrorScreen::Say(RoomFor(*Main().Piece(), chosen) ? "Maximum quantity that can be processed."
                                                                 : "Can't put more materials.");
    };
}

// Says which pieces the stone is best for.
static std::string FavouriteText(int position, const std::string& stoneName) {
    static constexpr const char* places[] = {
        "", "reforge_weapon", "reforge_shirt", "reforge_pants", "reforge_gauntlet", "reforge_shoes"};
    std::string text;
    for (auto& row : GameDictionary::equipmentReforgeList) {
        bool isKnownPlace = row.euqipmentType >= 1 && row.euqipmentType < int(std::size(places));
        if (row.day != position + 1 || !isKnownPlace) continue;
        text = Format(Localization::Localize("{0} is\\n{1} more efficient when refining it\\n{2} times."),
                      Localization::Localize(stoneName), Localization::Localize(places[row.euqipmentType]),
                      row.multiplier);
    }
    return text;
}

void BlacksmithReforgeScreen::Buy(const Thing& main) {
    List<MaterialOfferPage> pages;
    for (int i = 0; i < kinds; i++) {
        Stone stone = ReforgeStone(i);
        pages.Add({.title = stone.name,
                   .comment = FavouriteText(i, stone.name),
                   .needs = {{stone.kind, MissingStoneCount(*main.Piece(), i)}}});
    }
    OfferMaterials(pages, chosen, [self = Ref<BlacksmithReforgeScreen>(this), main](int bought) {
        if (!self || !(self->Main() == main)) return;
        self->chosen = bought;
        self->counts[std::size_t(bought)] = self->UsefulCount(*main.Piece(), bought);
    });
}

// --- The preview

static double GrowthFactor(const EquipmentItem& piece, double share) {
    constexpr int strongerFrom = 105;
    return 1 + (piece.itemLevel < strongerFrom ? .0273 : .1123) * share;
}

static std::int64_t PriceOf(const EquipmentItem& piece, int addedExperience) {
    constexpr double goldByTier[] = {0, 47.48, 80.72, 137.22, 233.27, 396.56, 674.15, 1146.06, 1948.3, 3312.11};
    constexpr int levelBelowTiers = 70, levelsPerTier = 5;
    if (GameInformation::Tutorialing) return 0;
    int tier = (piece.itemLevel - levelBelowTiers) / levelsPerTier;
    return std::llrint(goldByTier[std::clamp(tier, 0, int(std::size(goldByTier)) - 1)] * addedExperience);
}

Thing BlacksmithReforgeScreen::Reforged(const Thing& main, int addedExperience) const {
    Thing reforged = main.Copy();
    if (!addedExperience) return reforged;
    auto piece = reforged.Piece();
    piece->currentExp += addedExperience;
    double growth = GrowthFactor(*piece, double(piece->currentExp) / piece->requiredExp);
    // The server may not have told the strength yet.
    if (auto& weapon = reforged.weaponItemData; weapon && baseStrength.Count() > 1) {
        weapon->attackMinValue = baseStrength[0] * growth;
        weapon->attackMaxValue = baseStrength[1] * growth;
    } else if (auto& armor = reforged.armorItemData; armor && !baseStrength.empty())
        armor->defValue = baseStrength[0] * growth;
    return reforged;
}

GreatWork::WorkPreview BlacksmithReforgeScreen::PreviewWork(const Thing& main) const {
    auto piece = main.Piece();
    int added = AddedExperience(*piece);
    WorkPreview plan{.result = Reforged(main, added), .gold = PriceOf(*piece, added)};
    for (int i = 0; i < kinds; i++) {
        plan.needs.Add(ReforgeStone(i));
        plan.needs.back().count = counts[std::size_t(i)];
    }
    if (!added) plan.lacks = "mSelect_DailyMaterial_Reforge";
    // for example, the piece has full experience
    if (std::string why = WhyPieceRefused(*piece); !why.empty()) plan.lacks = why;
    return plan;
}

void BlacksmithReforgeScreen::Chosen(const Thing& main) {
    counts = {};
    baseStrength.clear();
    LoadBaseStrength(main);
}
// Asks the server for the piece's strength without any reforging, unless it is already known.
void BlacksmithReforgeScreen::LoadBaseStrength(const Thing& main) {
    if (baseStrength.empty()) StartTask(Preview(main));
}
Task BlacksmithReforgeScreen::Preview(Thing main) {
    Answer answer =
        co_await Connecting::CoverIfSlow(ServerFunction::BlackSmith().PreviewRoforge(main.Kind(), main.Id()));
    if (!answer || !(main == Main())) co_return;
    baseStrength.clear();
    const List<const char*> weaponKeys{"Attack_Min", "Attack_Max"}, armorKeys{"Defence"};
    for (const char* key : main.weaponItemData ? weaponKeys : armorKeys) baseStrength.Add(answer.data[key].AsDouble());
    UIScreenManager::Redraw();
}

void BlacksmithReforgeScreen::OnMainClick() {
    counts = {};
    GreatWork::OnMainClick();
}

// The panels for a fully reforged piece: another star, or ascension once it has all stars.
static List<std::string> PanelsForNextWork(const Thing& thing) {
    List<std::string> next;
    if (thing && thing.Piece()->currentExp >= thing.Piece()->requiredExp)
        for (auto& panel : ThingWork::PanelsForNextWork(thing))
            if (panel == "BlacksmithTranscendencePanel" || panel == ascension) next.Add(panel);
    return next;
}

void BlacksmithReforgeScreen::Redraw() {
    GreatWork::Redraw();
    Thing main = Main();
    auto piece = main.Piece();
    DrawExperience(piece);
    for (int i = 0; i < kinds; i++) DrawStone(i, piece);
    countText->text = std::to_string(counts[std::size_t(chosen)]);
    int mostStones = piece ? UsefulCount(*piece, chosen) : 0;
    for (auto& button : {plusButton, minusButton}) button->SetMaxMinCount(mostStones, 0);
    buyButton->node->SetActive(piece && MissingStoneCount(*piece, chosen));
    DrawNextWorkButton(PanelsForNextWork(main));
}

void BlacksmithReforgeScreen::DrawExperience(const Shared<EquipmentItem>& piece) {
    float now = 0, then = 0;  // shares of the full experience
    if (piece) {
        now = float(piece->currentExp) / float(piece->requiredExp);
        then = float(piece->currentExp + AddedExperience(*piece)) / float(piece->requiredExp);
    }
    currentExpBarImage->fillAmount = now;
    previewExpBarImage->fillAmount = then;
    expBarText->text = piece ? Format("{0}%", int(then * 100)) : "";
}

void BlacksmithReforgeScreen::DrawStone(int position, const Shared<EquipmentItem>& piece) {
    Stone stone = ReforgeStone(position);
    int owned = OwnedStoneCount(position), used = counts[std::size_t(position)];
    MaterialItemSlot& slot = *needSlots[position];
    slot.node->SetActive(true);
    slot.Need(stone.kind, stone.name, piece ? std::max(used, 1) : 0);
    slot.itemCountText->text = used ? Format("{0}/{1}", owned, used) : std::to_string(owned);
    slot.SetClickEvent([this, position] { ChooseStone(position); });
    double experience = piece ? ExperiencePerStone(*piece, position) : 0;
    bool isFavourite = experience > stone.count;
    materialExpTexts[position]->text = piece ? Format("+{0:f0}exp", experience) : "";
    materialExpTexts[position]->color = isFavourite ? CustomColor::orange : White;
    stoneMarks[position]->SetActive(piece && chosen == position);
}

// Once the piece is fully reforged, a button that leads on takes the place of the count.
void BlacksmithReforgeScreen::DrawNextWorkButton(const List<std::string>& panels) {
    bool isReforged = !panels.empty();
    goNextProcessButton->node->SetActive(isReforged);
    countText->node->Parent()->SetActive(!isReforged);
    goNextProcessButton->node->GetInChildren<Text>(true)->text =
        Localization::Localize(panels.Contains(ascension) ? "Go to Ascension" : "Go to Limit BBreak");
}

// --- Carrying out the work

Task BlacksmithReforgeScreen::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    std::string info;
    for (int i = 0; i < kinds; i++)
        info += Format("{0}{1}:{2}", i ? "," : "", ReforgeStone(i).kind, counts[std::size_t(i)]);
    Answer answer = co_await ServerFunction::BlackSmith().Reforge(kind, id, info);
    if (!answer) co_return;
    counts = {};
    constexpr bool success = true;
    co_await FinishWork(before, success, PanelsForNextWork(Main()));
}

void BlacksmithReforgeScreen::OnClickGoNextProcess() {
    if (busy || !Main()) return;
    SoundManager::PlayButtonTapSFX();
    Thing main = Main();
    auto next = PanelsForNextWork(main);
    OnBack();
    if (!next.empty()) OpenWith(next[0], main);
}
