// What is new since the player last looked, as the phone remembers it.
#pragma once

struct LobbyNotificationData {
    bool HasNewItemInInventory = false, HasNewSkill = false, HasNewCraft = false, HasNewItemInItemMall = false;
    bool IsNewLogin = false;  // the terms were shown in this run
    static LobbyNotificationData& Instance() {
        static LobbyNotificationData data;
        return data;
    }
};
