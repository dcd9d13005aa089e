// Putting things on and taking them off. A thing that is put on replaces the one in its place.
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int badRequest = -10;
static bool IsPutOn(const ScriptCall& call) { return call.Field("status") == "EQUIPPED"; }

static void WearPiece(ScriptCall& call, Deal& deal) {
    OwnedPiece& piece = deal.Piece("itemId");
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    if (IsPutOn(call)) {
        if (deal.character.level < kind->level) call.Refuse(badRequest);
        for (auto& other : deal.own.pieces)
            if (auto* its = Catalogue::Find(Catalogue::Pieces(), other.kind); its && its->place == kind->place)
                other.place = 0;
    }
    piece.place = IsPutOn(call) ? kind->place : 0;
    deal.SaveAndAnswer(kind->IsWeapon() ? WeaponBag : ArmorBag);
}

static void WearAccessory(ScriptCall& call, Deal& deal) {
    constexpr const char* places[] = {"", "Amulet", "Ring1", "Ring2"};
    constexpr int ring = 1, necklace = 2, amuletPlace = 1;
    OwnedAccessory& accessory = deal.Accessory("itemId");
    auto* kind = Catalogue::Find(Catalogue::Accessories(), accessory.kind);
    int place = int(std::find(std::begin(places), std::end(places), call.Field("type")) - places);
    if (accessory.holder || place > 3 || kind->type != (place == amuletPlace ? necklace : ring))
        call.Refuse(badRequest);
    if (IsPutOn(call) && deal.character.level < kind->Level()) call.Refuse(badRequest);
    if (IsPutOn(call))
        for (auto& other : deal.own.accessories)
            if (!other.holder && other.place == place) other.place = 0;
    accessory.place = IsPutOn(call) ? place : 0;
    deal.SaveAndAnswer(AccessoryBag);
}

SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Equipment_Inventory_Real_Status",
       "SavePlayerEquipmentRealStatus") {
    Deal deal(call);
    constexpr int accessories = 5;
    if (call.Number("inventoryType") == accessories)
        WearAccessory(call, deal);
    else
        WearPiece(call, deal);
}

// Returns whether a shirt reaches down to the feet. Putting on such a shirt takes off the trousers, and the other way
// round.
static bool CoversLegs(const CostumeKind& kind, bool isWoman) {
    std::string name = kind.name;
    auto has = [&](const char* part) { return name.find(part) != name.npos; };
    if (std::string(kind.place) != "SHIRT") return false;
    bool isAngelRobe = has("Angel") && !has("Dark");
    bool isDress = isWoman && (has("Party") || has("Hanbok2"));  // men wear trousers with these
    return isAngelRobe || isDress || has("SwimSuit");
}

// Returns whether these costumes can't be worn at the same time.
static bool ExcludeEachOther(const CostumeKind& one, const CostumeKind& other, bool isWoman) {
    std::string place = one.place, otherPlace = other.place;
    return place == otherPlace || (CoversLegs(one, isWoman) && otherPlace == "PANTS") ||
           (CoversLegs(other, isWoman) && place == "PANTS");
}

// The field "data" is like "Armor:12+ArmorStatus:EQUIPPED".
SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Equipment_Inventory_Status_Costume",
       "SavePlayerCostumeItemEquipmentStatus") {
    Deal deal(call);
    auto numbers = deal.Numbers("data");
    if (numbers.size() != 1) call.Refuse(badRequest);
    OwnedCostume& costume = deal.Find(deal.own.costumes, numbers[0]);
    auto* kind = Catalogue::Find(Catalogue::Costumes(), costume.kind);
    bool isPutOn = !call.Field("data").ends_with("UNEQUIPPED"), isWoman = deal.character.place == 1;
    if (isPutOn)
        for (auto& other : deal.own.costumes) {
            auto* otherKind = Catalogue::Find(Catalogue::Costumes(), other.kind);
            if (otherKind && ExcludeEachOther(*kind, *otherKind, isWoman)) other.place = 0;
        }
    costume.place = isPutOn ? 1 : 0;
    deal.SaveAndAnswer(CostumeBag);
}

}  // namespace sandbox
