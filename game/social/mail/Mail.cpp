#include "game/social/mail/Mail.h"

#include "engine/data/Format.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"

static Mailbox boxes[2];
static const bool mailboxesResetRegistered = ResetOnCharacterChange([] { boxes[0] = boxes[1] = {}; });
Mailbox& Mailbox::Of(bool ofAccount) { return boxes[ofAccount]; }

// --- Reading letters

// Some costumes look different for men and women, and have a picture for each.
static bool HasPicturePerGender(int type, int equipmentType, int equipment) {
    constexpr int costume = 12;
    constexpr int shirt = 2;
    constexpr int trousers = 3;
    constexpr int first = 937;
    constexpr int last = 1100;
    return type == costume && (equipmentType == shirt || equipmentType == trousers) && equipment >= first &&
           equipment <= last;
}

// A letter has three groups of reward fields, such as "mail_reward2_Type". One group can hold several rewards: then
// each of its fields has a part for each reward, joined by "+".
struct RewardGroup {
    const JSONNode& letter;
    std::string prefix;

    List<std::string> Parts(const char* field) const { return Split(letter[prefix + field].AsText(), '+'); }
    std::string Text(const char* field, int reward) const {
        const List<std::string> parts = Parts(field);
        return reward < parts.Count() ? parts[reward] : "";
    }
    int Number(const char* field, int reward) const { return ToIntOr0(Text(field, reward)); }
};

static Reward ReadReward(const RewardGroup& group, int index) {
    const int type = group.Number("Type", index);
    const std::int64_t count = std::llround(ToDoubleOr0(group.Text("Count", index)));  // can be billions of gold
    Reward reward = Reward::Of(Reward::MailNumbers, type, group.Text("Item", index), std::max<std::int64_t>(1, count),
                               group.Number("ItemGrade", index), group.Number("ReqLevel", index));
    reward.display = group.Number("itemType", index);
    reward.upgrade = group.Number("Upgrade", index);
    reward.maxUpgrades = group.Number("MaxUpgrade", index);
    if (HasPicturePerGender(type, group.Number("Equipment_TypeId", index), group.Number("Equipment_ID", index)))
        reward.name += GameInformation::CharacterPlayer ? "_F" : "_M";
    return reward;
}

static void ReadRewards(const JSONNode& letter, int groupNumber, List<Reward>& rewards) {
    const RewardGroup group{letter, "mail_reward" + std::to_string(groupNumber) + "_"};
    const int parts = group.Parts("Type").Count();
    for (int i = 0; i < parts; i++) {
        const bool isEmpty = group.Number("Type", i) == 0;
        if (!isEmpty) rewards.Add(ReadReward(group, i));
    }
}

Mail Mail::Read(const JSONNode& data) {
    Mail mail{.mailID = data["mail_ID"].AsInt(),
              .mailType = data["mail_type"].AsInt(),
              .mailState = data["mail_isRead"].AsInt(),
              .mailTitle = data["mail_subjectTitle"].AsText(),
              .mailDescription = data["mail_messageDescription"].AsText(),
              .mailEndDates = data["mail_expiration"].AsText()};
    for (int number = 1; number <= 3; number++) ReadRewards(data, number, mail.rewards);
    return mail;
}

void Mailbox::Read(const JSONNode& data) {
    bool ofAccount = this == &boxes[1];
    mails.clear();
    JSONNode letters = data["mailData"];
    for (int i = 0; i < letters.Count(); i++) {
        JSONNode type = letters[i]["mail_reward1_Type"];
        // Every letter has this field, even one without rewards. So this entry is not a letter.
        if (type.IsMissing() || type.IsNull()) continue;
        auto mail = Shared<Mail>::New();
        *mail = Mail::Read(letters[i]);
        mail->ofAccount = ofAccount;
        mails.Add(mail);
    }
    hasMail = !mails.empty();
    Of(!ofAccount).hasMail = data["otherMailCheck"].AsInt() == 1;
}

int Mail::Bags() const {  // a bit for each bag that one of the rewards can go into
    using Bag = renewInventory;
    int bags = 0;
    for (auto& reward : rewards) {
        if (reward.kind == Reward::FragmentBox) bags |= Bag::Consumables | Bag::Materials;
        if (reward.kind == Reward::Scroll) bags |= Bag::Accessories | InventoryDataHandler::companions;
        // What the letter calls an accessory or a fragment can also be a material: the table of items knows it.
        auto* info = GameDictionary::FindEquipment(reward.name);
        for (auto& bag : InventoryDataHandler::Bags())
            if (bag.kind == reward.kind || (info && bag.kind == info->Inventory_Type_ID)) bags |= bag.requestBit;
    }
    return bags;
}

// --- The market's English letters are written again in the player's language

