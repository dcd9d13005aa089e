#include "game/flow/select/CharacterLook.h"

#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/flow/select/CustomizingScreen.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

// Names, clothes, level, hair and face refer to the game's own variables, and change with them.
CharacterLook& CharacterLook::Of(int gender) {
    constexpr int mansCostume = 0, womansCostume = 4;  // indices in SkinMerge::CostumCharacterSelect
    static CharacterLook man{.female = false,
                             .name = MaleName,
                             .shirt = swordsmanMaleShirt,
                             .shirtEffect = swordsmanMaleShirtEffect,
                             .shorts = swordsmanMaleShort,
                             .gloves = swordsmanMaleGloves,
                             .boots = swordsmanMaleBoots,
                             .bootsEffect = swordsmanMaleBootsEffect,
                             .sword = swordsmanMaleSword,
                             .costumeSword = swordsmanMaleCostumeSword,
                             .head = swordsmanMaleHead,
                             .back = swordsmanMaleBack,
                             .level = MalePlayerLevel,
                             .hair = MaleHair,
                             .face = MaleFace,
                             .sex = "male",
                             .atlas = "Male",
                             .bundle = "maleatlasassetbundle",
                             .upperCostume = mansCostume};
    static CharacterLook woman{.female = true,
                               .name = FemaleName,
                               .shirt = swordsmanFemaleShirt,
                               .shirtEffect = swordsmanFemaleShirtEffect,
                               .shorts = swordsmanFemaleShort,
                               .gloves = swordsmanFemaleGloves,
                               .boots = swordsmanFemaleBoots,
                               .bootsEffect = swordsmanFemaleBootsEffect,
                               .sword = swordsmanFemaleSword,
                               .costumeSword = swordsmanFemaleCostumeSword,
                               .head = swordsmanFemaleHead,
                               .back = swordsmanFemaleBack,
                               .level = FemalePlayerLevel,
                               .hair = FemaleHair,
                               .face = FemaleFace,
                               .sex = "female",
                               .atlas = "Female",
                               .bundle = "femaleatlasassetbundle",
                               .upperCostume = womansCostume};
    const bool isMan = gender == 0;
    return isMan ? man : woman;
}

void CharacterLook::Reset() {
    name = costumeSword = shirtEffect = "";
    shirt = "Training Shirt";
    shorts = "Training Trousers";
    gloves = "Training Gloves";
    boots = bootsEffect = "Training Boots";
    sword = "Training Sword";
    head = "EmptyHeadAtlas";
    back = "WingCostume_Blink";
}

Outfit CharacterLook::AsOutfit() const {
    auto costume = [](int index) { return SkinMerge::Of(SkinMerge::CostumCharacterSelect[std::size_t(index)]); };
    return {.gender = female,
            .weapon = costumeSword.empty() ? sword : costumeSword,
            .shirt = shirt,
            .shorts = shorts,
            .gloves = gloves,
            .boots = boots,
            .hair = hair,
            .face = face,
            .upperCostume = costume(upperCostume),
            .lowerCostume = costume(upperCostume + 1),
            .head = head,
            .back = back,
            .shirtEffect = shirtEffect,
            .bootsEffect = bootsEffect};
}
void CharacterLook::ApplyToPlayer() const {
    ShirtAtlasName = shirt;
    ShortAtlasName = shorts;
    GlovestAtlasName = gloves;
    BootsAtlasName = boots;
    SetSwordAtlasName(sword);
    CostumeSwordAtlasName = costumeSword;
    HeadAtlasName = head;
    BackAtlasName = back;
    ShirtEffectName = shirtEffect;
    BootsEffectName = bootsEffect;
    // these are only known once the bags are loaded
    AuraAtlasName.clear();
    TitleCostumeAtlasName.clear();
    SkinMerge::Choose(female);
}

Task CharacterLook::Load(std::function<void(const JSONNode&)> read) {
    // Closed before the request: play opens the connection again, perhaps before the answer has come.
    EventClient::Game().Close();
    FormFields form{{"uuid", userUniqueID}};
    if (devideServer) form.push_back({"serverId", std::to_string(currentServerId)});
    co_await WWWUtility::Post(
        "Login/Characters_InitData/renew_Equipment", std::move(form),
        [read = std::move(read)](const std::string& text) { read(WWWUtility::Open(text, "Equipment")); });
}

