// Effects that screens show over and over: made once, kept from scene to scene.
#pragma once
#include "game/core/runtime/Singleton.h"

class AssetLoad : public SingletonParent {
public:
    List<std::string> m_animObj;  // names of templates; the children of each template are figures
    List<Ref<Node>> AnimObj;      // a copy of each template

    static Ref<AssetLoad> Get() { return instance; }
    void OnCreated() override;

    Task LoadAll();  // switches all effects on, so that their art is loaded before it is needed
    Task LoadAnim(int index, bool CameraOn);
    Task OutAnim(int index);
    Task OutAllAnim();
    Task DoubleAnim();  // plays the success effect twice
    void DoybleAnimStop();

private:
    Task CreateEffects();
    static inline Ref<AssetLoad> instance;
    List<Ref<Node>> m_anims;
};
