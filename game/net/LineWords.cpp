#include "game/net/LineWords.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/core/text/Localization.h"

std::string LineWords(std::string usual) {
    if (usual.empty() || !engine::RoomClient::Game().IsOrWasJustSilent()) return usual;
    return Localization::Localize("Connecting...");
}
