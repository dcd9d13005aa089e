// Requests about the extra options of weapons and armour from level 75 on. `invenType` 1 weapon, 2 armour.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct OptionSystem_Instance : ServerRequestArea {
    TaskOf<Answer> UnlockOption(int _invenType, int _inventoryID, int _slotIndex);
    TaskOf<Answer> OptionTypeChange(int _invenType, int _inventoryID, int _slotIndex);
    TaskOf<Answer> RerollOptionValue(int _invenType, int _inventoryID, int _slotIndex);
    TaskOf<Answer> OptionLevelUP(int _invenType, int _inventoryID, int _slotIndex);
};
