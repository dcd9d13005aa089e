// Reads JSON, mostly the servers' answers. A missing key is no error: it gives a placeholder that reads as 0 or "".
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A view of one node; copies share the document. Members keep their order, numbers the way they were written.
//
// Three kinds of node have no value:
// - null, if the JSON says null;
// - a placeholder, for a key that an object lacks or an index that an array lacks. It reads as 0 or "", and all that is
// asked of it is a placeholder, too;
// - an absent node, for a key or index of a text or number, or an index that an object lacks. Any use of it throws.
class JSONNode {
public:
    enum class Kind : std::uint8_t { Absent, Placeholder, Null, Bool, Number, Text, Array, Object };

    JSONNode() = default;  // an absent node
    // Throws if the text is not valid JSON, or if its top is neither an object nor an array.
    static JSONNode Parse(std::string_view text);

    JSONNode operator[](std::string_view key) const;
    JSONNode operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    JSONNode operator[](int index) const;
    int Count() const;
    std::string_view Key(int index) const;  // the key of an object's member; throws if there is none
    bool HasKey(std::string_view key) const;
    Kind kind() const { return kind_; }
    bool IsNull() const { return kind_ == Kind::Null; }
    bool IsMissing() const { return kind_ == Kind::Absent || kind_ == Kind::Placeholder; }
    explicit operator bool() const { return kind_ != Kind::Absent; }

    std::string Value() const;    // the text itself, a number as written, "true", "null"; empty for the others
    std::string AsText() const;   // the same, but empty for null
    int AsInt() const;            // decimals are cut off, and the result is clamped to the range of an int
    std::int64_t AsLong() const;  // rounded, halves to the even neighbour; throws if the number is too large
    float AsFloat() const;
    double AsDouble() const;
    bool AsBool() const;
    std::string ToString() const;           // compact JSON with every quote removed; empty for null
    std::string ToString_NoReplce() const;  // compact JSON

private:
    struct Item {
        std::uint32_t start = 0, count = 0;  // in `store` for a text or number, in `children` for an array or object
        std::uint32_t key = 0, keyLength = 0;
        Kind kind = Kind::Null;
    };
    struct Document;
    friend class JsonParser;
    JSONNode(std::shared_ptr<const Document> document, std::uint32_t item);
    static JSONNode Placeholder();
    static JSONNode Absent(std::string what);
    [[noreturn]] void FailUseOfAbsentNode(std::string_view attemptedUse) const;
    const Item& At() const;
    std::string_view Text() const;
    void Write(std::string& json, std::uint32_t item) const;

    std::shared_ptr<const Document> document;
    std::uint32_t item = 0;
    Kind kind_ = Kind::Absent;
};

class JSON {
public:
    // Parses a server's answer and sets `node` to its member called `root`. Returns the "retCode" of that member.
    static int Parse(std::string_view text, std::string_view root, JSONNode& node);
};

}  // namespace engine
