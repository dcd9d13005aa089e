#include "game/assets/older/AssetNodeManager.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Graphics.h"
#include "game/assets/AssetBundleLoader.h"

FIELDS(AssetNodeManager, SingletonParent, m_eAssetKinds, m_eBundleKinds, m_eSoundType, m_strName)
FIELDS(FontAsset, Component, TextFontName)

static const char* BundleOf(AssetNodeManager::EBundleKinds kind) {
    using enum AssetNodeManager::EBundleKinds;
    return kind == CHAOSGATE ? "chaosgatebundle" : kind == FRIEND ? "friendbundle" : "";
}

engine::Sprite AssetNodeManager::GetSprite(EBundleKinds kind, const std::string& name) {
    return kind == EBundleKinds::BUTTON ? AssetBundleLoader::Sprite("buttonbundle", name) : engine::Sprite();
}

void AssetNodeManager::OnCreated() {
    switch (m_eAssetKinds) {
        case EAssetKinds::IMAGE: {
            auto sprite = AssetBundleLoader::Sprite(BundleOf(m_eBundleKinds), m_strName);
            if (auto image = node->Get<Image>()) {
                image->sprite = sprite;
                image->color = White;
            } else if (auto renderer = node->Get<SpriteRenderer>()) {
                renderer->sprite = sprite;
                renderer->color = White;
            }
            return;
        }
        case EAssetKinds::SKELETON:
            return SetSkeletonData();
        case EAssetKinds::SOUND:
            if (auto source = node->Get<AudioSource>(); source && m_eSoundType != ESoundType::END)
                source->clip = Sounds::Find(m_strName);
            return;
        default:
            Log("m_eAssetKinds is Fail!");
    }
}

void AssetNodeManager::SetSkeletonData() {
    auto figure = node->Get<SkeletonAnimation>();
    auto data = Skeletons::Find(m_strName);
    if (!figure || !data) return;
    figure->order = 1;
    figure->loop = true;
    figure->timeScale = 1;
    if (data->skins.size() > 1) figure->skin = data->skins[1].name;
    figure->SetData(data);
    figure->Initialize();
}

void FontAsset::OnFirstFrame() {
    if (auto text = node->Get<Text>()) text->font = TextFontName;
}
