// Gives the Image, SkeletonAnimation or AudioSource on the same node its art, from the bundle of the chaos gate or of
// the friends. Templates set the fields.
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
    ESoundType m_eSoundType = ESoundType::END;  // with `END`, an AudioSource gets no sound
    std::string m_strName;

    // Finds pictures for the kind `BUTTON` only; returns an empty sprite for the others.
    static engine::Sprite GetSprite(EBundleKinds kind, const std::string& name);
    void OnCreated() override;

private:
    void SetSkeletonData();
};

class FontAsset : public Component {
public:
    std::string TextFontName = "NotoSansCJKkr-Black";
    void OnFirstFrame() override;
};
