// What is new since the player last looked, as stored on the phone.
#pragma once

struct LobbyNotificationData {
    bool HasNewItemInInventory = false, HasNewSkill = false, HasNewCraft = false, HasNewItemInItemMall = false;
    bool IsNewLogin = false;  // the terms of use were shown since the game started
    static LobbyNotificationData& Instance() {
        static LobbyNotificationData data;
        return data;
    }
};
