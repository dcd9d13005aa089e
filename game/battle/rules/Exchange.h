// The state that a shared object sends to the other games: one function lists the values, for sending and for reading.
#pragma once
#include <concepts>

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
        reads ? void(value = Read<T>()) : writes->push_back(Written(value));
    }
    // For a value that is no field: `now` is sent, `take` gets what was read.
    template <class T, class Take>
    void operator()(const T& now, Take&& take) {
        reads ? void(take(Read<T>())) : writes->push_back(Written(now));
    }
    template <class T>
    bool HasNext() const {  // whether a T follows, as some games send fewer values; always true when sending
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

// Base of components that send their state to the other games. They sit on the node of their object's view, and
// `OnCreated` calls Begin(*this).
class Told : public NetworkedComponent {
public:
    virtual void State(Exchange& with) = 0;  // can be called before the first frame
    bool Mine() const;                       // whether this game decides about the object

    void WriteStream(Values& values) final;
    void ReadStream(StreamReader& reader) final;

protected:
    void Begin(Component& self);
    Ref<NetworkView> view;
};

// Smooths the movement of copies, whose places are sent only ten times a second.
class Way {
public:
    void To(Vec3 place, Vec3 from);  // call it in `State`, on the right tile; the first place is taken at once
    void PlaceAtOnce(Node& node, Vec3 place);
    Vec3 Next(Vec3 from) const;  // call it in `OnFixedStep`
    Vec3 Goal() const { return goal; }
    bool HasGoal() const { return known; }

private:
    Vec3 goal;
    float step = 0;
    bool known = false;
};
