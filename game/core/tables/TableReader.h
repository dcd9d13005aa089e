// Reads the tables of one answer row by row. Rows that cannot be read are left out; the log gets one line for each
// table that has such rows.
#pragma once
#include "game/core/records/AnswerFields.h"

class TableReader {
public:
    explicit TableReader(const JSONNode& answer) : answer(answer) {}

    enum class Severity { Bearable, Fatal };  // Fatal: without this whole table nobody can play
    bool HasNoFatalError() const { return fit; }

    // `table` may be a path: "DayDungen/DayDungen_Reward". A table that the answer lacks is skipped.
    using Read = std::function<void(const JSONNode&)>;
    void One(std::string_view table, const Read& read, Severity ifDamaged = Severity::Bearable);
    void Each(std::string_view table, const Read& readRow, Severity loss = Severity::Bearable);

    template <class Row, std::size_t N>
    void Fill(List<Row>& list, std::string_view table, const AnswerField<Row> (&fields)[N],
              Severity ifDamaged = Severity::Bearable) {
        list.clear();
        Each(
            table, [&](const JSONNode& row) { list.Add(Record(row, fields)); }, ifDamaged);
    }
    // Texts stay as they were written: a line break is a backslash and an n, as in the keys of the language files.
    template <class Row, std::size_t N>
    static Row Record(const JSONNode& row, const AnswerField<Row> (&fields)[N]) {
        Row record;
        ReadFields<allowMissing>(record, row, fields, &JSONNode::ToString);
        return record;
    }
    template <class Row, std::size_t N>
    static List<Row> Records(const JSONNode& rows, const AnswerField<Row> (&fields)[N]) {
        List<Row> records;
        for (int i = 0; i < rows.Count(); i++) records.Add(Record(rows[i], fields));
        return records;
    }

private:
    JSONNode answer;
    bool fit = true;
};

namespace GameDictionary {  // each function replaces the tables of one topic

void ReadItems(TableReader& tables);
void ReadCompanions(TableReader& tables);  // call it after ReadItems, which reads companions' names
void ReadAccessories(TableReader& tables);
void ReadRecipes(TableReader& tables);
void ReadLimitedShop(TableReader& tables);  // ReadRecipes calls it, too
void ReadDungeons(TableReader& tables);
void ReadShop(TableReader& tables);

}  // namespace GameDictionary
