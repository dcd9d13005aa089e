// A new character goes through the stages in order: on auto play, in the best of what it found, with its best
// companions, and without buying anything. It shows whether a fight is worth winning, and whether it can be won.
#pragma once
#include <iomanip>
#include <ostream>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/Start.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/items/blacksmith/NominationScreen.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/Ask.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Belongings.h"

class Campaign {
public:
    struct FightSummary {
        int stage = 0, falls = 0;  // stages count from 0
        float seconds = 0, bossSeconds = 0;
        double health = 0;  // the character's health after the last fight, as a share of his full health
        double lost = 0;    // the health that blows have taken, as a share of his full health; above 1 if he was healed
        double strongestMonsterHealth = 0;  // the strongest monster's share of health at the character's last fall
        bool won = false;
    };
    static constexpr int patience = 3;  // after so many falls in a row, the stage counts as lost

    std::string pictures;  // a folder for pictures, one for every four seconds of a fight; "" for none

    explicit Campaign(sandbox::Sandbox& servers) : servers(servers) {}

    void Begin() {
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf("newcomer"));
        Hands::RestartGame();
        Hands::SignInAsGuest();
        Hands::Tap("StartButton");
        WaitForVillage();
        GameInformation::AutoHPPotionIsOn = true;
        GameInformation::AutoHPPotionValue = .5f;
    }

    FightSummary Fight(int stage) {
        FightSummary fought{stage};
        while (!fought.won && fought.falls < patience) {
            Dress();
            Enter(stage);
            fought.lost = fought.bossSeconds = 0;
            fought.seconds = Fight("/" + std::to_string(stage + 1) + "-", fought);
            fought.won = GameInformation::CurHp >= 1;
            fought.health = GameInformation::CurHp / GameInformation::MaxHp;
            if (fought.won) {
                Hands::WaitFor("the ways on", [] { return bool(Node::FindActive("buttonContainer")); });
                Hands::Tap("Village");
            } else {
                fought.falls++;
                fought.strongestMonsterHealth = StrongestMonsterHealth();
                LeaveStage::ReturnToVillage();
            }
            WaitForVillage();
        }
        return fought;
    }

    // Wins a stage without a fight, so that the campaign can begin further on.
    void Skip(int stage) {
        auto character = Character();
        character.stamina = sandbox::maxStamina;
        sandbox::Players::Save(servers.store, Account(), character);
        Wait(Win(stage));
    }

    sandbox::Character Character() const {
        auto account = Account();
        return *sandbox::Players::Find(servers.store, account, account.place);
    }

    int Potions() const {  // how many healing potions are left in the character's slot
        for (auto& potion : sandbox::Belongings::Of(servers.store, Character()).potions)
            if (potion.place == 1) return potion.count;
        return 0;
    }

