#include "game/items/detail/Boxes.h"

#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/RaidTeam.h"
#include "game/items/BenchScreen.h"
#include "game/items/areas/Numbers.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/rewards/DynamicGetMulitItemViewScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicItemCountActionScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
constexpr int everything = InventoryDataHandler::everything | InventoryDataHandler::companions;
static bool IsInAnyRange(std::initializer_list<std::pair<int, int>> ranges, int number) {
    return std::any_of(ranges.begin(), ranges.end(),
                       [&](auto& range) { return number >= range.first && number <= range.second; });
}

bool Boxes::IsBox(const MaterialItem& material) {
    return IsInAnyRange({{21, 21},
                         {44, 45},
                         {92, 92},
                         {118, 123},
                         {151, 156},
                         {164, 165},
                         {170, 170},
                         {173, 175},
                         {180, 180},
                         {182, 182},
                         {186, 186},
                         {190, 195},
                         {197, 198},
                         {203, 208},
                         {215, 215}},
                        material.materialType_ID);
}

// --- Showing what was in a box

static List<Reward> ReadRewards(const JSONNode& list) {
    List<Reward> all;
    for (int i = 0; i < list.Count(); i++)
        all.Add(Reward::Of(Reward::InventoryNumbers, list[i]["inventoryType"].AsInt(),
                           list[i]["equipmentName"].AsText(), list[i]["itemCount"].AsLong(),
                           list[i]["starGrade"].AsInt()));
    return all;
}

// Tickets open in a panel of their own, with a figure and a gauge.
struct Ticket {
    int id;
    const char *figure, *gauge;
};
constexpr Ticket tickets[] = {{873, "Weapon Summon_SkeletonData", "window_GachaSlideItemIcon3"},
                              {879, "Insignia Summon_SkeletonData", "window_GachaSlideItemIcon"},
                              {908, "Ticket Summon_SkeletonData", "window_GachaSlideItemIcon2"},
                              {1055, "SkillBook Summon_SkeletonData", ""},
                              {1100, "Potion Summon_SkeletonData", "window_GachaSlideItemIcon4"}};
static const Ticket* FindTicket(int kind) {
    auto found = std::ranges::find(tickets, kind, &Ticket::id);
    return found == std::end(tickets) ? nullptr : &*found;
}

static void ShowTicketRewards(const Ticket& ticket, const List<Reward>& all, const JSONNode& data) {
    auto panel = Manager().Show("DynamicGetMultiItemViewPanel").As<DynamicGetMulitItemViewScreen>();
    if (!panel) return;
    panel->SetAnimation(ticket.figure, "animation");
    panel->SetSound("mysterious marbleSFX");
    if (int most = data["maxGauge"].AsInt()) panel->SetGauge(data["gauge"].AsInt(), most, ticket.gauge);
    CoroutineHandler::Instance()->RunCoroutine(panel->StartOpenItemCoroutine());
    for (int i = 0; i < all.Count(); i++) panel->SetItemList(i, all[i]);
}

// --- Requests. The item window may close before the answer; what was in the box is shown all the same.

static void ReadBags(const JSONNode& data) { AnswerPartReaders::Read(data["ItemData"]); }
static void CloseItemWindow() { Manager().ForceHide("ItemDetailWindowPanel"); }

static Task OpenFragmentBox(int id) {
    List<Reward> all;
    Answer answer = co_await Ask({.script = "Achievement/Version3/renew_Character_Claim_RandomFragReward",
                                  .root = "OpenRandomFragReward",
                                  .form = Numbers({{"matinventid", id}}),
                                  .bags = renewInventory::Materials});
    CloseItemWindow();
    if (!answer) co_return;
    for (const char* name : {"Frag", "Sun", "Moon"})
        if (std::int64_t count = answer.data[std::string(name) + "Count"].AsLong())
            all.Add({.kind = ItemSlot::Material, .name = answer.data[name].AsText(), .count = count});
    SoundManager::PlaySFX("GoldPickup");
    ShowRewards(all);
}

