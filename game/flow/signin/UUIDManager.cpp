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
            co_await WWWUtility::UUIDChange();
        }
        co_await Seconds(1);
    }
}
