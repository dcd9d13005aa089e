// Versions of the bundles that code asks for by name.
#pragma once
#include "game/core/records/BundleVersions.h"

namespace GameInformation {

inline bundle_Information bundleVersion;

inline int StoryBundleVerion(int index) {  // of one of the nine bundles of stories, 0 for any other
    return index < 1 || index > 9 ? 0 : bundleVersion["Story" + std::to_string(index) + "Bundle"];
}
inline int textBundleVersion() { return bundleVersion["Textbundle"]; }
inline int forestSkeletonDataAssetBundleVersion() { return bundleVersion["forestskeletondataassetbundle"]; }
inline int animationPrefabBundleVersion() { return bundleVersion["Animationprefabbundle"]; }
inline int iconBundleVersion() { return bundleVersion["Iconbundle"]; }
inline int materialBundleVersion() { return bundleVersion["Materialbundle"]; }
inline int FriendBundleVersion() { return bundleVersion["FriendBundle"]; }
inline int ChaosGateBundleVersion() { return bundleVersion["ChaosGateBundle"]; }
inline int arenaBundleVersion() { return bundleVersion["Arenabundle"]; }
inline int backgroundBundleVersion() { return bundleVersion["Backgroundbundle"]; }
inline int barBundleVersion() { return bundleVersion["Barbundle"]; }
inline int blacksmithBundleVersion() { return bundleVersion["Blacksmithbundle"]; }
inline int buttonBundleVersion() { return bundleVersion["Buttonbundle"]; }
inline int collectionBundleVersion() { return bundleVersion["Collectionbundle"]; }
inline int companiondimBundleVersion() { return bundleVersion["Companiondimbundle"]; }
inline int currencyBundleVersion() { return bundleVersion["Currencybundle"]; }
inline int extrasBundleVersion() { return bundleVersion["Extrasbundle"]; }
inline int femaleArmorItemBundleVersion() { return bundleVersion["Femalearmoritembundle"]; }
inline int forestBundleVersion() { return bundleVersion["Forestbundle"]; }
inline int headerBundleVersion() { return bundleVersion["Headerbundle"]; }
inline int innerBackgroundBundleVersion() { return bundleVersion["Innerbackgroundbundle"]; }
inline int inventoryBundleVersion() { return bundleVersion["Inventorybundle"]; }
inline int itemItemBundleVersion() { return bundleVersion["Itemitembundle"]; }
inline int itemMallBundleVersion() { return bundleVersion["Itemmallbundle"]; }
inline int loadingBundleVersion() { return bundleVersion["Loadingbundle"]; }
inline int lobbyBundleVersion() { return bundleVersion["Lobbybundle"]; }
inline int malearmoritemBundleVersion() { return bundleVersion["Malearmoritembundle"]; }
inline int petIconBundleVersion() { return bundleVersion["Peticonbundle"]; }
inline int petSkill1BundleVersion() { return bundleVersion["Petskill1bundle"]; }
inline int pvpBundleVersion() { return bundleVersion["Pvpbundle"]; }
inline int skillsBundleVersion() { return bundleVersion["Skillsbundle"]; }
inline int tutorialBundleVersion() { return bundleVersion["Tutorialbundle"]; }
inline int uiPrefabBundleVersion() { return bundleVersion["Uiprefabbundle"]; }
inline int weaponBundleVersion() { return bundleVersion["Weaponbundle"]; }
inline int worldmapBundleVersion() { return bundleVersion["Worldmapbundle"]; }
inline int mineBundleVersion() { return bundleVersion["Mine"]; }
inline int uiPrefabBundleVersion2() { return bundleVersion["Uiprefabbundle2"]; }
inline int jsonBundleVersion() { return bundleVersion["Jsonassetbundle"]; }
inline int IAPAssetBundleVersion() { return bundleVersion["IAPassetBundle"]; }
inline int charSelSkeletonDataAssetBundleVersion() { return bundleVersion["Charselskeletondataassetbundle"]; }
inline int lobbySkeletonDataAssetBundleVersion() { return bundleVersion["Lobbyskeletondataassetbundle"]; }
inline int companion1SkeletonDataAssetBundleVersion() { return bundleVersion["Companion1skeletondataassetbundle"]; }
inline int monster1SkeletonDataAssetBundleVersion() { return bundleVersion["Monster1skeletondataassetbundle"]; }
inline int monster2SkeletonDataAssetBundleVersion() { return bundleVersion["Monster2skeletondataassetbundle"]; }
inline int monster3SkeletonDataAssetBundleVersion() { return bundleVersion["Monster3skeletondataassetbundle"]; }
inline int monster4SkeletonDataAssetBundleVersion() { return bundleVersion["Monster4skeletondataassetbundle"]; }
inline int monster5SkeletonDataAssetBundleVersion() { return bundleVersion["Monster5skeletondataassetbundle"]; }
inline int monster6SkeletonDataAssetBundleVersion() { return bundleVersion["Monster6skeletondataassetbundle"]; }
inline int monster7SkeletonDataAssetBundleVersion() { return bundleVersion["Monster7skeletondataassetbundle"]; }
inline int monster8SkeletonDataAssetBundleVersion() { return bundleVersion["Monster8skeletondataassetbundle"]; }
inline int monster9SkeletonDataAssetBundleVersion() { return bundleVersion["Monster9skeletondataassetbundle"]; }
inline int monsterBossSkeletonDataAssetBundleVersion() { return bundleVersion["Monsterbossskeletondataassetbundle"]; }
inline int bullet1SkeletonDataAssetnBundleVersion() { return bundleVersion["Bullet1skeletondataassetbundle"]; }
inline int extrasSkeletonDataAssetBundleVersion() { return bundleVersion["Extrasskeletondataassetbundle"]; }
inline int companionHitEffect1SkeletonDataAssetBundleVersion() {
    return bundleVersion["Companionhiteffect1skeletondataassetbundle"];
}
inline int companionCutScene1SkeletonDataAssetBundleVersion() {
    return bundleVersion["Companioncutscene1skeletondataassetbundle"];
}
inline int mapAnimation1To8SkeletonDataAssetBundleVersion() {
    return bundleVersion["Mapanimation1to8skeletondataassetbundle"];
}
inline int uiAtlasMaterialBundleVersion() { return bundleVersion["Uiatlasmaterialbundle"]; }
inline int audioBGMBundleVersion() { return bundleVersion["Audiobgmbundle"]; }
inline int audioSFXBundleVersion() { return bundleVersion["Audiosfxbundle"]; }
inline int femaleAtlasAssetBundleVersion() { return bundleVersion["Femaleatlasassetbundle"]; }
inline int maleAtlasAssetBundleVersion() { return bundleVersion["Maleatlasassetbundle"]; }
inline int swordAtlasAssetBundleVersion() { return bundleVersion["Swordatlasassetbundle"]; }
inline int eventImageBundleVersion() { return bundleVersion["Eventbundle"]; }
inline int mapBossImageBundleVersion() { return bundleVersion["Mapbossbundle"]; }
inline int characterBundleVersion() { return bundleVersion["Characterskeletonbundle"]; }
inline int bossBundleVersion() { return bundleVersion["Bossraide"]; }
inline int GuildWarBundleVersion() { return bundleVersion["GuildWars"]; }
inline int SpriteSheetBundleVersion() { return bundleVersion["Spritesheet"]; }
inline int SpriteSheetPrefabBundleVersion() { return bundleVersion["SpriteSheetPrefab"]; }
inline int StageBossBundleVersion() { return bundleVersion["StageBossBundle"]; }
inline int StageMapBundleVersion() { return bundleVersion["StageMapBundle"]; }
inline int StageMonsterBundleVersion() { return bundleVersion["StageMonsterBundle"]; }
inline int ComicBundleVersion() { return bundleVersion["ComicBundle"]; }
inline int RenewPartyBundleVersion() { return bundleVersion["renewPartybundle"]; }
inline int RenewUIResourceVersion() { return bundleVersion["renewUIResourcebundle"]; }

}  // namespace GameInformation
