#include "game/battle/bosses/SharedBoss.h"

#include "engine/core/Time.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/rules/Exchange.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"

using namespace GameInformation;

FIELDS(SharedBoss, Component)

static Ref<SharedBoss> now;  // a fight has at most one

// --- The damage chart. Its rows are found by name, since a player who reconnects gets a new number in the room.

namespace {
struct DamageChart {  // the chart as lists: in this form it is sent, and kept in the room's properties
    std::vector<double> damages;
    std::vector<std::string> names, guilds;
    std::vector<int> ids;
    std::vector<std::uint8_t> characters;

    static DamageChart Now() {
        DamageChart chart;
        for (auto& row : DamageGraphData) {
            chart.damages.push_back(row.totaldamage);
            chart.names.push_back(row.name);
            chart.guilds.push_back(row.guildName);
            chart.ids.push_back(row.id);
            chart.characters.push_back(std::uint8_t(row.characterPlayer));
        }
        return chart;
    }
};
}  // namespace

static PlayerDamageData& GetOrAddRow(const std::string& name) {
    for (auto& row : DamageGraphData)
        if (row.name == name) return row;
    DamageGraphData.Add({.name = name});
    return DamageGraphData[DamageGraphData.Count() - 1];
}

static void UpdateTotalDamage() {
    roomTotalDamage = 0;
    for (auto& row : DamageGraphData) roomTotalDamage += row.totaldamage;
}

// Damage only grows: if two players' games know different values for a player, the higher one is right.
static void MergeDamageChart(const DamageChart& told) {
    constexpr std::size_t most = 200;
    std::size_t rows = told.names.size();
    if (rows > most || told.damages.size() != rows || told.guilds.size() != rows) Fail("a chart with gaps");
    for (std::size_t i = 0; i < rows; i++) {
        if (!std::isfinite(told.damages[i]) || told.names[i].empty()) continue;
        PlayerDamageData& row = GetOrAddRow(told.names[i]);
        row.totaldamage = std::max(row.totaldamage, told.damages[i]);
        row.guildName = told.guilds[i];
        if (i < told.ids.size()) row.id = told.ids[i];
        if (i < told.characters.size()) row.characterPlayer = told.characters[i] ? 1 : 0;
    }
    UpdateTotalDamage();
}

void SharedBoss::AddPlayerDamage(int player, double damage) {
    RoomClient& room = RoomClient::Game();
    const bool isOwnPlayer = !player || player == room.Local().actor;
    if (isOwnPlayer) {
        auto& row = GetOrAddRow(FinalUsername);
        row.totaldamage += damage;
        row.guildName = GuildNames;
        row.id = myPhotonView ? myPhotonView->id : 0;
        row.characterPlayer = CharacterPlayer;
    } else if (auto* who = room.FindPlayer(player)) {
        auto& row = GetOrAddRow(who->name);
        row.totaldamage += damage;
        row.guildName = GetPropAs<std::string>(who->props, "GuildName");
        row.id = GetPropAs<int>(who->props, "ViewID");
        row.characterPlayer = GetPropAs<int>(who->props, "Gender");
    }
    UpdateTotalDamage();
    hasUnsavedDamage = true;
    if (info->Dead()) Save();  // at once, as everybody may leave now
}

void SharedBoss::AddLateDamage(int player, double damage) {
    auto* who = RoomClient::Game().FindPlayer(player);
    if (!who) return;
    double highest = 0;
    for (auto& row : DamageGraphData) highest = std::max(highest, row.totaldamage);
    const double dealt = GetOrAddRow(who->name).totaldamage;
    const double allowed = highest - 1 - dealt;  // so that he never comes level with the one who has dealt the most
    if (allowed > 0) AddPlayerDamage(player, std::min(damage, allowed));
}

void SharedBoss::State(Exchange& with) {
    DamageChart chart = DamageChart::Now();
    int rows = int(chart.names.size());
    with(rows);
    if (rows > 0) {
        with(chart.damages);
        with(chart.names);
        with(chart.guilds);
        with(chart.ids);
        with(chart.characters);
    }
    with(roomTotalDamage);
    if (with.IsReading()) MergeDamageChart(chart);
}

// --- Health and chart in the room's properties

static const Props* JoinedRoomProps() {
    auto* room = Here::IsSolo() || Here::Waiting() ? nullptr : RoomClient::Game().GetRoom();
    return room ? &room->props : nullptr;
}

static void ShareHealthAndDamages(double health) {
    DamageChart chart = DamageChart::Now();
    RoomClient::Game().SetRoomProps(
        {{"BossHP", health}, {"Damages", chart.damages}, {"Names", chart.names}, {"Guilds", chart.guilds}});
}

void SharedBoss::Save() {
    if (!JoinedRoomProps() || !Here::IsRoomMaster()) return;
    constexpr double between = 2;
    nextSaveTime = Time::RealSecondsSinceStart() + between;
    hasUnsavedDamage = false;
    ShareHealthAndDamages(std::max(info->tempEnemyHp, 0.));
}

void SharedBoss::ReportBossDeath() {
    if (JoinedRoomProps() && Here::IsRoomMaster() && !IsDeadInRoomProperties()) ShareHealthAndDamages(0);
}

bool SharedBoss::IsDeadInRoomProperties() {
    auto* room = JoinedRoomProps();
    auto* health = room ? FindProp(*room, "BossHP") : nullptr;
    return health && Convert<double>(*health) < 1;
}

void SharedBoss::LoadFromRoom() {
    auto* room = JoinedRoomProps();
    auto* health = room ? FindProp(*room, "BossHP") : nullptr;
    if (!health) return;
    info->LowerHealthTo(Convert<double>(*health));
    DamageChart chart;
    for (auto [name, list] : {std::pair("Names", &chart.names), {"Guilds", &chart.guilds}})
        if (auto* told = FindProp(*room, name)) *list = ConvertExactly<std::vector<std::string>>(*told);
    if (auto* told = FindProp(*room, "Damages")) chart.damages = ConvertExactly<std::vector<double>>(*told);
    MergeDamageChart(chart);
}

Ref<EnemyInfo> SharedBoss::Boss() { return now ? now->info : Ref<EnemyInfo>(); }
void SharedBoss::Leave() {
    if (now) now->Save();
}

// --- Creation, a new master, regular saving

void SharedBoss::OnCreated() {
    now = this;
    info = node->Get<EnemyInfo>();
    info->shared = this;
    RoomClient::Game().AddReceiver(this, this);
    LoadFromRoom();
}

void SharedBoss::OnMasterChanged(const RoomPlayer& master) {
    if (!master.isLocal) return;
    LoadFromRoom();
    // the boss's health was used up just before the old master left, so it dies now, in the new master's game
    if (info->Dead() && !info->wasDead) info->EnemyTakeDamage(1, Strike::Sword, 0);
}

void SharedBoss::OnFrame() {
    if (hasUnsavedDamage && Time::RealSecondsSinceStart() >= nextSaveTime) Save();
}
