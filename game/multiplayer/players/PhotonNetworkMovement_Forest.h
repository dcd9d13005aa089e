// A player's character in battle as all games in the room know it, on its root beside the view. Its owner's game moves
// it; the copies go where its state says. The room's master also tells here how far the stage is, the party's leader
// how fast it runs.
#pragma once
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Exchange.h"

class PlayerControlEvent;
class PlayerController;
enum class PartyState;

class PhotonNetworkMovement_Forest : public Component, public Told {
public:
    std::string playerName;
    Ref<SkeletonAnimation> character;
    Ref<PlayerControlEvent> m_PlayerControlEvent;
    Ref<PlayerController> m_PlayerController;
    int MapID = 1;  // the area of the map it is in

    // The party's panel shows a member's health and mana.
    static inline std::function<void(int playerId, double hp, float mp)> onMemberStatus;

    void State(Exchange& with) override;

    // --- From its owner
    virtual void PlayerSetEquipment(std::string Params, int gender, int Id);
    void PlayerResetPosition(Vec3 position, int Id);
    void PlayerInstantiateFreeze(int Id);
    virtual void PlayerLocalScale(Vec3 localScale, int Id);
    void IsJumping(bool isPressJump, int totalJump, bool isJump, int characterType, int Id);
    void PlayerRevive(std::string reviveName, int Id);
    void PlayerInstantiateSkillEffect(std::string skillName, bool isgrounded, int Id);
    void PlayerInstantiateHitEffect(std::string skillName, int Id);
    void PlayerInstantiateDamageText(int Id, std::string DamageTypeName, double takeDamage);
    void PlayerDyingAnimation(bool isGrounded, int Id);
    void PlayerAnim(bool loop, std::string anim, float timeScale, std::string skeletonDataAssetName, int character,
                    int Id);
    void FindAllEnemySeenInCameraWhenAttack();
    void PlayerPlaySFX(std::string audioName);
    void SetStun(float duration, int id);
    void PartyCountDownTextRPC(int nCount);

    // --- From its owner while that is the room's master
    void UpdatewavePositionCount();
    void PartyStageClear(int stageAvailable, int clearTime);
    void PartyStageClearCheck(int needMonsterKill);
    void TempleWallActive(int index, bool active);

    void OnCreated() override;
    void OnInstantiated(NetworkView& view) override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

protected:
    virtual void Announce(const std::string& dress);
    void Move(Exchange& with);
    void Sign(Exchange& with);       // of life, and whose
    virtual void Health(double hp);  // as it was told

    Way way;

private:
    std::string Dress() const;  // what it wears
    void ExchangePartyStatus(Exchange& with, PartyState party);
    void Progress(Exchange& with);  // of the stage
    void MarkFallenMonsters(const List<int>& monsterViewIds);
    void AttachToTile();
    void CheckOwnerConnection();
    bool IsCallFromMaster() const;
    bool BelongsToLeader() const;  // of the party

    std::string tempLayerName;                               // the tile that its way is on
    float tempConnectionTimer = 0;                           // the owner's: moves on as long as its game does
    float connectionCounter = 0, tempConnectionCounter = 0;  // as the copy has heard it, and at its last look
    float secondsUntilConnectionCheck = 0;
    int LookAt = 1;
    bool isSetUp = false, hasReceivedHealth = false;
};
