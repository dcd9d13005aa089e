#include "engine/data/Json.h"

#include <charconv>
#include <limits>

#include "engine/core/ClassInfo.h"

namespace engine {

struct JSONNode::Document {
    // The JSON text, then the decoded form of each string that held escapes. For an absent node: the key or index that
    // was asked for.
    std::string store;
    std::vector<Item> items;
    std::vector<std::uint32_t> children;
};

class JsonParser {
public:
    explicit JsonParser(std::string_view text) : document(std::make_shared<JSONNode::Document>()), end(text.size()) {
        if (text.size() > std::numeric_limits<std::uint32_t>::max() / 2) Fail("JSON Parse: the text is too long");
        document->store = text;
        document->items.reserve(text.size() / 12 + 1);
        if (text.starts_with("\xEF\xBB\xBF")) at = 3;
    }

    std::shared_ptr<const JSONNode::Document> Run() {
        SkipBlanks();
        if (Peek() != '{' && Peek() != '[') Fail("JSON Parse: the text is no JSON object");
        Read(0);
        SkipBlanks();
        if (Peek() == '}' || Peek() == ']') Fail("JSON Parse: Too many closing brackets");
        if (at < end) Fail("JSON Parse: there is more text behind the end");
        return std::move(document);
    }

private:
    using Kind = JSONNode::Kind;
    char Peek() const { return at < end ? document->store[at] : '\0'; }
    void SkipBlanks() {
        while (at < end && (document->store[at] == ' ' || document->store[at] == '\n' || document->store[at] == '\r' ||
                            document->store[at] == '\t'))
            at++;
    }
    std::string Place(std::size_t at) const {
        auto before = std::string_view(document->store).substr(0, at);
        auto lines = std::count(before.begin(), before.end(), '\n');
        return (lines ? " in line " + std::to_string(lines + 1) : "") + " at character " +
               std::to_string(at - before.rfind('\n'));
    }
    void Expect(char wanted) {
        SkipBlanks();
        if (Peek() != wanted) Fail("JSON Parse: \"" + std::string(1, wanted) + "\" is missing" + Place(at));
        at++;
    }

    // Reads a value and returns its index in `items`.
    std::uint32_t Read(int depth) {
        if (depth > 500) Fail("JSON Parse: too many levels");
        SkipBlanks();
        auto id = std::uint32_t(document->items.size());
        document->items.emplace_back();
        JSONNode::Item item;
        if (Peek() == '{' || Peek() == '[')
            ReadChildren(item, depth);
        else if (Peek() == '"') {
            item.kind = Kind::Text;
            ReadText(item.start, item.count);
        } else
            ReadWord(item);
        JSONNode::Item& stored = document->items[id];
        stored.kind = item.kind;
        stored.start = item.start;
        stored.count = item.count;
        return id;
    }

    void ReadChildren(JSONNode::Item& item, int depth) {
        bool isObject = Peek() == '{';
        char close = isObject ? '}' : ']';
        item.kind = isObject ? Kind::Object : Kind::Array;
        std::size_t first = open.size();
        at++;
        SkipBlanks();
        bool hasMore = Peek() != close;
        if (!hasMore) at++;
        while (hasMore) {
            open.push_back(ReadChild(isObject, depth));
            std::size_t behind = at;
            SkipBlanks();
            hasMore = Peek() == ',';
            if (!hasMore && Peek() != close)
                Fail("JSON Parse: \",\" or \"" + std::string(1, close) + "\" is missing" + Place(behind));
            at++;
        }
        item.start = std::uint32_t(document->children.size());
        item.count = std::uint32_t(open.size() - first);
        document->children.insert(document->children.end(), open.begin() + std::ptrdiff_t(first), open.end());
        open.resize(first);
    }

    std::uint32_t ReadChild(bool hasKey, int depth) {
        std::uint32_t key = 0, keyLength = 0;
        if (hasKey) {
            SkipBlanks();
            ReadText(key, keyLength);
            Expect(':');
        }
        std::uint32_t child = Read(depth + 1);
        document->items[child].key = key;
        document->items[child].keyLength = keyLength;
        return child;
    }

    void ReadWord(JSONNode::Item& item) {
        item.start = std::uint32_t(at);
        while (at < end && !std::strchr(" \n\r\t,]}:\"{[", document->store[at])) at++;
        item.count = std::uint32_t(at - item.start);
        std::string_view word(document->store.data() + item.start, item.count);
        if (word == "null")
            item.kind = Kind::Null;
        else if (word == "true" || word == "false")
            item.kind = Kind::Bool;
        else if (IsNumber(word))
            item.kind = Kind::Number;
        else
            Fail("JSON Parse: a value is missing" + Place(item.start));
    }

    static bool IsNumber(std::string_view word) {
        double number;
        const char* end = word.data() + word.size();
        return !word.empty() && std::from_chars(word.data(), end, number).ptr == end &&
               word.find_first_of("iInN") == word.npos;  // from_chars also reads "nan" and "infinity"
    }

