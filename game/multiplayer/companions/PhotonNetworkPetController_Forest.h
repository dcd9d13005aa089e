// Shares a companion in battle with all games in the room. It is on the companion's root node, like the NetworkView.
// The owner's game controls the companion. The copies in the other games follow the state that it sends, and its calls
// tell them what to show.
#pragma once
#include "game/battle/rules/Exchange.h"

class Pet_ControlEvent;

class PhotonNetworkPetController_Forest : public Component, public Told {
public:
    std::string OwnerName;
    int MapID = 1;                               // the area of the map that the companion is in
    Ref<SkeletonAnimation> m_CompanionDivision;  // the ring under its feet: its colour tells whose it is

    void State(Exchange& sync) override;

    // --- Calls from its owner's game
    void ShowType(std::string petItemType, int Id);
    virtual void PetAnim(bool loop, std::string anim, int Id);
    void PetStun(bool isStun, int Id);
    void InstantiateBullet(std::string attackAnim, int destinationId, int counter, bool isParent, float baseOnDistance,
                           int Id);
    virtual void ChangeForegroundHp(float fillAmount, bool active, int Id);
    void HitEffectsDelay(int randHitEffect, int Id);
    void InstantiateFreeze(int Id);
    void InstantiateDamageText(double totalEnemyDamage, int Id);
    virtual void PetPlaySFX(std::string audioName);
    void DisablePet(int id);
    void InstantiatePetData(float distance, float returnOffset, float movementDistance, float minusMovementDistance,
                            float attack1Distance, float attack2Distance, float skillDistance, float absorbSeconds,
                            int Id);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

protected:
    virtual void SetUpRemoteCopy();
    Task SummonLiveTime(float summonTime);

    Ref<Pet_ControlEvent> m_Pet_ControlEvent;
    Way way;
    std::string tempLayerName;  // name of the tile to which `way` is relative

private:
    void SyncHealth(Exchange& sync);
    void ShowMotion(const std::string& motion, float speed, bool loop);
    void ShowIceIfFrozen();
    void UpdateOwnerRing();
    std::string currentTile;  // name of the tile on which the copy stands
    // The motion that was received last. If it has ended here and is received again, it is not started again.
    std::string lastReceivedMotion;
    bool isSetUp = false;
};
