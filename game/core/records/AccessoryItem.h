// A ring or necklace, of the character or of a companion.
#pragma once
#include "game/core/records/ItemRecords.h"

struct AccessoryItem : ParentInventorySlotData {
    enum class ItemStatus {
        EMPTY,
        UNEQUIPPED,
        EQUIPPED,
        SIZE,
        SELECT,     // chosen in a panel of the accessory smith
        CEQUIPPED,  // worn by a companion
        UNCEQUIPPED
    };
    enum class AccessoryGrade { None, Normal, Rare, Unique, Legendary, Myth, Transcendent, Epic, Size };
    enum class UnlimitOptionGrade { None, Normal, Rare, Unique };
    enum class ItemOptions {
        None,
        ATK,
        DEF,
        HP,
        MP,
        Critical,
        CriticalATK,
        SkillATK,
        HitRate,
        Stun,
        Freezing,
        Poison,
        GoldBonus,
        ExperienceBonus,
        Dodge,
        DamageReflex,
        DamageToBoss
    };

    struct AccessoryOption {
        enum Place { Main, Sub, Unlimited };  // each has its own numbers for the kinds of options

        ItemOptions OptionKinds = ItemOptions::None;
        double Value = 0;
        int limitedLevel = 0;  // an imprint (see UnlimitedOptions) opens at this reinforce level
        bool isOpen = false;

        AccessoryOption() = default;
        AccessoryOption(int option_id, double option_amount, int type, Place place, int _limitedLevel = 0,
                        bool _isOpen = true);

        static ItemOptions SetMainOption(int id);
        static ItemOptions CharSubOption(int id);
        static ItemOptions CharUnlimitedSubOption(int id);
        static ItemOptions CompanionSubOption(int id);
    };

    AccessoryItem() { slotState = SlotState::FULL; }

    std::string ItemName;   // also names its picture; "": a free slot
    int InventoryID = 0;    // identifies this one accessory; `itemID` is its kind
    int AccessoryType = 0;  // 1 ring, 2 necklace, 3 companion's ring, 4 companion's amulet
    ItemStatus Status = ItemStatus::UNEQUIPPED;
    AccessoryGrade Grade = AccessoryGrade::None;
    int RequiredLevel = 0, Sell_Price = 0;
    int ItemUpgradeLevel = 0, itemMaxUpgradeLevel = 0, ItemUpgradeExp = 0;
    int UpgradeTryCount = 0, UnlimitedOptionTryCount = 0;  // they set the price of the next try
    bool Deal = false;
    bool PossibleEvolution = true;

    AccessoryOption MainOption;
    List<AccessoryOption> SubOptions, UnlimitedOptions;  // players know UnlimitedOptions as imprints
    UnlimitOptionGrade unlimitOptionGrade = UnlimitOptionGrade::None;

    void Read(const JSONNode& node, bool worn);  // worn: the answer is about a worn accessory, not one in the bag

    bool IsForCompanion() const { return AccessoryType > 2; }
    void SetGrade(AccessoryGrade grade);  // sets the highest level, too
    void SetMaxLevel() { SetGrade(Grade); }
    static std::string GetBackgroundString(AccessoryGrade grade);  // name of the grade's frame

    // Texts in the player's language.
    std::string MainOptionContents(ItemOptions kind, double value) const;  // "Attack power +12%"
    std::string MainOptionContent() const;                                 // "Attack power"
    std::string SubOptionContents(ItemOptions kind, double value, bool noFormat = false) const;
    std::string UnlimitedOptionContents(ItemOptions kind) const;
};
