// What a thing is to whoever sees it, in a bag, in a letter, on the market or in a trade. Answers only write it under
// names of their own.
#pragma once
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct Look {
    struct GemSocket {  // a gem, or an open socket without one
        int id = 0, kind = 0, bonus = 0, level = 0;
        double gain = 0;
        const char* name = "";
    };
    int kind = 0;  // of the catalogue, or Money
    BagBit bag{};  // none for money
    std::int64_t count = 1;
    std::string name, text;
    int stars = 0, level = 0;  // who may wear it
    int upgrade = 0, maxUpgrades = 0, experience = 0, requiredExperience = 0;
    double least = 0, most = 0;  // of its blows; alike: what else it gives
    int sockets = 0;             // that it can have
    std::vector<GemSocket> gems;
    bool isRaidPiece = false;

    static Look Of(const OwnedPiece& piece);
    static Look Of(const OwnedAccessory& accessory);
    static Look Of(const OwnedCostume& costume);
    static Look Of(const OwnedCompanion& companion);
    static Look Of(const Owned& potionOrMaterial);
    static Look Of(const Amount& amount);  // as it will be once it is made
    static std::vector<Look> Of(const Parcel& parcel, const Character& to);
};

}  // namespace sandbox
