#include "engine/core/ClassInfo.h"

#include <charconv>
#include <cstdio>

#include "engine/core/Node.h"

namespace engine {

static std::unordered_map<std::string_view, const ClassInfo*>& Classes() {
    static std::unordered_map<std::string_view, const ClassInfo*> classes;
    return classes;
}

void detail::Register(ClassInfo& info) {
    if (info.create && !Classes().emplace(info.name, &info).second)
        Fail("two components are called " + std::string(info.name) + ": templates could find only one");
}

const ClassInfo* FindClass(std::string_view name) {
    auto found = Classes().find(name);
    return found == Classes().end() ? nullptr : found->second;
}

const Field* ClassInfo::FindField(std::string_view wanted) const {
    for (auto* info = this; info; info = info->base)
        for (auto& field : info->fields)
            if (field.name == wanted) return &field;
    return nullptr;
}

static const Operation* FindInOperationLists(const ClassInfo* info, std::span<const Operation> ClassInfo::*list,
                                             std::string_view name, int arguments) {
    for (; info; info = info->base)
        for (auto& operation : info->*list)
            if (operation.name == name && (arguments < 0 || operation.argumentCount == arguments)) return &operation;
    return nullptr;
}
const Operation* ClassInfo::FindOperation(std::string_view wanted, int argumentCount) const {
    return FindInOperationLists(this, &ClassInfo::calls, wanted, argumentCount);
}
const Operation* ClassInfo::FindPeerCallableOperation(std::string_view wanted, std::span<const Value> arguments,
                                                      bool byOwner) const {
    // Found if none fits: calling it then fails with a message about the arguments.
    const Operation* unfit = nullptr;
    for (auto list : {&ClassInfo::peerCallableOperations, &ClassInfo::ownerCallableOperations}) {
        if (list == &ClassInfo::ownerCallableOperations && !byOwner) break;
        for (auto* info = this; info; info = info->base)
            for (auto& operation : info->*list) {
                if (operation.name != wanted || operation.argumentCount != int(arguments.size())) continue;
                if (operation.fits(arguments)) return &operation;
                if (!unfit) unfit = &operation;
            }
    }
    return unfit;
}

bool ClassInfo::Is(const ClassInfo& other) const {
    for (auto* info = this; info; info = info->base)
        if (info == &other) return true;
    return false;
}

namespace detail {

bool ParseNumber(std::string_view text, double& number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && !text.empty();
}

bool ParseNumberList(std::string_view text, float* numbers, int count) {
    int least = count == 3 ? 2 : count;  // the z of a 3D point may be left out
    for (int i = 0; i < count; i++) {
        auto comma = text.find(',');
        double number;
        if (!ParseNumber(text.substr(0, comma), number)) return false;
        numbers[i] = float(number);
        bool isLast = comma == text.npos;
        if (isLast) return i + 1 >= least;
        text.remove_prefix(comma + 1);
    }
    return false;
}

bool ParseColor(std::string_view text, Color& color) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return false;
    unsigned bits = 0;
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    bool hasAlpha = text.size() == 9;
    color = hasAlpha ? Color::Hex(bits >> 8, float(bits & 255) / 255) : Color::Hex(bits);
    return true;
}

// Returns null if the character has no short escape.
static const char* FindShortEscape(char c) {
    switch (c) {
        case '"':
            return "\\\"";
        case '\\':
            return "\\\\";
        case '\n':
            return "\\n";
        case '\r':
            return "\\r";
        case '\t':
            return "\\t";
        case '\b':
            return "\\b";
        case '\f':
            return "\\f";
        default:
            return nullptr;
    }
}
static void WriteEscapedByCode(std::string& json, char c) {  // like "\u001B"
    char escape[8];
    std::snprintf(escape, sizeof escape, "\\u%04X", c);
    json += escape;
}

void WriteText(std::string& json, std::string_view text) {
    json += '"';
    for (char c : text) {
        const bool isControlCharacter = static_cast<unsigned char>(c) < 0x20;
        if (const char* escape = FindShortEscape(c))
            json += escape;
        else if (isControlCharacter)
            WriteEscapedByCode(json, c);
        else
            json += c;
    }
    json += '"';
}

template <class T>
static void WriteShortestNumber(std::string& json, T number) {
    bool isFinite = number - number == 0;
    if (!isFinite) {  // JSON cannot hold infinity or NaN
        json += '0';
        return;
    }
    char text[40];
    json.append(text, std::to_chars(text, text + sizeof text, number).ptr);
}
void WriteNumber(std::string& json, double number) { WriteShortestNumber(json, number); }
void WriteNumber(std::string& json, float number) { WriteShortestNumber(json, number); }
void WriteNumber(std::string& json, std::int64_t number) { json += std::to_string(number); }

static void WriteRecord(const ClassInfo& info, const void* record, std::string& json) {
    json += '{';
    bool first = true;
    for (auto& field : info.fields) {
        if (!first) json += ',';
        first = false;
        WriteText(json, field.name);
        json += ':';
        WriteField(*field.type, field.In(record), json);
    }
    json += '}';
}

void WriteField(const FieldType& type, const void* field, std::string& json) {
    switch (type.kind) {
        case FieldType::Kind::Record:
            return WriteRecord(*type.record, field, json);
        case FieldType::Kind::List:
            json += '[';
            for (std::size_t i = 0; i < type.count(field); i++) {
                if (i) json += ',';
                WriteField(*type.element, type.at(const_cast<void*>(field), i), json);
            }
            json += ']';
            return;
        default:
            if (type.write)
                type.write(field, json);
            else
                json += "null";
    }
}

}  // namespace detail
}  // namespace engine
