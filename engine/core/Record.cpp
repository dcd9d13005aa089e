// Reads records from JSON, by the fields that their RECORD lines list.
#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"

namespace engine {

double detail::ReadNumber(const JSONNode& node) { return node.AsDouble(); }
std::int64_t detail::ReadInteger(const JSONNode& node) {
    if (node.kind() == JSONNode::Kind::Bool) return node.AsBool();
    double number = node.AsDouble();
    return number == std::trunc(number) ? node.AsLong() : ToLong(number);
}
std::string detail::ReadText(const JSONNode& node) { return node.AsText(); }

void detail::ReadField(const FieldType& type, void* field, const JSONNode& node) {
    if (type.kind == FieldType::Kind::Record) {
        for (auto& part : type.record->fields)
            if (JSONNode member = node[part.name]; !member.IsMissing()) ReadField(*part.type, part.In(field), member);
    } else if (type.kind == FieldType::Kind::List) {
        if (node.kind() != JSONNode::Kind::Array) return;
        std::size_t count = std::size_t(node.Count());
        if (!type.resize(field, count)) count = type.count(field);  // a fixed array takes what it has room for
        for (std::size_t i = 0; i < count; i++) ReadField(*type.element, type.at(field, i), node[int(i)]);
    } else if (type.read)
        type.read(field, node);
}

bool ReadJson(const FieldType& type, void* record, std::string_view text) {
    try {
        JSONNode node = JSONNode::Parse(text);
        auto fitting = type.kind == FieldType::Kind::List ? JSONNode::Kind::Array : JSONNode::Kind::Object;
        if (node.kind() != fitting) return false;
        detail::ReadField(type, record, node);
        return true;
    } catch (const Failure&) {
        return false;
    }
}

}  // namespace engine
