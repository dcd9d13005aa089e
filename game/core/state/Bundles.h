// Versions of the bundles that code asks for by name.
#pragma once
#include "game/core/records/BundleVersions.h"

namespace GameInformation {

inline bundle_Information bundleVersion;

inline int StoryBundleVerion(int index) {  // the version of story bundle 1 to 9; 0 for any other index
    return index < 1 || index > 9 ? 0 : bundleVersion["Story" + std::to_string(index) + "Bundle"];
}

struct BundleVersion {  // converts to the bundle's version number
    const char* field;
    operator int() const { return bundleVersion[field]; }
};
inline constexpr BundleVersion textBundleVersion{"Textbundle"},
    forestSkeletonDataAssetBundleVersion{"forestskeletondataassetbundle"},
    animationPrefabBundleVersion{"Animationprefabbundle"}, iconBundleVersion{"Iconbundle"},
    materialBundleVersion{"Materialbundle"}, FriendBundleVersion{"FriendBundle"},
    ChaosGateBundleVersion{"ChaosGateBundle"}, arenaBundleVersion{"Arenabundle"},
    backgroundBundleVersion{"Backgroundbundle"}, barBundleVersion{"Barbundle"},
    blacksmithBundleVersion{"Blacksmithbundle"}, buttonBundleVersion{"Buttonbundle"},
    collectionBundleVersion{"Collectionbundle"}, companiondimBundleVersion{"Companiondimbundle"},
    currencyBundleVersion{"Currencybundle"}, extrasBundleVersion{"Extrasbundle"},
    femaleArmorItemBundleVersion{"Femalearmoritembundle"}, forestBundleVersion{"Forestbundle"},
    headerBundleVersion{"Headerbundle"}, innerBackgroundBundleVersion{"Innerbackgroundbundle"},
    inventoryBundleVersion{"Inventorybundle"}, itemItemBundleVersion{"Itemitembundle"},
    itemMallBundleVersion{"Itemmallbundle"}, loadingBundleVersion{"Loadingbundle"}, lobbyBundleVersion{"Lobbybundle"},
    malearmoritemBundleVersion{"Malearmoritembundle"}, petIconBundleVersion{"Peticonbundle"},
    petSkill1BundleVersion{"Petskill1bundle"}, pvpBundleVersion{"Pvpbundle"}, skillsBundleVersion{"Skillsbundle"},
    tutorialBundleVersion{"Tutorialbundle"}, uiPrefabBundleVersion{"Uiprefabbundle"},
    weaponBundleVersion{"Weaponbundle"}, worldmapBundleVersion{"Worldmapbundle"}, mineBundleVersion{"Mine"},
    uiPrefabBundleVersion2{"Uiprefabbundle2"}, jsonBundleVersion{"Jsonassetbundle"},
    IAPAssetBundleVersion{"IAPassetBundle"}, charSelSkeletonDataAssetBundleVersion{"Charselskeletondataassetbundle"},
    lobbySkeletonDataAssetBundleVersion{"Lobbyskeletondataassetbundle"},
    companion1SkeletonDataAssetBundleVersion{"Companion1skeletondataassetbundle"},
    monster1SkeletonDataAssetBundleVersion{"Monster1skeletondataassetbundle"},
    monster2SkeletonDataAssetBundleVersion{"Monster2skeletondataassetbundle"},
    monster3SkeletonDataAssetBundleVersion{"Monster3skeletondataassetbundle"},
    monster4SkeletonDataAssetBundleVersion{"Monster4skeletondataassetbundle"},
    monster5SkeletonDataAssetBundleVersion{"Monster5skeletondataassetbundle"},
    monster6SkeletonDataAssetBundleVersion{"Monster6skeletondataassetbundle"},
    monster7SkeletonDataAssetBundleVersion{"Monster7skeletondataassetbundle"},
    monster8SkeletonDataAssetBundleVersion{"Monster8skeletondataassetbundle"},
    monster9SkeletonDataAssetBundleVersion{"Monster9skeletondataassetbundle"},
    monsterBossSkeletonDataAssetBundleVersion{"Monsterbossskeletondataassetbundle"},
    bullet1SkeletonDataAssetnBundleVersion{"Bullet1skeletondataassetbundle"},
    extrasSkeletonDataAssetBundleVersion{"Extrasskeletondataassetbundle"},
    companionHitEffect1SkeletonDataAssetBundleVersion{"Companionhiteffect1skeletondataassetbundle"},
    companionCutScene1SkeletonDataAssetBundleVersion{"Companioncutscene1skeletondataassetbundle"},
    mapAnimation1To8SkeletonDataAssetBundleVersion{"Mapanimation1to8skeletondataassetbundle"},
    uiAtlasMaterialBundleVersion{"Uiatlasmaterialbundle"}, audioBGMBundleVersion{"Audiobgmbundle"},
    audioSFXBundleVersion{"Audiosfxbundle"}, femaleAtlasAssetBundleVersion{"Femaleatlasassetbundle"},
    maleAtlasAssetBundleVersion{"Maleatlasassetbundle"}, swordAtlasAssetBundleVersion{"Swordatlasassetbundle"},
    eventImageBundleVersion{"Eventbundle"}, mapBossImageBundleVersion{"Mapbossbundle"},
    characterBundleVersion{"Characterskeletonbundle"}, bossBundleVersion{"Bossraide"},
    GuildWarBundleVersion{"GuildWars"}, SpriteSheetBundleVersion{"Spritesheet"},
    SpriteSheetPrefabBundleVersion{"SpriteSheetPrefab"}, StageBossBundleVersion{"StageBossBundle"},
    StageMapBundleVersion{"StageMapBundle"}, StageMonsterBundleVersion{"StageMonsterBundle"},
    ComicBundleVersion{"ComicBundle"}, RenewPartyBundleVersion{"renewPartybundle"},
    RenewUIResourceVersion{"renewUIResourcebundle"};

}  // namespace GameInformation