static std::string Between(std::string_view text, std::string_view begin, std::string_view end) {
    auto from = text.find(begin);
    if (from == text.npos) return "";
    text.remove_prefix(from + begin.size());
    return std::string(text.substr(0, text.find(end)));
}
// Puts a sold thing, such as "Iron Sword +5" or "Health Potion(3)", and its price, such as "1000 Gold", into `pattern`.
static std::string DescribeSale(const Mail& mail, const char* pattern, const std::string& thing,
                                const std::string& price) {
    bool isGear =
        !mail.rewards.empty() && (mail.rewards[0].kind == ItemSlot::Weapon || mail.rewards[0].kind == ItemSlot::Armor);
    auto nameEnd = std::min(thing.find('+'), thing.size());
    if (auto count = thing.rfind('('); thing.find_first_of("123456789", count) == count + 1) nameEnd = count;
    const std::string name = thing.substr(0, nameEnd), upgradeOrCount = thing.substr(nameEnd);
    auto amountEnd = std::min(price.find(' '), price.size());
    std::string amount = price.substr(0, amountEnd), unit = price.substr(std::min(amountEnd + 1, price.size()));
    if (double number = ToDoubleOr0(amount)) amount = ToText(number, "N0");
    return Format(Localization::Localize(pattern),
                  (isGear ? Localization::LocalizeItemName(name) : Localization::Localize(name)) + upgradeOrCount,
                  amount, Localization::Localize(unit));
}
static std::string PurchaseText(const Mail& mail) {
    const std::string& text = mail.mailDescription;
    const bool namesThing = text.find(") for ") != text.npos;
    const std::string thing = namesThing ? Between(text, "(", ") for ") : mail.rewards[0].name;
    const std::string price = Between(text, "for ", " successfully");
    return DescribeSale(mail, "You have purchased ({0}) for {1} {2} successfully.", thing, price) + " " +
           Localization::Localize("Item purchased can be claimed from this mail.");
}

static std::string SaleText(const Mail& mail) {
    const std::string& text = mail.mailDescription;
    // The name does not end at the first ")", because some names contain brackets.
    const bool isUsualText = text.find(") has been") != text.npos;
    const std::string thing = Between(text, "(", isUsualText ? ") has been" : ")");
    if (thing.empty()) return "";
    const std::string price = Between(text.substr(text.find('(')), "for ", ". ");
    const std::string place = Localization::Localize(Between(text, "purchased in ", ". "));
    return Localization::Localize("The item you listed for trade has been purchased.") + " " +
           DescribeSale(mail, "({0}) has been purchased for {1} {2}.", thing, price) + " " +
           Format(Localization::Localize("Your item was purchased in {0}."), place) + " " +
           Localization::Localize("Purchase amount can be claimed from this mail.");
}

// "": the letter is not from the market.
static std::string MarketMailText(const Mail& mail) {
    if (mail.mailTitle == "expiry") return Localization::Localize("Your registration period has expired.");
    if (mail.mailTitle == "Item Purchase" && !mail.rewards.empty()) return PurchaseText(mail);
    return mail.mailTitle == "Item listed has been purchased" ? SaleText(mail) : "";
}

// --- What the player reads

std::string Mail::Title() const { return Localization::Localize(mailTitle); }

std::string Mail::Text() const {
    if (mailType == Lines) {  // such as "Thanks to:Ann*Ben"
        auto parts = Split(mailDescription, ':');
        std::string text = Localization::Localize(parts[0] + ":\n\n");
        if (parts.Count() > 1)
            for (auto& line : Split(parts[1], '*')) text += std::string(line) + "\n";
        return text;
    }
    std::string market = MarketMailText(*this);
    return market.empty() ? Localization::Localize(mailDescription) : market;
}

std::string Mail::Summary() const {
    constexpr int most = 120;  // two lines, counted in narrow characters; a Chinese or Korean one counts as two
    std::string text = Text();
    std::erase(text, '*');
    int letters = 0;
    for (std::size_t i = 0; i < text.size(); i++) {
        auto byte = static_cast<unsigned char>(text[i]);
        const bool isInsideLetter = (byte & 0xC0) == 0x80;
        if (isInsideLetter) continue;
        if (letters >= most) return text.substr(0, i) + "...";
        const bool isWide = byte >= 0xE3;  // Chinese and Korean letters begin with these bytes
        if (byte == '\n')
            letters = std::max(letters, most / 2);  // goes on in the second line
        else
            letters += isWide ? 2 : 1;
    }
    return text;
}

std::string Mail::DeletionQuestion() const {
    std::string question = Localization::Localize("Are you sure to delete this mail?");
    return rewards.empty() ? question : question + "\n" + Localization::Localize("Everything in it will be lost.");
}

std::string Mail::TimeLeft() const {
    DateTime end;
    if (mailType == WithoutExpiry || !DateTime::TryParse(mailEndDates, end)) return "";
    TimeSpan left = end - ServerNow();
    int hours = int(left.TotalHours()), days = hours / 24;
    auto of = [](int count, const char* unit) { return " " + WithUnit(count, unit); };
    std::string text = Localization::Localize("left before expiration");
    if (days < 1) return text + of(std::max(1, hours), "Hours");
    return text + of(days, "Days") + (hours % 24 ? of(hours % 24, "Hours") : "");
}
