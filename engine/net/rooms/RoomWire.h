// The messages between the game and the room service. Reading a damaged message throws.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "engine/core/Value.h"

namespace engine {

using Values = std::vector<Value>;
using Props = std::vector<std::pair<std::string, Value>>;  // names and values, in the order they were set
const Value* FindProp(const Props& props, std::string_view name);
template <class T>
T GetPropAs(const Props& props, std::string_view name) {  // 0 or "" if there is no such prop
    const Value* value = FindProp(props, name);
    return value ? Convert<T>(*value) : T();
}
void MergeProps(Props& into, const Props& changes);  // an empty value removes the prop

struct RoomOptions {
    bool visible = true, open = true;
    int limit = 0;  // most players; 0: no limit
    Props props;
    std::vector<std::string> lobbyProps;  // the props that the lobby shows
};
struct RoomEntry {  // a room in the lobby's list
    std::string name;
    int players = 0, limit = 0;
    Props props;
};

namespace roomwire {

enum class To : std::uint8_t {  // game to service
    Hello,
    Join,
    Leave,
    RoomProps,
    RoomFlags,
    PlayerProps,
    PlayerName,
    SetMaster,
    Call,
    Instantiate,
    Destroy,
    DestroyAll,
    RemoveBufferedCalls,
    Stream,  // changed values of an object; may be lost
    StreamBase,
    Sign  // sign of life: a number that the service returns at once
};
enum class From : std::uint8_t {  // service to game
    Welcome,
    RoomList,
    Joined,
    JoinFailed,
    Left,
    PlayerJoined,
    PlayerLeft,
    Master,
    RoomProps,
    RoomFlags,
    PlayerProps,
    PlayerName,
    Call,
    Instantiated,
    Destroyed,
    DestroyedAll,
    Stream,
    StreamBase,
    BufferedCallsRemoved,
    Sign
};
enum class JoinKind : std::uint8_t { Create, Join, JoinOrCreate, Random };
enum class Target : std::uint8_t { All, Others, Master, AllBuffered, OthersBuffered, One };

// The longest message that a game may send, and the longest that it gets: whoever enters a room hears of all players.
constexpr std::size_t maxMessageBytes = 64 * 1024, maxReceivedBytes = 2 * 1024 * 1024;
// Flags of a call that the service passes on. Buffered: players who join later get it, too. ByOwner: the object's owner
// sent it.
enum CallFlags : std::uint8_t { Buffered = 1, ByOwner = 2 };

// In seconds. The client sends signs of life, which the service returns. Some get lost, also on a line without a gap.
constexpr double heartbeatSeconds = .5, longestOrdinarySilence = 1.5;
// After so much silence a player's line counts as interrupted, the own one and those of others. A master (the player
// whose game controls the room's objects) then stops acting as one, before the service names another.
constexpr double interruptedAfterSilentSeconds = 2, masterReplacedAfterSilentSeconds = 2.5;
constexpr double connectionTimeoutSeconds = 10;  // after so much silence either end drops the connection
// The transport has a limit of its own, which it checks only when it sends a packet again. It is long, so that the
// limit above counts.
constexpr int transportTimeoutMilliseconds = 30000;
[[noreturn]] void FailInvalidRecord();

class Writer {
public:
    std::string bytes;
    void Byte(std::uint8_t value) { bytes += char(value); }
    void Int(std::int32_t value);
    // Both throw for infinity and NaN: an object's copy could never glide back from such a position.
    void Float(float value);
    void Double(double value);
    void Text(std::string_view text);
    void Put(const Value& value);  // throws for a Node, which other players' games cannot find
    void Put(const Values& values);
    void Put(const Props& props);
};

class Reader {
public:
    explicit Reader(std::string_view bytes) : left(bytes) {}
    std::uint8_t Byte();
    std::int32_t Int();
    float Float();
    double Double();
    std::string Text();
    Value OneValue();
    Values ValueList();
    Props PropList();
    bool AtEnd() const { return left.empty(); }
    std::string_view PeekRest() const { return left; }  // all that is still to be read; it stays unread

private:
    std::string_view Take(std::size_t count);
    // Reads a list's length. Throws if the bytes that are left are too few for so many items.
    std::size_t Count(std::size_t minItemBytes);
    std::string_view left;
};

}  // namespace roomwire

// Returns a value that another player's game wrote. Throws if it is not exactly a T. Enums are sent as whole numbers;
// an empty value is read as "".
template <class T>
T ConvertExactly(const Value& value) {
    if constexpr (std::is_enum_v<T>)
        return T(ConvertExactly<int>(value));
    else {
        if constexpr (std::same_as<T, std::string>)
            if (value.index() == 0) return {};
        if (auto* held = std::get_if<T>(&value)) return *held;
        FailConversion(value);
    }
}

// PackRecord puts the fields of a small record into one value, in a fixed order. UnpackRecord reads them again. If the
// value is not exactly such a record, it throws and changes nothing.
template <class... T>
Value PackRecord(const T&... fields) {
    roomwire::Writer out;
    (out.Put(Value(fields)), ...);
    return std::vector<std::uint8_t>(out.bytes.begin(), out.bytes.end());
}
template <class... T>
void UnpackRecord(const Value& value, T&... fields) {
    auto bytes = ConvertExactly<std::vector<std::uint8_t>>(value);
    roomwire::Reader in({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    std::tuple<T...> read{ConvertExactly<T>(in.OneValue())...};
    if (!in.AtEnd()) roomwire::FailInvalidRecord();
    std::tie(fields...) = std::move(read);
}

}  // namespace engine