static Task OpenItemBox(int id) {
    Answer answer = co_await Ask({.script = "Generate_Items/ItemBox/OpenItemBox",
                                  .root = "openItemBox",
                                  .form = Numbers({{"materialId", id}}),
                                  .bags = everything,
                                  .take = ReadBags});
    if (!answer) co_return;
    CloseItemWindow();
    DynamicErrorScreen::Say("item_open_and_claim_text");
}

static void ReadBagsAndMoney(const JSONNode& data) {
    using namespace GameInformation;
    ReadBags(data);
    if (data.HasKey("stamina")) PlayerStamina = data["stamina"].AsInt();
    if (data.HasKey("gold")) SetPlayerGold(data["gold"].AsLong());
    if (data.HasKey("dia")) SetPlayerGem(data["dia"].AsInt());
    if (data.HasKey("garnet")) playerGarnet = data["garnet"].AsInt();
}

static List<Reward> RewardsIn(int boxKind, const JSONNode& list) {
    constexpr int mileages = 1250;
    List<Reward> rewards = ReadRewards(list);
    if (boxKind == mileages)
        for (auto& reward : rewards) reward.kind = Reward::Points;
    return rewards;
}

// `kind` is the same for all boxes of a sort, `id` belongs to this stack alone.
static Task OpenRewardBox(int kind, int id, int count = 1) {
    Answer answer = co_await Ask({.script = "Generate_Items/ItemBox/BoxOpenReward",
                                  .root = "BoxOpenReward",
                                  .form = Numbers({{"Inventory_Item_ItemID", id}, {"count", count}}),
                                  .bags = everything,
                                  .take = ReadBagsAndMoney});
    CloseItemWindow();
    if (!answer) co_return;
    List<Reward> rewards = RewardsIn(kind, answer.data["list"]);
    if (auto* ticket = FindTicket(kind))
        ShowTicketRewards(*ticket, rewards, answer.data);
    else
        ShowRewards(rewards);
}

static void Run(Task task) { CoroutineHandler::Instance()->RunCoroutine(std::move(task)); }

static void AskHowManyTickets(Shared<MaterialItem> ticket) {
    constexpr int mostAtOnce = 10;
    auto question = Manager().Show("DynamicItemCountActionPanel").As<DynamicItemCountActionScreen>();
    if (!question) return;
    question->SetItem(ticket, "Open bead");
    question->SetHeader("Title marble");
    question->itemMaxCount = std::min(ticket->materialCount, mostAtOnce);
    question->SetStartAction([question, kind = ticket->material_EquipmentID, id = ticket->itemID] {
        Run(OpenRewardBox(kind, id, question->itemCount));
    });
}

static bool HasFragments(int boxKind) { return IsInAnyRange({{317, 317}, {324, 327}}, boxKind); }
static bool HasRewards(int boxKind) {
    return IsInAnyRange({{651, 651},
                         {765, 765},
                         {825, 830},
                         {848, 853},
                         {887, 887},
                         {891, 893},
                         {910, 921},
                         {936, 936},
                         {948, 952},
                         {1046, 1051},
                         {1091, 1093},
                         {1098, 1099},
                         {1250, 1250}},
                        boxKind);
}

void Boxes::Open(Shared<MaterialItem> box) {
    constexpr int evolutionStones = 578, diamonds = 1044;
    int kind = box->material_EquipmentID, id = box->itemID;
    if (HasFragments(kind)) return Run(OpenFragmentBox(id));
    if (kind == evolutionStones) return BenchScreen::OpenWith("RewardSelectPanel", Thing::Of(box));
    if (kind == diamonds)
        return void(DynamicYesNoConfirmationScreen::Ask("You have acquired 500 diamonds.",
                                                        [kind, id] { Run(OpenRewardBox(kind, id)); }));
    if (FindTicket(kind)) return AskHowManyTickets(box);
    Run(HasRewards(kind) ? OpenRewardBox(kind, id) : OpenItemBox(id));
}
