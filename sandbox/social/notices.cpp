// Notices that all players see: the first one a minute after the servers have started, then one each hour.
#include "engine/data/Format.h"
#include "sandbox/events/EventServer.h"

namespace sandbox {

struct Notices {
    explicit Notices(EventServer&) {}
    engine::DateTime next = engine::DateTime::UtcNow().AddSeconds(60);
    std::size_t told = 0;
};

static void SendNotice(EventServer& server) {
    constexpr const char* texts[] = {"notice_spirits", "notice_party", "notice_smith"};
    constexpr int once = 2;
    auto& notices = server.FeatureData<Notices>();
    if (engine::DateTime::UtcNow() < notices.next) return;
    notices.next = engine::DateTime::UtcNow().AddSeconds(3600);
    Json notice, data;
    notice["noticeType"] = once;
    notice["content"] = texts[notices.told % std::size(texts)];
    notices.told++;
    data["notice"].Add(std::move(notice));
    server.EmitToAll("NOTICE", data);
}
static const bool tells = [] {
    EventServer::Watchers().push_back({.polled = SendNotice});
    return true;
}();

}  // namespace sandbox
