#include "game/modes/duel/Duel.h"

#include "engine/data/Format.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/state/Account.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/flow/Ways.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/net/CharacterData.h"
#include "game/net/OlderRequest.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ScreenNames.h"

using namespace GameInformation;

const DuelKind DuelKind::all[3] = {
    {.hud = "PVPHUDPanel",
     .list = "AiVsAiPanel",
     .confirm = "AiVsAiConfirmPanel",
     .script = "PVP_Opponent_Data/OneVsOne/FourOpponent_1v1",
     .mode = "SOLO",
     .viewOnlyPlayersScript = "Random%20Player%20Pvp/Execute_Random_Player_AIvsAI",
     .characters = true,
     .companions = false},
    {.hud = "PVPPetHUDPanel",
     .list = "CompanionBrawlPanel",
     .confirm = "CompanionBrawlConfirmPanel",
     .script = "PVP_Opponent_Data/CompanionVsCompanion/FourOpponent_CompanionVsCompanion",
     .mode = "PETBATTLE",
     .viewOnlyPlayersScript = "",
     .characters = false,
     .companions = true},
    {.hud = "PVPGroupHUDPanel",
     .list = "TeamBattlePanel",
     .confirm = "TeamBattleConfirmPanel",
     .script = "PVP_Opponent_Data/TeamBattle/FourOpponent_TeamBattle",
     .mode = "TEAMBATTLE",
     .viewOnlyPlayersScript = "Random%20Player%20Pvp/Execute_Random_Player_TeamBattle",
     .characters = true,
     .companions = true}};

const DuelKind* DuelKind::Now() {
    for (auto& kind : all)
        if (std::string_view(kind.hud) == ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING) return &kind;
    return nullptr;
}

Duelist Duelist::Own() {
    Duelist own{.name = FinalUsername,
                .id = std::to_string(UserIDRandNumber),
                .reputation = PlayerReputationPoints,
                .gender = CharacterPlayer,
                .level = PlayerLevel,
                .maxMp = int(MaxMp),
                .dexterity = int(Dexterity),
                .maxHp = MaxHp,
                .attackMin = AttackMin,
                .attackMax = AttackMax,
                .defense = Defense};
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray)
        if (slot.petItemData && slot.petItemData->itemID) {
            const PetItem& pet = *slot.petItemData;
            own.companions.Add({pet.petName, pet.petType, int(pet.petGrade), pet.petLevel, pet.MaxHP(), pet.AttackMin(),
                                pet.AttackMax(), pet.Defense(), pet.petSkillTime});
        }
    return own;
}

// The server's answer has sections, and each section has lists. Each struct stands for a section: its values are the
// indices of the lists.
struct Basic {
    enum { Name, Id, Gender, Level, Reputation, Strength, Vitality, Intelligence };
};
struct Bonus {
    enum { Hp, Mp, WeaponMin = 8, WeaponMax, Armor };
};
struct Pet {
    enum { Name, Grade = 2, AttackMin, AttackMax, Hp, Defense, Level = 8, Type, Cooldown = 12 };
};

// `valueOf(Pet::Name)` returns the companion's name, and so on.
template <class ValueOf>
static DuelCompanion ReadCompanion(ValueOf valueOf) {
    return {.name = valueOf(Pet::Name),
            .type = valueOf(Pet::Type),
            .grade = ParseInt(valueOf(Pet::Grade)),
            .level = ParseInt(valueOf(Pet::Level)),
            .hp = ParseDouble(valueOf(Pet::Hp)),
            .attackMin = ParseDouble(valueOf(Pet::AttackMin)),
            .attackMax = ParseDouble(valueOf(Pet::AttackMax)),
            .defense = ParseDouble(valueOf(Pet::Defense)),
            .secondsToFillGauge = float(ParseDouble(valueOf(Pet::Cooldown)))};
}