    void ReadText(std::uint32_t& start, std::uint32_t& length) {
        std::string& store = document->store;
        if (Peek() != '"') Fail("JSON Parse: Quotation marks seems to be messed up.");
        at++;
        std::size_t from = at;
        while (at < end && store[at] != '"' && store[at] != '\\') at++;
        bool hasEscapes = Peek() != '"';
        if (!hasEscapes) {
            start = std::uint32_t(from);
            length = std::uint32_t(at - from);
            at++;
            return;
        }
        // The text without its escapes is stored behind the JSON.
        std::string decoded = store.substr(from, at - from);
        ReadEscapedText(decoded);
        start = std::uint32_t(store.size());
        length = std::uint32_t(decoded.size());
        store += decoded;
    }

    // Reads the rest of a text, and its closing quotation mark.
    void ReadEscapedText(std::string& text) {
        const std::string& store = document->store;
        while (at < end && store[at] != '"') {
            const bool isEscape = store[at] == '\\';
            if (isEscape) at++;
            if (at >= end) break;
            const char c = store[at];
            at++;
            if (isEscape && c == 'u')
                ReadUnicodeEscape(text);
            else
                text += isEscape ? MeaningOfEscape(c) : c;
        }
        if (at >= end) Fail("JSON Parse: Quotation marks seems to be messed up.");
        at++;
    }
    static char MeaningOfEscape(char c) {  // of "\n", for example, a line break
        switch (c) {
            case 'n':
                return '\n';
            case 'r':
                return '\r';
            case 't':
                return '\t';
            case 'b':
                return '\b';
            case 'f':
                return '\f';
            default:
                return c;
        }
    }

    unsigned ReadHex() {
        unsigned code = 0;
        const char* from = document->store.data() + at;
        if (at + 4 > end || std::from_chars(from, from + 4, code, 16).ptr != from + 4)
            Fail("JSON Parse: an escape is cut short");
        at += 4;
        return code;
    }
    void ReadUnicodeEscape(std::string& text) {
        // Letters beyond 0xFFFF are written as two codes, a surrogate pair, which hold 10 bits each.
        unsigned code = ReadHex();
        bool isFirstHalf = code >= 0xD800 && code < 0xDC00;
        if (isFirstHalf && at + 6 <= end && document->store[at] == '\\' && document->store[at + 1] == 'u') {
            at += 2;
            code = 0x10000 + ((code - 0xD800) << 10) + ((ReadHex() - 0xDC00) & 0x3FF);
        }
        constexpr unsigned replacementSign = 0xFFFD;
        bool isLoneHalf = code >= 0xD800 && code < 0xE000;
        AppendUtf8(text, isLoneHalf ? replacementSign : code);
    }
    static void AppendUtf8(std::string& text, unsigned code) {
        if (code < 0x80)
            text += char(code);
        else if (code < 0x800) {
            text += char(0xC0 | code >> 6);
            text += char(0x80 | (code & 63));
        } else if (code < 0x10000) {
            text += char(0xE0 | code >> 12);
            text += char(0x80 | (code >> 6 & 63));
            text += char(0x80 | (code & 63));
        } else {
            text += char(0xF0 | code >> 18);
            text += char(0x80 | (code >> 12 & 63));
            text += char(0x80 | (code >> 6 & 63));
            text += char(0x80 | (code & 63));
        }
    }