static void ReadStyle(const JSONNode& style) {
    CharacterLook& look = CharacterLook::Of(style["PlayerCharacterGender"].AsInt());
    std::string basic = std::string(look.sex) + "Basic";  // worn under the equipment
    look.shirt = basic + "Shirt";
    look.shorts = basic + "Short";
    look.gloves = basic + "Gloves";
    look.boots = basic + "Boots";
    look.bootsEffect = "";
    look.hair = style["Hair_Style"].AsInt();
    look.face = style["Face_Style"].AsInt();
    look.name = style["PlayerCharacterName"].AsText();
    look.level = style["PlayerLevel"].AsInt();
}

void CharacterLook::ReadCharacters(const JSONNode& answer) {
    for (int place : {0, 1}) {
        Of(place).Reset();
        Of(place).hair = Of(place).face = Of(place).level = 0;
    }
    SkinMerge::CostumCharacterSelect.fill("0");
    JSONNode styles = answer["Login_Character_Style"];
    for (int i = 0; i < styles.Count(); i++) ReadStyle(styles[i]);
    ReadClothes(answer);
}

enum { Sword = 1, Shirt, Trousers, Gloves, Boots, Head = 80, Back = 111 };

static void ReadItem(const JSONNode& item) {
    if (item["PlayerCharacterGender"].kind() != JSONNode::Kind::Number) return;
    CharacterLook& look = CharacterLook::Of(item["PlayerCharacterGender"].AsInt());
    std::string name = item["Equipment_Name"].ToString();
    switch (item["Equipment_Type_ID"].AsInt()) {
        case Sword:
            look.sword = name;
            break;
        case Shirt:
            look.shirt = name;
            look.shirtEffect = "";  // empty: the glow of the shirt that is drawn, which may be a costume
            break;
        case Trousers:
            look.shorts = name;
            break;
        case Gloves:
            look.gloves = name;
            break;
        case Boots:
            look.boots = name;
            look.bootsEffect = name;  // the boots glow through a costume, too
            break;
    }
}

// The upper part of such a costume includes gloves, the lower one shoes.
static void WearLikeArmor(CharacterLook& look, int type, const std::string& name) {
    if (type == Shirt) {
        look.shirt = name;
        look.gloves = name + "_Glove";
    } else {
        look.shorts = name;
        look.boots = name + "_Shoes";
    }
}

// Old costumes are skins of the figure, newer ones are drawn like armour.
static void ReadCostume(const JSONNode& item) {
    constexpr int lastSkin = 936, lastForOneSex = 1100;  // ids
    constexpr const char* noSkin = "Armor1";
    CharacterLook& look = CharacterLook::Of(item["PlayerCharacterGender"].AsInt());
    const std::string name = item["Equipment_Name"].ToString();
    const int id = item["Equipment_ID"].AsInt(), type = item["Equipment_Type_ID"].AsInt();
    if (type == Sword) look.costumeSword = name;
    if (type == Head) look.head = name;
    if (type == Back) look.back = name;
    if (type != Shirt && type != Trousers) return;
    const bool isSkin = id <= lastSkin;
    const int skinIndex = type == Shirt ? look.upperCostume : look.upperCostume + 1;
    SkinMerge::CostumCharacterSelect[std::size_t(skinIndex)] = isSkin ? name : noSkin;
    if (isSkin) return;
    const std::string ending = look.female ? "_F" : "_M";
    WearLikeArmor(look, type, id > lastForOneSex ? name : name + ending);
}

void CharacterLook::ReadClothes(const JSONNode& answer) {
    JSONNode items = answer["Login_EquippedItems"], costumes = answer["Login_EquippedCostume"];
    if (items.kind() == JSONNode::Kind::Array)
        for (int i = 0; i < items.Count(); i++) ReadItem(items[i]);
    try {
        for (int i = 0; i < costumes.Count(); i++) ReadCostume(costumes[i]);
    } catch (const Failure& failure) {
        Log(std::string("a costume could not be read: ") + failure.what());
        SkinMerge::CostumCharacterSelect.fill("0");
    }
}
