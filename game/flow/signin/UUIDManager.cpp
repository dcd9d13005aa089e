#include "game/flow/signin/UUIDManager.h"

#include "engine/core/ClassInfo.h"
#include "engine/core/Node.h"
#include "game/core/state/Account.h"
#include "game/net/WWWUtility.h"

FIELDS(UUIDManager, Component)

void UUIDManager::OnCreated() {
    node->KeepAcrossScenes();
    StartTask(UserUniqueIDChange());
}

Task UUIDManager::UserUniqueIDChange() {
    while (true) {
        if (!GameInformation::userUniqueID.empty()) {
            co_await Seconds(100);
            // A renewal covers the game until the last answer has come, and nobody has asked for it.
            co_await Until([] { return WWWUtility::CoroutineCount == 0; });
            co_await WWWUtility::UUIDChange();
        }
        co_await Seconds(1);
    }
}
