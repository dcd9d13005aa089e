#include "game/items/rewards/Reward.h"

#include <span>

#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ObtainScreen, ActiveScreen, window, place, list, messageLabel)
CALLS(ObtainScreen, OnConfirmButtonClick)

// --- Kinds

// Rewards that lie in no bag. If `picture` is empty, the picture has the reward's own name.
static constexpr struct {
    int kind;
    const char *name, *bundle, *picture;
} goods[] = {{Reward::Gold, "Gold", "iconbundle", "Gold"},
             {Reward::Diamonds, "Diamond", "currencybundle", "Gem"},
             {Reward::Stamina, "Stamina", "iconbundle", "StaminaIcon"},
             {Reward::Experience, "EXP", "iconbundle", "EXP Icon"},
             {Reward::Contribution, "Contribution", "renewuiresource", "icon_Guild_Contribution"},
             {Reward::Points, "Mileage", "currencybundle", "Mileage1"},
             {Reward::Scroll, "", "iconbundle", "open scroll icon"},
             {Reward::FragmentBox, "Gold Fragment Box", "materialbundle", "Gold Fragment Box"},
             {Reward::Picture, "", "renewuiresource", ""}};

static auto FindGoods(int kind) {
    return std::ranges::find(goods, kind, [](auto& one) { return one.kind; });
}

static int FindMoneyKind(std::string_view name) {
    static constexpr std::pair<std::string_view, int> names[] = {
        {"gold", Reward::Gold},        {"dia", Reward::Diamonds},      {"gem", Reward::Diamonds},
        {"diamond", Reward::Diamonds}, {"diamonds", Reward::Diamonds}, {"key", Reward::Stamina},
        {"stamina", Reward::Stamina},  {"exp", Reward::Experience},    {"mileage", Reward::Points}};
    std::string small(name);
    for (char& letter : small) letter = char(std::tolower(static_cast<unsigned char>(letter)));
    for (auto& [known, kind] : names)
        if (small == known) return kind;
    return ItemSlot::Empty;
}

static int KindOfThingNamed(const std::string& name) {
    int kind = FindMoneyKind(name);
    if (kind != ItemSlot::Empty) return kind;
    for (auto& info : GameDictionary::equipmentInfoList)
        if (info.Equipment_Name == name) kind = info.Inventory_Type_ID;
    return kind;
}

static int KindAt(int number, std::span<const int> kinds, int kindOfOthers) {
    bool isListed = number >= 0 && number < int(kinds.size());
    return isListed ? kinds[std::size_t(number)] : kindOfOthers;
}

// The next three functions have a table each: what the numbers 0, 1, 2... mean in that part of the server's answers.

static int KindInMail(int number) {
    using enum Reward::Money;
    using enum ItemSlot::Kind;
    static constexpr int kinds[] = {Empty,     Gold,       Diamonds, Companion,   Consumable, Weapon, Armor,  Material,
                                    Accessory, Consumable, Stamina,  FragmentBox, Costume,    Scroll, Scroll, Scroll};
    constexpr int interfacePicture = 20;
    return number == interfacePicture ? int(Picture) : KindAt(number, kinds, Empty);
}

static int KindInAchievement(int number, const std::string& name) {
    using enum Reward::Money;
    using enum ItemSlot::Kind;
    static constexpr int kinds[] = {Empty,      Gold,     Diamonds, Companion, Consumable, Weapon,      Armor,
                                    Experience, Material, Material, Stamina,   Material,   Contribution};
    constexpr int notSaid = 0;  // then only the name tells the kind
    return number == notSaid ? KindOfThingNamed(name) : KindAt(number, kinds, Empty);
}

static int KindInAttendance(int number) {
    using enum Reward::Money;
    using enum ItemSlot::Kind;
    static constexpr int kinds[] = {Material, Gold,     Diamonds,   Companion, Consumable,  Weapon, Armor,
                                    Material, Material, Experience, Stamina,   FragmentBox, Scroll};
    return KindAt(number, kinds, Material);
}

// Everywhere else the numbers are those of `ItemSlot::Kind`. Money has none and is known by its name.
static int KindInInventory(int number, const std::string& name) {
    int money = FindMoneyKind(name);
    if (money != ItemSlot::Empty) return money;
    return number == 0 ? int(Reward::Diamonds) : number;
}

static int KindOf(Reward::Numbering numbering, int number, const std::string& name) {
    switch (numbering) {
        case Reward::MailNumbers:
            return KindInMail(number);
        case Reward::AchievementNumbers:
            return KindInAchievement(number, name);
        case Reward::AttendanceNumbers:
            return KindInAttendance(number);
        case Reward::InventoryNumbers:
            return KindInInventory(number, name);
    }
    return ItemSlot::Empty;
}

Reward Reward::Of(Numbering code, int kindCode, std::string name, std::int64_t count, int stars, int level) {
    int kind = KindOf(code, kindCode, name);
    return {.kind = kind, .name = std::move(name), .count = count, .stars = stars, .level = level};
}

// --- Drawing

