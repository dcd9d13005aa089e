// A box beside a stage of the world map that shows which party members are at that stage. No stage has one yet.
#pragma once
#include "game/core/Game.h"

class PartyMembersWorldMap : public Component {
public:
    enum class PartyBoxDirection { UPPER_LEFT, UPPER_RIGHT, LOWER_LEFT, LOWER_RIGHT, EMPTY };
    List<Ref<Image>> partyIcons;
    Ref<Image> crossSwordIcon, partyBoxBg;
    PartyBoxDirection partyBoxDirection = PartyBoxDirection::EMPTY;
    List<std::string> playerNameList, playerGenderList;

    void AddPlayerToStage(const std::string& playerGender, const std::string& playerName);
    void RemovePlayerFromStage(const std::string& playerName);
    void DisplayMembers();
    void RefreshLists();
    void ClearIcons();
};