    std::shared_ptr<JSONNode::Document> document;
    std::size_t at = 0, end;
    std::vector<std::uint32_t> open;  // the children of all arrays and objects that are being read
};

JSONNode::JSONNode(std::shared_ptr<const Document> from, std::uint32_t id)
    : document(std::move(from)), item(id), kind_(document->items[id].kind) {}

JSONNode JSONNode::Placeholder() {
    JSONNode node;
    node.kind_ = Kind::Placeholder;
    return node;
}

JSONNode JSONNode::Absent(std::string what) {
    auto description = std::make_shared<Document>();  // holds only what is absent, for an error message
    description->store = std::move(what);
    JSONNode node;
    node.document = std::move(description);
    return node;
}
void JSONNode::FailUseOfAbsentNode(std::string_view attemptedUse) const {
    Fail((document ? document->store : "a node") + " was " + std::string(attemptedUse) + ", but is not there");
}

JSONNode JSONNode::Parse(std::string_view text) { return JSONNode(JsonParser(text).Run(), 0); }

const JSONNode::Item& JSONNode::At() const { return document->items[item]; }

std::string_view JSONNode::Text() const { return std::string_view(document->store).substr(At().start, At().count); }

JSONNode JSONNode::operator[](std::string_view key) const {
    switch (kind_) {
        case Kind::Absent:
            FailUseOfAbsentNode("asked for \"" + std::string(key) + "\"");
        case Kind::Object:
            for (std::uint32_t i = At().count; i-- > 0;)  // of two equal keys the later one counts
                if (Key(int(i)) == key) return JSONNode(document, document->children[At().start + i]);
            return Placeholder();
        case Kind::Array:
        case Kind::Placeholder:
            return Placeholder();
        default:
            return Absent("\"" + std::string(key) + "\"");
    }
}

JSONNode JSONNode::operator[](int index) const {
    bool isList = kind_ == Kind::Array || kind_ == Kind::Object;
    if (isList && index >= 0 && std::uint32_t(index) < At().count)
        return JSONNode(document, document->children[At().start + std::uint32_t(index)]);
    if (kind_ == Kind::Placeholder || kind_ == Kind::Array) return Placeholder();
    std::string place = "place " + std::to_string(index);
    if (kind_ == Kind::Absent) FailUseOfAbsentNode("asked for " + place);
    return Absent(place);
}

int JSONNode::Count() const {
    if (kind_ == Kind::Absent) FailUseOfAbsentNode("counted");
    return kind_ == Kind::Array || kind_ == Kind::Object ? int(At().count) : 0;
}

std::string_view JSONNode::Key(int index) const {
    if (kind_ != Kind::Object || index < 0 || std::uint32_t(index) >= At().count)
        Fail("there is no member " + std::to_string(index));
    const Item& child = document->items[document->children[At().start + std::uint32_t(index)]];
    return std::string_view(document->store).substr(child.key, child.keyLength);
}

bool JSONNode::HasKey(std::string_view key) const {
    JSONNode member = (*this)[key];
    return !member.IsMissing() && !member.IsNull();
}

std::string JSONNode::Value() const {
    if (kind_ == Kind::Absent) FailUseOfAbsentNode("read");
    if (kind_ == Kind::Placeholder || kind_ == Kind::Array || kind_ == Kind::Object) return {};
    return std::string(Text());
}
std::string JSONNode::AsText() const { return kind_ == Kind::Null ? std::string() : Value(); }

double JSONNode::AsDouble() const {
    std::string text = Value();
    std::string_view word = text;  // servers also send numbers as texts, with blanks and signs
    while (!word.empty() && word.front() == ' ') word.remove_prefix(1);
    while (!word.empty() && word.back() == ' ') word.remove_suffix(1);
    if (word.starts_with('+')) word.remove_prefix(1);
    double number = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    bool whole = error == std::errc() && end == word.data() + word.size();
    // from_chars also reads "nan" and "inf", which may be a player's name.
    return whole && std::isfinite(number) ? number : 0;
}
float JSONNode::AsFloat() const { return float(AsDouble()); }
int JSONNode::AsInt() const { return ToInt(AsDouble()); }

std::int64_t JSONNode::AsLong() const {
    std::string text = Value();
    std::int64_t whole;  // long ids would lose digits in a double
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), whole);
    if (error == std::errc() && end == text.data() + text.size() && !text.empty()) return whole;
    double number = Round(AsDouble());
    constexpr double tooLarge = 9.2233720368547758e18;  // 2 to the power of 63
    if (!(std::fabs(number) < tooLarge)) Fail("the number " + text + " is too large");
    return std::int64_t(number);
}

bool JSONNode::AsBool() const {
    std::string text = Value();
    for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
    return text != "false" && !text.empty();
}

// Writes an item of the document, with all below it.
void JSONNode::Write(std::string& json, std::uint32_t id) const {
    const std::vector<Item>& items = document->items;
    const std::string_view allTexts = document->store;
    const Item& item = items[id];
    const bool isObject = item.kind == Kind::Object, hasChildren = isObject || item.kind == Kind::Array;
    if (!hasChildren) {
        const std::string_view value = allTexts.substr(item.start, item.count);
        if (item.kind == Kind::Text) return detail::WriteText(json, value);
        json += value;  // a number or a word like "true" stays as it was read
        return;
    }
    json += isObject ? '{' : '[';
    for (std::uint32_t i = 0; i < item.count; i++) {
        if (i > 0) json += ',';
        const std::uint32_t child = document->children[item.start + i];
        if (isObject) {
            detail::WriteText(json, allTexts.substr(items[child].key, items[child].keyLength));
            json += ':';
        }
        Write(json, child);
    }
    json += isObject ? '}' : ']';
}

std::string JSONNode::ToString_NoReplce() const {
    if (kind_ == Kind::Absent) FailUseOfAbsentNode("read");
    if (kind_ == Kind::Placeholder) return "null";
    std::string json;
    Write(json, item);
    return json;
}

std::string JSONNode::ToString() const {
    if (kind_ == Kind::Null || kind_ == Kind::Placeholder) return {};
    std::string json = ToString_NoReplce();
    std::erase(json, '"');
    return json;
}

int JSON::Parse(std::string_view text, std::string_view root, JSONNode& node) {
    node = JSONNode::Parse(text)[root];
    return node["retCode"].AsInt();
}

}  // namespace engine
