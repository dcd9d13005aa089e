// Effects that screens show over and over: made once, kept from scene to scene.
#pragma once
#include "game/core/runtime/Singleton.h"

class AssetLoad : public SingletonParent {
public:
    List<std::string> m_animObj;  // templates; the children of each are figures
    List<Ref<Node>> AnimObj;      // a copy of each

    static Ref<AssetLoad> Get() { return instance; }
    void OnCreated() override;

    Task LoadAll();  // switches all on once, so that nothing waits for its art later
    Task LoadAnim(int index, bool CameraOn);
    Task OutAnim(int index);
    Task OutAllAnim();
    Task DoubleAnim();  // the success effect, twice
    void DoybleAnimStop();

private:
    Task CreateEffects();
    static inline Ref<AssetLoad> instance;
    List<Ref<Node>> m_anims;
};
