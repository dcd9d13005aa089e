#include "game/core/figure/Outfit.h"

#include "engine/data/Format.h"
#include "engine/draw/ArtRules.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Lights.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;

FIELDS(OwnPortrait, Component)

Outfit Outfit::Own() {
    const bool isMan = CharacterPlayer == 0;
    return {.gender = CharacterPlayer,
            .weapon = SceneName == "Mine" ? SwordAtlasNameNoCostume() : SwordAtlasName(),
            .shirt = ShirtAtlasName,
            .shorts = ShortAtlasName,
            .gloves = GlovestAtlasName,
            .boots = BootsAtlasName,
            .hair = isMan ? MaleHair : FemaleHair,
            .face = isMan ? MaleFace : FemaleFace,
            .upperCostume = SkinMerge::CostumPart1,
            .lowerCostume = SkinMerge::CostumPart2,
            .head = HeadAtlasName,
            .back = BackAtlasName,
            .aura = AuraAtlasName,
            .title = TitleCostumeAtlasName,
            .shirtEffect = ShirtEffectName,
            .bootsEffect = BootsEffectName};
}
Outfit Outfit::Basic(int gender) {
    std::string basic = gender ? "femaleBasic" : "maleBasic";
    return {.gender = gender,
            .weapon = "Training Sword",
            .shirt = basic + "Shirt",
            .shorts = basic + "Short",
            .gloves = basic + "Gloves",
            .boots = basic + "Boots"};
}

static std::map<std::string, Outfit> metPlayers;
void Outfit::Remember(const std::string& playerName, const Outfit& worn) { metPlayers[playerName] = worn; }
std::optional<Outfit> Outfit::Of(const std::string& playerName) {
    if (playerName == FinalUsername) return Own();
    auto met = metPlayers.find(playerName);
    return met == metPlayers.end() ? std::nullopt : std::optional(met->second);
}
Outfit Outfit::OfOpponent(const std::string& name, int gender) { return Of(name).value_or(Basic(gender)); }

std::string Outfit::Text() const {
    std::string text = std::to_string(viewID) + "," + std::to_string(gender);
    for (const std::string& part : {weapon, shirt, shorts, gloves, boots, std::to_string(hair), std::to_string(face),
                                    upperCostume, lowerCostume, head, back, aura, title, shirtEffect, bootsEffect})
        text += "," + part;
    return text;
}

Outfit Outfit::Parse(const std::string& text) {
    auto part = Split(text, ',');
    return {ParseInt(part[0]), ParseInt(part[1]), part[2],           part[3],  part[4],  part[5],
            part[6],           ParseInt(part[7]), ParseInt(part[8]), part[9],  part[10], part[11],
            part[12],          part[13],          part[14],          part[15], part[16]};
}

static std::string StyleAtlasName(int gender, const char* part, int number) {
    return Format("{0}Normal{1} {2}", gender == 0 ? "Male" : "Female", part, number);
}
std::string Outfit::Hair() const { return StyleAtlasName(gender, "Hair", hair); }
std::string Outfit::Face() const { return StyleAtlasName(gender, "Face", face); }

Sprite Outfit::Portrait() const {
    constexpr const char* bundle = "extrasbundle";
    std::string plain = std::to_string(gender);
    return Sprites::Find(bundle, ArtRules::HasBundledSprite(bundle, plain) ? plain : Hair() + "," + Face());
}
Sprite Outfit::PortraitOf(const std::string& playerName, int gender) {
    return playerName == GameInformation::FinalUsername ? Own().Portrait()
                                                        : Sprites::Find("extrasbundle", gender ? "1" : "0");
}
void OwnPortrait::OnEnabled() { node->Get<Image>()->sprite = Outfit::Own().Portrait(); }

void Outfit::Wear(Ref<SkeletonAnimation> skeleton) const {
    std::string hairName = Hair(), faceName = Face();
    const std::pair<OutfitPart, const std::string&> worn[] = {
        {OutfitPart::Shirt, shirt},   {OutfitPart::Short, shorts},  {OutfitPart::Gloves, gloves},
        {OutfitPart::Boots, boots},   {OutfitPart::Sword, weapon},  {OutfitPart::Hair, hairName},
        {OutfitPart::Face, faceName}, {OutfitPart::HeadGear, head}, {OutfitPart::Back, back}};
    for (auto& [kind, atlas] : worn) MeshPartsChanger::ChangeEquipment(skeleton, kind, atlas);
    SkinMerge::SetSkin(skeleton, upperCostume,
                       SkinMerge::CoversWholeBody(upperCostume, gender) ? upperCostume : lowerCostume);
    Glow::Wear(skeleton, Glow::Weapon, weapon);
    std::string shirtGlow = shirtEffect.empty() ? shirt : shirtEffect;
    if (SkinMerge::IsCostume(upperCostume)) shirtGlow.clear();  // the costume hides the shirt
    Glow::Wear(skeleton, Glow::Shirt, shirtGlow);
    Glow::Wear(skeleton, Glow::Boots, bootsEffect.empty() ? boots : bootsEffect);
    FigureLight::Wear(skeleton, FigureLight::Aura, aura);
    FigureLight::Wear(skeleton, FigureLight::Title, title);
}
