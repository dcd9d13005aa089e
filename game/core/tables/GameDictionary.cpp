#include "game/core/tables/GameDictionary.h"

#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/tables/TableReader.h"
#include "game/net/WWWUtility.h"

void TableReader::One(std::string_view table, const Read& read, Severity ifDamaged) {
    bool whole = Guard(table, [&] {
        JSONNode node = answer;
        for (auto& step : Split(table, '/')) {
            if (node.kind() == JSONNode::Kind::Array && !node.Count()) return;  // how some servers write an empty table
            node = node.kind() == JSONNode::Kind::Array ? node[ParseInt(step)] : node[step];
            if (node.IsNull() || node.IsMissing()) return;
        }
        read(node);
    });
    if (!whole && ifDamaged == Severity::Fatal) fit = false;
}

void TableReader::Each(std::string_view table, const Read& readRow, Severity loss) {
    auto readAll = [&](const JSONNode& rows) {
        if (rows.kind() != JSONNode::Kind::Array) Fail("it is no list");
        int lost = 0;
        std::string reason;
        for (int i = 0; i < rows.Count(); i++) {
            try {
                readRow(rows[i]);
            } catch (const std::exception& failure) {
                if (!lost) reason = failure.what();
                lost++;
            }
        }
        if (lost) Fail(Format("{0} of {1} rows left out, the first because {2}", lost, rows.Count(), reason));
    };
    One(table, readAll, loss);
}

void GameDictionary::gameData(const JSONNode& answer) {
    if (answer.kind() != JSONNode::Kind::Object || !answer.Count()) Fail("the answer holds no tables");
    TableReader tables(answer);
    ReadItems(tables);
    ReadCompanions(tables);
    ReadAccessories(tables);
    ReadRecipes(tables);
    ReadDungeons(tables);
    ReadShop(tables);
    if (!tables.HasNoFatalError()) Fail("tables came damaged that nobody can play without");
}

static Task RequestTables(void (*take)(const JSONNode& answer)) {
    co_await WWWUtility::Post(
        "LoadPlayerData_SP/Game_StaticData/renew_GetGameCompDictionary", {{"uuid", GameInformation::userUniqueID}},
        [take](const std::string& text) { take(WWWUtility::Open(text, "getGameCompDictionary")); });
}

Task GameDictionary::LoadAllData() {
    if (IsLoadedAll) co_return;
    co_await RequestTables([](const JSONNode& answer) {
        gameData(answer["gameData"]);
        for (auto& take : onBuffData) Guard("BuffData", [&] { take(answer["BuffData"]); });
        IsLoadedAll = true;
    });
    if (!IsLoadedAll) Fail("the game's tables could not be loaded");
}

Task GameDictionary::LoadLimitedShop() {
    co_await RequestTables([](const JSONNode& answer) {
        TableReader tables(answer["gameData"]);
        ReadLimitedShop(tables);
    });
}
