// What a shared object tells of itself: one list of values, for writing and for reading.
#pragma once
#include <concepts>

#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

// Goes through a state ten times a second: its owner's game writes each value, the others' read it.
class Exchange {
public:
    explicit Exchange(Values& writes) : writes(&writes) {}
    explicit Exchange(StreamReader& reads) : reads(&reads) {}
    bool IsReading() const { return reads; }

    // Exactly this type; also enums, and records with `Fields()`. A wrong one ends the reading: what came before stays.
    template <class T>
    void operator()(T& value) {
        reads ? void(value = Read<T>()) : writes->push_back(Written(value));
    }
    // What is no field: `take` gets it where it is read.
    template <class T, class Take>
    void operator()(const T& now, Take&& take) {
        reads ? void(take(Read<T>())) : writes->push_back(Written(now));
    }
    template <class T>
    bool HasNext() const {  // whether a T follows, where writers may end earlier; always true for who writes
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

// A component that travels, on the node of its object's view. `OnCreated` calls Begin(*this).
class Told : public Networked {
public:
    virtual void State(Exchange& with) = 0;  // can come before the first frame
    bool Mine() const;                       // this game decides about it

    void WriteStream(Values& values) final;
    void ReadStream(StreamReader& reader) final;

protected:
    void Begin(Component& self);
    Ref<NetworkView> view;
};

// Makes ten places a second one even way.
class Way {
public:
    void To(Vec3 place, Vec3 from);            // in `State`, on the right tile; the first one is there at once
    void PlaceAtOnce(Node& node, Vec3 place);  // there at once
    Vec3 Next(Vec3 from) const;                // in `OnFixedStep`
    Vec3 Goal() const { return goal; }
    bool HasGoal() const { return known; }

private:
    Vec3 goal;
    float step = 0;
    bool known = false;
};
