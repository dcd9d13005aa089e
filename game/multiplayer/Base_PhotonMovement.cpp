#include "game/multiplayer/Base_PhotonMovement.h"

FIELDS(Base_PhotonMovement, Component)

void Base_PhotonMovement::WriteStream(Values& values) {
    isSend = !streamDatas.empty();
    if (isSend) values.push_back(streamDatas.Count());
    for (auto& item : streamDatas) {
        values.push_back(int(item.m_type));
        values.push_back(item.m_data);
    }
}

void Base_PhotonMovement::ReadStream(StreamReader& reader) {
    constexpr int most = 100;
    int count = reader.Next<int>();
    if (count < 0 || count > most) Fail("a state with so many items cannot be");
    List<StreamData> read;
    for (int i = 0; i < count; i++) {
        auto type = StreamType(reader.Next<int>());
        read.Add({type, reader.Next()});
    }
    streamDatas = std::move(read);
    isRecv = true;
    Tick();
}
