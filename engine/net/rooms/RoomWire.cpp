#include "engine/net/rooms/RoomWire.h"

#include <cmath>
#include <cstring>

namespace engine {

const Value* FindProp(const Props& props, std::string_view name) {
    for (auto& [key, value] : props)
        if (key == name) return &value;
    return nullptr;
}

void MergeProps(Props& into, const Props& changes) {
    for (auto& [key, value] : changes) {
        const bool isEmpty = std::holds_alternative<std::monostate>(value);
        auto old = std::find_if(into.begin(), into.end(), [&](auto& entry) { return entry.first == key; });
        if (old == into.end()) {
            if (!isEmpty) into.emplace_back(key, value);
        } else if (isEmpty)
            into.erase(old);
        else
            old->second = value;
    }
}

namespace roomwire {

template <class T>
static void WriteRaw(std::string& bytes, T value) {
    char raw[sizeof value];
    std::memcpy(raw, &value, sizeof value);
    bytes.append(raw, sizeof value);
}
void Writer::Int(std::int32_t value) { WriteRaw(bytes, value); }
template <class T>
static T CheckFinite(T value) {
    if (!std::isfinite(value)) Fail("a message between players holds a number that is none");
    return value;
}
void Writer::Float(float value) { WriteRaw(bytes, CheckFinite(value)); }
void Writer::Double(double value) { WriteRaw(bytes, CheckFinite(value)); }
void Writer::Text(std::string_view text) {
    Int(std::int32_t(text.size()));
    bytes += text;
}

// One function for each type that a Value can hold. A list begins with its length.
static void WriteValue(Writer& w, std::monostate) {}
static void WriteValue(Writer& w, bool value) { w.Byte(value); }
static void WriteValue(Writer& w, std::uint8_t value) { w.Byte(value); }
static void WriteValue(Writer& w, int value) { w.Int(value); }
static void WriteValue(Writer& w, float value) { w.Float(value); }
static void WriteValue(Writer& w, double value) { w.Double(value); }
static void WriteValue(Writer& w, const std::string& value) { w.Text(value); }
static void WriteValue(Writer& w, Vec3 v) {
    w.Float(v.x);
    w.Float(v.y);
    w.Float(v.z);
}
static void WriteValue(Writer& w, Quat q) {
    w.Float(q.x);
    w.Float(q.y);
    w.Float(q.z);
    w.Float(q.w);
}
static void WriteValue(Writer& w, PlayerId player) { w.Int(player.actor); }
static void WriteValue(Writer&, const Ref<Node>&) { Fail("an object cannot be sent to other players"); }
template <class T>
static void WriteValue(Writer& w, const std::vector<T>& list) {
    w.Int(std::int32_t(list.size()));
    for (auto& value : list) WriteValue(w, value);
}

void Writer::Put(const Value& value) {
    Byte(std::uint8_t(value.index()));
    std::visit([this](auto& held) { WriteValue(*this, held); }, value);
}
void Writer::Put(const Values& values) {
    Int(std::int32_t(values.size()));
    for (auto& value : values) Put(value);
}
void Writer::Put(const Props& props) {
    Int(std::int32_t(props.size()));
    for (auto& [key, value] : props) {
        Text(key);
        Put(value);
    }
}

void FailInvalidRecord() { Fail("a record from another player is too long"); }

std::string_view Reader::Take(std::size_t count) {
    if (count > left.size()) Fail("a message from the room service is cut short");
    auto taken = left.substr(0, count);
    left.remove_prefix(count);
    return taken;
}
template <class T>
static T ReadRaw(std::string_view bytes) {
    T value;
    std::memcpy(&value, bytes.data(), sizeof value);
    return value;
}
std::uint8_t Reader::Byte() { return std::uint8_t(Take(1)[0]); }
std::int32_t Reader::Int() { return ReadRaw<std::int32_t>(Take(4)); }
float Reader::Float() { return CheckFinite(ReadRaw<float>(Take(4))); }
double Reader::Double() { return CheckFinite(ReadRaw<double>(Take(8))); }
std::size_t Reader::Count(std::size_t minItemBytes) {
    std::int32_t count = Int();
    if (count < 0 || std::size_t(count) * minItemBytes > left.size())
        Fail("a message from the room service holds a wrong length");
    return std::size_t(count);
}
std::string Reader::Text() { return std::string(Take(Count(1))); }

static void ReadValue(Reader&, std::monostate&) {}
static void ReadValue(Reader& r, bool& value) { value = r.Byte() != 0; }
static void ReadValue(Reader& r, std::uint8_t& value) { value = r.Byte(); }
static void ReadValue(Reader& r, int& value) { value = r.Int(); }
static void ReadValue(Reader& r, float& value) { value = r.Float(); }
static void ReadValue(Reader& r, double& value) { value = r.Double(); }
static void ReadValue(Reader& r, std::string& value) { value = r.Text(); }
// Far away a float has no room for small steps, so loops that move something step by step would never end.
static void ReadValue(Reader& r, Vec3& v) {
    constexpr float farthest = 1e5f;
    for (float* part : {&v.x, &v.y, &v.z}) {
        *part = r.Float();
        if (std::abs(*part) > farthest) Fail("a message between players holds a place out of reach");
    }
}
static void ReadValue(Reader& r, Quat& q) {
    q.x = r.Float();
    q.y = r.Float();
    q.z = r.Float();
    q.w = r.Float();
}
static void ReadValue(Reader& r, PlayerId& player) { player.actor = r.Int(); }
static void ReadValue(Reader&, Ref<Node>&) { Fail("a message from the room service holds a value of no known kind"); }
template <class T>
static void ReadValue(Reader& r, std::vector<T>& list) {
    std::int32_t count = r.Int();
    if (count < 0 || std::size_t(count) > r.PeekRest().size())
        Fail("a message from the room service holds a wrong length");
    for (std::int32_t i = 0; i < count; i++) ReadValue(r, list.emplace_back());
}

template <std::size_t I = 0>
static Value GetValue(Reader& r, std::size_t kind) {
    if constexpr (I < std::variant_size_v<ValueVariant>) {
        if (kind != I) return GetValue<I + 1>(r, kind);  // tries the next kind
        std::variant_alternative_t<I, ValueVariant> value{};
        ReadValue(r, value);
        return Value(std::move(value));
    } else
        Fail("a message from the room service holds a value of no known kind");
}
Value Reader::OneValue() { return GetValue(*this, Byte()); }
Values Reader::ValueList() {
    constexpr std::size_t minValueBytes = 1;  // its kind
    Values values(Count(minValueBytes));
    for (auto& value : values) value = OneValue();
    return values;
}
Props Reader::PropList() {
    constexpr std::size_t minPropBytes = 5;  // the length of its name, and the kind of its value
    Props props;
    for (std::size_t left = Count(minPropBytes); left > 0; left--) {
        std::string key = Text();
        props.emplace_back(std::move(key), OneValue());
    }
    return props;
}

}  // namespace roomwire
}  // namespace engine
