// How panels and other features reach the game server: an object for each area, and a few requests without an area.
#pragma once
#include <memory>

#include "game/net/ServerAreas.h"

class ServerFunction {
public:
    template <class Area, class Made>
    static bool RegisterArea() {
        Slot<Area>().make = [] { return std::make_shared<Made>(); };
        return true;
    }
    template <class Area>
    static bool Has() {
        return bool(Slot<Area>().make);
    }
    template <class Area>
    static Area& Get() {  // makes the area's object on first use; throws if no feature has registered the area
        auto& slot = Slot<Area>();
        if (!slot.object && !slot.make) Fail("this part of the game cannot be reached yet");
        if (!slot.object) slot.object = slot.make();
        return *slot.object;
    }
    static Achievement_Instance& Achievement() { return Get<Achievement_Instance>(); }
    static Arena_Instance& Arena() { return Get<Arena_Instance>(); }
    static BlackSmith_Instance& BlackSmith() { return Get<BlackSmith_Instance>(); }
    static ChaosGate_Instance& ChaosGate() { return Get<ChaosGate_Instance>(); }
    static Friend_Instance& Friend() { return Get<Friend_Instance>(); }
    static GemStone_Instance& gemStone() { return Get<GemStone_Instance>(); }
    static Guild_Instance& Guild() { return Get<Guild_Instance>(); }
    static IAP_Instance& IAP() { return Get<IAP_Instance>(); }
    static Inventory_Instance& Inventory() { return Get<Inventory_Instance>(); }
    static Login_Instance& Login() { return Get<Login_Instance>(); }
    static Mail_Instance& Mail() { return Get<Mail_Instance>(); }
    static Market_Instance& Market() { return Get<Market_Instance>(); }
    static OptionSystem_Instance& OptionSystems() { return Get<OptionSystem_Instance>(); }
    static Renew_Guild_Instance& Renew_Guild() { return Get<Renew_Guild_Instance>(); }
    static Save_Instance& Save() { return Get<Save_Instance>(); }
    static Shop_Instance& Shop() { return Get<Shop_Instance>(); }
    static Skill_Instance& Skill() { return Get<Skill_Instance>(); }
    static Story_Instance& Story() { return Get<Story_Instance>(); }

    // The server's names for the state of a gemstone's socket.
    static constexpr const char *openSlot = "OPENED", *fullSlot = "FULL";

    // --- Requests without an area. They go on even if the panel that waits for them closes.
    // Loads stamina and its timer from the server. `type` is 1 once the time for a point is over, otherwise the seconds
    // that were counted since the last point.
    static Task StartSavePlayerStamina(int type);
    static inline std::vector<std::function<void()>> onStaminaChanged;
    // Tells the server that the player skips the guide.
    static Task ClearAllTutorial(std::function<void(const std::string&)> action);
    static Task CheckEventReward();

    // --- Messages about common errors
    struct Error {
        enum class InventoryType { Weapons, Armor, Companion, Material, Accessory, Costume, Item, ERROR };
        static void GoldErrorPopup();
        static void DiamondErrorPopup();
        static void normalError(std::string_view text);  // not shown while another message is open
        static void SoldItem();
        static void FriendCountOver() { normalError("The friend window is full."); }
        static void TargetFriendCountOver() { normalError("Target's friends are full."); }
        static void AlreadyFriend() { normalError("He's already friends."); }
        static void AlreadyRequested() { normalError("I already made a request."); }
        static void RequestExceeded() {
            normalError("The number of friend requests has reached the limit. Please delete the existing request.");
        }
        static void TargetRequestExceeded() { normalError("The friend request list for the destination is full."); }
        static void MailOverlap() { normalError("This is the mail I've already received."); }
        static void GuestAndEditorLogin() { normalError("This is not a Google linked account."); }
        static void MarketAddItemError() { normalError("It is a material that can not enter the market."); }
        static void MarketAddItemError2() { normalError("The item is missing or invalid."); }
        static void SkillResetFail() { normalError("Skill initialization failed."); }
        static void SkillResetFail2() { normalError("There are currently no skills acquired."); }
        static void NotAchievedClear() { normalError("not_yet_done_achievements_text"); }
        static void InventoryFull();
        static void InventoryFull(InventoryType bag);
        static void InventoryFull(int code) { InventoryFull(FullBagForErrorCode(code)); }
        static void InventoryItemFull(InventoryType bag);
        // Returns the bag that is full according to this result code; `ERROR` for other codes.
        static InventoryType FullBagForErrorCode(int code);
        static void ErrorWindow(int code);
        // Shows `text`, the meaning of the code. If a bag is full, the message names it.
        static void ErrorWindow(const std::string& text, int code);
        static std::string GetInventoryString(InventoryType bag);
        static void IAPError(int code);  // tells why a purchase was refused
    };

private:
    template <class Area>
    struct AreaSlot {
        std::function<std::shared_ptr<Area>()> make;
        std::shared_ptr<Area> object;
    };
    template <class Area>
    static AreaSlot<Area>& Slot() {
        static auto& slot = *new AreaSlot<Area>;
        return slot;
    }
};