private:
    sandbox::Account Account() const { return servers.store.All<sandbox::Account>().at(0); }

    static void Wait(Task task) {
        TaskHandle running = CoroutineHandler::Instance()->RunCoroutine(std::move(task));
        Hands::WaitFor("the answer", [&] { return !running.Running(); });
    }

    // Asks the servers for what the game asks when it begins a stage, and when it has won it.
    static Task Win(int stage) {
        std::string number = std::to_string(stage + 1);
        co_await Ask({.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
                      .root = "CharacterUseStamina",
                      .form = {{"stage", std::to_string(stage)}, {"use", "0"}}});
        co_await Ask(
            {.script = "Generate_Items/DropSystem/renew_DropZone", .root = "DropZone", .form = {{"stage", number}}});
        co_await Ask(
            {.script = "Achievement/Part2/renew_StageClear_Achievements",
             .root = "StageClear",
             .form = {{"stagenum", number},
                      {"stageStar", "2stars"},
                      {"clearTime", "50"},
                      {"CurrentHP", "80"},
                      {"maxHP", "100"}},
             .take = [](const JSONNode& data) { GameInformation::PlayerLevel = data["Player_Level"].AsInt(); }});
        InventoryDataHandler::Instance().MarkBagsStale(InventoryDataHandler::everything |
                                                       InventoryDataHandler::companions);
    }

    static void WaitForVillage() {
        Hands::WaitForScene("Lobby");
        Hands::WaitFor("the village",
                       [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }

    // Prepares the character as players do between stages: the best pieces from the bag, and the strongest companions.
    void Dress() {
        auto character = Character();
        character.stamina = GameInformation::PlayerStamina = sandbox::maxStamina;
        sandbox::Players::Save(servers.store, Account(), character);
        Wait(EquipBest());
        GameInformation::CurHp = GameInformation::MaxHp;
        GameInformation::CurMp = GameInformation::MaxMp;
    }

    static Task EquipBest() {
        constexpr int weaponsAndArmor = 3;
        co_await InventoryDataHandler::Instance().LoadInventoryData(weaponsAndArmor | InventoryDataHandler::companions);
        auto fits = [](const Thing& thing) { return thing.Piece()->requiredLevel <= GameInformation::PlayerLevel; };
        for (auto& best : BestPieces(fits))
            if (best.thing) co_await Wear(best.thing);

        List<Shared<PetItem>> companions;
        for (auto& one : PetInventoryDataHandler::Instance().petInventorySlotArray)
            if (one->itemID) companions.Add(one);
        auto strength = [](const Shared<PetItem>& one) { return one->AttackMin() * std::sqrt(one->MaxHP()); };
        std::stable_sort(companions.begin(), companions.end(),
                         [&](auto& a, auto& b) { return strength(a) > strength(b); });
        for (auto& one : companions) CompanionTeam::Leave(one->itemID);
        for (auto& one : companions) CompanionTeam::Join(one->itemID);  // as long as there is room
        CompanionTeam::Save();
    }

    static void Enter(int stage) {
        GameInformation::StageAvailable = stage;
        GameInformation::PlayerRequiredStamina = 1;
        WorldMapStartScreen::WorldMapStartFunction();
        Hands::WaitForScene("Forest");
        Hands::WaitForWave();
        GameInformation::SetisAutoPlay(true);
    }

    // Runs the fight until it is won or lost, and returns its length in seconds.
    float Fight(const std::string& name, FightSummary& fought) const {
        constexpr int longest = 300;  // seconds; a fight that lasts longer hangs
        int frames = 0;
        while (GameInformation::CurHp >= 1 && !GeneratorParent::forestGenerator->isIncreaseExp) {
            double before = GameInformation::CurHp;
            Loop::Step();
            fought.lost += std::max(0., before - GameInformation::CurHp) / GameInformation::MaxHp;
            fought.bossSeconds += BossIsHere() / 60.f;
            if (!pictures.empty() && frames % 240 == 60)
                SceneView::Capture(pictures + name + std::to_string(frames / 60) + ".png");
            frames++;
            if (frames > longest * 60)
                Fail("The stage does not end: " + std::to_string(GameInformation::monsterNeedTokill) + " are left.");
        }
        return float(frames) / 60;
    }

    static bool BossIsHere() {
        return std::ranges::any_of(GeneratorParent::forestGenerator->AllEnemyPool, [](auto& root) {
            auto info = root ? root->template GetInChildren<EnemyInfo>() : Ref<EnemyInfo>();
            return info && !info->Dead() && !info->BossHPList.empty();
        });
    }

    static double StrongestMonsterHealth() {
        double most = 0, share = 0;
        for (auto& root : GeneratorParent::forestGenerator->AllEnemyPool)
            if (auto info = root ? root->GetInChildren<EnemyInfo>() : Ref<EnemyInfo>();
                info && info->origEnemyHp > most) {
                most = info->origEnemyHp;
                share = info->tempEnemyHp / most;
            }
        return share;
    }

    sandbox::Sandbox& servers;
};
