#include "game/multiplayer/older/PartyMembersWorldMap.h"

#include "engine/ui/Graphics.h"
#include "game/core/state/Scenes.h"

FIELDS(PartyMembersWorldMap, Component, partyIcons, crossSwordIcon, partyBoxBg)

static Sprite Extra(const std::string& name) { return Sprites::Find("extrasbundle", name); }

void PartyMembersWorldMap::AddPlayerToStage(const std::string& playerGender, const std::string& playerName) {
    node->SetActive(true);
    if (playerNameList.Contains(playerName)) return;
    playerNameList.Add(playerName);
    playerGenderList.Add(playerGender);
    if (GameInformation::SceneName == "WorldMap") DisplayMembers();
}

void PartyMembersWorldMap::RemovePlayerFromStage(const std::string& playerName) {
    if (int at = playerNameList.IndexOf(playerName); at >= 0) {
        playerNameList.RemoveAt(at);
        playerGenderList.RemoveAt(at);
    }
    DisplayMembers();
}

void PartyMembersWorldMap::DisplayMembers() {
    constexpr const char* corners[] = {"upper left", "upper right", "lower left", "lower right"};
    constexpr int fitSmall = 2;
    ClearIcons();
    int members = playerNameList.Count();
    if (!members) return node->SetActive(false);
    if (partyBoxDirection != PartyBoxDirection::EMPTY)
        partyBoxBg->sprite = Extra(std::string(members > fitSmall ? "party boxbig " : "party boxsmall ") +
                                   corners[int(partyBoxDirection)]);
    for (int i = 0; i < std::min(members, partyIcons.Count()); i++) {
        partyIcons[i]->sprite = Extra(playerGenderList[i] == "0" ? "MaleIcon" : "FemaleIcon");
        partyIcons[i]->node->SetActive(true);
    }
    partyBoxBg->node->SetActive(true);
    crossSwordIcon->node->SetActive(true);
}

void PartyMembersWorldMap::RefreshLists() {
    playerNameList.clear();
    playerGenderList.clear();
    ClearIcons();
}
void PartyMembersWorldMap::ClearIcons() {
    for (auto& icon : partyIcons) icon->node->SetActive(false);
    partyBoxBg->node->SetActive(false);
    crossSwordIcon->node->SetActive(false);
}
