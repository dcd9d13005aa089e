#include "game/multiplayer/party/PartyData.h"

#include "engine/data/Format.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/text/Localization.h"

std::string LocalizeServerText(const std::string& text) {
    auto parts = Split(text, '@');
    return parts.Count() < 2 ? text : Format(Localization::Localize(parts[0]), parts[1]);
}

PartyData::PartyData(const JSONNode& party)
    : partyId(party["partyId"].AsInt()),
      master(party["master"].AsText()),
      partyType(party["partyType"].AsInt()),
      partyDungeonType(party["partyDungeonType"].AsInt()),
      partyMaxMemberCount(party["partyMaxMemberCount"].AsInt()),
      maxStage(party["maxStage"].AsInt()) {
    ChangeMember(party);
}

void PartyData::ChangeMember(const JSONNode& party) {
    if (party.HasKey("partyName")) nameFromServer = party["partyName"].AsText();
    partyName = LocalizeServerText(nameFromServer);
    JSONNode names = party["partyMembers"], newcomers = party["newbie"];
    members.clear();
    for (int i = 0; i < names.Count(); i++)
        members.Add({.name = names[i].AsText(),
                     .id = party["partyIDs"][i].AsInt(),
                     .gender = party["partyGenders"][i].AsInt(),
                     .level = party["partyLevel"][i].AsInt(),
                     .isNewbie = i < newcomers.Count() && newcomers[i].AsBool()});
}

void PartyData::ChangeLeader(const std::string& name) {
    // A party without a name of its own is called after its leader.
    if (nameFromServer.ends_with("@" + master))
        nameFromServer.replace(nameFromServer.size() - master.size(), master.size(), name);
    partyName = LocalizeServerText(nameFromServer);
    master = name;
}

PartyData::Bonus PartyData::TotalBonus() const {
    Bonus bonus;
    for (int buff : {MemberBuffId(members.Count()), NewbieBuffId(NewbieCount())}) {
        if (!buff) continue;
        for (auto& effect : BuffManager::Instance().GetBuff(buff).effects) {
            if (effect.type == BuffType::GOLDUP) bonus.gold += effect.value;
            if (effect.type == BuffType::EXPUP) bonus.experience += effect.value;
        }
    }
    return bonus;
}
