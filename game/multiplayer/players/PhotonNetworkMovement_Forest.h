// Shares a player's character in battle with all games in the room. It is on the character's root node, like the
// NetworkView. The owner's game moves the character, and the copies follow the state that it sends. With this state the
// room's master also sends the stage's progress, and the party's leader the game's speed.
#pragma once
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Exchange.h"
#include "game/core/figure/Outfit.h"

class PlayerControlEvent;
class PlayerController;
enum class PartyState;

class PhotonNetworkMovement_Forest : public Component, public Told {
public:
    std::string playerName;
    Outfit outfit;  // as its owner's game has told it
    Ref<SkeletonAnimation> character;
    Ref<PlayerControlEvent> m_PlayerControlEvent;
    Ref<PlayerController> m_PlayerController;
    int MapID = 1;  // the area of the map that the character is in

    // Called with a member's health and mana, which the party's panel shows.
    static inline std::function<void(int playerId, double hp, float mp)> onMemberStatusReceived;

    void State(Exchange& sync) override;
    static bool AreOthersPlaced();  // see `ForestGenerator::areOthersPlaced`
    bool IsOwnerConnected() const { return Mine() || !view->IsSilent(); }
    // How many seconds the owner's game had run when it sent the newest state that has come.
    float OwnerClock() const { return ownerClock; }

    // --- Calls from its owner's game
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

    // --- Calls from its owner's game while he is the room's master
    void UpdatewavePositionCount();
    void PartyStageClear(int stageAvailable, int clearTime);
    void PartyStageClearCheck(int needMonsterKill);
    void TempleWallActive(int index, bool active);
    void EnemyInstantiateEntranceAnimation(int) {}  // each game shows by itself how a monster enters

    void OnCreated() override;
    void OnInstantiated(NetworkView& view) override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

protected:
    virtual void Announce(const std::string& dress);
    void Move(Exchange& sync, const std::string& ownTile);
    void SyncOwner(Exchange& sync);  // the owner's name, and how long his game has run
    virtual void Health(double hp);  // the health that the owner's game has sent

    Way way;

private:
    std::string Dress() const;  // the character's equipment as text
    void SyncPartyStatus(Exchange& sync, PartyState ownersRole);
    void SyncMotion(Exchange& sync);
    void SyncStun(Exchange& sync);
    void SyncStage(Exchange& sync, PartyState ownersRole);
    void SyncProgress(Exchange& sync);  // the stage's
    void MarkDeadMonsters(const List<int>& monsterViewIds);
    void AttachToTile();
    void ShowOwnerConnection(bool isConnected);
    bool IsCallFromMaster() const;
    bool BelongsToLeader() const;  // whether this is the character of the party's leader
    bool BelongsToPartyMember() const;

    std::string tempLayerName;  // name of the tile to which `way` is relative
    float ownerClock = 0;       // counted in the owner's game; 0 in a copy that hasn't got a state yet
    enum Direction { Right = 1, Left };
    int LookAt = Right;  // a `Direction`, as a number that other games know
    bool isSetUp = false, hasReceivedHealth = false;
};
