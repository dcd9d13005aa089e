// What a player sees of a thing, be it in a bag, a letter, the market or a trade. Answers write these values under keys
// of their own.
#pragma once
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct ItemDetails {
    struct GemSocket {  // a gem, or an open socket without one
        int id = 0, kind = 0, bonus = 0, level = 0;
        double gain = 0;
        const char* name = "";
    };
    int kind = 0;  // a kind of the catalogue, or one of `Money`
    BagBit bag{};  // 0 for money
    std::int64_t count = 1;
    std::string name, text;
    int stars = 0, level = 0;  // level: the level that a character needs to wear it
    int upgrade = 0, maxUpgrades = 0, experience = 0, requiredExperience = 0;
    double least = 0, most = 0;  // the weakest and strongest hit of a weapon; for other things both are what it gives
    int sockets = 0;             // how many gem sockets the thing can have
    std::vector<GemSocket> gems;
    bool isRaidPiece = false;

    static ItemDetails Of(const OwnedPiece& piece);
    static ItemDetails Of(const OwnedAccessory& accessory);
    static ItemDetails Of(const OwnedCostume& costume);
    static ItemDetails Of(const OwnedCompanion& companion);
    static ItemDetails Of(const Owned& potionOrMaterial);
    static ItemDetails Of(const Amount& amount);  // shows the thing as it will be when the parcel is opened
    static std::vector<ItemDetails> Of(const Parcel& parcel, const Character& to);
};

}  // namespace sandbox
