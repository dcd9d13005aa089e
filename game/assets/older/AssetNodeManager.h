// Gives the Image, SkeletonAnimation or AudioSource on the same node its art, from the bundle of the chaos gate or of
// the friends. For objects of templates.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/runtime/Singleton.h"

class AssetNodeManager : public Singleton<AssetNodeManager> {
public:
    enum class EAssetKinds { IMAGE, SKELETON, SOUND, END };
    enum class EBundleKinds { CHAOSGATE, FRIEND, BUTTON, END };
    enum class ESoundType { BGM, SFX, END };
    EAssetKinds m_eAssetKinds = EAssetKinds::END;
    EBundleKinds m_eBundleKinds = EBundleKinds::END;
    ESoundType m_eSoundType = ESoundType::END;  // a sound is filled only if it says which it is
    std::string m_strName;

    static engine::Sprite GetSprite(EBundleKinds kind, const std::string& name);  // for the kind BUTTON only
    void OnCreated() override;

private:
    void SetSkeletonData();
};

class FontAsset : public Component {
public:
    std::string TextFontName = "NotoSansCJKkr-Black";
    void OnFirstFrame() override;
};
