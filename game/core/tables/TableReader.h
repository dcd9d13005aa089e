// Takes the tables of one answer apart, row by row. A row that cannot be read is left out; the log tells it once for
// each table.
#pragma once
#include "game/core/records/AnswerFields.h"

class TableReader {
public:
    explicit TableReader(const JSONNode& answer) : answer(answer) {}

    enum class Severity { Bearable, Fatal };  // Fatal: nobody plays while something of this table is damaged
    bool HasNoFatalError() const { return fit; }

    // `table` may lead further in: "DayDungen/DayDungen_Reward". Of one that was not sent nothing is read.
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

namespace GameDictionary {  // by topic, each in place of what was there

void ReadItems(TableReader& tables);
void ReadCompanions(TableReader& tables);  // after the items, whose names they take
void ReadAccessories(TableReader& tables);
void ReadRecipes(TableReader& tables);
void ReadLimitedShop(TableReader& tables);  // as they do, too
void ReadDungeons(TableReader& tables);
void ReadShop(TableReader& tables);

}  // namespace GameDictionary
