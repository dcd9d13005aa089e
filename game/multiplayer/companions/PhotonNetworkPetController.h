// A companion in the arena, a guild war or the single boss's raid, as all games in the room know it.
#pragma once
#include "game/multiplayer/companions/PhotonNetworkPetController_Forest.h"

// Whose side somebody in the arena is on.
class PhotonView_Arena : public Component {
public:
    enum class eTeam { none, Red, Blue } m_eTeam{};
    enum class eState { None, Alive, Die, Discon } m_eState{};
    enum class ePlayerMod { None, Player, AI, Pet } m_ePlayerMod{};
};

class PhotonNetworkPetController : public PhotonNetworkPetController_Forest {
public:
    enum class eTeam { none, blue, Green };
    static inline eTeam ownTeam{};  // in a guild war
    eTeam LocalTeam{};              // its owner's

    void State(Exchange& with) override;

    // --- From its owner
    void PetAnim(bool loop, std::string anim, int Id) override;
    void ChangeForegroundHp(float fillAmount, bool active, int Id) override;
    void PetPlaySFX(std::string audioName) override;
    void InstantiateDamageTextlong(double totalEnemyDamage, int Id);
    void PetMissDamage(int Id);
    void PetCompleteAnim(std::string anim, int nID);  // at the single boss it has fallen

    // --- From whoever was struck and gives some of it back: to the one with this view, who may be another
    void Pet_RDamage(double returnDamage, int Id);
    void Player_RDamage(double returnDamage, int Id) { Pet_RDamage(returnDamage, Id); }
    void AI_RDamage(double returnDamage, int Id) { Pet_RDamage(returnDamage, Id); }

    void OnFirstFrame() override;

protected:
    void SetUpRemoteCopy() override;

private:
    Ref<PhotonView_Arena> arenaView;
};

// Takes another player's companion off the field once it has fallen or left: nobody thinks for it here.
class TempPetCompleteAnimation : public Component {
public:
    void OnFixedStep() override;

private:
    Task CompleteAnim(std::string motion);
    bool ends = false;
};
