// For tests of the panels beside the bag: plays as a rich character, whose things a test can replace.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/state/Currency.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

struct WithThings : Playing {
    Ref<InventorySystemScreen> bag;
    static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
    }
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        errors.clear();
        Playing::TearDown();
    }
    template <class Change>
    void Own(Change change) {
        auto account = servers.store.All<sandbox::Account>().at(0);
        auto character = Character();
        auto own = Owned();
        change(character, own);
        own.Save(servers.store, character);
        sandbox::Players::Save(servers.store, account, character);
        EquipmentDataHandlerVer2::Instance().InitializeEquipment();  // what was worn may be gone
        auto& bags = InventoryDataHandler::Instance();
        bags.MarkBagsStale(InventoryDataHandler::everything);
        Wait(bags.LoadInventoryData());
    }
    sandbox::Belongings Owned() { return sandbox::Belongings::Of(servers.store, Character()); }
    const sandbox::OwnedPiece* Piece(int id) {
        static sandbox::Belongings own;
        own = Owned();
        for (auto& piece : own.pieces)
            if (piece.id == id) return &piece;
        return nullptr;
    }
    sandbox::OwnedPiece NewPiece(int kind, int grade, int upgrade = 0) {
        auto piece = sandbox::Belongings::New<sandbox::OwnedPiece>(servers.store, kind);
        piece.grade = grade;
        piece.upgrade = upgrade;
        return piece;
    }
    void OpenBag() {
        Screens().CallScreen("LobbyHUDPanel", "OnInventoryClick");
        Hands::WaitToSee("InventorySystemPanel");
        bag = Screens().Open<InventorySystemScreen>("InventorySystemPanel");
    }
    void TapThing(int id) {  // taps the thing in the bag's open page
        bag = Screens().Open<InventorySystemScreen>("InventorySystemPanel");
        Ref<InventorySlot> found;
        Hands::WaitFor("the thing in the bag", [&] {
            for (auto& slot : bag->inventorySlotList)
                if (slot->thing && slot->thing.Id() == id) found = slot;
            return bool(found);
        });
        Press("InventorySystemPanel/Window/Page/" + found->node->name);
        Loop::Run(3);
    }
    // Gives the character a sword with closed sockets and the materials that gems need, and opens the sword's window.
    // Returns the sword's id.
    int OpenSwordForGems(int fragment) {
        int sword = 0;
        Own([&](sandbox::Character& character, sandbox::Belongings& own) {
            character.gold = 100000;
            own.pieces = {NewPiece(11, 2)};
            sword = own.pieces[0].id;
            own.materials.clear();
            for (int kind : {601, 602, fragment, GemCosts::hammer})
                own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, 100));
        });
        OpenBag();
        TapThing(sword);
        Hands::WaitToSee("ItemDetailWindowPanel");
        return sword;
    }
    static std::string InPanel(const std::string& path) {  // `path`: "SomePanel/Window/Button", or just a name
        return path.find('/') == path.npos ? path : "/UiRoot/" + path;
    }
    void Press(const std::string& path) {
        Loop::Run(20);  // taps in quick succession count as one
        Hands::Tap(InPanel(path));
    }
};
