// Records from JSON, by the class lists.
#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"

namespace engine {

double detail::ReadNumber(const JSONNode& node) { return node.AsDouble(); }
std::int64_t detail::ReadWhole(const JSONNode& node) {
    if (node.kind() == JSONNode::Kind::Bool) return node.AsBool();
    double number = node.AsDouble();
    return number == std::trunc(number) ? node.AsLong() : ToLong(number);
}
std::string detail::ReadText(const JSONNode& node) { return node.AsText(); }

static void ReadField(const FieldType& type, void* field, const JSONNode& node) {
    if (type.kind == FieldType::Kind::Record) return detail::ReadRecord(*type.record, field, node);
    if (type.kind == FieldType::Kind::List) {
        if (node.kind() != JSONNode::Kind::Array) return;
        std::size_t count = std::size_t(node.Count());
        if (!type.resize(field, count)) count = type.count(field);  // fixed: what has room
        for (std::size_t i = 0; i < count; i++) ReadField(*type.element, type.at(field, i), node[int(i)]);
        return;
    }
    if (type.read) type.read(field, node);
}

void detail::ReadRecord(const ClassInfo& info, void* record, const JSONNode& node) {
    for (auto& field : info.fields)
        if (JSONNode member = node[field.name]; !member.IsMissing()) ReadField(*field.type, field.In(record), member);
}

bool ReadJson(const ClassInfo& info, void* record, std::string_view text) {
    try {
        JSONNode node = JSONNode::Parse(text);
        if (node.kind() != JSONNode::Kind::Object) return false;
        detail::ReadRecord(info, record, node);
        return true;
    } catch (const Failure&) {
        return false;
    }
}

}  // namespace engine
