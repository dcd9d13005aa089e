// The fight for a stage of the territory: 60 seconds against a copy of its holder's character. If the player wins, a
// copy of his own character defends the stage from then on.
#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/core/tables/Items.h"
#include "game/flow/Ways.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/equipment/WornLook.h"
#include "game/modes/despair/DespairTower.h"
#include "game/modes/occupation/Occupation.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

void Occupation::StartFight() {
    StageAvailable = chosen.monsterId;
    englishMapName = "Occupation";
    Ways::To("Forest", ForestType::OCCUPATION);
}

static void ReportStageEvent(const char* event) {
    JsonValue message;
    message["stage"] = CurrentOccStageNum;
    EventClient::Game().Emit(event, message.Text());
}

// --- The copy of a character, as JSON: stats, clothes, hair and face

static std::string NameOf(const EquipmentSlotData& slot) {
    Thing worn = slot.Worn();
    return worn ? worn.Name() : "empty";
}
static int EquipmentIdOf(const EquipmentSlotData& slot) {
    Thing worn = slot.Worn();
    return worn ? worn.armorItemData->equipmentId : 0;
}

static void StatsToJson(JsonValue& info) {  // as the table of monsters has them
    info["Monster_ID"] = 0;
    info["Monster_Name"] = "OccupationPlayer";
    info["Monster_MovementSpeed"] = PlayerMovementSpeed;
    info["MS_TimeScale"] = PlayerMovementSpeedTimescale;
    info["ASPD_TimeScale"] = PlayerAttackSpeed;
    info["Monster_Type2_ID"] = 1;
    info["Points"] = 1;
    info["Bonus_Exp"] = 0;
    info["Attack_Min"] = ToText(AttackMin);
    info["Attack_Max"] = ToText(AttackMax);
    info["HP"] = ToText(MaxHp);
    info["DEF"] = ToText(Defense);
    info["CRIT_Rate"] = CriticalRate;
    info["CRIT_DMG"] = CriticalDamage;
    info["Monster_Level"] = PlayerLevel;
    for (const char* none : {"Delay1", "Delay2", "Attack1", "Attack2", "Attack3", "Attack4"}) info[none] = 0;
    info["Monster_Skill"] = 1;
    for (const char* none :
         {"Attack_Frequency1", "Attack_Frequency2", "Attack_Frequency3", "Attack_Frequency4", "Skill_Frequency"})
        info[none] = 0;
}

static void EquipmentToJson(JsonValue& pieces) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    pieces["WEAPON"] = NameOf(worn.weaponSlot);
    pieces["GAUNTLET"] = NameOf(worn.gauntletSlot);
    pieces["PANTS"] = NameOf(worn.pantsSlot);
    pieces["SHIRT"] = NameOf(worn.shirtSlot);
    pieces["SHOES"] = NameOf(worn.shoesSlot);
}

static void CostumesToJson(JsonValue& costumes) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    costumes["WEAPONCOS"] = NameOf(worn.weaponCostumeSlot);
    costumes["AURAEFFECTCOS"] = NameOf(worn.auraEffectCostumeSlot);
    costumes["BACKCOS"] = NameOf(worn.backCostumeSlot);
    costumes["HEADCOS"] = NameOf(worn.headCostumeSlot);
    costumes["PANTSCOS"] = NameOf(worn.pantsCostumeSlot);
    costumes["PANTSLEVEL"] = EquipmentIdOf(worn.pantsCostumeSlot);
    costumes["SHIRTCOS"] = NameOf(worn.shirtCostumeSlot);
    costumes["TITLECOSCOS"] = NameOf(worn.titleCostumeSlot);
    costumes["SHIRTLEVEL"] = EquipmentIdOf(worn.shirtCostumeSlot);
}

std::string Occupation::OwnCharacterToJson() {
    const bool isMale = CharacterPlayer == 0;
    JsonValue all;
    StatsToJson(all["BasicInfo"]);
    all["BasicInfo"]["isMale"] = isMale;
    EquipmentToJson(all["EquipItems"]);
    CostumesToJson(all["CostumeItems"]);
    all["HairAndFace"]["Hair_Style"] = isMale ? MaleHair : FemaleHair;
    all["HairAndFace"]["Face_Style"] = isMale ? MaleFace : FemaleFace;
    return all.Text();
}

static std::string NameOr(const JSONNode& name, const std::string& otherwise) {
    const std::string text = name.AsText();
    const bool wearsNothing = text.empty() || text == "empty";
    return wearsNothing ? otherwise : text;
}

static void PutOnEquipment(Outfit& look, const JSONNode& pieces) {
    const std::string basic = look.gender == 0 ? "maleBasic" : "femaleBasic";
    look.weapon = NameOr(pieces["WEAPON"], "Training Sword");
    look.shirt = NameOr(pieces["SHIRT"], basic + "Shirt");
    look.shorts = NameOr(pieces["PANTS"], basic + "Short");
    look.gloves = NameOr(pieces["GAUNTLET"], basic + "Gloves");
    look.boots = NameOr(pieces["SHOES"], basic + "Boots");
}

static void PutOnCostumes(Outfit& look, const JSONNode& costumes) {
    using Type = ArmorItem::ItemType;
    auto name = [&costumes](const char* place) { return NameOr(costumes[place], ""); };
    constexpr int noId = 0;  // only trousers and shirts are told apart by their number
    WearCostume(look, Type::PANTS, name("PANTSCOS"), costumes["PANTSLEVEL"].AsInt());
    WearCostume(look, Type::SHIRT, name("SHIRTCOS"), costumes["SHIRTLEVEL"].AsInt());
    WearCostume(look, Type::WEAPONCOSTUME, name("WEAPONCOS"), noId);
    WearCostume(look, Type::BACK, name("BACKCOS"), noId);
    WearCostume(look, Type::HEAD, name("HEADCOS"), noId);
}

