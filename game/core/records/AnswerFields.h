// Fills records from the server's answers, with a table of keys and fields:
//
//   constexpr AnswerField<PetItem> fields[] = {{"Heal_HP", &PetItem::PetAdditionalHpToPlayer}, ...};
//   ReadFields(pet, node, fields);
//
// If the answer lacks a field, it becomes 0 or "", and an error is logged unless the call says
// `ReadFields<allowMissing>`.
#pragma once
#include <variant>

#include "engine/data/Json.h"
#include "game/core/Game.h"

template <class Record>
struct AnswerField {
    const char* key;
    std::variant<int Record::*, float Record::*, double Record::*, std::int64_t Record::*, std::string Record::*,
                 bool Record::*>
        field;
};

constexpr bool allowMissing = true;
inline std::string answeredRequest;  // address of the request whose answer is read now, for errors

// `readText` is the function of JSONNode that reads the texts.
template <bool lacksSome = false, class Record, std::size_t N>
void ReadFields(Record& record, const JSONNode& node, const AnswerField<Record> (&fields)[N],
                std::string (JSONNode::*readText)() const = &JSONNode::AsText) {
    for (auto& [key, field] : fields) {
        JSONNode value = node[key];
        if (!lacksSome && value.IsMissing())
            LogError((answeredRequest.empty() ? "An answer" : "The answer of " + answeredRequest) + " has no \"" +
                     std::string(key) + "\": " + node.ToString_NoReplce().substr(0, 120));
        std::visit(
            [&]<class T>(T Record::*member) {
                if constexpr (std::is_same_v<T, std::string>)
                    record.*member = (value.*readText)();
                else if constexpr (std::is_same_v<T, int>)
                    record.*member = value.AsInt();
                else if constexpr (std::is_same_v<T, std::int64_t>)
                    record.*member = value.AsLong();
                else if constexpr (std::is_same_v<T, bool>)
                    record.*member = value.AsInt() == 1;
                else
                    record.*member = T(value.AsDouble());
            },
            field);
    }
}