// The answer has sections between "*", in them lists between "+", and in these values between ",": one for each
// opponent, or for each companion.
using Section = List<List<std::string>>;
static Section SplitSection(const std::string& text) {
    Section section;
    for (auto& list : Split(text, '+')) section.Add(Split(list, ','));
    return section;
}
static List<Section> SplitAnswer(const std::string& answer) {
    List<Section> sections;
    for (auto& text : Split(answer, '*')) sections.Add(SplitSection(text));
    return sections;
}

// Reads what the character of the opponent with this number can do.
static void ReadCharacter(Duelist& opponent, const List<Section>& sections, int number) {
    using namespace GameFormulas;
    auto basicValue = [&](int list) { return sections[0][list][number]; };
    auto bonusValue = [&](int list) { return sections[1][list][number]; };
    opponent.id = basicValue(Basic::Id);
    int strength = PlayerStr(ParseInt(basicValue(Basic::Strength)));
    int vitality = PlayerVit(ParseInt(basicValue(Basic::Vitality)));
    int intelligence = PlayerInt(ParseInt(basicValue(Basic::Intelligence)));
    opponent.attackMin = PlayerMinATK(opponent.level, strength, ParseDouble(bonusValue(Bonus::WeaponMin)));
    opponent.attackMax = PlayerMaxATK(opponent.level, strength, ParseDouble(bonusValue(Bonus::WeaponMax)));
    opponent.defense = PlayerTotalDefense(PlayerBaseDefense(float(strength)), ParseDouble(bonusValue(Bonus::Armor)));
    opponent.maxHp = PlayerHP(opponent.level, vitality, float(ParseDouble(bonusValue(Bonus::Hp))));
    opponent.maxMp = PlayerMP(opponent.level, intelligence, float(ParseDouble(bonusValue(Bonus::Mp))));
}

constexpr int companionsEach = 4;

// Reads the companions of the opponent with this number. Without a name, the place in his team is empty.
static List<DuelCompanion> ReadCompanions(const Section& section, int number) {
    constexpr int ownerLists = 1;  // the section begins with a list of the owners' names
    List<DuelCompanion> companions;
    for (int place = number * companionsEach; place < (number + 1) * companionsEach; place++) {
        auto valueOf = [&section, place](int list) { return section[ownerLists + list][place]; };
        if (!valueOf(Pet::Name).empty()) companions.Add(ReadCompanion(valueOf));
    }
    return companions;
}

List<Duelist> PVPDataHandler::Read(const std::string& answer, const DuelKind& kind) {
    const List<Section> sections = SplitAnswer(answer);
    const List<std::string>& names = sections[0][Basic::Name];
    const int opponents = names[0].empty() ? 0 : names.Count();
    List<Duelist> all;
    for (int number = 0; number < opponents; number++) {
        auto basicValue = [&sections, number](int list) { return sections[0][list][number]; };
        Duelist opponent{.name = basicValue(Basic::Name),
                         .reputation = basicValue(Basic::Reputation),
                         .gender = ParseInt(basicValue(Basic::Gender)),
                         .level = ParseInt(basicValue(Basic::Level))};
        if (kind.characters) ReadCharacter(opponent, sections, number);
        if (kind.companions) opponent.companions = ReadCompanions(sections.back(), number);
        all.Add(std::move(opponent));
    }
    return all;
}

static int GradeNamed(const std::string& name) {
    constexpr const char* grades[] = {"ONESTAR", "TWOSTAR", "THREESTAR", "FOURSTAR", "FIVESTAR", "SIXSTAR"};
    auto grade = std::ranges::find(grades, name);
    return grade == std::end(grades) ? 1 : int(grade - grades) + 1;
}

// What the answer tells of each player who can only be looked at. Then come the names of all his companions, and then
// their grades.
struct ViewOnly {
    enum { Name, Reputation, LevelAndGender, Attack, Defense, ownValues };
};

// `first`: the index of the player's first value.
static Duelist ReadViewOnlyPlayer(const List<std::string>& values, int first) {
    const List<std::string> levelAndGender = Split(values[first + ViewOnly::LevelAndGender], '-');
    const double attack = ParseDouble(values[first + ViewOnly::Attack]);
    return {.name = values[first + ViewOnly::Name],
            .reputation = values[first + ViewOnly::Reputation],
            .gender = ParseInt(levelAndGender[1]),
            .level = ParseInt(levelAndGender[0]),
            .attackMin = attack,
            .attackMax = attack,
            .defense = ParseDouble(values[first + ViewOnly::Defense]),
            .isViewOnly = true};
}