static Outfit OutfitFromJson(std::string likeness, bool male) {
    std::erase(likeness, '\\');  // the text may have been JSON inside another JSON text
    const JSONNode all = JSONNode::Parse(likeness);
    Outfit look{.gender = male ? 0 : 1,
                .hair = all["HairAndFace"]["Hair_Style"].AsInt(),
                .face = all["HairAndFace"]["Face_Style"].AsInt(),
                .head = "EmptyHeadAtlas",
                .back = "WingCostume_Blink"};  // both pictures are empty
    PutOnEquipment(look, all["EquipItems"]);
    PutOnCostumes(look, all["CostumeItems"]);  // over the equipment
    return look;
}

void Occupation::DressAsTerritoryHolder(Ref<Node> body) {
    auto figure = body->Get<SkeletonAnimation>();
    if (!CurrentOccPlayerisMale) {
        figure->skeleton = "female " + figure->skeleton;
        figure->SetData({});
        figure->Initialize();
    }
    OutfitFromJson(CurrentOccStageUserInfo, CurrentOccPlayerisMale).Wear(figure);
    if (Ref<Node> name = body->Parent()->FindInTree("Name")) name->Get<Text>()->text = chosen.userName;
}
static const bool dressHolderRegistered = [] {
    EnemySpawn_Base::dressAsTerritoryHolder = Occupation::DressAsTerritoryHolder;
    return true;
}();

// --- The fight

class OccupationStageGenerator : public ForestGenerator_Bounded {
public:
    using ForestGenerator_Bounded::ForestGenerator_Bounded;

    void Init() override {
        ReportStageEvent("GUILD_OCCUPATION_STAGE_IN_COMPLATE");
        EventClient::Game().On(
            "GUILD_OCCUPATION_STAGE_BATTLE_COMPLATE",
            [this](auto& stage) {
                Occupation::won.Read(stage);
                isStageHeld = true;
            },
            &driver);
        EventClient::Game().On(
            "GUILD_OCCUPATION_TIMEOUT",
            [this](auto&) {
                hasTimedOut = true;
                driver.StartTask(EndByTimeout());
            },
            &driver);
        driver.StartTask(CalculateRemainTime());
    }

    int Companions() const override { return 0; }
    std::string Title() const override { return {}; }

    void GameOver() override {
        const bool isFightOver = driver.isIncreaseExp;
        if (isFightOver) return;
        ForestGenerator_Bounded::GameOver();
        DespairTower::HideReviveOption();
        driver.End(false);
    }

protected:
    Task LoadAndShowResult() override {
        JsonValue request;
        request["stage"] = CurrentOccStageNum;
        request["charData"] = JsonValue::Raw(Occupation::OwnCharacterToJson());
        Connecting covers;
        co_await EventClient::Game().EmitRepeatedlyUntil(
            "GUILD_OCCUPATION_STAGE_BATTLE_COMPLATE", request.Text(),
            [this, since = Time::RealSecondsSinceStart()] { return isStageHeld || hasTimedOut || IsIgnored(since); });
        if (auto panel = ShowResult("DespairTowerClearPanel").As<DespairClearScreen>()) {
            panel->SetClearTime(driver.clearTime);
            panel->SetOccReward(isStageHeld);
        }
    }

private:
    // The server may refuse without a word. While the line is interrupted, it is only late.
    static bool IsIgnored(double since) {
        constexpr double patience = 10;
        return std::min(EventClient::Game().SecondsOpen(), Time::RealSecondsSinceStart() - since) > patience;
    }
    Task EndByTimeout() {  // called if the server no longer keeps the stage for this player
        co_await Until([this] { return driver.entranceComplete; });
        const bool hasWonMeanwhile = driver.isIncreaseExp;  // then the result panel says so
        if (hasWonMeanwhile) co_return;
        DynamicErrorScreen::Say("Time Out");
        GameOver();
    }
    Task CalculateRemainTime() {
        constexpr Color red{1, 37 / 255.f, 35 / 255.f, 1};
        constexpr float wholeTime = 60;
        float occupationTime = wholeTime;
        Ref<Text> label = driver.StageNameLabel;
        co_await Until([this] { return driver.entranceComplete; });
        for (; occupationTime > 0; occupationTime -= Time::delta) {
            if (label) {
                label->text = TimeSpan::FromSeconds(occupationTime).ToString("hh\\:mm\\:ss\\:ff");
                label->size = 26;
                label->maxSize = 0;
                label->color = occupationTime < wholeTime ? red : White;  // white only at first
            }
            co_await NextFrame();
        }
        GameOver();
    }
    bool isStageHeld = false, hasTimedOut = false;  // the server says: the stage is the player's, or he was too late
};

static const bool modeRegistered = [] {
    Mode mode = DespairTower::BaseMode(ForestType::OCCUPATION);
    mode.core = Mode::New<OccupationStageGenerator>;
    mode.spawnerClass = "EnemySpawn_Occupation";
    mode.bossesUseSkillsInOrder = true;
    mode.left = [] {
        const bool isWon = UIScreenManager::Instance()->IsVisible("DespairTowerClearPanel");
        if (!isWon) ReportStageEvent("GUILD_OCCUPATION_STAGE_OUT");  // gives the stage up
    };
    return Mode::Add(mode);
}();

// --- Rewards as in the tower of despair: nothing calls this yet

Task Occupation::OccupaitonClear(std::function<void(int, std::string, int, std::string)> showProgress) {
    if (!co_await DespairTower::Claim()) co_return;
    for (auto& reward : DespairTower::RewardsOf(DespairTowerCurStage))
        showProgress(reward.kind, reward.name, reward.level, std::to_string(reward.count));
}
