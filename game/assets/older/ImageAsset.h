// Gives the Image, SkeletonAnimation or AudioSource on the same node its art from a bundle, once, when the object is
// made. For objects built by code; templates name their art themselves.
#pragma once
#include "game/core/Game.h"

namespace engine {
class SkeletonData;
}

class ImageAsset : public Component {
public:
    std::string imageBundle, spriteName;  // `imageBundle` is a short name: "icon" for the bundle "iconbundle"
    Color spriteColor = White;
    std::string skeletonDataAssetBundle, skeletonDataAssetName, animationName, SkinName;
    bool animationLoop = true;
    float animationTimeScale = 1;
    int animationOrderInLayer = 1;
    std::string audioBundle, audioClipName;

    static std::string ImageBundle(std::string_view kind);     // the name of the bundle's file; "" for an unknown kind
    static std::string SkeletonBundle(std::string_view kind);  // the same for bundles with figures
    void OnFirstFrame() override;

protected:
    virtual void SetImageSprite();
    virtual std::string Skin(const engine::SkeletonData&) const { return SkinName; }

private:
    void SetSkeletonData();
};

// Takes one picture out of a numbered sheet.
class ImageAssetArray : public ImageAsset {
public:
    int ArrayNumber = 0;

protected:
    void SetImageSprite() override;
    // Returns the second skin, as the first one is empty.
    std::string Skin(const engine::SkeletonData& data) const override;
};
