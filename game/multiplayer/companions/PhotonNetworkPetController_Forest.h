// A companion in battle as all games in the room know it, on its root beside the view. Its owner's game thinks for it;
// the copies go where its state says, and show what its calls tell.
#pragma once
#include "game/battle/rules/Exchange.h"

class Pet_ControlEvent;

class PhotonNetworkPetController_Forest : public Component, public Told {
public:
    std::string OwnerName;
    int MapID = 1;                               // the area of the map it is in
    Ref<SkeletonAnimation> m_CompanionDivision;  // the ring under its feet: its colour tells whose it is

    void State(Exchange& with) override;

    // --- From its owner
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
    std::string tempLayerName;  // the tile that its way is on

private:
    void UpdateOwnerRing();
    std::string currentTile;  // the tile where it is
    std::string told;         // its motion: one that has ended here is not begun again
    bool isSetUp = false;
};
