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
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/loading/CharacterData.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/Ask.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Residents.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"

class Campaign {
public:
    struct Fought {
        int stage = 0, falls = 0;  // stages count from 0
        float seconds = 0;
        double health = 0;  // the share that is left
        double foes = 0;    // the same of the strongest monster, at the last fall
        bool won = false;
    };
    static constexpr int patience = 3;  // falls in a row that nobody would bear

    std::string pictures;  // a folder for one of every fight each four seconds

    explicit Campaign(sandbox::Sandbox& servers) : servers(servers) {}

    void Begin() {
        Files::Write(Files::InData("device.id"), sandbox::Residents::PhoneOf("newcomer"));
        Hands::StartAnew();
        Hands::SignInAsGuest();
        Hands::Tap("StartButton");
        BeInVillage();
        GameInformation::AutoHPPotionIsOn = true, GameInformation::AutoHPPotionValue = .5f;
    }

    Fought Fight(int stage) {
        Fought fought{stage};
        while (!fought.won && fought.falls < patience) {
            Dress();
            Enter(stage);
            fought.seconds = Fight("/" + std::to_string(stage + 1) + "-");
            fought.won = GameInformation::CurHp >= 1;
            fought.health = GameInformation::CurHp / GameInformation::MaxHp;
            if (fought.won) {
                Hands::WaitFor("the ways on", [] { return bool(Node::FindActive("buttonContainer")); });
                Hands::Tap("Village");
            } else {
                fought.falls++, fought.foes = Strongest();
                LeaveStage::ToVillage();
            }
            BeInVillage();
        }
        return fought;
    }

    // Won without a fight, to begin further on.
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

    int Potions() const {  // that heal, of the kind at hand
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

    static Task Win(int stage) {
        std::string number = std::to_string(stage + 1);
        co_await Ask({.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
                      .root = "CharacterUseStamina",
                      .form = {{"stage", std::to_string(stage)}, {"use", "0"}}});
        co_await Ask(
            {.script = "Generate_Items/DropSystem/renew_DropZone", .root = "DropZone", .form = {{"stage", number}}});
        co_await Ask({.script = "Achievement/Part2/renew_StageClear_Achievements",
                      .root = "StageClear",
                      .form = {{"stagenum", number},
                               {"stageStar", "2stars"},
                               {"clearTime", "50"},
                               {"CurrentHP", "80"},
                               {"maxHP", "100"}}});
    }

    static void BeInVillage() {
        Hands::WaitForScene("Lobby");
        Hands::WaitFor("the village",
                       [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }

    // Puts on the best of what lies in the bag, and takes the strongest companions along.
    void Dress() {
        using namespace sandbox;
        auto character = Character();
        auto own = Belongings::Of(servers.store, character);
        std::map<int, OwnedPiece*> best;
        for (auto& piece : own.pieces) {
            auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
            auto& worn = best[kind->place];
            piece.place = 0;
            if (kind->level <= character.level && (!worn || worn->strength < piece.strength)) worn = &piece;
        }
        for (auto& [place, piece] : best)
            if (piece) piece->place = place;
        std::vector<OwnedCompanion*> team;
        for (auto& companion : own.companions) companion.place = 0, team.push_back(&companion);
        auto strength = [](const OwnedCompanion* one) {
            CompanionPower power = Belongings::PowerOf(*one);
            return power.attackMin * std::sqrt(power.hp);
        };
        std::sort(team.begin(), team.end(), [&](auto* a, auto* b) { return strength(a) > strength(b); });
        constexpr std::size_t together = 4;
        for (std::size_t i = 0; i < std::min(team.size(), together); i++)
            team[i]->place = team[i]->position = int(i) + 1;
        own.Dress(character);
        character.stamina = maxStamina;
        own.Save(servers.store, character);
        Players::Save(servers.store, Account(), character);

        Wait(CharacterData::Load([](float) {}));
        GameInformation::CurHp = GameInformation::MaxHp, GameInformation::CurMp = GameInformation::MaxMp;
    }

    static void Enter(int stage) {
        GameInformation::StageAvailable = stage;
        GameInformation::PlayerRequiredStamina = 1;
        WorldMapStartScreen::WorldMapStartFunction();
        Hands::WaitForScene("Forest");
        Hands::WaitFor("the first wave", [] {
            auto driver = GeneratorParent::forestGenerator;
            return driver && !driver->AllEnemyPool.empty();
        });
        GameInformation::SetisAutoPlay(true);
    }

    // Until it is won or lost; how long it took.
    float Fight(const std::string& name) const {
        constexpr int longest = 300;  // seconds; somebody stands idle then
        int frames = 0;
        while (GameInformation::CurHp >= 1 && !GeneratorParent::forestGenerator->isIncreaseExp) {
            Loop::Step();
            if (!pictures.empty() && frames % 240 == 60)
                SceneView::Capture(pictures + name + std::to_string(frames / 60) + ".png");
            if (++frames > longest * 60)
                Fail("The stage does not end: " + std::to_string(GameInformation::monsterNeedTokill) + " are left.");
        }
        return float(frames) / 60;
    }

    static double Strongest() {
        double most = 0, share = 0;
        for (auto& root : GeneratorParent::forestGenerator->AllEnemyPool)
            if (auto info = root ? root->GetInChildren<EnemyInfo>() : Ref<EnemyInfo>();
                info && info->origEnemyHp > most)
                most = info->origEnemyHp, share = info->tempEnemyHp / most;
        return share;
    }

    sandbox::Sandbox& servers;
};