template <class Piece>
static Shared<Piece> PieceOf(const Reward& reward) {
    auto piece = Shared<Piece>::New();
    piece->itemName = reward.name;
    piece->itemGrade = ItemGrade(reward.stars);
    piece->itemLevel = reward.level;
    piece->displayType = reward.display;
    piece->requiredExp = 1;  // with 0, a new piece would look fully reforged
    piece->itemUpgradeLevel = reward.upgrade;
    piece->itemMaxUpgradeLevel = reward.maxUpgrades;
    return piece;
}
static Shared<ArmorItem> CostumeOf(const Reward& reward) {
    auto costume = PieceOf<ArmorItem>(reward);
    costume->isCostume = true;
    return costume;
}
static Shared<PetItem> CompanionOf(const Reward& reward) {
    auto companion = Shared<PetItem>::New();
    companion->petName = reward.name;
    companion->petGrade = PetItem::PetGrade(reward.stars);
    companion->petStrengthenLevel = std::max(reward.display, reward.upgrade);
    companion->petMaxStrengthenLevel = 5;
    return companion;
}
static Shared<AccessoryItem> AccessoryOf(const Reward& reward) {
    auto accessory = Shared<AccessoryItem>::New();
    accessory->ItemName = reward.name;
    accessory->ItemUpgradeLevel = reward.upgrade;
    accessory->SetGrade(AccessoryItem::AccessoryGrade(std::max(reward.stars, 1)));
    return accessory;
}

// Returns a thing as it will look in the bag. An empty one: the reward is shown by its picture alone.
static Thing AsThing(const Reward& reward) {
    switch (reward.kind) {
        case ItemSlot::Weapon:
            return Thing::Of(PieceOf<WeaponItem>(reward));
        case ItemSlot::Armor:
            return Thing::Of(PieceOf<ArmorItem>(reward));
        case ItemSlot::Costume:
            return Thing::Of(CostumeOf(reward));
        case ItemSlot::Companion:
            return Thing::Of(CompanionOf(reward));
        case ItemSlot::Accessory:
            return Thing::Of(AccessoryOf(reward));
        default:
            return {};
    }
}

void Reward::Show(ItemSlot& cell) const {
    constexpr int anyGender = 0, lowestGrade = 1;
    Thing thing = AsThing(*this);
    cell.Show(thing);
    if (auto goodsOfKind = FindGoods(kind); goodsOfKind != std::end(goods))
        cell.SetItemImage(Sprites::Find(goodsOfKind->bundle, *goodsOfKind->picture ? goodsOfKind->picture : name));
    else if (!thing && kind != ItemSlot::Empty)
        cell.SetItemImage(kind, name, anyGender, lowestGrade);
    if (!thing || count > 1) cell.SetItemCount(count);
}

std::string Reward::Words() const {
    auto goodsOfKind = FindGoods(kind);
    if (goodsOfKind != std::end(goods) && *goodsOfKind->name) return Localization::Localize(goodsOfKind->name);
    // The suffix "_F" or "_M" belongs to the picture's name only.
    if (kind == ItemSlot::Costume && (name.ends_with("_F") || name.ends_with("_M")))
        return Localization::Localize(name.substr(0, name.size() - 2));
    bool isPiece = kind == ItemSlot::Weapon || kind == ItemSlot::Armor;
    return isPiece ? Localization::LocalizeItemName(name) : Localization::Localize(name);
}

// --- The window

static bool DifferOnlyInCount(Reward one, const Reward& other) {
    one.count = other.count;
    return one == other;
}

static List<Reward> MergeEqualRewards(const List<Reward>& rewards) {
    List<Reward> all;
    for (auto& reward : rewards) {
        auto alike = std::ranges::find_if(all, [&](auto& one) { return DifferOnlyInCount(one, reward); });
        if (alike == all.end())
            all.Add(reward);
        else
            alike->count += reward.count;
    }
    return all;
}

static Task ShowInTurn(List<Reward> rewards, std::string panel, std::string words) {
    static Ref<ObtainScreen> open;
    co_await Until([] { return !open; });
    open = UIScreenManager::Instance()->Show(panel).As<ObtainScreen>();
    if (!open) co_return;
    open->Fill(MergeEqualRewards(rewards), words);
    co_await Until([screen = open] { return !screen; });
}

TaskHandle ShowRewards(List<Reward> rewards, const char* panel, std::string message) {
    return CoroutineHandler::Instance()->RunCoroutine(ShowInTurn(std::move(rewards), panel, std::move(message)));
}

void ObtainScreen::Fill(const List<Reward>& rewards, const std::string& message) {
    constexpr int inRow = 5;
    constexpr float secondRow = 188;
    messageLabel->text = message;
    for (auto& reward : rewards) {
        Ref<Node> one = place->Copy(list);
        reward.Show(*one->GetInChildren<ItemSlot>(true));
        one->Find("Name")->Get<Text>()->text = reward.Words();
        one->SetActive(true);
    }
    Vec2 size = window->Size();
    if (rewards.Count() > inRow) window->SetSize({size.x, size.y + secondRow});
}

void ObtainScreen::OnConfirmButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
void ObtainScreen::OnBack() { UIScreenManager::Instance()->ForceHide(ScreenName()); }
