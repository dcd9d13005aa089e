#include "game/assets/older/ImageAsset.h"

#include <map>

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Graphics.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/core/reports/PlayerLocation.h"

FIELDS(ImageAsset, Component, imageBundle, spriteName, spriteColor, skeletonDataAssetBundle, skeletonDataAssetName,
       animationName, SkinName, animationLoop, animationTimeScale, animationOrderInLayer, audioBundle, audioClipName)
FIELDS(ImageAssetArray, ImageAsset, ArrayNumber)

using Names = std::map<std::string, std::string, std::less<>>;

std::string ImageAsset::ImageBundle(std::string_view kind) {
    static const Names others{{"petskill1", ""},
                              {"petskill2", ""},
                              {"petskill4", ""},
                              {"petskill3", "petskill1bundle"},
                              {"event1", "event"},
                              {"mine", "mine"},
                              {"Bossmap", "mapbossbundle"},
                              {"IAP", "iapassetbundle"},
                              {"StageBoss", "stagebossbundle"},
                              {"Intro", ""},
                              {"MineJungle", ""},
                              {"BlacksmithSub", "blacksmithsubbundle"},
                              {"RenewParty", "renewpartybundle"},
                              {"RenewUIResource", "renewuiresource"},
                              {"DiaChargeBenefit", "diachargebenefitbundle"},
                              {"GuildEmblem", "guildemblembundle"},
                              {"worldmap5to9", ""},
                              {"BossRaid", "bossraid"},
                              {"CooperativeDungeonMap", "cooperativedungeonmapbundle"}};
    if (auto other = others.find(kind); other != others.end()) return other->second;
    if (kind.size() == 4 && kind.starts_with("map")) return kind[3] <= '4' ? "worldmapbundle" : "worldmap5to9bundle";
    return kind.empty() ? "" : std::string(kind) + "bundle";
}

std::string ImageAsset::SkeletonBundle(std::string_view kind) {
    static const Names others{{"Guild", "guildwarsbundle"},
                              {"character", "characterskeleton"},
                              {"ChaosGate", "chaosgatebundle"},
                              {"StageBoss", "stagebossbundle"},
                              {"IntroScene", ""},
                              {"StageMonster", "stagemonsterbundle"},
                              {"MineJungle", ""},
                              {"UIEffects", "uieffectsskeletonbundle"},
                              {"BossRaid", "bossraid"},
                              {"BossRaidSkeletonURL", "bossraidskeleton"},
                              {"CostumeEffect", "costumeeffectbundle"},
                              {"CooperativeDungeon1", "cooperativedungeon1bundle"},
                              {"Follower", "followerskelebundle"},
                              {"EquipmentDungeon", "equipmentdungeonmapbundle"},
                              {"DespairTower", "despairtowerbundle"},
                              {"Occupation", "occupationbundle"},
                              {"PetSkele", "petskelebundle"}};
    if (auto other = others.find(kind); other != others.end()) return other->second;
    auto number = [&](std::string_view word) {  // returns the number behind `word`, or 0
        return kind.starts_with(word) ? std::atoi(std::string(kind.substr(word.size())).c_str()) : 0;
    };
    if (int n = number("PetSkele")) return "petskelebundle" + std::to_string(n);
    if (int n = number("StageBoss")) return "stageboss" + std::to_string(n) + "bundle";
    if (int n = number("Monster"); n >= 10) return "stage" + std::to_string(n) + "monsterskeletonbundle";
    std::string file(kind);
    for (char& c : file) c = char(std::tolower(static_cast<unsigned char>(c)));
    return file.empty() ? "" : file + "skeletondataassetbundle";
}

void ImageAsset::OnFirstFrame() {
    if (!spriteName.empty()) return SetImageSprite();
    if (!skeletonDataAssetName.empty()) return SetSkeletonData();
    if (auto source = node->Get<AudioSource>(); source && !audioClipName.empty())
        source->clip = Sounds::Find(audioClipName);
}

static void Show(Node& node, Sprite sprite, Color color) {
    if (auto image = node.Get<Image>()) {
        image->sprite = sprite;
        image->color = color;
    } else if (auto renderer = node.Get<SpriteRenderer>()) {
        renderer->sprite = sprite;
        renderer->color = color;
    }
}
// Returns the name of the picture for the place where the player works: mine and jungle each have their own.
static std::string MineSpriteName(const std::string& name) {
    return (PlayerLocation::isInJungle && PlayerLocation::isInJungle() ? "Jungle " : "Mine ") + name;
}

void ImageAsset::SetImageSprite() {
    if (imageBundle == "mine" && spriteName != "character_MP") spriteName = MineSpriteName(spriteName);
    Show(*node, AssetBundleLoader::Sprite(ImageBundle(imageBundle), spriteName), spriteColor);
}
void ImageAssetArray::SetImageSprite() {
    if (imageBundle == "mine") spriteName = MineSpriteName(spriteName);
    auto sheet = Sprites::Sheet(ImageBundle(imageBundle), spriteName);
    if (ArrayNumber >= 0 && ArrayNumber < int(sheet.size())) Show(*node, sheet[ArrayNumber], White);
}

void ImageAsset::SetSkeletonData() {
    auto figure = node->Get<SkeletonAnimation>();
    if (!figure) return;
    for (const char* idle : {"[Battle] Idle", "[Character Select] Idle", "[Normal] Idle"})
        if (animationName == idle) animationName += "1";
    for (const char* sex : {"Male", "Female"})  // all battle figures of one sex use the same skeleton
        if (skeletonDataAssetName.find(std::string(sex) + "BattleSkeleton") != std::string::npos)
            skeletonDataAssetName = std::string("PVP_") + sex;
    if (skeletonDataAssetName == "GachaSummoningCards") skeletonDataAssetName = "SummoningCards";
    auto data = Skeletons::Find(skeletonDataAssetName);
    if (!data) return;
    figure->SetData(data);
    figure->timeScale = animationTimeScale;
    figure->loop = animationLoop;
    figure->order = animationOrderInLayer;
    figure->startAnimation = animationName;
    figure->skin = Skin(*data);
    figure->Initialize();
}
std::string ImageAssetArray::Skin(const SkeletonData& data) const {
    return data.skins.size() > 1 ? data.skins[1].name : "";
}