static List<DuelCompanion> ReadViewOnlyCompanions(const List<std::string>& values, int firstName) {
    List<DuelCompanion> companions;
    for (int name = firstName; name < firstName + companionsEach; name++)
        if (!values[name].empty())
            companions.Add({.name = values[name], .grade = GradeNamed(values[name + companionsEach])});
    return companions;
}

// The answer begins with four values that are not needed here; then come those of each player.
List<Duelist> PVPDataHandler::ReadViewOnlyPlayers(const std::string& answer, const DuelKind& kind) {
    constexpr int unneededValues = 4, ownValues = ViewOnly::ownValues;
    const int valuesPerPlayer = kind.companions ? ownValues + 2 * companionsEach : ownValues;
    const List<std::string> values = Split(answer, ',');
    List<Duelist> all;
    for (int first = unneededValues; first + valuesPerPlayer <= values.Count(); first += valuesPerPlayer) {
        Duelist player = ReadViewOnlyPlayer(values, first);
        if (kind.companions) player.companions = ReadViewOnlyCompanions(values, first + ownValues);
        all.Add(std::move(player));
    }
    return all;
}

// Returns the server's answer, or "" if the request has failed.
static TaskOf<std::string> AskForQuickmatch() {
    auto answer = std::make_shared<std::string>();
    co_await OlderRequest::Post("PVP_Opponent_Data/CompanionVsCompanion/Quickmatch_CompanionVsCompanion", {},
                                [answer](const std::string& text) { *answer = text; });
    co_return *answer;
}

// The answer has two sections: the opponent's own values, then his companions'. Throws if it can't be read.
static Duelist ReadQuickmatch(const std::string& answer) {
    const List<std::string> sections = Split(answer, '*');
    const List<std::string> own = Split(sections[0], ',');
    Duelist opponent{.name = own[Basic::Name],
                     .id = own[Basic::Id],
                     .reputation = own[Basic::Reputation],
                     .gender = ParseInt(own[Basic::Gender]),
                     .level = ParseInt(own[Basic::Level])};
    const Section companions = SplitSection(sections[1]);  // one list for each value, such as all names
    for (int i = 0; i < companions[Pet::Name].Count(); i++)
        opponent.companions.Add(ReadCompanion([&companions, i](int value) { return companions[value][i]; }));
    return opponent;
}

// Returns nothing if the server has found no opponent, or if its answer can't be read.
static std::optional<Duelist> OpponentIn(const std::string& answer) {
    std::optional<Duelist> opponent;
    const bool hasFoundOne = answer != "err";
    if (hasFoundOne) Guard("duels", [&opponent, &answer] { opponent = ReadQuickmatch(answer); });
    return opponent;  // still empty if the answer could not be read
}

Task PVPDataHandler::CompanionVsCompanion_Quickmatch() {
    const std::string answer = co_await AskForQuickmatch();
    const bool hasRequestFailed = answer.empty();
    if (hasRequestFailed) co_return;
    const std::optional<Duelist> found = OpponentIn(answer);
    if (!found) {
        DynamicErrorScreen::Say("Error Data Sync");
        co_return;
    }
    opponent = *found;
    const DuelKind& kind = DuelKind::all[DuelKind::CompanionBrawl];
    ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING = kind.hud;  // chooses this kind of duel
    EnterDuel();
}

void PVPDataHandler::EnterDuel() { Ways::To("Duel"); }
static const bool destinationRegistered = [] {
    LoadingFirst::Destinations().push_back({"Duel", {}, {}});
    return true;
}();

CHARACTER_SECTION(Character_Basic_Stat) {  // CharacterSections.cpp reads the other values of this section
    PlayerReputationPoints = section["Char_PVPPOINTS"].AsText();  // some servers tell them only after a duel
}
