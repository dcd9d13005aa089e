// Shares a companion in the arena, in a guild war or in the raid against the single boss with all games in the room.
#pragma once
#include "game/multiplayer/companions/PhotonNetworkPetController_Forest.h"

// A fighter's side, state and kind in the arena.
class PhotonView_Arena : public Component {
public:
    enum class eTeam { none, Red, Blue } m_eTeam{};
    enum class eState { None, Alive, Die, Discon } m_eState{};
    enum class ePlayerMod { None, Player, AI, Pet } m_ePlayerMod{};
};

class PhotonNetworkPetController : public PhotonNetworkPetController_Forest {
public:
    enum class eTeam { none, blue, Green };
    static inline eTeam ownTeam{};  // this player's team in a guild war
    eTeam LocalTeam{};              // the team of the companion's owner

    void State(Exchange& sync) override;

    // --- Calls from its owner's game
    void PetAnim(bool loop, std::string anim, int Id) override;
    void ChangeForegroundHp(float fillAmount, bool active, int Id) override;
    void PetPlaySFX(std::string audioName) override;
    void InstantiateDamageTextlong(double totalEnemyDamage, int Id);
    void PetMissDamage(int Id);
    // Called when the companion has fallen in the raid against the single boss.
    void PetCompleteAnim(std::string anim, int nID);

    // --- Called when this companion was hit and returns damage to the attacker, whose NetworkView has the id `Id`
    void Pet_RDamage(double returnDamage, int Id);
    void Player_RDamage(double returnDamage, int Id) { Pet_RDamage(returnDamage, Id); }
    void AI_RDamage(double returnDamage, int Id) { Pet_RDamage(returnDamage, Id); }

    void OnFirstFrame() override;

protected:
    void SetUpRemoteCopy() override;

private:
    void SyncMovement(Exchange& sync);
    void SyncTile(Exchange& sync);
    void SyncGuildWar(Exchange& sync);
    void SyncArena(Exchange& sync);
    Ref<PhotonView_Arena> arenaView;
};

// Removes another player's companion from the field once it has fallen or was sent away.
class TempPetCompleteAnimation : public Component {
public:
    void OnFixedStep() override;

private:
    Task CompleteAnim(std::string motion);
    bool isLeaving = false;
};
