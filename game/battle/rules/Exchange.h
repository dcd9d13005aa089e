// The state that a shared object sends to the other players' games: one function lists the values, for sending and for
// reading.
#pragma once
#include <concepts>
#include <optional>

#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

// Called ten times a second: the owner's game writes each value, the other games read it.
class Exchange {
public:
    explicit Exchange(Values& writes) : writes(&writes) {}
    explicit Exchange(StreamReader& reads) : reads(&reads) {}
    bool IsReading() const { return reads; }

    // The type must be exactly the one that was sent; enums and records with `Fields()` work, too. A value of another
    // type ends the reading, and the values before it stay.
    template <class T>
    void operator()(T& value) {
        if (reads)
            value = Read<T>();
        else
            writes->push_back(Written(value));
    }
    // For a value that is no field: `now` is sent, `take` gets what was read.
    template <class T, class Take>
    void operator()(const T& now, Take&& take) {
        if (reads)
            take(Read<T>());
        else
            writes->push_back(Written(now));
    }
    template <class T>
    bool HasNext() const {  // whether a T follows: some games send fewer values; always true when sending
        return !reads || reads->Has<T>();
    }

private:
    template <class T>
    static constexpr bool isRecord = requires(T record) {
        record.Fields();
    };

    template <class T>
    static Value Written(T value) {
        if constexpr (isRecord<T>)
            return std::apply([](auto&... fields) { return PackRecord(fields...); }, value.Fields());
        else if constexpr (std::is_enum_v<T>)
            return int(value);
        else
            return value;
    }
    template <class T>
    T Read() {
        if constexpr (isRecord<T>) {
            T record;
            Value bytes = reads->Next();
            std::apply([&](auto&... fields) { UnpackRecord(bytes, fields...); }, record.Fields());
            return record;
        } else
            return reads->Next<T>();
    }

    Values* writes = nullptr;
    StreamReader* reads = nullptr;
};

// Base of components that send their state to the other players' games. Such a component is on the same node as the
// object's network view, and its `OnCreated` calls Begin(*this).
class Told : public NetworkedComponent {
public:
    virtual void State(Exchange& with) = 0;  // can be called before the first frame
    bool Mine() const;                       // whether this player's game decides about the object

    void WriteStream(Values& values) final;
    void ReadStream(StreamReader& reader) final;

protected:
    void Begin(Component& self);
    Ref<NetworkView> view;
};

// Smooths the movement of another player's objects, whose places arrive only ten times a second.
class Way {
public:
    void To(Vec3 place);  // sets the next place; call it in `State`. The first one is reached at once
    void PlaceAtOnce(Node& node, Vec3 place);
    void GoOnAfterNewTile(Node& node);  // call it when the object was put on another tile, to which `goal` is relative
    Vec3 Next(Vec3 from);               // returns the place for this step; call it in `OnFixedStep`
    Vec3 Goal() const { return goal.value_or(Vec3()); }
    bool HasGoal() const { return goal.has_value(); }

private:
    std::optional<Vec3> goal;
    int stepsLeft = 0;    // until it is there; 0: it has not stood anywhere yet
    double lastTime = 0;  // when the last place came, in seconds of `Time::RealSecondsSinceStart`
};
