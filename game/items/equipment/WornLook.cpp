#include "game/items/equipment/WornLook.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/slots/ItemSlot.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"

using Type = ArmorItem::ItemType;

enum Wearer { OwnCharacter, OtherPlayer };

static Thing WornBy(Wearer who, int kind, int itemType) {
    auto& store = EquipmentDataHandlerVer2::Instance();
    for (auto& place : equipmentPlaces)
        if (place.kind == kind && place.itemType == itemType)
            return (store.*(who == OtherPlayer ? place.other : place.own)).Worn();
    return {};
}
static Thing WeaponOf(Wearer who) { return WornBy(who, ItemSlot::Weapon, 0); }
static Thing ArmorOf(Wearer who, Type type) { return WornBy(who, ItemSlot::Armor, int(type)); }
static Thing CostumeOf(Wearer who, Type type) { return WornBy(who, ItemSlot::Costume, int(type)); }

static std::string NameOrDefault(const Thing& thing, const std::string& otherwise) {
    return thing ? thing.Name() : otherwise;
}

// Old costumes are skins of the figure, newer ones are drawn like armour, with gloves and boots of their own.
static void SetSkinOrCloth(const std::string& name, int kind, std::string& skin, std::string& cloth,
                           std::string& glovesOrBoots, const char* ending) {
    constexpr int lastSkin = 936;
    if (kind <= lastSkin)
        skin = SkinMerge::Of(name);
    else {
        cloth = name;
        glovesOrBoots = name + ending;
    }
}
void WearCostume(Outfit& look, ArmorItem::ItemType type, const std::string& name, int equipmentId) {
    if (name.empty()) return;
    if (type == Type::SHIRT) SetSkinOrCloth(name, equipmentId, look.upperCostume, look.shirt, look.gloves, "_Glove");
    if (type == Type::PANTS) SetSkinOrCloth(name, equipmentId, look.lowerCostume, look.shorts, look.boots, "_Shoes");
    if (type == Type::HEAD) look.head = name;
    if (type == Type::BACK) look.back = name;
    if (type == Type::WEAPONCOSTUME) look.weapon = name;
    if (SkinMerge::CoversWholeBody(look.upperCostume, look.gender)) look.lowerCostume = look.upperCostume;
}

struct Body {
    int gender, hair, face;
};
static Body BodyOf(Wearer who) {
    using namespace GameInformation;
    if (who == OtherPlayer)
        return {ParseInt(ViewedPlayer::otherPlayerPetGender), ViewedPlayer::hair, ViewedPlayer::face};
    bool isWoman = CharacterPlayer != 0;
    return {CharacterPlayer, isWoman ? FemaleHair : MaleHair, isWoman ? FemaleFace : MaleFace};
}

// Where the character wears nothing, it gets basic clothes and a training sword.
static Outfit OutfitInArmor(Wearer who) {
    Body body = BodyOf(who);
    std::string basic = body.gender ? "femaleBasic" : "maleBasic";
    Thing shirt = ArmorOf(who, Type::SHIRT), boots = ArmorOf(who, Type::SHOES);
    std::string weapon = NameOrDefault(WeaponOf(who), "Training Sword");
    return {.gender = body.gender,
            .weapon = NameOrDefault(CostumeOf(who, Type::WEAPONCOSTUME), weapon),
            .shirt = NameOrDefault(shirt, basic + "Shirt"),
            .shorts = NameOrDefault(ArmorOf(who, Type::PANTS), basic + "Short"),
            .gloves = NameOrDefault(ArmorOf(who, Type::GAUNTLET), basic + "Gloves"),
            .boots = NameOrDefault(boots, basic + "Boots"),
            .hair = body.hair,
            .face = body.face,
            .head = NameOrDefault(CostumeOf(who, Type::HEAD), "EmptyHeadAtlas"),
            .back = NameOrDefault(CostumeOf(who, Type::BACK), "WingCostume_Blink"),
            .shirtEffect = shirt.Name(),
            .bootsEffect = boots.Name()};
}

static void PutCostumeOver(Outfit& look, Wearer who, Type type) {
    Thing costume = CostumeOf(who, type);
    if (costume) WearCostume(look, type, costume.Name(), costume.armorItemData->equipmentId);
}

Outfit WornOutfit(bool ofOtherPlayer) {
    Wearer who = ofOtherPlayer ? OtherPlayer : OwnCharacter;
    Outfit look = OutfitInArmor(who);
    bool isFightingInTower = who == OwnCharacter && GameInformation::SceneName == "BattleTower";
    if (isFightingInTower) return look;  // the tower shows the armour, without costumes over it

    look.aura = CostumeOf(who, Type::AURAEFFECT).Name();
    look.title = CostumeOf(who, Type::TITLECOSTUME).Name();
    PutCostumeOver(look, who, Type::PANTS);
    PutCostumeOver(look, who, Type::SHIRT);
    return look;
}

// --- The own character

// Makes the little companion appear that follows the character through the village, in place of the one before.
static void UpdateFollower() {
    auto hub = LobbyGenerator::instance;
    if (!hub || GameInformation::SceneName != "Lobby" || !Node::FindTagged("Player"))
        return;  // there is no character yet; the follower appears together with it
    Thing follower = CostumeOf(OwnCharacter, Type::FOLLOWER);
    if (auto old = hub->followerEquipped) {
        if (old->Get<Pet_LobbyControlEvent>()->petItemID == follower.Id()) return;
        if (old->Get<NetworkView>())
            RoomClient::Game().Destroy(old);
        else
            old->Destroy();
        hub->followerEquipped = {};
    }
    constexpr float speed = .07f, timescale = 1;
    constexpr int index = 0;
    constexpr bool isFollower = true;
    if (follower) hub->PetSummon(follower.Name(), speed, timescale, follower.Id(), index, isFollower);
}

// Other players see the character's health and defence, so they are told when these change.
static const bool statsListenerRegistered = [] {
    GameStatsInfo::onStatsChanged.push_back([] {
        if (GameInformation::myPhotonView && GameInformation::SceneName != "Mine") GameInfoProperties::SetProperties();
    });
    return true;
}();

void UpdateCharacterLook() {
    using namespace GameInformation;
    constexpr bool ofOtherPlayer = false;
    Outfit look = WornOutfit(ofOtherPlayer);
    ShirtAtlasName = look.shirt;
    ShortAtlasName = look.shorts;
    GlovestAtlasName = look.gloves;
    BootsAtlasName = look.boots;
    HeadAtlasName = look.head;
    BackAtlasName = look.back;
    AuraAtlasName = look.aura;
    TitleCostumeAtlasName = look.title;
    ShirtEffectName = look.shirtEffect;
    BootsEffectName = look.bootsEffect;
    SkinMerge::CostumPart1 = look.upperCostume;
    SkinMerge::CostumPart2 = look.lowerCostume;
    CostumeSwordAtlasName = CostumeOf(OwnCharacter, Type::WEAPONCOSTUME).Name();
    if (SceneName != "Mine")  // there the hand holds a tool
        SetSwordAtlasName(NameOrDefault(WeaponOf(OwnCharacter), "Training Sword"));

    if (myPhotonView)
        if (auto figure = myPhotonView->node->Get<PhotonNetworkMovement>())
            figure->AnnounceEquipment();  // tells the others in the room
    UpdateFollower();                     // the little companion that belongs to the costumes
}
