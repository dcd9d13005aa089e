// A shared object's state as a list of items, each with a type and a value. Derived classes decide what they mean.
#pragma once
#include "game/battle/rules/Exchange.h"

enum class StreamType { None, POS, AnimationName, FlipX, Team, PlayerMod, State, Size };

struct StreamData {
    StreamType m_type = StreamType::None;
    Value m_data;
    void Dispose() { *this = {}; }
};

class Base_PhotonMovement : public Component, public NetworkedComponent {
public:
    static constexpr int StreamSize = 5;
    bool isRecv = false, isSend = false;
    List<StreamData> streamDatas;

    virtual void CustomTick(const StreamData& item) {}
    void Tick() {
        for (auto& item : List<StreamData>(streamDatas)) CustomTick(item);
    }

    void WriteStream(Values& values) override;
    void ReadStream(StreamReader& reader) override;
};
