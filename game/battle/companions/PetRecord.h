// The values from which every player's game makes its copy of a companion: 108 in a fixed order, or 23 for a companion
// that another companion's skill has summoned.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

class Pet_ControlEvent;

namespace PetRecord {

using Values = std::vector<Value>;
Values Of(const PetItem& companion, int slot, Vec3 place, const PetStoreData* stored = nullptr, bool isOwn = true);
Values SummonedCompanionValues(const std::string& name, const Pet_ControlEvent& summoner);
void Read(const Values& record, Pet_ControlEvent& companion);  // throws and changes nothing if the record is wrong
// For a companion without a record: in the arena, other games send none. Its object's name tells which one it is.
void ReadTemplateName(Pet_ControlEvent& companion);

// Returns `name` without digits, '-' and blanks. This form is part of the names of sounds and shots.
std::string RemoveDigitsAndSpaces(const std::string& name);

}  // namespace PetRecord
